/*
 * Works the friend list by touch and by server messages, and checks rows, popups and requests. A
 * change made in the list goes out as a request and is followed by a query for the list, whose
 * answer redraws the rows; that is why the helpers end with a step. Notices that somebody has
 * added the player take another way: they queue up as questions, and a yes sends a request and
 * opens the list. The later tests check which panel lies in front when several are open, and how
 * the list opens for invitations, for the guide and from the town.
 */
#include "practice/server/handlers/Friends.h"

#include "QNMessageBox.h"
#include "module/chat/QNNewChatLayer.h"
#include "module/friend/QNNewFriend.h"
#include "module/scene/QNSceneModel.h"
#include "module/team/QNRoomMgr.h"
#include "social/Social.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

class FriendList : public Social<> {
 protected:
  using Ids = std::vector<int>;
  using Tips = QNFriendTips;

  void SetUp() override {
    enterAdvanced([](practice::World& world) { world.ofRole<practice::Friends>().admired = true; });
  }
  static QNNewFriend* list() { return panel<QNNewFriend>(); }
  static Texts names() { return column(list(), QNNewFriend::kName); }  // from the bottom up
  // Drops what the opening itself sent, so that requests() holds just what the test causes
  // afterwards.
  void open() {
    tapHud(buttonTags::kFriends);
    forgetSent();
  }
  void add(const std::string& name) {
    typeInto(list(), name);
    tapButton(list(), QNNewFriend::kAdd);
    step();
  }
  // For rows of the list that is open: the tap on the row brings the popup, and the button is
  // looked for in that popup.
  void choose(const std::string& name, int button) {
    tapRow(list(), name);
    tapMenu(popup(), button);
    step();
  }
  // The ids from adding to listing, in the order sent: 1501 adds, 1502 deletes, 1503 blacklists,
  // 1504 asks for the list.
  Ids requests() { return sentOf(CS_MSG_FRIEND_ADD, CS_MSG_FRIEND_LIST); }
  // With 1 the player may be asked to add the other back; with 2 no box comes.
  void beAddedBy(const std::string& name, int what = 1) {
    receive(CS_MSG_FRIEND_NOTIFY, [&](SvrMsgBody& body) {
      body.mutable_friendnotify()->set_friendname(name);
      body.mutable_friendnotify()->set_rinfo(what);
    });
  }
};

TEST_F(FriendList, PutsThoseWhoAreOnlineOnTop) {
  open();
  receive(CS_MSG_FRIEND_LIST, [](SvrMsgBody& body) {
    for (const auto& [name, level, online] :
         {std::tuple{"a", 9, 1}, {"b", 70, 0}, {"c", 3, 1}, {"d", 9, 1}, {"e", 2, 0}}) {
      OneFriendItem& item = *body.mutable_frienditem()->add_friends();
      item.set_friendname(name);
      item.set_level(level);
      item.set_bonline(online);
      item.set_job(99);
      item.set_sex(1);
    }
  });
  // Read from the bottom: first the two offline, then those online, with the level rising in each
  // group. So "b" of level 70 lies below "c" of level 3, and "a" and "d", equal in level, keep the
  // order in which they came.
  EXPECT_EQ(names(), (Texts{"e", "b", "c", "a", "d"}));
  EXPECT_GT(rowSaying(list(), "d")->getPosition().y, rowSaying(list(), "b")->getPosition().y);
  EXPECT_EQ(rowSaying(list(), "b")->getChildByTag(QNNewFriend::kName)->getOpacity(), 100);
}

TEST_F(FriendList, AddsBlacklistsAndDeletes) {
  open();
  // An empty or blank name sends nothing, as the requests counted below show.
  add("");
  add(" ");
  add("独孤寒");
  EXPECT_TRUE(shows(list(), "独孤寒"));  // without scrolling
  EXPECT_EQ(names().back(), "独孤寒");
  choose("独孤寒", Tips::kBlackList);
  choose("洛青衫", Tips::kDelete);
  // Three changes, each followed by a query for the list, and nothing for the two names without
  // letters.
  EXPECT_EQ(requests(), (Ids{1501, 1504, 1503, 1504, 1502, 1504}));
  EXPECT_EQ(sent(CS_MSG_FRIEND_DELETE).at(0).frienditem().friendname(), "洛青衫");
  EXPECT_FALSE(rowSaying(list(), "独孤寒") || rowSaying(list(), "洛青衫"));

  tapButton(list(), QNNewFriend::kBlackTab);
  EXPECT_EQ(names(), (Texts{"酒中仙", "独孤寒"}));
  tapRow(list(), "酒中仙");
  // Somebody blacklisted can be looked up or added, but neither deleted nor whispered to.
  EXPECT_EQ(popupButtons(), (Ids{Tips::kLookUp, Tips::kAdd}));
  // Adding takes the name off the black list, so a name is on one list at a time.
  tapMenu(popup(), Tips::kAdd);
  step();
  EXPECT_EQ(names(), Texts{"独孤寒"});

  add("没有此人");
  EXPECT_EQ(notice(), "角色不存在。");
}

TEST_F(FriendList, LetsATapBesideThePopupThrough) {
  open();
  tapRow(list(), "慕容雪");
  ASSERT_EQ(popupButtons(), (Ids{Tips::kLookUp, Tips::kDelete, Tips::kBlackList, Tips::kWhisper}));
  // Holds on to the popup. Were it freed, a new one might get the same address and pass for it in
  // the comparison below.
  const Ptr<Tips> first(popup());
  tapButton(first->toWindow({100, 6}));  // its margin
  EXPECT_EQ(popup(), first.get());
  // One tap does two things: it closes the popup and still reaches the tab underneath.
  tapButton(list(), QNNewFriend::kBlackTab);
  EXPECT_FALSE(popup());
  EXPECT_EQ(names(), Texts{"酒中仙"});
}

TEST_F(FriendList, ARowThatIsTappedTwiceOnlyShowsWhatCanBeDoneWithWhom) {
  open();
  tapRow(list(), "慕容雪");
  EXPECT_EQ(textsOf(popup()->getChildByTag(Tips::kName)), Texts{"慕容雪"});
  // Taps where Delete stands as soon as the popup has appeared, as the second tap on a row might.
  // It must neither delete nor close anything; the same entry works through tapMenu() further on.
  tapButton(popup()->getChild<QNMenu>(Tips::kDelete)->getQNMenuItem());
  EXPECT_TRUE(popup());
  EXPECT_TRUE(requests().empty());
  tapMenu(popup(), Tips::kDelete);
  EXPECT_EQ(sent(CS_MSG_FRIEND_DELETE).size(), 1u);
}

TEST_F(FriendList, GivesWayToAWhisperAndToALook) {
  open();
  choose("慕容雪", Tips::kWhisper);
  EXPECT_FALSE(list());
  EXPECT_EQ(findFirst<EditBox>(panel<QNNewChatLayer>())->getText(), "对慕容雪说:");
  tapButton(panel<QNNewChatLayer>(), QNNewChatLayer::kClose);

  for (const int button : {Tips::kBlackList, Tips::kWhisper}) {  // on oneself
    if (!list()) open();
    tapRow(list(), "慕容雪");
    // Turns the open popup into one for the player herself, since her own name has no row to tap.
    popup()->setName("顾清影", Tips::kFriend);
    tapMenu(popup(), button);
    EXPECT_TRUE(requests().empty());
  }
  // The whisper to herself still closes the list, but no chat opens.
  EXPECT_FALSE(list() || panel<QNNewChatLayer>());

  step();
  open();
  choose("洛青衫", Tips::kLookUp);
  EXPECT_FALSE(list());
  EXPECT_EQ(sent(CS_MSG_OTH_PLY_EQUIPS_QRY).at(0).othplyequipsqryrqst().rolename(), "洛青衫");
}

TEST_F(FriendList, AddsBackTheOneInTheBox) {
  // Loads the lists without the panel. Whether a name is already a friend or blacklisted can't be
  // told before they are here.
  QNFriendModel::getFriendList();
  step();
  EXPECT_FALSE(list());
  beAddedBy("采菱", 2);
  EXPECT_FALSE(box());

  beAddedBy("慕容雪");
  // She is a friend already, so the box just brings the news, and its button sends no request.
  EXPECT_EQ(notice(), "慕容雪" + text("addFriends"));
  answer(QNMessageBox::kOk);
  beAddedBy("小莲");
  // Comes while the first box is open and has to wait for it. Closing that one declines, so the
  // single request is for the second name.
  beAddedBy("独孤寒");
  EXPECT_EQ(notice(), "小莲" + text("addedFriends"));
  answer(QNMessageBox::kClose);
  step();
  EXPECT_EQ(notice(), "独孤寒" + text("addedFriends"));
  answer(QNMessageBox::kOk);
  ASSERT_EQ(sent(CS_MSG_FRIEND_ADD).size(), 1u);
  EXPECT_EQ(sent(CS_MSG_FRIEND_ADD)[0].frienditem().friendname(), "独孤寒");
  EXPECT_TRUE(rowSaying(list(), "独孤寒"));
}

TEST_F(FriendList, ANoticeOverTheQuestionIsAnsweredFirst) {
  QNFriendModel::getFriendList();
  step();
  const std::string question = "独孤寒" + text("addedFriends");
  // Whichever button answers the notice, the question beneath must survive it. In the second pass
  // the question from the first is still open.
  for (const int button : {QNMessageBox::kOk, QNMessageBox::kClose}) {
    model->messageBox("notice", town());
    beAddedBy("独孤寒");
    step();
    ASSERT_EQ(notice(), "notice");
    answer(button);
    EXPECT_EQ(notice(), question);
  }
  EXPECT_TRUE(sent(CS_MSG_FRIEND_ADD).empty());
  answer(QNMessageBox::kOk);
  EXPECT_EQ(sent(CS_MSG_FRIEND_ADD).size(), 1u);
}

TEST_F(FriendList, ComesInFrontOfWhatIsOpenWhenSomebodyIsAddedBack) {
  tapHud(buttonTags::kMarket);
  beAddedBy("独孤寒");
  step();
  answer(QNMessageBox::kOk);
  skip(0.4);
  choose("独孤寒", Tips::kWhisper);
  EXPECT_FALSE(list());
  tapButton(panel<QNNewChatLayer>(), QNNewChatLayer::kClose);
  // Had the chat opened behind the market, the tap on its close button would have missed it and it
  // would still be there.
  EXPECT_TRUE(await([] { return !panel<QNNewChatLayer>(); }, 1)) << "it comes in front, too";
  EXPECT_TRUE(town()->getChildByTag(panelTags::kMarket));

  beAddedBy("小莲");
  step();
  // The list now opens half a second late, after the invitation's question is up. It must slide in
  // beneath that, or the answer No would not reach the box.
  server.delay(500);
  answer(QNMessageBox::kOk);
  town()->openInviteFriendMessageBox(ROOM_TYPE_MULTI_COPY, 0, "", QNRoomMgr::kLeave);
  ASSERT_TRUE(await([] { return list() != nullptr; }));
  skip(0.4);
  answer(QNMessageBox::kNo);
  EXPECT_FALSE(box()) << "a question stays in front";
}

TEST_F(FriendList, ShowsAPlayerInFrontOfWhatIsOpen) {
  tapHud(buttonTags::kMarket);
  beAddedBy("独孤寒");
  step();
  answer(QNMessageBox::kOk);
  skip(0.4);
  choose("独孤寒", Tips::kLookUp);
  skip(0.8);
  tapCaption(text("faqisiliao"));
  ASSERT_TRUE(panel<QNNewChatLayer>());
  tapButton(panel<QNNewChatLayer>(), QNNewChatLayer::kClose);
  EXPECT_TRUE(await([] { return !panel<QNNewChatLayer>(); }, 1)) << "it comes in front, too";
  EXPECT_TRUE(town()->getChildByTag(panelTags::kMarket));
}

TEST_F(FriendList, AsksAboutAFewOfACrowdAndNeverAboutTheBlackListed) {
  // He is on the black list, which isn't known yet. The question has to be held back until it is,
  // and then dropped.
  beAddedBy("酒中仙");  // before the lists are known
  step();
  step();
  EXPECT_FALSE(box());
  // Twenty names, each twice. One box is shown at a time, and just the first five names are asked
  // about, none of them again.
  for (int i = 0; i < 40; ++i) beAddedBy(std::to_string(i % 20));
  EXPECT_EQ(findAll<QNMessageBox>(stage()).size(), 1u);
  Texts asked;
  // The step after each answer lets the next box come up; the loop ends when none does.
  for (; box(); step()) {
    asked.push_back(notice());
    answer(QNMessageBox::kClose);
  }
  const std::string added = text("addedFriends");
  EXPECT_EQ(asked, (Texts{"0" + added, "1" + added, "2" + added, "3" + added, "4" + added}));
}

TEST_F(FriendList, OffersARoomThoseWhoAreOnline) {
  model->friendModel->open(QNFriendModel::kInviteFriends);
  skip(0.5);
  // The mode is used up by the opening, so the next one is not for inviting.
  EXPECT_EQ(model->friendModel->openMode, QNFriendModel::kNothing);
  EXPECT_EQ(names(), (Texts{"无名书生", "莫问剑", "温如玉", "秦小蛮", "洛青衫", "慕容雪"}));
  EXPECT_FALSE(buttonOf(list(), QNNewFriend::kBlackTab)->isShown());
  EXPECT_TRUE(buttonSaying(rowSaying(list(), "莫问剑"), text("invite")));
  // In this mode a row offers its invite button, and a tap on it brings no popup.
  tapRow(list(), "莫问剑");
  EXPECT_FALSE(popup());

  model->friendModel->reqBangPaiMember();  // without a guild
  EXPECT_TRUE(sent(CS_MSG_GUILD_MEM_LIST_QRY).empty());
}

TEST_F(FriendList, OpensWithANameAtTheEndOfItsGuide) {
  // The guide takes a name from the players standing nearby, so somebody has to be there first.
  ASSERT_TRUE(await([&] { return !model->sceneModel->getOtherPlayerName().empty(); }));
  // Sets the step by hand and calls what runs at the end of its effect, without playing the guide
  // up to there.
  town()->guideStep = 931;
  town()->guideEffectEndCallBack();
  ASSERT_TRUE(list());
  EXPECT_EQ(findFirst<EditBox>(list())->getText(), model->sceneModel->getOtherPlayerName());
}

TEST_F(FriendList, GrowsByAPlayerInTheTownWhoseFriendFollows) {
  enterNew();
  town()->openPlayerInfo("小莲", 2, 1, 8);
  tapCaption(text("addFriend"));
  step();
  EXPECT_TRUE(model->friendModel->isInFriendList("小莲"));
  // She adds the player in return, which brings the box some time after she has become a friend.
  EXPECT_TRUE(await([] { return town()->getChildByTag(panelTags::kAddBackBox); }));
}

}  // namespace
