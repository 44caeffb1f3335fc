// From a product's button to the ingots, and all the ways on which an order ends otherwise.

#include "RechargeTest.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNPayMessage.h"
#include "practice/server/Player.h"

using namespace Quen::Msg;

namespace {

using Orders = RechargeTest;

// The whole road of an order: the tapped row asks the server for an order number, Yes in the box
// hands price, name and number to the channel, and the channel's success is reported to the
// server, whose result brings the ingots.
TEST_F(Orders, ATapOnTheLastProductBringsIngotsAndAVipLevel) {
  enterAdvanced();
  tapHud(buttonTags::kRecharge);
  ASSERT_TRUE(shop());
  EXPECT_TRUE(shows(products()->getCell(0), "￥6.00"));
  EXPECT_FALSE(products()->getCell(7));
  // The table has cells only for rows in view, hence the null for row 7 above. The drag moves the
  // list by 540 - 40 = 500, which brings the last row and its button into being.
  drag(products()->toWindow({200, 40}), products()->toWindow({200, 540}));
  skip(2);
  ASSERT_TRUE(shows(products()->getCell(7), "6480元宝"));
  tapButton(findFirst<QNMenuItem>(products()->getCell(7)));

  const ChargeApplyOrderIDRqst wish = sent(CS_MSG_CHARGE_APPLY_ORDER_ID).at(0).chargeapplyorderidrqst();
  EXPECT_EQ(wish.productid(), "ingots.6480");
  EXPECT_EQ(wish.roleid(), kRole);
  EXPECT_EQ(wish.echargebusinesstype(), 3);
  EXPECT_EQ(notice(), text("buyornot"));
  answer(QNMessageBox::kYes);
  EXPECT_FALSE(shop());
  EXPECT_EQ(JavaMachine::getProperty("quen.paid"), "648.0 6480元宝 order1");

  // The channel reports from a thread of Java, so the message comes at no fixed step. Once it is
  // seen, the wait takes one more step, and the checks below rely on the result being there by
  // then.
  ASSERT_TRUE(awaitSent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS));
  EXPECT_EQ(sent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS)[0].clientnotifypaysuccess().orderid(), "order1");
  EXPECT_EQ(notice(), text("successExchange"));
  // The advanced role starts with 20,000, and 6,480 are bought.
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 26'480u);
  EXPECT_EQ(ownRole::number(ROLE_VIP_LEVEL), 7u);

  skip(4);
  // Reports the same success a second time. The server has credited order1 already and refuses, so
  // the tip changes while the gold must stay as it is.
  model->getPayDataMgr()->paySuccessInfoToServer();
  step();
  EXPECT_EQ(notice(), text("payFail")) << "an order is credited once";
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 26'480u);
}

// A result of 0 grants the cancel and 1 refuses it. The role is a parameter because the game must
// pass over an answer that is meant for another role.
void answerCancel(practice::Reply& reply, uint64_t role, uint32_t result) {
  ChargeCheckCancelRsp& answer = *reply.add().mutable_chargecheckcancelrsp();
  answer.set_roleid(role);
  answer.set_cancelresult(result);
}

// A result of 0 means that the order is credited, 1 that the check failed. Only role and result
// matter to the tests that use it.
void fillResult(SvrMsgBody& body, uint64_t role, uint32_t result) {
  body.mutable_chargecheckresultnotify()->set_roleid(role);
  body.mutable_chargecheckresultnotify()->set_chargeresult(result);
  body.mutable_chargecheckresultnotify()->set_productid("");
}

// The rows share one login and run in order, and some lean on the row before: the last two push a
// result without ordering anything, so the order they expect to be held is the one that "cancel of
// another role" left behind. Moving or removing a row can break its successors.
TEST_F(Orders, OtherRoads) {
  const auto refuse = [this](int button) {
    order(0);
    answer(button);
  };
  // The replaced answer stays in force for the rows that follow. Rows that need the server's usual
  // answer to a cancel must therefore stand before the first one that uses this.
  const auto refuseWithAnswer = [&](uint64_t role, uint32_t result) {
    server.answer(CS_MSG_CHARGE_CHECK_CANCEL,
                  [=](const CltMsg&, practice::World&, practice::Reply& reply) { answerCancel(reply, role, result); });
    refuse(QNMessageBox::kNo);
  };
  const auto pushResult = [this](uint64_t role, uint32_t result) {
    receive(CS_MSG_CHARGE_CHECK_RESULT, [=](SvrMsgBody& body) { fillResult(body, role, result); });
  };
  // For each road: how many cancels go to the server, which tip is shown (null for none), and
  // whether the game still holds an order number at the end. An order is let go only when its
  // cancel is granted to this very role.
  const struct {
    const char* name;
    std::function<void()> play;
    size_t cancels;
    const char* tip;
    bool holdsOrder;
  } roads[] = {
      {"no", [&] { refuse(QNMessageBox::kNo); }, 1, nullptr, false},
      {"close", [&] { refuse(QNMessageBox::kClose); }, 1, nullptr, false},
      {"refused order",
       [&] {
         town()->openPayCharge();
         // The server refuses 99. Besides showing the tip, the game sends a cancel, just as it
         // does when the player says no.
         model->getPayDataMgr()->reqDevelopPayload(99);
         run(0.1);
       },
       1, "ordererror", false},
      {"failed payment",
       [&] {
         // This stays set for the later rows too. They never get as far as paying, since they
         // answer No or only push a result.
         JavaMachine::setProperty("quen.payment", "fail");
         buy(0);
         awaitSent(CS_MSG_CHARGE_CHECK_CANCEL);
       },
       1, nullptr, false},
      {"refused cancel", [&] { refuseWithAnswer(kRole, 1); }, 1, "isOrdering", true},
      {"cancel of another role", [&] { refuseWithAnswer(kRole + 1, 0); }, 1, nullptr, true},
      {"failed check", [&] { pushResult(kRole, 1); }, 0, "payFail", true},
      {"result for another role", [&] { pushResult(kRole + 1, 0); }, 0, nullptr, true},
  };
  enterNew();
  town()->removeChildByTag(panelTags::kWelcome);
  for (const auto& road : roads) {
    SCOPED_TRACE(road.name);
    // Without this the cancels of earlier rows would be counted again.
    forgetSent();
    road.play();
    EXPECT_EQ(sent(CS_MSG_CHARGE_CHECK_CANCEL).size(), road.cancels);
    EXPECT_TRUE(sent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS).empty());
    EXPECT_EQ(notice(), road.tip ? text(road.tip) : "");
    EXPECT_EQ(!model->getPayDataMgr()->getOrderId().empty(), road.holdsOrder);
    // A new role has 100, and none of these roads may add to it or take from it.
    EXPECT_EQ(ownRole::number(ROLE_GOLD), 100u);
    // Time passes between the rows, because one that expects no tip follows one that shows
    // "isOrdering".
    skip(4);
  }
}

// With "wait" the channel keeps the payment open until the test reports its end. Meanwhile order2
// becomes the current order, yet the success belongs to order1, so the game has to remember the
// paid order apart from the current one.
TEST_F(Orders, ThePaidOrderIsNamedWhateverWasOrderedMeanwhile) {
  enterAdvanced();
  JavaMachine::setProperty("quen.payment", "wait");
  buy(0);
  order(1);
  // A No usually sends a cancel. Here it must not: the server could take it for order1, which is
  // just being paid.
  answer(QNMessageBox::kNo);
  ASSERT_EQ(model->getPayDataMgr()->getOrderId(), "order2");
  EXPECT_TRUE(sent(CS_MSG_CHARGE_CHECK_CANCEL).empty()) << "it names no order";

  // Nothing in this call says which order was paid. The number can come only from what the game
  // noted when the payment began.
  Java_com_bramblet_BrambletAndroid_morrowPaySuccess(nullptr, nullptr, nullptr);
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS).at(0).clientnotifypaysuccess().orderid(), "order1");
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 20'060u);
}

// Follows one question through the life of a payment: may a refused order send its cancel? Not
// while a payment is open or waits for its credit, but again once it is credited, has waited too
// long, or belongs to an earlier login.
TEST_F(Orders, ARefusedOneLeavesTheOneThatIsBeingPaid) {
  enterAdvanced();
  const auto countCancels = [this] { return sent(CS_MSG_CHARGE_CHECK_CANCEL).size(); };
  const auto getRefusal = [this] {
    model->getPayDataMgr()->reqOrder("none");
    step();
  };
  JavaMachine::setProperty("quen.payment", "wait");
  buy(0);
  getRefusal();
  EXPECT_EQ(countCancels(), 0u);
  Java_com_bramblet_BrambletAndroid_morrowPaySuccess(nullptr, nullptr, nullptr);
  run(0.1);
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 20'060u);
  getRefusal();
  EXPECT_EQ(countCancels(), 1u) << "it is paid";

  // From here on the server stays silent about a reported success, so the next payment is made but
  // never credited.
  server.ignore(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
  skip(4);
  buy(0);
  Java_com_bramblet_BrambletAndroid_morrowPaySuccess(nullptr, nullptr, nullptr);
  run(0.1);
  getRefusal();
  EXPECT_EQ(countCancels(), 1u) << "it is paid, but not credited";
  // The hold on cancels has an end, or one lost answer would block them for good. After 601 it has
  // lapsed, and the count goes from 1 to 2.
  skip(601);
  getRefusal();
  EXPECT_EQ(countCancels(), 2u) << "the result may never come";

  // A payment is left open across a new login. The messages are counted afresh after it, so the 1
  // below is the cancel that the old payment no longer holds back.
  buy(0);
  enterAdvanced();
  getRefusal();
  EXPECT_EQ(countCancels(), 1u) << "another role";
}

// The failure of a second payment must not cancel the first, neither while that is open nor while
// its credit is due. Only after the credit does a failure send its cancel.
TEST_F(Orders, AFailedPaymentLeavesAnEarlierOne) {
  enterAdvanced();
  JavaMachine::setProperty("quen.payment", "wait");
  const auto payAnotherInVain = [this] {
    buy(1);
    Java_com_bramblet_BrambletAndroid_morrowPayFail(nullptr, nullptr);
    run(0.1);
  };
  buy(0);
  payAnotherInVain();
  EXPECT_TRUE(sent(CS_MSG_CHARGE_CHECK_CANCEL).empty());
  server.ignore(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS);
  Java_com_bramblet_BrambletAndroid_morrowPaySuccess(nullptr, nullptr, nullptr);
  run(0.1);
  EXPECT_EQ(sent(CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS).at(0).clientnotifypaysuccess().orderid(), "order1");
  payAnotherInVain();
  EXPECT_TRUE(sent(CS_MSG_CHARGE_CHECK_CANCEL).empty()) << "it is not credited yet";
  // The server ignores the report, so its result is pushed by hand. It ends the wait for the
  // credit and frees the cancel.
  receive(CS_MSG_CHARGE_CHECK_RESULT, [](SvrMsgBody& body) { fillResult(body, kRole, 0); });
  skip(4);
  payAnotherInVain();
  EXPECT_EQ(sent(CS_MSG_CHARGE_CHECK_CANCEL).size(), 1u);
}

// The cancel that a failed payment sends names no order, so the server drops the one that the player is asked about.
TEST_F(Orders, NothingIsPaidThatAnUnansweredCancelMayHaveDropped) {
  // The orders count up: order1 is paid and fails, order2 is in the box meanwhile, order3 is
  // refused, order4 follows at once, and order5 comes after a pause. Only order1 and order5 reach
  // the channel.
  enterAdvanced();
  JavaMachine::setProperty("quen.payment", "wait");
  server.ignore(CS_MSG_CHARGE_CHECK_CANCEL);
  const auto orderAgainAnd = [this](int button) {
    tapButton(findFirst<QNMenuItem>(products()->getCell(1)));
    answer(button);
  };
  buy(0);
  order(1);
  Java_com_bramblet_BrambletAndroid_morrowPayFail(nullptr, nullptr);
  run(20);
  // Yes to order2 comes after the cancel that the failure sent. Although 20 have gone by, the
  // order may be gone, so nothing is paid.
  answer(QNMessageBox::kYes);
  ASSERT_TRUE(shop()) << "it stays open for another tap";
  orderAgainAnd(QNMessageBox::kNo);
  orderAgainAnd(QNMessageBox::kYes);  // at once
  EXPECT_EQ(JavaMachine::getProperty("quen.paid"), "6.0 60元宝 order1");
  run(4);
  orderAgainAnd(QNMessageBox::kYes);
  EXPECT_EQ(JavaMachine::getProperty("quen.paid"), "11.99 120元宝 order5") << "the answer may never come";
}

// A new list arrives while the panel shows the old one. The row must order what the player sees,
// ingots.60, and not "new". As the new list does not know that product, the Yes leads to no
// payment.
TEST_F(Orders, ARowOrdersWhatItShowsAndAnUnknownProductIsNotPaid) {
  enterAdvanced();
  town()->openPayCharge();
  receive(CS_MSG_CHARGE_ALL_PRODUCT,
          [](SvrMsgBody& body) { body.mutable_chargeallproductrsp()->add_chargeproductinfo()->set_productid("new"); });
  buy(0);
  EXPECT_EQ(sent(CS_MSG_CHARGE_APPLY_ORDER_ID).at(0).chargeapplyorderidrqst().productid(), "ingots.60");
  EXPECT_TRUE(shop());
  EXPECT_EQ(JavaMachine::getProperty("quen.paid"), "");
}

// The panel may be opened before the products are known. It is empty then, and must fill itself
// when the list arrives, without being reopened.
TEST_F(Orders, ProductsThatComeLateFillTheOpenPanel) {
  server.ignore(CS_MSG_CHARGE_ALL_PRODUCT);
  enterAdvanced();
  town()->openPayCharge();
  step();
  EXPECT_FALSE(products()->getCell(0));
  receive(CS_MSG_CHARGE_ALL_PRODUCT, [](SvrMsgBody& body) {
    for (const char* name : {"first", "second"}) {
      ChargeProductInfo& product = *body.mutable_chargeallproductrsp()->add_chargeproductinfo();
      product.set_productid(name);
      product.set_skuname(name);
      product.set_skuprice(600);
    }
  });
  EXPECT_TRUE(shows(products()->getCell(1), "second"));
  order(0);
  EXPECT_EQ(sent(CS_MSG_CHARGE_APPLY_ORDER_ID).at(0).chargeapplyorderidrqst().productid(), "first");
}

TEST_F(Orders, BoxesThatTellOfAShortageLeadHere) {
  enterAdvanced();
  model->payMessage->checkWithType(PAY_TREE, "", COST_GOLD, 0, 1'000'000, town(), {});
  answer(QNMessageBox::kYes);
  // The shop is closed in between, or the check at the end would be met by the panel that the
  // first box opened.
  tapButton(shop(), QNNewPayLayer::kClose);
  ASSERT_FALSE(shop());
  model->vipData->doVipCDBuyFail()->showOn(town());
  // In this box it is No that leads to the shop, unlike in the one above.
  answer(QNMessageBox::kNo);
  EXPECT_TRUE(shop());
}

// --- the store

using Store = RechargeTest;

TEST_F(Store, APurchaseIsCheckedByTheServerAndNeverLogged) {
  enterAdvanced();
  JavaMachine::setProperty("quen.payment", "store");
  buy(1);
  ASSERT_TRUE(awaitSent(CS_MSG_CHARGE_CHECK));
  const auto encoded = sent(CS_MSG_CHARGE_CHECK)[0].chargecheckrqst().googlechargecheckarginfoencode();
  GoogleChargeCheckArgInfo proof;
  ASSERT_TRUE(proof.ParseFromString(encoded.strencodedata()));
  // The packed proof in bytes: 29 of JSON and 18 of signature, each with one byte for its tag and
  // one for its length, so 31 + 20 = 51.
  EXPECT_EQ(encoded.uiencodedatalen(), 51u);
  EXPECT_EQ(proof.strcheckarg(), R"({"developerPayload":"order1"})");
  EXPECT_EQ(proof.strsignature(), "practice-signature");
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 20'120u);
  // Shows that the log does record the products, so the zero below is not merely that of an empty
  // log.
  EXPECT_EQ(log.count("skuPrice = 11.99, skuContent = 120元宝"), 1u);
  EXPECT_EQ(log.count("developerPayload") + log.count("practice-signature"), 0u);
}

TEST_F(Store, ACancelReachesTheServerAndARefundThePlayer) {
  enterAdvanced();
  JavaMachine::setProperty("quen.payment", "store");
  JavaMachine::setProperty("quen.store", "cancel");
  buy(0);
  EXPECT_TRUE(awaitSent(CS_MSG_CHARGE_CHECK_CANCEL));
  // A refund comes after the purchase was begun, and the player is told. The gold stays at 20,000
  // through both.
  JavaMachine::setProperty("quen.store", "refund");
  buy(0);
  EXPECT_TRUE(awaitJava([&] { return notice() == text("payFail"); }));
  EXPECT_EQ(ownRole::number(ROLE_GOLD), 20'000u);
}

TEST_F(Store, ShortAndMissingArraysReadAsEmptyAndNoRoleIsNoHarm) {
  JNIEnv* env = JavaMachine::env();
  const jclass string = env->FindClass("java/lang/String");
  // NewObjectArray puts the given "a" into both places. There are two ids but one price and no
  // contents, so the second row has to do without a price.
  const jobjectArray ids = env->NewObjectArray(2, string, env->NewStringUTF("a"));
  const jobjectArray prices = env->NewObjectArray(1, string, env->NewStringUTF("6"));
  Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuPriceInfo(env, nullptr, ids, prices, nullptr);
  // The ids decide how many rows there are: without them nothing is listed, although the other two
  // arrays hold entries. The two rows counted below come from the first call alone.
  Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuPriceInfo(env, nullptr, nullptr, ids, ids);
  Java_org_googlePlayBilling_QuenGoogleBilling_sendSkuInfo(env, nullptr, nullptr, nullptr);
  Java_org_googlePlayBilling_QuenGoogleBilling_cancelOrder(env, nullptr);
  Java_org_googlePlayBilling_QuenGoogleBilling_notifyDevelopersRefund(env, nullptr);
  runEmptyScene();
  EXPECT_EQ(log.count("skuId = "), 2u);
  EXPECT_EQ(log.count("skuId = a, skuPrice = , skuContent = "), 1u);
  EXPECT_EQ(log.count(" done"), 3u);
  EXPECT_EQ(log.count("dropped: no role is logged in"), 2u) << "the purchase and the cancelled order";
  EXPECT_FALSE(box());
}

// --- the VIP page

class VipPage : public RechargeTest {
 protected:
  // Level and recharge are set in the server's world before the login, so the page gets them the
  // usual way. It returns nothing because ASSERT_TRUE can stand only in a void function.
  void open(uint32_t level, uint32_t recharged) {
    enterAdvanced([=](practice::World& world) {
      world.role().set_viplevel(level);
      world.role().set_recharge(recharged);
    });
    town()->openPayCharge();
    ASSERT_TRUE(shop());
  }
  static std::string says(int tag) { return textOf(shop(), tag); }
  static int percent() { return findFirst<QNProgressBar>(shop())->getCurrentProgress(); }
};

TEST_F(VipPage, ShowsTheWayToTheNextLevelAndStopsAtTheFirstPage) {
  // 750 recharged are shown as 75, a tenth. Of the 300 needed that is 75 × 100 / 300 = 25 percent.
  open(1, 750);
  EXPECT_EQ(says(QNNewPayLayer::kRecharged) + says(QNNewPayLayer::kNeeded), "75/300");
  EXPECT_EQ(percent(), 25);
  EXPECT_EQ(says(QNNewPayLayer::kFirstPrivilege + 1), "重置精英副本");
  EXPECT_EQ(says(QNNewPayLayer::kFirstPrivilegeValue), "3");
  for (int i = 0; i < 2; ++i) tapButton(shop(), QNNewPayLayer::kPreviousPage);
  EXPECT_EQ(says(QNNewPayLayer::kPageNumber), "0");
  EXPECT_EQ(says(QNNewPayLayer::kFirstPrivilegeValue), "2");
  EXPECT_EQ(says(QNNewPayLayer::kVipLevel), "1");

  // The level rises while page 0 is open. The panel must refresh in place and not jump to the page
  // of the new level, whose need would be another.
  server.act([](practice::World& world, practice::Reply& reply) { gain(world, reply, ROLE_ATTR_VIP_LEVEL, 1); });
  step();
  EXPECT_EQ(says(QNNewPayLayer::kNeeded), "/60") << "of the page that is shown";
}

TEST_F(VipPage, OpensAtTheTopLevelWithAFullBar) {
  open(10, 1'000'000);
  EXPECT_EQ(percent(), 100);
  tapButton(shop(), QNNewPayLayer::kNextPage);
  EXPECT_EQ(says(QNNewPayLayer::kPageNumber), "10");
  // Had the product wrapped to 4, the bar would be all but empty instead of full.
  open(3, 42'949'673);  // times 100 it is 4 in 32 bits
  EXPECT_EQ(percent(), 100);
}

}  // namespace
