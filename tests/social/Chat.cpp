/*
 * Follows chat lines both ways: from the input to the message sent, and from a server message to
 * the panel, the strip and the banner. Each test enters the town first, and chat() and input()
 * look the panel up anew, so they need open() before them. Outgoing lines are judged by
 * lastSent(), incoming ones by the rows and the model's record. Where the practice server's own
 * answer would disturb a test, it is silenced, delayed or replaced by a refusal. The private
 * address left in the input and the chosen tab carry over from one line to the next, so several
 * tests reset them between cases.
 */
#include "practice/server/handlers/Chat.h"

#include "Hub.h"
#include "QNMessageBox.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/chat/QNBannerChat.h"
#include "module/chat/QNMiniChatLayer.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "social/Social.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class Chat : public Social<> {
 protected:
  void SetUp() override { enterAdvanced(); }
  static QNNewChatLayer* chat() { return panel<QNNewChatLayer>(); }
  static EditBox* input() { return findFirst<EditBox>(chat()); }
  void open() { tapHud(panelTags::kChatButton); }
  // Typing adds to what the input holds. After a whisper is begun there, send("secret") therefore
  // goes out behind the address already in it.
  void send(const std::string& line) {
    typeInto(chat(), line);
    tapButton(chat(), QNNewChatLayer::kSend);
  }
  // Either loop returns in its first pass, so this tells the first entry of its list, and a
  // private line goes before one for a channel. Call forgetSent() before looking at a further
  // line.
  std::string lastSent() {
    for (const CltMsgBody& body : sent(CS_MSG_PRIVATE_CHAT)) {
      return "to " + body.privatechat().dstrolename() + " " + body.privatechat().content();
    }
    for (const CltMsgBody& body : sent(CS_MSG_CHANNEL_CHAT)) {
      return "in " + std::to_string(body.channelchat().channel()) + " " + body.channelchat().content();
    }
    return "nothing";
  }
};

TEST_F(Chat, ShowsALineOnlyWhenItComesBack) {
  open();
  // With no answer from the server the line must stay unseen, which shows that the panel doesn't
  // print its own input.
  server.ignore(CS_MSG_CHANNEL_CHAT);
  send("hello");
  EXPECT_EQ(lastSent(), "in 1 hello");
  EXPECT_FALSE(shows(chat(), "hello"));
  hear(CHAT_CHANNEL_WORLD, "hello");
  EXPECT_TRUE(shows(chat(), "[世界]hello"));
  EXPECT_FALSE(panel<QNMiniChatLayer>()->isVisible());

  // A message that lacks its line must add no record, so the count stays at the one heard above.
  receive(CS_MSG_CHANNEL_CHAT_MSG);  // without a line in it
  EXPECT_EQ(model->chatModel->getTextRecord().size(), 1u);
}

TEST_F(Chat, TellsPrivateLinesFromOthersWithAColon) {
  // What is typed, what lastSent() tells of it, and what remains in the input afterwards.
  struct Case {
    std::string typed, seen, left;
  };
  // The order matters. A full-width colon makes a line private only if the name is known, so the
  // first such line to Bob goes to the world. A plain colon needs no known name, and once Bob has
  // been written to that way, the full-width form reaches him too. After private lines, plain text
  // leaves in channel 4 instead of 1, and 60 letters are cut to 55.
  const Case cases[] = {
      {"hello", "in 1 hello", ""},
      {"meet at 10:30", "in 1 meet at 10:30", ""},
      {":hi", "in 1 :hi", ""},
      {"hi:", "nothing", ""},
      {" ", "nothing", ""},
      {"对Bob说:", "nothing", "对Bob说:"},  // the next line must not go to the world
      {"对说:hi", "in 1 对说:hi", ""},
      {"他们说:好", "in 1 他们说:好", ""},
      {"对他说了：hi", "in 1 对他说了：hi", ""},
      {"对面的人都说：别打了", "in 1 对面的人都说：别打了", ""},
      {"对面的人都说：别打了，10:30见", "in 1 对面的人都说：别打了，10:30见", ""},
      {"对Bob说：hi", "in 1 对Bob说：hi", ""},  // whom nobody has heard of
      {"对竹影清说：hi", "to 竹影清 hi", "对竹影清说："},
      {"对洛青衫说：hi", "to 洛青衫 hi", "对洛青衫说："},
      {"对韩山客说：hi", "to 韩山客 hi", "对韩山客说："},
      {"对云中鹤说：晚上八点见", "to 云中鹤 晚上八点见", "对云中鹤说："},
      {"对Bob说:hi", "to Bob hi", "对Bob说:"},
      {"对Bob说：hi", "to Bob hi", "对Bob说："},
      {"对小说家说:at 10:30", "to 小说家 at 10:30", "对小说家说:"},
      {"对Re:0说:hi", "to Re:0 hi", "对Re:0说:"},
      {"对Bob说: ", "nothing", "对Bob说:"},
      {"10:30", "in 4 10:30", ""},
      {std::string(60, 'a'), "in 4 " + std::string(55, 'a'), ""},
  };
  // A name becomes known in four ways here: by a line heard, by the guild's member list, by
  // standing in the town and by being a friend. Each has its own case above.
  hear(CHAT_CHANNEL_WORLD, practice::tappable("竹影清") + "：在吗");
  GuildMemEntry member;
  member.set_name("韩山客");
  guilds().setGuildMemberInfoArray({make<QNMemberInfo>(member)});
  server.ignore(CS_MSG_PRIVATE_CHAT);
  server.ignore(CS_MSG_CHANNEL_CHAT);
  ASSERT_TRUE(await([this] { return model->sceneModel->count() > 0; }));  // 云中鹤 stands in the town
  open();                                                                 // now 洛青衫 is known as a friend
  for (const Case& each : cases) {
    forgetSent();
    // Private cases leave their address behind, and the next text would be added to it.
    input()->setText("");
    send(each.typed);
    EXPECT_EQ(lastSent(), each.seen) << each.typed;
    EXPECT_EQ(input()->getText(), each.left) << each.typed;
  }
  // Choosing the tab brings channel 1 back after the private lines.
  tapButton(chat(), QNNewChatLayer::kWorldTab);
  forgetSent();
  send("back");
  EXPECT_EQ(lastSent(), "in 1 back");
}

TEST_F(Chat, WhispersToATappedNameAndLogsNoWordOfIt) {
  hear(CHAT_CHANNEL_WORLD, practice::tappable("慕容雪") + "：在吗");
  tapName(panel<QNMiniChatLayer>(), "慕容雪");
  EXPECT_FALSE(popup());
  EXPECT_TRUE(town()->getPlayer()->isWalking()) << "the ground gets the tap";

  open();
  const auto* line = findFirst<QNLineInfo>(chat());
  // The middle of the name's own click area, so the drag starts on something that would open the
  // popup if tapped.
  const Vec2 name = line->toWindow({line->getClickRects().at(0).rect.midX(), 10});
  drag(name, name + Vec2{0, 30});
  EXPECT_FALSE(popup()) << "by scrolling";
  tapName(chat(), "慕容雪");
  tapMenu(popup(), QNFriendTips::kWhisper);
  EXPECT_FALSE(popup());
  send("secret");
  EXPECT_EQ(lastSent(), "to 慕容雪 secret");
  EXPECT_TRUE(shows(chat(), "[私聊]你对慕容雪说：secret"));

  tapButton(chat(), QNNewChatLayer::kClose);
  EXPECT_TRUE(await([] { return shows(panel<QNMiniChatLayer>(), "慕容雪对你说"); }));
  // Neither what was whispered, nor the answer, nor the line heard first may be written to the
  // log.
  for (const char* word : {"secret", "对你说", "在吗"}) EXPECT_EQ(log.count(word), 0u) << word;
}

TEST_F(Chat, WhispersToWhomThePlayerHasLookedUp) {
  // The second name is the player's own. A whisper to oneself gets no address, so the line goes to
  // the world.
  for (const auto& [name, seen] : {std::pair{"云中鹤", "to 云中鹤 hi"}, {"顾清影", "in 1 hi"}}) {  // she is the player
    model->getPropertyInstance()->reqOtherPlayerInfo(name);
    run(0.8);
    tapCaption(text("faqisiliao"));
    forgetSent();
    send("hi");
    EXPECT_EQ(lastSent(), seen);
    tapButton(chat(), QNNewChatLayer::kClose);
  }
}

TEST_F(Chat, GivesARefusedLineBack) {
  // Answers any request with an error, so that the client has to give back what it has already
  // taken out of the input.
  const auto refuse = [](const CltMsg&, practice::World&, practice::Reply& reply) { reply.refuse(0x10001); };
  server.answer(CS_MSG_CHANNEL_CHAT, refuse);
  server.answer(CS_MSG_PRIVATE_CHAT, refuse);
  open();
  for (const std::string line : {"hello", "对慕容雪说:hello"}) {
    input()->setText("");
    send(line);
    EXPECT_EQ(input()->getText(), line);
    // The box of the refusal must go before the next line can be typed.
    box()->dismiss();
  }

  // The refusal now comes a second after the line, which leaves time to type in between; running
  // 1.2 seconds outlasts it.
  server.delay(1000);
  input()->setText("");
  send("对慕容雪说:hello");
  typeInto(chat(), "more");
  run(1.2);
  // The address was left in the input and "more" added to it. The refused line must not overwrite
  // that.
  EXPECT_EQ(input()->getText(), "对慕容雪说:more") << "what was typed meanwhile";
  box()->dismiss();

  input()->setText("");
  send("对慕容雪说:hello");
  // From here only the private line gets refused. The refusal arrives after a later line has gone
  // out, and has to bring back its own line, not the latest one.
  server.ignore(CS_MSG_CHANNEL_CHAT);
  input()->setText("");
  tapButton(chat(), QNNewChatLayer::kWorldTab);
  send("to all");
  run(1.2);
  EXPECT_EQ(input()->getText(), "对慕容雪说:hello") << "and not what was accepted";
}

// The link may say anything.
TEST_F(Chat, NamesWhomTheActionsMeanAndWhispersToThem) {
  server.ignore(CS_MSG_PRIVATE_CHAT);
  open();
  for (const std::string name : {"慕容雪", "Re:0", "小莲说:你", "#s64王者"}) {
    // The link aims at one name and shows another. The popup and the whisper must go by the name
    // in the link.
    hear(CHAT_CHANNEL_WORLD, "#{1:" + name + "}独孤寒#{}：在吗");
    tapName(chat(), name);
    // Compared as a whole: a name that begins like a size mark has to appear letter by letter
    // instead of changing the font.
    EXPECT_EQ(textsOf(popup()->getChildByTag(QNFriendTips::kName)), Texts{name});
    tapMenu(popup(), QNFriendTips::kWhisper);
    forgetSent();
    // The second line has no address of its own; it relies on the one that stays in the input.
    for (const char* line : {"secret", "more"}) {
      send(line);
      EXPECT_EQ(lastSent(), "to " + name + " " + line);
      forgetSent();
    }
    tapButton(chat(), QNNewChatLayer::kWorldTab);
  }
}

TEST_F(Chat, LetsNoLinePassForAnothers) {
  const std::string forged = "#924FFF[系统]#A6DFFF充值送礼";
  // Ways to fake the look of a system line: a forced break, a break after tiny letters, blanks up
  // to the wrap, huge letters that could cover the channel, and sheer length.
  const std::string lines[] = {"好#n" + forged, "好#s8#n#n" + forged, std::string(200, ' ') + forged,
                               "#s64大",        "#w9#k9FF0000#s64大", std::string(9000, 'W')};
  // The channel's mark must be visible at two heights on the first line. Later lines have to start
  // at 60 or further right, so that nothing in them can stand where a channel's mark would. Empty
  // lines have no front unit and are passed over.
  const auto expectHonest = [](const Node* place) {
    const std::vector<QNLineInfo*> shown = findFirst<QNRichText>(place)->getLines();
    const QNLineInfo& first = *shown.front();
    EXPECT_TRUE(first.canBeSeenAt(first.toWindow({30, 8}))) << "the channel";
    EXPECT_TRUE(first.canBeSeenAt(first.toWindow({30, 18})));
    size_t letters = 0;
    for (const QNLineInfo* line : shown) {
      letters += line->getUnits().size();
      if (line != &first && !line->getUnits().empty()) EXPECT_GE(line->getUnits().front().x, 60);
    }
    EXPECT_LT(letters, 500u) << "more than anybody can see";
  };
  for (const std::string& line : lines) {
    SCOPED_TRACE(line.substr(0, 30));
    hear(CHAT_CHANNEL_WORLD, practice::tappable("独孤寒") + "：" + line);
    expectHonest(panel<QNMiniChatLayer>());
  }
  open();
  skip(0.5);
  for (int row = 0; row < std::ssize(lines); ++row) {
    SCOPED_TRACE(row);
    // Brings the row into view first, since the checks need its cell and ask what can be seen in
    // the window.
    listOf(chat())->scrollToIndex(row);
    expectHonest(listOf(chat())->getCell(row));
  }
}

TEST_F(Chat, KeepsTheLatestLinesAndShowsTheNewest) {
  server.act([](practice::World&, practice::Reply& reply) {
    for (int i = 1; i <= 150; ++i) practice::say(reply, CHAT_CHANNEL_WORLD, "line " + std::to_string(i) + ".");
  });
  step();
  ASSERT_EQ(model->chatModel->getTextRecord().size(), 101u);
  EXPECT_EQ(model->chatModel->getTextRecord().front()->text, "line 50.");
  open();
  EXPECT_TRUE(shows(chat(), "line 150."));
  EXPECT_FALSE(shows(chat(), "line 50."));

  // Asking for more removals than there are records stops at one; the last is never taken.
  for (int i = 0; i < 200; ++i) model->chatModel->removRecord();
  EXPECT_EQ(model->chatModel->getTextRecord().size(), 1u);
}

TEST_F(Chat, ShowsOtherChannelsOnTheTabForAll) {
  const auto rows = [] { return column(chat(), QNNewChatLayer::kRowText); };
  hear(CHAT_CHANNEL_PRIVATE, "p");
  open();
  skip(0.5);
  hear(CHAT_CHANNEL_WORLD, "a");
  // The panel opens on the world's tab, so the guild, room and banner lines are recorded without
  // appearing there.
  hear(CHAT_CHANNEL_GUILD, "b");
  hear(CHAT_CHANNEL_ROOM, "c");
  hear(CHAT_CHANNEL_BANNER, "d");
  EXPECT_EQ(rows(), Texts{"[世界]a"});
  tapButton(chat(), QNNewChatLayer::kAllTab);
  hear(CHAT_CHANNEL_ROOM, "e");  // renews nothing
  EXPECT_EQ(rows(), (Texts{"[私聊]p", "[世界]a", "[仙盟]b", "[系统]c", "[系统]d"}));
  hear(CHAT_CHANNEL_WORLD, "f");
  // The room's "e" was kept all along and appears as soon as the world line makes the rows anew.
  EXPECT_EQ(rows(), (Texts{"[私聊]p", "[世界]a", "[仙盟]b", "[系统]c", "[系统]d", "[系统]e", "[世界]f"}));
  EXPECT_FALSE(buttonOf(chat(), QNNewChatLayer::kGuildTab)->isEnabled());
  tapButton(chat(), QNNewChatLayer::kWorldTab);
  EXPECT_EQ(rows(), (Texts{"[世界]a", "[世界]f"}));
}

TEST_F(Chat, LeavesWhatIsBeingReadInItsPlace) {
  // The height of the row in the window, or -1 if no present row has the words. Comparisons with
  // zero below therefore also prove that the row was found.
  const auto placeOf = [](const std::string& words) {
    for (const Node* row : listOf(chat())->getCells()) {
      if (shows(row, words)) return row->toWindow({0, 0}).y;
    }
    return -1.0f;
  };
  open();
  for (int i = 1; i <= 101; ++i) hear(CHAT_CHANNEL_WORLD, "line " + std::to_string(i) + ".");
  const float end = placeOf("line 101.");
  hear(CHAT_CHANNEL_WORLD, "line 102.");
  EXPECT_EQ(placeOf("line 102."), end);

  listOf(chat())->scrollToIndex(0);
  const float place = placeOf("line 2.");
  ASSERT_GT(place, 0);
  // The reader is at the oldest line. Rows added at the other end must not move it, whatever their
  // channel or height.
  for (const EChatChannel channel : {CHAT_CHANNEL_WORLD, CHAT_CHANNEL_GUILD, CHAT_CHANNEL_PRIVATE}) {
    hear(channel, "news#nof two lines");
    EXPECT_EQ(placeOf("line 2."), place);
  }

  // Nor does a new line stop a list that is flung back.
  listOf(chat())->scrollToIndex(50);
  const Vec2 middle = middleOf(listOf(chat()));
  // A quick pull of 150 units downwards leaves the list moving after the finger has gone.
  drag(middle, middle - Vec2{0, 150}, 0.1);
  hear(CHAT_CHANNEL_WORLD, "more news");
  const float passing = placeOf("line 45.");
  ASSERT_GT(passing, 0);
  run(0.1);
  // Sinking a further 20 units within a tenth of a second shows that the fling went on after the
  // news came.
  EXPECT_LT(placeOf("line 45."), passing - 20);

  // Offset zero is the end with the newest lines, where those that came during the reading now
  // stand.
  listOf(chat())->setOffset({});
  EXPECT_TRUE(placeOf("[世界]news") > 0 && placeOf("line 102.") > 0);

  listOf(chat())->scrollToIndex(0);
  // A line of one's own, unlike the others, takes the list from the oldest row to the end.
  send("spoken");
  EXPECT_NEAR(placeOf("spoken"), end, 1);
}

TEST_F(Chat, GivesARowTheHeightThatItsTextNeeds) {
  // Adds whole marks of 7 bytes until 130 is reached: 19 of them, 133 bytes.
  std::string marks;
  while (marks.size() < 130) marks += "#FF0000";
  // One line takes 30 and two take 60. However long the text, here 9000 letters, the row stops at
  // 120.
  const std::pair<std::string, float> cases[] = {
      {"short", 30}, {marks + "long by its bytes", 60}, {"one#ntwo", 60}, {std::string(9000, 'W'), 120}};
  open();
  for (const auto& [line, height] : cases) {
    // The difference in scroll height is the new row alone, as these few lines are far from
    // pushing out an old one.
    const float before = listOf(chat())->getScrollSize().height;
    hear(CHAT_CHANNEL_WORLD, line);
    EXPECT_EQ(listOf(chat())->getScrollSize().height - before, height) << line.substr(0, 20);
  }
}

TEST_F(Chat, ShowsTheLatestLineOnTheStripForTwentySeconds) {
  const auto* strip = panel<QNMiniChatLayer>();
  hear(CHAT_CHANNEL_WORLD, "#s60first");
  // The second line starts the twenty seconds afresh. It is still there after 19.5 and gone after
  // 20.5, while the first one's time would have ended 5 seconds into it.
  skip(15);
  hear(CHAT_CHANNEL_ROOM, "second");
  EXPECT_EQ(textsOf(strip), Texts{"[系统]second"});
  // The size mark in the first line must not last into the second, which is back at 22.
  EXPECT_EQ(findFirst<QNLineInfo>(strip)->getUnits().back().fontSize, 22);
  skip(19.5);
  EXPECT_TRUE(strip->isVisible());
  skip(1);
  EXPECT_FALSE(strip->isVisible());
}

TEST_F(Chat, WrapsTheStripsLineBeforeAFullBottomBar) {
  hear(CHAT_CHANNEL_WORLD, "一二三四五六七八九十一二三四五六七八九十");
  const auto* line = findFirst<QNLineInfo>(panel<QNMiniChatLayer>());
  const Node* bag = hudButton(buttonTags::kBag);
  EXPECT_LE(line->toWindow({line->getContentSize().width, 0}).x, bag->toWindow({20, 0}).x);  // where its disc begins
}

TEST_F(Chat, LetsSystemLinesCrossTheBannerOneAfterTheOther) {
  const auto* banner = panel<QNBannerChat>();
  const Node* background = banner->getChildByTag(QNBannerChat::kBackgroundTag);
  EXPECT_FALSE(background->isVisible());
  hear(CHAT_CHANNEL_BANNER, "first");
  hear(CHAT_CHANNEL_BANNER, "second");
  const auto* line = findFirst<QNLineInfo>(banner);
  ASSERT_TRUE(line);
  EXPECT_FALSE(line->canBeSeenAt(line->toWindow({10, 10})));  // still outside
  // A line travels the banner's 420 units plus its own width at 60 a second. One 60 wide needs 480
  // / 60 = 8 seconds, so it is looked for at 7.7, and its follower at 8.3.
  run((420 + static_cast<double>(line->getContentSize().width)) / 60 - 0.3);
  EXPECT_EQ(textsOf(banner), Texts{"first"});
  run(0.6);
  EXPECT_EQ(textsOf(banner), Texts{"second"});
  // With nobody left in the queue the background hides as well.
  EXPECT_TRUE(await([&] { return !background->isVisible(); }, 10));
  EXPECT_TRUE(textsOf(banner).empty());
}

TEST_F(Chat, ShowsLongNewsAsOneLine) {
  std::string news;
  for (int i = 0; i < 140; ++i) news += "长";
  hear(CHAT_CHANNEL_BANNER, news);
  step();
  EXPECT_EQ(textsOf(panel<QNBannerChat>()), Texts{news});
  EXPECT_EQ(findAll<QNLineInfo>(panel<QNBannerChat>()).size(), 1u);
}

TEST_F(Chat, DropsTheOldestSystemLinesOfAFlood) {
  server.act([](practice::World&, practice::Reply& reply) {
    for (int i = 1; i <= 60; ++i) practice::say(reply, CHAT_CHANNEL_BANNER, std::to_string(i));
  });
  run(0.1);
  // Fifty lines may wait: of 60 that come at once the first ten are dropped, so the banner begins
  // with 11.
  EXPECT_EQ(textsOf(panel<QNBannerChat>()), Texts{"11"});
}

TEST_F(Chat, HearsThePracticeWorldTalk) {
  // Enters a second time, now with a world whose greeting time is set, in place of the one from
  // SetUp().
  enterAdvanced([](practice::World& world) { world.of<practice::Chatter>() = {.greetingMilliseconds = 4000}; });
  skip(3);
  EXPECT_TRUE(shows(panel<QNBannerChat>(), "欢迎顾清影"));
  skip(45);
  EXPECT_TRUE(shows(panel<QNMiniChatLayer>(), "[世界]独孤寒"));
}

}  // namespace
