// The VIP panel and the rank lists.
#include "Pt/AwardBase.pb.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/payCharge/QNNewPayLayer.h"
#include "module/role/ranks/ListBoard.h"
#include "module/role/ranks/QNRankList.h"
#include "module/role/vip/QNVipViewLayer.h"
#include "module/role/vip/QNViplistView.h"
#include "support/game/Trading.h"

using namespace Quen::Msg;
using engine::TableView;
using practice::World;

class VipPanel : public WithPurse<> {
 protected:
  static QNVipViewLayer* vip() { return panel<QNVipViewLayer>(); }
  static QNMenuItem* daily() { return vip()->getChild<QNMenu>(QNVipViewLayer::kDailyButton)->getQNMenuItem(); }
  static QNMenuItem* once() { return vip()->getChild<QNMenu>(QNVipViewLayer::kOnceButton)->getQNMenuItem(); }
  static TableView* levels() { return findFirst<TableView>(vip()); }
  static int progress() { return findFirst<QNProgressBar>(vip())->getCurrentProgress(); }

  // Level and recharge are set in the world before the role arrives, so the panel shows them from
  // its first moment.
  void open(uint32_t level, uint32_t recharged) {
    arrive([=](World& world) { world.role().set_viplevel(level), world.role().set_recharge(recharged); });
    town()->enterVip();
    skip(0.4);
    ASSERT_TRUE(vip());
  }
};

TEST_F(VipPanel, GivesBothRewardsAndFollowsARisingLevel) {
  open(5, 48600);
  const uint64_t pills = owned(2001), wisdom = owned(2002);
  EXPECT_EQ(progress(), 75);
  // The index of a cell is the VIP level. Level 3 lies behind a role of level 5, so its bar is
  // full and neither of its rewards can be had.
  tapButton(levels()->getCell(3));
  EXPECT_TRUE(shows(vip(), "登堂入室"));
  EXPECT_EQ(progress(), 100);
  EXPECT_FALSE(daily()->isEnabled() || once()->isEnabled());

  tapButton(levels()->getCell(5));
  // Both rewards are tapped before a step is made, so the second tap must not be lost while the
  // first is under way.
  tapButton(daily());
  tapButton(once());
  step();
  EXPECT_EQ(owned(2001), pills + 5);
  EXPECT_EQ(owned(2002), wisdom + 5);
  EXPECT_FALSE(daily()->isEnabled() || once()->isEnabled());

  // From 5 to 10 with the panel open: the highlight has to move along by itself. The sum recharged
  // stays as it was, which is why the bar falls to 4.
  server.act([](World& world, practice::Reply& reply) { gain(world, reply, ROLE_ATTR_VIP_LEVEL, 5); });
  run(0.1);
  ASSERT_TRUE(levels()->getCell(10));
  EXPECT_EQ(levels()->getHighlighted(), 10);
  EXPECT_EQ(progress(), 4);
  // Today's reward of level 5 has been taken, but level 10 has its own: 5 + 10 make the 15 pills.
  tapButton(daily());
  EXPECT_EQ(owned(2001), pills + 15);
}

TEST_F(VipPanel, LeadsToRechargeAtLevelZero) {
  open(0, 0);
  // Level 0 has no reward of its own. The button for the single reward is hidden and the text
  // tells what level 1 would get each day.
  EXPECT_FALSE(once()->isShown());
  EXPECT_TRUE(shows(vip(), "贵宾1级每日可领"));
  tapCaption(text("vip_goto_recharge"));
  skip(0.4);
  EXPECT_FALSE(vip());
  EXPECT_TRUE(panel<QNNewPayLayer>());
}

TEST_F(VipPanel, ItsListOfProductsOrdersTheOneTapped) {
  arrive();
  QNViplistView* products = QNViplistView::create(QNViplistView::kProducts, 3);
  town()->addChild(products, 10003);
  server.ignore(CS_MSG_CHARGE_APPLY_ORDER_ID);
  tapButton(findFirst<QNMenuItem>(findFirst<TableView>(products)->getCell(1)));
  EXPECT_EQ(sent(CS_MSG_CHARGE_APPLY_ORDER_ID).size(), 1u);
  // The button in the row takes the tap for itself: the order goes out, and no row is highlighted,
  // which is what -1 means.
  EXPECT_EQ(findFirst<TableView>(products)->getHighlighted(), -1);
}

class RankLists : public WithPurse<> {
 protected:
  static QNRankList* ranks() { return panel<QNRankList>(); }
  // Null as long as no list is on show, so row() and worship() may be used just after a board has
  // been answered.
  static TableView* board() { return findFirst<TableView>(ranks()); }
  static engine::Node* row(int index) { return board()->getCell(index); }
  static bool saysOwn(const std::string& words) { return shows(ranks()->getChildByTag(QNRankList::kOwnMenu), words); }
  void choose(const char* caption) { tapCaption(text(caption)); }
  void worship(int index) { tapButton(buttonSaying(row(index), text("worship"))); }

  void open(const Preparation& prepare = {}) {
    arrive(prepare);
    reopen();
  }
  void reopen() {
    town()->closeAllLayerOnMainScene();
    step();
    town()->enterRankList();
    skip(0.4);
    ASSERT_TRUE(ranks());
  }

  // Delivers a board as if the server had sent it, whether or not it was asked for. A test can so
  // choose the type, the order of arrival and the own rank.
  void receiveBoard(Rank_Type type, int myRank, const std::vector<std::string>& names) {
    receive(CS_MSG_QRY_RANK_INFO, [&](SvrMsgBody& body) {
      RankInfoRsp& list = *body.mutable_rankinfo();
      list.set_ranktype(type);
      list.set_myrank(myRank);
      for (const std::string& name : names) {
        RankOneInfo& player = *list.add_rankinfos();
        // The new entry is already part of the size, so ids and ranks start at 1: of two names the
        // second gets rank 2 and appears in row 1.
        player.set_uid(list.rankinfos_size());
        player.set_rank(list.rankinfos_size());
        player.set_nick(name);
        player.set_level(1);
      }
    });
    step();
  }
};

TEST_F(RankLists, AskOnceForEachOfTheSevenBoards) {
  open();
  for (int round = 0; round < 2; ++round) {
    for (const char* job : {"role single", "role group", "role defend", "role control"}) {
      choose(job);
      EXPECT_FALSE(buttonSaying(ranks(), text("worship")) || saysOwn(text("commitMission")));
      // Of the four job boards just this one shows an own rank. Turning one side into a
      // std::string makes it a comparison of text, not of pointers.
      EXPECT_EQ(saysOwn(text("myRankNum")), job == std::string("role single"));
    }
    for (const char* tab : {"rankPower", "rankPVP", "rankLevel"}) {
      choose(tab);
      EXPECT_TRUE(buttonSaying(row(2), text("worship")));
      // Worship is offered for the first three places, the rows 0 to 2.
      EXPECT_FALSE(buttonSaying(row(3), text("worship")));
    }
  }
  std::vector<int> types;
  for (const CltMsgBody& request : sent(CS_MSG_QRY_RANK_INFO)) types.push_back(request.qryrankinfo().ranktype());
  // Two rounds visit each board twice, but the second round is served from what the panel has
  // kept, so each type was asked for once.
  EXPECT_EQ(types, (std::vector{1, 2, 3, 4, 5, 6, 7}));
  reopen();
  // What was kept goes with the panel. The new one asks again for the board it opens with, 7 + 1 =
  // 8.
  EXPECT_EQ(sent(CS_MSG_QRY_RANK_INFO).size(), 8u);
}

TEST_F(RankLists, CountTheWorshipForWhoGotIt) {
  open([](World& world) { world.role().set_level(8); });
  const uint32_t before = copper();
  const std::vector<std::string> first = textsOf(row(0));
  worship(1);
  expectNotice("worshipSuccess");
  EXPECT_EQ(copper(), before + 2000);

  // Scrolls away before the worship is counted on its row. The cell of row 1 may show somebody
  // else by then, who must not get the count; it has to appear in row 1 after scrolling back.
  tapButton(ranks()->getChildByTag(QNRankList::kOwnMenu)->getChildByTag(QNRankList::kMyRank));
  EXPECT_TRUE(shows(board()->getCells().back(), "顾清影"));
  skip(1.5);
  EXPECT_FALSE(shows(board(), "被膜拜1次"));
  board()->scrollToIndex(0);
  EXPECT_EQ(textsOf(row(0)), first);
  EXPECT_TRUE(shows(row(1), "被膜拜1次"));
  worship(1);
  ranks()->close();  // before it is counted
  // Lets the moment of counting pass with the panel gone.
  skip(2);
}

TEST_F(RankLists, RefuseWorshipOfOneselfAndBeyondTheCount) {
  open([](World& world) { world.role().set_level(80); });
  worship(0);
  expectNotice("worshipSelf");
  for (int i = 0; i < 3; ++i) {
    worship(2);
    expectNotice("worshipSuccess");
  }
  // The count of three must outlast the panel. The fourth try after reopening is refused without a
  // request, just like worship of oneself, so 3 were sent.
  reopen();
  worship(2);
  expectNotice("worshipTimeFull");
  EXPECT_EQ(sent(CS_MSG_RANK_WORSHIP).size(), 3u);
}

TEST_F(RankLists, PayEachAwardOnce) {
  open([](World& world) { world.role().set_level(80); });
  const uint32_t before = gold();
  EXPECT_TRUE(shows(ranks()->getChildByTag(QNRankList::kFirstAward), "元宝: 200"));
  choose("commitMission");
  expectNotice("rankAwardTip");
  choose("commitMission");
  // The second tap brings a box as well, which is merely closed here. The gold tells that the
  // award was paid once.
  box()->dismiss();
  EXPECT_EQ(gold(), before + 200);

  choose("rankPVP");
  choose("commitMission");
  expectNotice("rankAwardTip");
  EXPECT_EQ(sent(CS_MSG_PVP_RANK_AWARD).size(), 1u);
  // The PVP award adds 40 to the 200 from before: each of the two boards pays its own.
  EXPECT_EQ(gold(), before + 240);
}

TEST_F(RankLists, NameAlsoAwardsOfYueliAndStamina) {
  AwardBaseDict bundles;
  for (const uint32_t id : {622001, 622002, 622003, 622004}) {
    AwardBaseItem& bundle = *bundles.add_elements();
    bundle.set_baseid(id);
    // Two pairs of type and count are filled in, and they become the first and the second award on
    // the panel.
    bundle.set_num(2);
    bundle.set_type1(ITEM_TYPE_YUELI);
    bundle.set_count1(70);
    bundle.set_type2(ITEM_TYPE_TILI);
    bundle.set_count2(5);
  }
  // Written before open(), so that the panel already finds the changed bundles.
  write("xml/AwardBase.cfg", bundles.SerializeAsString());
  open([](World& world) { world.role().set_level(80); });
  EXPECT_TRUE(shows(ranks()->getChildByTag(QNRankList::kFirstAward), "阅历: 70"));
  EXPECT_TRUE(shows(ranks()->getChildByTag(QNRankList::kSecondAward), "体力: 5"));
}

TEST_F(RankLists, ShowWhatBelongsToTheBoardOnShow) {
  server.ignore(CS_MSG_QRY_RANK_INFO);
  open();
  choose("rankPower");
  // The answer for the level board comes while the power board is on show. It must not appear
  // there, but it is kept: choosing rankLevel later shows it without a third request.
  receiveBoard(RANK_TYPE_LEVEL, 20, {"甲", "乙"});
  EXPECT_FALSE(board() || saysOwn(text("myRankNum")));
  // A rank of 0 means that the role is not on the board.
  receiveBoard(RANK_TYPE_POWER, 0, {});
  EXPECT_TRUE(shows(ranks(), text("notInRank")));

  choose("rankLevel");
  EXPECT_TRUE(shows(row(1), "乙"));
  EXPECT_TRUE(saysOwn("我的排名：20"));
  EXPECT_TRUE(shows(ranks()->getChildByTag(QNRankList::kFirstAward), "铜钱: 10000"));
  EXPECT_EQ(sent(CS_MSG_QRY_RANK_INFO).size(), 2u);
  choose("rankPVP");
  receiveBoard(RANK_TYPE_PVP, 100'000, {"丙"});  // beyond the awards
  EXPECT_TRUE(saysOwn("我的排名：100000"));
  EXPECT_TRUE(shows(ranks(), text("PVP_Award") + ":") && saysOwn(text("commitMission")));
  choose("rankLevel");

  receiveBoard(static_cast<Rank_Type>(8), 3, {"丙"});
  EXPECT_TRUE(shows(row(0), "丙") && saysOwn("我的排名：3")) << "of an unknown type: shown, but not kept";
  choose("role single");
  // Changes to the job boards and back, so the level board is laid out from what was kept. The
  // list of unknown type must not have replaced it.
  choose("totalRank");
  EXPECT_TRUE(shows(row(1), "乙"));

  choose("rankPower");
  choose("getStronger");
  skip(0.3);
  EXPECT_FALSE(ranks());
}
