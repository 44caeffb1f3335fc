// The first pay, and the activity of a server's first days.

#include "QNPbController.h"
#include "QNSceneController.h"
#include "RechargeTest.h"
#include "engine/base/Notifications.h"
#include "module/FirstPay/QNFirstPayData.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/time/QNTime.h"
#include "module/openServerSale/QNOpenSercerData.h"

using namespace Quen::Msg;

namespace {

// In seconds, like the server times that it is added to.
constexpr int64_t kDay = 24 * 3600;

// The helpers look panel and icon up anew on each call, so a test sees at once when they have
// gone. `canTake` needs the panel to be open.
class FirstPay : public RechargeTest {
 protected:
  static QNNewFirstPay* offer() { return panel<QNNewFirstPay>(); }
  static engine::Node* icon() { return town()->getMenuButton(buttonTags::kFirstPay); }
  static bool canTake() { return buttonOf(offer(), QNNewFirstPay::kTake)->isEnabled(); }
  void open() {
    tapHud(buttonTags::kFirstPay);
    // A failed ASSERT leaves just this helper; the test itself goes on.
    ASSERT_TRUE(offer());
  }
};

TEST_F(FirstPay, ARechargeUnlocksTheTiersAndEachGiftIsGivenOnce) {
  enterAdvanced([](practice::World& world) { world.role().set_recharge(0); });
  open();
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kAmount), "100");
  EXPECT_FALSE(canTake());
  tapButton(offer(), QNNewFirstPay::kRecharge);
  EXPECT_FALSE(offer());
  ASSERT_TRUE(shop());
  // 680 lies between the tiers of 500 and 1000, so two gifts become due and the last one doesn't.
  buy(3);  // 680 ingots
  ASSERT_TRUE(awaitSent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS));
  skip(4);

  // Counted before the first gift, so that the check below notices a gift given twice.
  const uint32_t pills = model->packageModel->getItemNums(2001);
  open();
  tapButton(offer(), QNNewFirstPay::kTake);
  EXPECT_FALSE(offer());
  EXPECT_EQ(sent(CS_MSG_FIRST_PAY_GET).at(0).firstpaygetrqst().giftidx(), 1u);
  // Asks for the same gift again, past the panel, which has closed. The pills must still grow by 5
  // and not by 10.
  model->getFirstPayData()->reqGetFirstPayAward(1);
  step();
  EXPECT_EQ(model->packageModel->getItemNums(2001), pills + 5);
  skip(4);  // it says that the second one was refused
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 20'780u);

  open();
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kAmount), "500") << "the tier that is due";
  EXPECT_TRUE(canTake());
  // Neither can be taken: the first tier's gift is already given, and the last tier needs 1000.
  for (const int tier : {QNNewFirstPay::kFirstTier, QNNewFirstPay::kLastTier}) {
    tapButton(offer(), tier);
    EXPECT_FALSE(canTake());
  }
  tapButton(offer(), QNNewFirstPay::kFirstTier + 1);
  tapButton(offer(), QNNewFirstPay::kTake);
  EXPECT_EQ(sent(CS_MSG_FIRST_PAY_GET).back().firstpaygetrqst().giftidx(), 2u);
}

TEST_F(FirstPay, ARefusedGiftSaysWhy) {
  // Enough for the gifts to be due, so the button is enabled and the refusal comes from the
  // server.
  enterAdvanced([](practice::World& world) { world.role().set_recharge(1000); });
  server.answer(CS_MSG_FIRST_PAY_GET, [](const CltMsg&, practice::World&, practice::Reply& reply) {
    reply.add().mutable_firstpaygetrsp()->set_result(0x18002);
  });
  open();
  tapButton(offer(), QNNewFirstPay::kTake);
  EXPECT_EQ(notice(), "现在没有可以领取的奖励。");
  skip(4);
  open();
  // A refused gift isn't marked as taken, so it can be asked for again.
  EXPECT_TRUE(canTake());
}

TEST_F(FirstPay, ItsAnswerChoosesTheTierThatIsDueUnlessThePlayerHas) {
  enterAdvanced([](practice::World& world) { world.role().set_recharge(1000); });
  // With the first gift gone, the tier of 500 is the next one due, and the panel must open on it.
  model->getFirstPayData()->reqGetFirstPayAward(1);
  step();
  server.change([](practice::World& world) { world.role().set_recharge(5000); });
  open();
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kAmount), "500");
  EXPECT_TRUE(canTake());
  tapButton(offer(), QNNewFirstPay::kClose);

  // Holds the answer back, so that the player's choice comes before it.
  server.stall();
  open();
  tapButton(offer(), QNNewFirstPay::kLastTier);
  server.resume();
  run(0.1);
  // The late answer would choose 500, as above, but must leave the player's own choice alone.
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kAmount), "1000");
}

TEST_F(FirstPay, SlotsShowOnlyTheChosenTier) {
  enterAdvanced();
  open();
  // The fuller tier comes first, so that anything it leaves behind in the slots shows up when the
  // smaller one is chosen.
  tapButton(offer(), QNNewFirstPay::kLastTier);
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kFirstCount + 4), "500");
  EXPECT_EQ(findAll<QNQualityLayer>(offer()).size(), 3u);
  tapButton(offer(), QNNewFirstPay::kFirstTier);
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kFirstName), "聚灵丹");
  // Two texts joined, so the result is empty just when both of them are.
  EXPECT_EQ(textOf(offer(), QNNewFirstPay::kFirstCount + 4) + textOf(offer(), QNNewFirstPay::kFirstName + 3), "");
  EXPECT_EQ(findAll<QNQualityLayer>(offer()).size(), 1u);
}

TEST_F(FirstPay, IconAndPanelGoAtTheOffersEnd) {
  // The offer lasts three days from the role's creation. This role was created ten seconds less
  // than that ago, so the end falls within the test.
  enterAdvanced(
      [](practice::World& world) { world.role().set_createtime(static_cast<uint32_t>(world.now() - 3 * kDay + 10)); });
  open();
  skip(5);
  EXPECT_TRUE(offer() && icon());
  skip(4);
  EXPECT_FALSE(offer());
  EXPECT_FALSE(icon());
  // The icon is gone and can't be tapped, so the town is asked directly. The short run leaves time
  // for the server's answer to close the panel.
  town()->enterFirstPay();
  run(0.1);
  EXPECT_FALSE(offer()) << "the server says that it is over";
}

TEST_F(FirstPay, TheIconGoesAlsoInAnotherTown) {
  // Thirty seconds are left this time, enough to change towns before the offer ends.
  enterAdvanced(
      [](practice::World& world) { world.role().set_createtime(static_cast<uint32_t>(world.now() - 3 * kDay + 30)); });
  // Always a town other than the present one, so that the switch really happens.
  const int next = town()->getSceneId() == 12 ? 10 : 12;
  QNSceneController::switchSceneById(next);
  // There may be no town during the switch, hence the test of `town()` before it is used.
  ASSERT_TRUE(await([=] { return town() && town()->isOnStage() && town()->getSceneId() == next; }));
  skip(2);
  EXPECT_TRUE(icon());
  skip(30);
  EXPECT_FALSE(icon());
}

// Drives the activity's data directly: the tests move the client's idea of the server's time and
// hand it messages as if they had been received.
class OpenServer : public RechargeTest {
 protected:
  static constexpr uint32_t kMidnight = 1'699'574'400;  // 2023-11-10 in Greenwich
  const QNOpenServerData::State& state() const { return model->openServerData->getState(); }

  // Shifts the offset by what is missing, so the clock shows `moment` now and runs on from there.
  // If it shows 1000 and 1600 is wanted, the offset grows by 600.
  void setServerTime(int64_t moment) { model->serverTimeDiff += moment - QNTime::getServerTime(); }
  // Hands over a recharge message whose sums are 1, 2, 3 and so on up to `sums`; with 0 the list
  // stays empty.
  void tell(uint32_t start, uint32_t sums = 0) {
    CCSvrMsg message;
    message.message().mutable_msghead()->set_msgid(CS_MSG_RECHARGE_INFO);
    RoleRechargeInfo& info = *message.message().mutable_msgbody()->mutable_rechargeinfo();
    info.set_serverstarttime(start);
    for (uint32_t i = 1; i <= sums; ++i) info.add_accrecharge(i);
    model->openServerData->process(message);
  }
};

TEST_F(OpenServer, TheDaysCountFromTheServersOwnDate) {
  enterAdvanced();
  EXPECT_NE(state().serverStartTime, 0u) << "it is pushed after the login";
  // In Greenwich this is still the 9th, at 23:00. The seven days must count from the 10th all the
  // same: running one second before `kMidnight` + 7 days, over at that moment.
  const uint32_t lateEvening = kMidnight - 3600;
  setServerTime(kMidnight + 7 * kDay - 1);
  tell(lateEvening, 25);
  EXPECT_FALSE(state().over);
  setServerTime(kMidnight + 7 * kDay);
  tell(lateEvening, 1);
  EXPECT_TRUE(state().over);
  // Of the 25 sums sent first, 20 are kept, and the later message with a single sum doesn't
  // shorten the list.
  EXPECT_EQ(state().accRecharge.back(), 20u);
}

TEST_F(OpenServer, ItsIconCountsDownAndThenSaysThatItIsOver) {
  enterAdvanced();
  // A bare node with the button's tag, so the texts found under it can come just from the
  // countdown.
  engine::Node* icon = engine::Node::create();
  town()->getChildByTag(panelTags::kTopMenu)->addChild(icon, 0, buttonTags::kOpenServer);
  setServerTime(kMidnight + 7 * kDay - 3);
  tell(kMidnight);
  // Told twice on purpose: a second message must not add a second countdown, and the comparison
  // below allows one text.
  tell(kMidnight);
  skip(1);
  EXPECT_EQ(textsOf(icon), std::vector<std::string>{"00:00:02"});
  skip(2);
  EXPECT_EQ(textsOf(icon), std::vector<std::string>{text("isEnd")});
}

TEST_F(OpenServer, ItsRequestsNameWhatTheyAskFor) {
  // Set before the login, so that the practice server leaves these requests alone and the test
  // looks just at what was sent.
  for (const int id : {CS_MSG_GET_RECHARGE_AWARD, CS_MSG_GET_RECHARGE_RANK_AWARD, CS_MSG_BUY_FUND, CS_MSG_GET_FUND}) {
    server.ignore(id);
  }
  enterAdvanced();
  QNOpenServerData& activity = *model->openServerData;
  // Four different numbers, so that a mixed-up request would show. The two fund requests share a
  // body field and differ by their message id.
  activity.reqChargeAward(1);
  activity.reqChargeRankAward(2);
  activity.buyFund(3);
  activity.getFund(4);
  step();
  EXPECT_EQ(sent(CS_MSG_GET_RECHARGE_AWARD).at(0).rechargeaward().nindex(), 1u);
  EXPECT_EQ(sent(CS_MSG_GET_RECHARGE_RANK_AWARD).at(0).rechargerankaward().nrank(), 2u);
  EXPECT_EQ(sent(CS_MSG_BUY_FUND).at(0).fund().nindex(), 3u);
  EXPECT_EQ(sent(CS_MSG_GET_FUND).at(0).fund().nindex(), 4u);
}

TEST_F(OpenServer, KeepsTheFirstThreeRanksThatMakeSense) {
  enterAdvanced();
  int posts = 0;
  engine::notifications::observe(QNOpenServerData::kRankChanged, [&posts](engine::Ref*) { ++posts; });
  // Getting an award makes the client ask for the recharge information again, which the count
  // below confirms.
  receive(CS_MSG_GET_RECHARGE_AWARD);
  step();
  EXPECT_EQ(sent(CS_MSG_RECHARGE_INFO).size(), 1u);
  // Kept from the server's own ranking, to be compared after the next message.
  const std::string third = state().top[2].name;
  EXPECT_NE(third, "");

  receive(CS_MSG_RECHARGE_RANK_INFO, [](SvrMsgBody& body) {
    // Three entries are dropped: the first has role id 0, the second no name, the third a rank
    // beyond 3. The last two fill places 0 and 1 in the order they came, in spite of their ranks 2
    // and 0, and place 2 keeps its former name.
    for (const QNOpenServerData::Ranked& one : std::initializer_list<QNOpenServerData::Ranked>{
             {0, "nobody", 1}, {5, "", 1}, {6, "fourth", 4}, {7, "甲", 2}, {8, "乙", 0}}) {
      RechargeRankInfo& info = *body.mutable_rechargerankinforsp()->add_rankinfo();
      info.set_roleid(one.roleId);
      info.set_rolename(one.name);
      info.set_rank(one.rank);
    }
  });
  EXPECT_EQ(state().top[0].name + state().top[1].name + state().top[2].name, "甲乙" + third);
  EXPECT_EQ(posts, 2);
}

}  // namespace
