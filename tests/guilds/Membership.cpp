/*
 * Plays a guild's life against the practice server: joining and leaving, founding, inviting,
 * promoting, handing over, notices, joining conditions and the rights of the positions. A test
 * enters with a prepared world, acts through the panels and compares what the box says, what the
 * panels show and which requests went out. Reading the box also closes it, so it has to come
 * before the next tap on a panel. Where timing matters, the server is delayed or told to ignore a
 * request, and answers are handed in by hand. Two tests near the end call the functions for ages
 * and rewards directly, without a panel.
 */
#include "guilds/GuildPlay.h"
#include "module/BangPai/GuildTexts.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/BangPai/joining/QNBangPaiChuangjian.h"
#include "module/BangPai/joining/QNBangPaiGuideLayer.h"
#include "module/BangPai/members/QNBangPaiEnlist.h"
#include "module/common/dialogs/QNCommonCount.h"
#include "module/common/time/QNTime.h"
#include "module/friend/QNNewFriend.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

using List = QNBangPaiGuideLayer;
using Founding = QNBangPaiChuangjian;
using Own = QNBangPaiLayer;
using Members = QNBangPaiMemberLayer;
using Tips = QNFriendTips;

// Steps that several tests share. None of them reads the box that may follow, so the test has to
// do that itself, and the panel a helper works on must already be open.
class Membership : public GuildPlay<> {
 protected:
  // Finds the row by the name it shows, not by its index, as the order of the list depends on the
  // guilds' experience. The wait gives the answer and the next panel time to come in.
  void join(const std::string& name) {
    tapMenu(rowSaying(panel<List>(), name), List::kJoin);
    skip(0.5);
  }
  void act(const std::string& name, int button) {
    tapRow(members(), name);
    tapMenu(popup(), button);
  }
  // Leaves the dialog as the outcome leaves it: a name refused by the client keeps it open, and
  // the test then has to close it before inviting again.
  void invite(const std::string& name) {
    tapButton(members(), Members::kInvite);
    typeInto(panel<QNBangPaiEnlistSb>(), name);
    tapButton(panel<QNBangPaiEnlistSb>(), QNBangPaiEnlistSb::kInvite);
  }
  // Taps the plus of one counter so many times, beginning from what it shows. A newly opened
  // dialog has level 1 and VIP 0, so two taps on the level give 3.
  void raise(int chooser, int times) {
    const Node* count = findFirst<QNUIEdit>(panel<QNBangPaiEnlistSet>())->getChildByTag(chooser);
    while (times-- > 0) tapMenu(count->getChildByTag(QNCommonCount::kFrame), QNCommonCount::kPlus);
  }
  // How many of the popup's buttons over that member are the guild's.
  long guildButtonsOn(const std::string& name) {
    // Counts by tag: the guild's buttons are those from kKick upwards, so a button of another kind
    // with a higher tag would be counted too. The tap into the corner closes the popup, which
    // would otherwise lie over the next row.
    tapRow(members(), name);
    EXPECT_TRUE(shows(popup(), name)) << name;
    const long count = std::ranges::count_if(popupButtons(), [](int tag) { return tag >= Tips::kKick; });
    tapButton(Vec2{5, 5});
    return count;
  }
};

TEST_F(Membership, BeginsWithTheListAndEndsThere) {
  enterAdvanced();
  tapHud(buttonTags::kGuild);
  EXPECT_EQ(column(panel<List>(), List::kName),
            (Texts{"新手之家", "凌霄阁", "听雨楼", "天涯盟", "百花谷", "问剑山庄", "醉仙居", "渔樵社"}));
  join("凌霄阁");
  EXPECT_EQ(readBox(), "等级不够。");

  forgetSent();
  join("醉仙居");
  // The list is compared whole and in order: a join is exactly these two guild requests, and an
  // additional one would fail here.
  EXPECT_EQ(requests(), (Ids{1606, 1601}));
  EXPECT_EQ(sent(CS_MSG_GUILD_JOIN).at(0).guildjoin().guildname(), "醉仙居");
  EXPECT_EQ(textOf(guild(), Own::kName), "醉仙居");
  EXPECT_EQ(textOf(guild(), Own::kSize), "3/22");
  EXPECT_FALSE(panel<List>());

  // Entering again shows that the membership is kept by the server and not just in the client's
  // memory.
  enterAgain();
  EXPECT_EQ(ownRole::number(ROLE_GUILD_POSITION), 3u);
  tapHud(buttonTags::kGuild);
  // Leaving asks first. "No" must send nothing and keep the panel, so the same button can be
  // tapped again for the "yes".
  tapButton(guild(), Own::kLeave);
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(sent(CS_MSG_GUILD_QUIT).empty());
  tapButton(guild(), Own::kLeave);
  tapMenu(box(), QNMessageBox::kYes);
  EXPECT_FALSE(guild());
  EXPECT_EQ(readBox(), text("quitBangpaiSuccess"));
  EXPECT_EQ(ownRole::number(ROLE_GUILD_POSITION), 0u);
  tapHud(buttonTags::kGuild);
  EXPECT_TRUE(panel<List>());
}

TEST_F(Membership, ANewGuildLeavesThosePlayersAloneWhoHaveTurnedToSomethingElse) {
  for (const auto& [button, tag] :
       {std::pair{buttonTags::kMarket, panelTags::kMarket}, std::pair{buttonTags::kFriends, panelTags::kFriends}}) {
    // The round before left the delay at 2500, which would also slow down entering and the list.
    server.delay(0);
    enterAdvanced();
    tapHud(buttonTags::kGuild);
    // Set after the list has come, so that only the join and what follows it are late.
    server.delay(2500);
    join("醉仙居");
    go(panel<List>(), List::kClose);
    tapHud(button);
    // Still 0: this makes sure that the player turned away before the answer came. Without it the
    // test could pass with nothing late at all.
    EXPECT_EQ(ownRole::number(ROLE_GUILD_POSITION), 0u);
    // Long enough for two late answers in a row, 2 × 2.5 seconds: the join's and that of the query
    // after it.
    skip(6);
    EXPECT_EQ(ownRole::number(ROLE_GUILD_POSITION), 3u);
    EXPECT_FALSE(guild());
    EXPECT_TRUE(town()->getChildByTag(tag));
  }
}

TEST_F(Membership, ListsTheLastNoviceGuildFirstAndJoinsItByItsRealName) {
  enterAdvanced([](practice::World& world) {
    std::vector<practice::Guild>& all = practice::allGuilds(world);
    // Of these four guilds three rows are left, as the novice guilds share one row under a common
    // name. The last of them, all[3], stands behind it, and its real name must go into the
    // request. The 9999 experience lifts all[2] above all[1].
    all.resize(4);
    all[3].novice = true;
    all[2].exp = 9999;
  });
  tapHud(buttonTags::kGuild);
  EXPECT_EQ(column(panel<List>(), List::kName), (Texts{"新手之家", "听雨楼", "凌霄阁"}));
  join("新手之家");
  EXPECT_EQ(sent(CS_MSG_GUILD_JOIN).at(0).guildjoin().guildname(), "天涯盟");
}

TEST_F(Membership, ChecksAFounderInOrder) {
  struct Case {
    uint32_t level, vip, gold;
    const char* told;
  };
  // Each refused case also lacks whatever is checked later, so the message shows which check comes
  // first. Level 24 with no VIP level and 99 gold is told about the level only; 25, 1 and 100 pass
  // all three.
  for (const Case& each :
       {Case{24, 0, 99, "levelTips"}, {25, 0, 99, "vipLevelTips"}, {25, 1, 99, "goldless"}, {25, 1, 100, nullptr}}) {
    enterAdvanced([&](practice::World& world) {
      world.role().set_level(each.level);
      world.role().set_viplevel(each.vip);
      world.role().set_gold(each.gold);
    });
    tapHud(buttonTags::kGuild);
    go(panel<List>(), List::kFound);
    EXPECT_EQ(readBox(), each.told ? text(each.told) : "");
    EXPECT_EQ(panel<Founding>() != nullptr, !each.told);
  }
  // Goes on in the dialog that the last case opened. The common name of the novice guilds, an
  // empty name and a good name without a chosen girl are all refused by the client, hence no
  // request at the end.
  for (const auto& [name, told] : {std::pair{"新手之家", "chuangjiantongmingbangpai"},
                                   {"", "bangpainametips"},
                                   {"青云", "bangpaimeiyouxuanzenvchong"}}) {
    findFirst<EditBox>(panel<Founding>())->setText(name);
    tapButton(panel<Founding>(), Founding::kFound);
    EXPECT_EQ(readBox(), text(told));
  }
  EXPECT_TRUE(sent(CS_MSG_GUILD_CREATE).empty());
  EXPECT_EQ(column(panel<Founding>(), QNBangPaiGirlCell::kPrice),
            (Texts{"免费", "100", "200", "300", "500", "800", "1200"}));
}

TEST_F(Membership, IsLedByTheFounderUntilTheHandOver) {
  enterAdvanced();
  const uint32_t gold = ownRole::number(ROLE_GOLD);
  tapHud(buttonTags::kGuild);
  go(panel<List>(), List::kFound);
  tapRow(panel<Founding>(), "红袖");
  // 100 for the founding and 500 for the fifth girl, whose id 5 is in the request below.
  EXPECT_EQ(textOf(panel<Founding>(), Founding::kCost), "600");
  typeInto(panel<Founding>(), "听雨楼");
  go(panel<Founding>(), Founding::kFound);
  // This name is refused by the server, not by the client. So the request was sent, the dialog
  // stays open for another try, and the successful founding is the second request, at(1).
  EXPECT_EQ(readBox(), "已经有同名的仙盟了。");
  ASSERT_TRUE(panel<Founding>());
  findFirst<EditBox>(panel<Founding>())->setText("青云门");
  go(panel<Founding>(), Founding::kFound);
  EXPECT_FALSE(panel<Founding>());
  EXPECT_EQ(sent(CS_MSG_GUILD_CREATE).at(1).guildcreate().guildname(), "青云门");
  EXPECT_EQ(sent(CS_MSG_GUILD_CREATE).at(1).guildcreate().beautyid(), 5u);
  EXPECT_EQ(ownRole::number(ROLE_GOLD), gold - 600);
  EXPECT_EQ(textOf(guild(), Own::kExp), "0/400");
  EXPECT_TRUE(buttonOf(guild(), Own::kLeave)->isShown());  // while alone

  typeInto(guild(), "开张大吉");
  EXPECT_EQ(sent(CS_MSG_GUILD_NOTICE_MODIFY).at(0).guildnoticemodify().newnotice(), "开张大吉");
  EXPECT_TRUE(shows(guild(), "开张大吉"));

  go(guild(), Own::kMembers);
  EXPECT_FALSE(guild());
  invite("");
  EXPECT_EQ(readBox(), text("qingshurumingzi"));
  // The empty name was refused without a request, so the dialog is still there and has to be
  // closed by hand. This is also why the next invitation is found at(0).
  tapButton(panel<QNBangPaiEnlistSb>(), QNBangPaiEnlistSb::kClose);
  invite("名字有七个字的");
  readBox();
  EXPECT_EQ(sent(CS_MSG_GUILD_MEM_INVITE).at(0).guildmeminvite().name(), "名字有七个字的");
  for (const std::string name : {"一叶舟", "竹影清"}) {
    invite(name);
    EXPECT_EQ(readBox(), name + "加入了仙盟。");
  }
  EXPECT_EQ(textOf(members(), Members::kSize), "3/20");
  EXPECT_EQ(column(members(), Members::kName), (Texts{"顾清影", "竹影清", "一叶舟"}));
  // A promotion must also sort the list anew: the vice chief moves up to the place behind the
  // chief.
  act("一叶舟", Tips::kPromote);
  EXPECT_EQ(readBox(), "一叶舟已升为副盟主。");
  EXPECT_EQ(column(members(), Members::kName), (Texts{"顾清影", "一叶舟", "竹影清"}));
  act("一叶舟", Tips::kDemote);
  EXPECT_EQ(readBox(), "一叶舟已降为盟众。");
  act("竹影清", Tips::kKick);
  EXPECT_EQ(readBox(), "竹影清已被请出仙盟。");
  act("一叶舟", Tips::kHandOver);
  // "No" closes the question but leaves the popup open beneath it. That is why the second try taps
  // the popup directly instead of the row.
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(sent(CS_MSG_GUILD_CHIEF_ABDICATE).empty());
  tapMenu(popup(), Tips::kHandOver);
  // The box has to finish popping in before its button can be tapped.
  skip(0.4);
  tapMenu(box(), QNMessageBox::kYes);
  EXPECT_EQ(readBox(), "一叶舟成为了新的盟主。");
  EXPECT_EQ(column(members(), Members::kName), (Texts{"一叶舟", "顾清影"}));
  // The former chief is now below the new one and keeps no right over him. The tap on the notice
  // at the end checks the same loss in the other panel.
  EXPECT_EQ(guildButtonsOn("一叶舟"), 0);

  go(members(), Members::kClose);
  EXPECT_FALSE(members());
  EXPECT_TRUE(shows(guild(), "开张大吉"));
  tapButton(findFirst<EditBox>(guild()));
  EXPECT_FALSE(EditBox::getOpened());
}

TEST_F(Membership, ShowsTheOldNoticeAgainUntilTheNewOneIsTaken) {
  enterAs(GUILD_POSITION_CHIEF);
  // The server stays silent from here on, so the test alone decides when an answer comes.
  server.ignore(CS_MSG_GUILD_NOTICE_MODIFY);
  // An answer without a request must not put an empty or unsent text in place of the notice.
  receive(CS_MSG_GUILD_NOTICE_MODIFY);  // nobody has asked
  EXPECT_TRUE(shows(guild(), "每天记得"));
  typeInto(guild(), "开张大吉");
  EXPECT_TRUE(shows(guild(), "开张大吉"));
  // The new text is shown at once, on trust. After three seconds without an answer the old one
  // comes back, as nothing proves that the others can see the new one.
  skip(3.1);
  EXPECT_TRUE(shows(guild(), "每天记得"));
  EXPECT_FALSE(shows(guild(), "开张大吉"));
  // The answer carries no text. For this to work, the client must still hold what was typed even
  // after it has gone back to the old notice.
  receive(CS_MSG_GUILD_NOTICE_MODIFY);
  EXPECT_TRUE(shows(guild(), "开张大吉"));
}

TEST_F(Membership, PublishesANoticeAsItWasShown) {
  enterAs(GUILD_POSITION_CHIEF);
  // These are 30 characters. Whatever is typed beyond them is cut off.
  const std::string notice = "今晚八点守护仙树，八点半一起去千层塔，九点领奖，大家都要来吧";  // as long as one may be
  typeInto(guild(), notice + "，不来的扣贡献");
  EXPECT_TRUE(sent(CS_MSG_GUILD_NOTICE_MODIFY).empty());
  EditBox* field = findFirst<EditBox>(guild());
  EXPECT_EQ(textsOf(field), Texts{notice});
  // Typing past the limit again makes this return another one that cuts and shows, but doesn't
  // send. Only a return that finds the text unchanged publishes it, so players see the shortened
  // notice before it goes out.
  field->type("，不来的扣贡献");
  field->pressReturn();
  EXPECT_EQ(textsOf(field), Texts{notice});
  EXPECT_FALSE(shows(guild(), "每天记得")) << "the old one lies over the box";
  EXPECT_TRUE(sent(CS_MSG_GUILD_NOTICE_MODIFY).empty());
  field->pressReturn();
  const std::vector<CltMsgBody> published = sent(CS_MSG_GUILD_NOTICE_MODIFY);
  ASSERT_EQ(published.size(), 1u);
  EXPECT_EQ(published[0].guildnoticemodify().newnotice(), notice);
  EXPECT_TRUE(shows(guild(), notice));
}

TEST_F(Membership, ANoticeThatWasDoneGoesOutAlsoWithATapBeside) {
  enterAs(GUILD_POSITION_CHIEF);
  const std::string notice = "今晚八点守护仙树，八点半一起去千层塔，九点领奖，大家都要来吧";  // as long as one may be
  typeInto(guild(), notice + "，不来的扣贡献");
  // The first tap closes the field and sends the cut text. The second finds no open field, and the
  // count must stay at one.
  for (int twice = 0; twice < 2; ++twice) {
    tapButton(Vec2{400, 100});
    EXPECT_FALSE(EditBox::getOpened());
    EXPECT_EQ(sent(CS_MSG_GUILD_NOTICE_MODIFY).size(), 1u);
    EXPECT_TRUE(shows(guild(), notice));
  }
}

TEST_F(Membership, TakesConditionsUpToVipSix) {
  enterAs(GUILD_POSITION_CHIEF);
  go(guild(), Own::kMembers);
  tapButton(members(), Members::kConditions);
  // One more than allowed. The refusal keeps the dialog open, and it must also hold back touches
  // meant for the rows behind it.
  raise(QNBangPaiEnlistSet::kVip, 7);
  tapButton(panel<QNBangPaiEnlistSet>(), QNBangPaiEnlistSet::kSave);
  EXPECT_EQ(readBox(), text("viptoohigh"));
  tapRow(members(), "慕容雪");  // behind the dialog
  EXPECT_FALSE(popup());
  tapButton(panel<QNBangPaiEnlistSet>(), QNBangPaiEnlistSet::kClose);

  // Opened anew, the counters begin at level 1 and VIP 0 again. So six taps give exactly VIP 6 and
  // don't add to the seven from before, and two taps on the level give 3.
  tapButton(members(), Members::kConditions);
  raise(QNBangPaiEnlistSet::kVip, 6);
  raise(QNBangPaiEnlistSet::kLevel, 2);
  tapButton(panel<QNBangPaiEnlistSet>(), QNBangPaiEnlistSet::kSave);
  EXPECT_EQ(readBox(), text("setcontionsuccess"));
  const std::vector<CltMsgBody> saved = sent(CS_MSG_GUILD_JOIN_COND_MODIFY);
  ASSERT_EQ(saved.size(), 1u);
  EXPECT_EQ(saved[0].guildjoincondmodify().joinlevel(), 3u);
  EXPECT_EQ(saved[0].guildjoincondmodify().joinviplevel(), 6u);

  // Saved without touching a counter: the dialog doesn't take over the 3 and 6 just saved but
  // sends 1 and 0.
  tapButton(members(), Members::kConditions);
  tapButton(panel<QNBangPaiEnlistSet>(), QNBangPaiEnlistSet::kSave);
  const GuildJoinCondModifyRqst next = sent(CS_MSG_GUILD_JOIN_COND_MODIFY).back().guildjoincondmodify();
  EXPECT_EQ(next.joinlevel(), 1u) << "each time anew";
  EXPECT_EQ(next.joinviplevel(), 0u);
}

TEST_F(Membership, AllowsEachPositionItsOwn) {
  struct Rights {
    EGuildPosition position;
    long onVice, onMember;  // buttons of the popup
    bool notice, invite, conditions, leave;
  };
  // The chief gets four buttons over both others, the vice chief one over a plain member and none
  // over an equal, and a member none. Only the chief can't leave, and only he sets conditions.
  for (const Rights& may : {Rights{GUILD_POSITION_CHIEF, 4, 4, true, true, true, false},
                            {GUILD_POSITION_VICE_CHIEF, 0, 1, true, true, false, true},
                            {GUILD_POSITION_MEMBER, 0, 0, false, false, false, true}}) {
    SCOPED_TRACE(may.position);
    enterAs(may.position);
    EXPECT_EQ(buttonOf(guild(), Own::kLeave)->isShown(), may.leave);
    // Called directly and not by a tap. Without the right, a message must come instead of the
    // field, and an empty readBox() stands for no box at all.
    guild()->noticeButtonTapped();
    EXPECT_EQ(EditBox::getOpened() != nullptr, may.notice);
    EXPECT_EQ(readBox(), may.notice ? "" : text("zhaomubangzhongtishi"));
    if (may.notice) {
      EditBox::getOpened()->close();
      // With nothing typed, the button publishes what the field holds, which is the old notice.
      guild()->noticeButtonTapped();
      EXPECT_TRUE(sent(CS_MSG_GUILD_NOTICE_MODIFY).at(0).guildnoticemodify().newnotice().starts_with("每天记得"));
    }

    go(guild(), Own::kMembers);
    EXPECT_EQ(guildButtonsOn("慕容雪"), may.onVice);
    EXPECT_EQ(guildButtonsOn("唐小棠"), may.onMember);
    // The player's own row, which opens no popup in any position.
    tapRow(members(), "顾清影");
    EXPECT_FALSE(popup());
    tapButton(members(), Members::kInvite);
    EXPECT_EQ(readBox(), may.invite ? "" : text("zhaomubangzhongtishi"));
    if (may.invite) tapButton(panel<QNBangPaiEnlistSb>(), QNBangPaiEnlistSb::kClose);
    tapButton(members(), Members::kConditions);
    EXPECT_EQ(panel<QNBangPaiEnlistSet>() != nullptr, may.conditions);
    EXPECT_EQ(readBox(), may.conditions ? "" : text("zhinengbangzhucaozuo"));
  }

  // The novice guild is an exception to the rights above: even a vice chief can't change its
  // notice or see its members. Both are refused by the client, so no request goes out.
  enterAs(GUILD_POSITION_VICE_CHIEF, {}, "新手之家");
  typeInto(guild(), "我的地盘");
  EXPECT_EQ(readBox(), text("xinshougonggaoxiugaitips"));
  EXPECT_TRUE(shows(guild(), text("xinshougonggao")));
  tapButton(guild(), Own::kMembers);
  EXPECT_EQ(readBox(), text("xinshoubangpaichengyuan"));
  EXPECT_TRUE(requests().empty());
}

TEST_F(Membership, ListsAnOfflineChiefBelowAndLendsTheListToARoom) {
  enterAs(GUILD_POSITION_MEMBER, [](practice::Guild& own) { own.level = 10; });
  // Level 10 has no next level, so the experience needed is shown as 0.
  EXPECT_TRUE(textOf(guild(), Own::kExp).ends_with("/0"));
  // The same member list, but asked for by the model of the friends for its invitations. The
  // answer has to fill that list without opening the guild's members panel.
  model->friendModel->reqBangPaiMember();
  step();
  EXPECT_FALSE(members());
  ASSERT_EQ(model->friendModel->getInviteFriendNum(QNFriendModel::kOther), 5u);
  EXPECT_EQ(model->friendModel->getInviteFriendDataByIndex(0, QNFriendModel::kOther)->name, "韩山客");

  go(guild(), Own::kMembers);
  EXPECT_EQ(column(members(), Members::kName),
            (Texts{"慕容雪", "洛青衫", "顾清影", "温如玉", "唐小棠", "韩山客", "燕归来", "石惊天"}));
  tapButton(findFirst<QNMenu>(rowSaying(members(), "唐小棠"))->getQNMenuItem());  // the position is a link
  // A plain member gets no guild buttons. A friend is offered kDelete where others have kAdd, so
  // the two lists tell both cases apart.
  EXPECT_EQ(popupButtons(), (Ids{Tips::kLookUp, Tips::kBlackList, Tips::kWhisper, Tips::kAdd}));
  tapRow(members(), "洛青衫");  // a friend
  EXPECT_EQ(popupButtons(), (Ids{Tips::kLookUp, Tips::kDelete, Tips::kBlackList, Tips::kWhisper}));
  tapMenu(popup(), Tips::kWhisper);
  EXPECT_FALSE(members());
  EXPECT_TRUE(town()->getChildByTag(panelTags::kChat));
}

TEST_F(Membership, TellsAgesByTheCalendar) {
  constexpr int64_t kNow = 1'704'191'430;  // 2024-01-02 10:30:30
  // Moves the clock of the server, as the client sees it, to kNow. The difference already there is
  // kept and only corrected.
  model->serverTimeDiff += kNow - QNTime::getServerTime();
  const std::pair<int64_t, const char*> cases[] = {
      {-1800, "刚刚"},          {-3, "刚刚"},      {0, "刚刚"},         {30, "刚刚"},     {31, "1分钟前"},
      {1830, "30分钟前"},       {1831, "1小时前"}, {37830, "10小时前"}, {37831, "1天前"}, {3 * 86400, "3天前"},
      {365 * 86400, "365天前"},
  };
  // Borders are those of the clock, not of elapsed time. 1830 seconds back is 10:00:00, still this
  // hour, so 30 minutes; one second more is 9:59:59 and already an hour ago. Likewise 37830 is
  // midnight today and 37831 is yesterday. Up to 30 seconds, and for times in the future, it says
  // "just now".
  for (const auto& [seconds, told] : cases) EXPECT_EQ(guildTexts::age(kNow - seconds), told) << seconds;
}

TEST_F(Membership, NamesTheRewardsOfAGuild) {
  enterAdvanced();
  guildTexts::Items gift;
  for (const auto& [type, id] : {std::pair{ITEM_TYPE_PROPS, 2101u},
                                 {ITEM_TYPE_PROPS, 2001u},
                                 {ITEM_TYPE_GOLD, 0u},
                                 {ITEM_TYPE_YUELI, 0u},
                                 {ITEM_TYPE_TILI, 0u}}) {
    Item& item = *gift.Add();
    item.set_type(type);
    item.set_id(id);
    item.set_count(2);
  }
  // Props put a comma before themselves and experience doesn't, so the text may begin with a
  // comma. Gold and stamina leave nothing behind, not even a separator.
  EXPECT_EQ(guildTexts::rewards(gift), ",+2精铁,+2聚灵丹+2阅历");
}

TEST_F(Membership, ShowsTheFirstThreeEvents) {
  enterAs(GUILD_POSITION_MEMBER, [](practice::Guild& own) {
    // A tree that is fully grown gets no more water from the others, whose watering would add
    // events of its own.
    own.tree.growth = 100;  // nobody waters
    const auto sign = [](auto& event, const char* name, EGuildPosition position) {
      event.set_time(kStart / 1000 + 600);
      event.set_rolename(name);
      event.set_position(position);
      event.set_guildexpgain(7);
    };
    // The first two names hold what a format string or the markup of a text would act on. They
    // must come out as plain text, with the # replaced by its wide form.
    for (const char* name : {"%s%n", "1#s64玩家", "third", "fourth", "fifth"}) {
      GuildDigEvent& dig = *own.events.emplace_back().mutable_digevent();
      sign(dig, name, GUILD_POSITION_CHIEF);
      dig.set_ishire(false);
      for (const auto& [type, id] : {std::pair{ITEM_TYPE_PROPS, 2101u}, {ITEM_TYPE_GOLD, 0u}, {ITEM_TYPE_YUELI, 0u}}) {
        Item& item = *dig.add_itemreward();
        item.set_type(type);
        item.set_id(id);
        item.set_count(2);
      }
    }
    // The first entry now holds two events and fills two lines. With the second entry that makes
    // three, so "third" no longer has a place.
    GuildBeautyEvent& beauty = *own.events.front().mutable_beautyevent();
    sign(beauty, "甲", GUILD_POSITION_MEMBER);
    beauty.set_type(2);
    beauty.set_coppergain(5);
    beauty.set_beautyexpgain(6);
  });
  // The lines have the tags 452 down to 450, beginning with the first event.
  const auto line = [](int tag) { return textsOf(findFirst<QNUIEdit>(guild())->getChildByTag(tag)).at(0); };
  EXPECT_EQ(line(452), "刚刚 盟主 %s%n开垦灵田    得+2精铁+2阅历，仙盟经验+7");
  EXPECT_EQ(line(451), "刚刚 成员 甲与仙侍品茶    铜钱+5，好感+6");
  EXPECT_TRUE(line(450).starts_with("刚刚 盟主 1＃s64玩家"));
  EXPECT_FALSE(shows(guild(), "third"));
}

}  // namespace
