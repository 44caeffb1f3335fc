/*
 * Tests what the VIP level gives a role: how often a day limited actions are allowed, which
 * rewards can be fetched, and the names and texts for each level. A limit needs two things that
 * arrive separately, the level and the day's counts. setLevel() changes the level on the practice
 * server and has it asked for again, while counts grow locally with each update call until a
 * message from the server replaces them.
 */
#include "module/role/vip/QNVipData.h"

#include "Hub.h"
#include "PanelTags.h"
#include "Pt/QNPbDict.pb.h"
#include "QNMessageBox.h"
#include "engine/draw/Label.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "support/ManagerTest.h"

using namespace Quen::Msg;

// What the VIP level brings.
class Vip : public ManagerTest {
 protected:
  // Changing the server's world alone doesn't reach the game. The level arrives with the answer,
  // so settle() must come before any check.
  void setLevel(uint32_t level) {
    server.change([level](practice::World& world) { world.roles.find(kRole)->set_viplevel(level); });
    model->getPropertyInstance()->ReqAllInfo();
    settle();
  }
  // A missing box, a missing child and a child that is no label all give an empty text, so a
  // comparison fails instead of the test crashing.
  std::string textOf(const QNMessageBox* box) const {
    const auto* label = box ? dynamic_cast<engine::Label*>(box->getChildByTag(QNMessageBox::kText)) : nullptr;
    return label ? label->getText() : "";
  }
};

TEST_F(Vip, ADayAllowsSoMuch) {
  setLevel(3);
  // Pairs each kind of action with its limit at level 3 and with the methods that ask whether it
  // is allowed and that count it.
  const struct {
    VIP_CD_BUY_TYPE type;
    uint32_t limit;
    bool (QNVipData::*isAllowed)() const;
    void (QNVipData::*done)();
  } cases[] = {
      {VIP_BUY_TILI, 5, &QNVipData::getCanBuyTili, &QNVipData::updateBuyTiliCD},
      {VIP_RESET_TOWER, 2, &QNVipData::getCanResetSkyBattle, &QNVipData::updateResetSkyBattleCD},
      {VIP_RESET_HARD_COPY, 2, &QNVipData::getCanResetHinstance, &QNVipData::updateResetHinstanceCD},
      {VIP_REFRESH_MYSTERY_SHOP, 6, &QNVipData::getCanRefreshMysticalShop, &QNVipData::updateRefreshMysticalShopCD},
      {VIP_ENTER_MULTI_COPY, 3, &QNVipData::getCanEnterMutiCopy, &QNVipData::updateEnterMutiCopy},
      {VIP_TOWER_AWARD, 3, &QNVipData::getCanAwardSkyBattle, &QNVipData::updateSkyBattleAwardCD},
  };
  for (const auto& one : cases) {
    EXPECT_EQ(vip().getCDbuyCfg(one.type), one.limit);
    // With a limit of 2 the action is allowed twice, each time before it is counted, and refused
    // after the second count.
    for (uint32_t i = 0; i < one.limit; ++i) {
      EXPECT_TRUE((vip().*one.isAllowed)()) << one.type;
      (vip().*one.done)();
    }
    EXPECT_FALSE((vip().*one.isAllowed)()) << one.type;
  }
  // The price has risen with the five purchases above. With the counts set back it is 5 again.
  EXPECT_EQ(vip().getBuyTiliCost(), 30u);

  // The server knows better, though it can't have counted below nothing.
  receive(CS_MSG_ROLE_USE_COUNT_INFO, [](SvrMsgBody& body) {
    *body.mutable_roleusecountinfo() = practice::Day().used;
    // One of two resets is used up, so a single local update further down reaches the limit.
    body.mutable_roleusecountinfo()->set_towerresetcount(1);
    body.mutable_roleusecountinfo()->set_curtowerawardcount(-4);
  });
  for (const auto& one : cases) EXPECT_TRUE((vip().*one.isAllowed)()) << one.type;
  EXPECT_EQ(vip().getBuyTiliCost(), 5u);
  vip().updateResetSkyBattleCD();
  EXPECT_FALSE(vip().getCanResetSkyBattle());
}

TEST_F(Vip, AnAnswerWithoutCountsSaysThatNothingWasDoneToday) {
  setLevel(3);
  EXPECT_FALSE(vip().ensureCounts());
  receive(CS_MSG_ROLE_USE_COUNT_INFO);
  EXPECT_TRUE(vip().ensureCounts());
  for (int i = 0; i < 5; ++i) vip().updateBuyTiliCD();
  EXPECT_FALSE(vip().getCanBuyTili());
  // The message replaces the five purchases counted locally instead of adding to them.
  receive(CS_MSG_ROLE_USE_COUNT_INFO);  // of the next day
  EXPECT_TRUE(vip().getCanBuyTili());
}

TEST_F(Vip, TheDaysCountsMayComeBeforeTheRole) {
  vip().qryCDBuy();
  settle();
  setLevel(3);
  // Nothing is used yet, so the icon shows the whole limit of level 3, although the counts came
  // first.
  EXPECT_EQ(hudButtons().getOnMenuIconNum(buttonTags::kMysteryShop), 6);
}

TEST_F(Vip, BoxNamesTheLevelThatAllowsMore) {
  setLevel(3);
  // Without an argument the box names the next level, otherwise the one given.
  EXPECT_EQ(textOf(vip().doVipCDBuyFail()), "你现在是贵宾3级，达到4级后可以继续。");
  EXPECT_EQ(textOf(vip().doVipCDBuyFail(6)), "你现在是贵宾3级，达到6级后可以继续。");
  // No higher level can be named here. INT32_MAX is also the number where adding one for the next
  // level would overflow an int.
  for (const int top : {10, INT32_MAX}) {
    setLevel(top);
    EXPECT_EQ(textOf(vip().doVipCDBuyFail()), model->getString("vipCannotDoAnagin"));
    EXPECT_EQ(vip().getCDbuyCfg(VIP_BUY_TILI), 15u) << "who has paid for more keeps what is known";
  }
}

TEST_F(Vip, APatchedTableMayAllowMoreThanThisGameKnows) {
  QNPbDict table;
  std::ifstream limits(QUEN_PACK "/xml/VIP_cdbuy.pbd");
  ASSERT_TRUE(table.ParseFromIstream(&limits));
  for (QNPbElement& row : *table.mutable_elements()) {
    if (!row.has_value()) continue;
    QNPbElement& cell = *row.mutable_value()->add_elements();
    cell.set_key("VIP11");
    cell.set_text("25");
  }
  const std::string folder = engine::files::getWritablePath();
  // The temporary stream closes at the end of the statement, so the file is complete before the
  // login.
  std::ofstream(folder + "xml/VIP_cdbuy.pbd") << table.SerializeAsString();
  // The first folder wins, so the changed table hides the one in the pack, which still supplies
  // the other files.
  engine::files::setSearchPaths({folder, QUEN_PACK});
  logIn(kRole);
  // The table now ends at 11. Level 12 has no entry of its own and keeps the limit of 11.
  for (const uint32_t level : {11, 12}) {
    setLevel(level);
    EXPECT_EQ(vip().getCDbuyCfg(VIP_BUY_TILI), 25u) << level;
  }
}

TEST_F(Vip, BoxOfAnActionNamesTheFirstLevelWithAHigherLimit) {
  // At level 3 the tower's limit first rises at level 6, so the box names 6 rather than 4. At
  // level 9 a next level exists but allows no more resets, so the general text appears.
  const struct {
    uint32_t level;
    VIP_CD_BUY_TYPE type;
    std::string text;
  } cases[] = {
      {3, VIP_BUY_TILI, "你现在是贵宾3级，达到4级后可以继续。"},
      {3, VIP_RESET_TOWER, "你现在是贵宾3级，达到6级后可以继续。"},
      {9, VIP_RESET_TOWER, model->getString("vipCannotDoAnagin")},
      {10, VIP_BUY_TILI, model->getString("vipCannotDoAnagin")},
  };
  for (const auto& one : cases) {
    setLevel(one.level);
    EXPECT_EQ(textOf(vip().createLimitBox(one.type)), one.text) << one.level;
  }
}

TEST_F(Vip, Rewards) {
  setLevel(4);
  QNListener listener;
  vip().addListener(&listener);
  vip().reqVipData();
  // The list also holds the request made by setLevel(), because the record is first read here.
  EXPECT_EQ(getSent(), (std::vector<int>{CS_MSG_ROLE_ALL_INFO, CS_MSG_ROLE_USE_COUNT_INFO, CS_MSG_VIP_EVERY_REWARD_FLAG,
                                         CS_MSG_VIP_ONCE_RECV_LEV}));
  settle();
  EXPECT_TRUE(listener.isUpdate());
  EXPECT_TRUE(vip().getVipEveryButtonStatus());
  EXPECT_TRUE(vip().getVipOnceButtonStatus());
  EXPECT_EQ(vip().getStartVipLevel(), 4);

  vip().reqEveryReward();
  vip().reqOnceReward();
  settle();
  EXPECT_FALSE(vip().getVipEveryButtonStatus());
  EXPECT_FALSE(vip().getVipOnceButtonStatus());
  // The single reward belongs to a level, so a new level makes the button available again.
  setLevel(5);
  EXPECT_TRUE(vip().getVipOnceButtonStatus());

  // 11 isn't accepted, and the level stays 4.
  vip().setStartVipLevel(11);
  EXPECT_EQ(vip().getStartVipLevel(), 4);
}

TEST_F(Vip, Levels) {
  EXPECT_EQ(vip().getMoneyByVipLevel(3), 9800u);
  EXPECT_EQ(vip().getDescriptionByVipLevel(3), "登堂入室");
  EXPECT_TRUE(vip().getVipDescribeByVipLevel(3).starts_with("贵宾3级特权\n\n1. 每日可购买体力5次\n\n2."));
  const struct {
    VIP_REWARD_ENUMTYPE slot;
    const char* name;
    uint32_t id, count, type;
  } cases[] = {{VIP_DAILY_1, "聚灵丹", 2001, 3, 2}, {VIP_DAILY_2, "精铁", 2101, 15, 2},
               {VIP_ONCE_1, "悟道丹", 2002, 3, 2},  {VIP_ONCE_2, "天机符", 2103, 6, 2},
               {VIP_ONCE_3, "洗髓露", 2102, 9, 2},  {static_cast<VIP_REWARD_ENUMTYPE>(6), "", 0, 0, 0}};
  // The last case is a slot without a reward; it gives an empty name and zeros.
  for (const auto& one : cases) {
    EXPECT_EQ(vip().getRewardName(3, one.slot), one.name);
    EXPECT_EQ(vip().getRewardID(3, one.slot), one.id);
    EXPECT_EQ(vip().getRewardCount(3, one.slot), one.count);
    EXPECT_EQ(vip().getRewardType(3, one.slot), one.type);
  }
  EXPECT_EQ(vip().getMoneyByVipLevel(99), 0u);
}
