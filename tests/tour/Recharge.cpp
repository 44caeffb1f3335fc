/*
 * Looks at the first-pay gifts, the products and the question before an order, without ordering
 * anything. The second test feeds the client recharge messages with made-up opening days of the
 * server and pictures what the icon tells.
 */
#include "QNMessageBox.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/payCharge/QNNewPayLayer.h"
#include "support/game/Hud.h"
#include "tour/Chapter.h"

using namespace Quen::Msg;

namespace {

class RechargeTour : public WithHud<Chapter> {};

TEST_P(RechargeTour, LooksAtTheGiftsAndOrders) {
  enterAdvanced();
  tapHud(buttonTags::kFirstPay);
  skip(1.2);
  picture("firstPay");
  tapButton(panel<QNNewFirstPay>(), QNNewFirstPay::kLastTier);
  skip(1);
  picture("lastTier");
  tapButton(panel<QNNewFirstPay>(), QNNewFirstPay::kRecharge);
  skip(1);
  picture("products");
  tapCaption(text("Farmgoumai"));
  skip(1);
  picture("question");
  // After No the pay panel is still open and has to be closed by its own button.
  answer(QNMessageBox::kNo);
  tapButton(panel<QNNewPayLayer>(), QNNewPayLayer::kClose);
  EXPECT_FALSE(panel<QNNewPayLayer>());
}

// No menu holds that icon: another stands in for it.
TEST_P(RechargeTour, ShowsHowLongTheServersFirstDaysLast) {
  enterAdvanced();
  // Only the tag is changed, so whatever looks for the open-server button finds this one.
  town()->getMenuButton(buttonTags::kFirstPay)->setTag(buttonTags::kOpenServer);
  const auto openedBefore = [this](int64_t days) {
    receive(CS_MSG_RECHARGE_INFO, [days](SvrMsgBody& body) {
      RoleRechargeInfo& info = *body.mutable_rechargeinfo();
      info.set_money(0);
      info.set_isbuyfund(0);
      info.set_cangetfund(0);
      // kStart is divided by 1000 to get seconds, and each day takes off 86400. For 2 days that is
      // 172800 seconds earlier, for 9 days 777600.
      info.set_serverstarttime(static_cast<uint32_t>(kStart / 1000 - days * 24 * 3600));
    });
    skip(1.2);
  };
  openedBefore(2);
  picture("daysLeft");
  // Nine days lie past the opening period and two within it, so the pair shows both texts.
  openedBefore(9);
  picture("daysOver");
}

CHAPTER(RechargeTour);

}  // namespace
