/*
 * Keeps what the server last told about the offer and passes it on to the scene's icon and to the
 * panel, if it is open. The panel reads its values back from here, so the fields are set before it
 * is told to refresh.
 */
#include "module/FirstPay/QNFirstPayData.h"

#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/FirstPay/QNNewFirstPay.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/time/QNTime.h"

using namespace Quen::Msg;

namespace {

QNNewFirstPay* findPanel() { return hud::find<QNNewFirstPay>(panelTags::kFirstPay); }

}  // namespace

unsigned QNFirstPayData::getDueTier() const {
  // Tiers count from 1 and bits from 0: a state of 6, binary 110, has nothing for tier 1, so tier
  // 2 is returned.
  for (unsigned tier = 1; tier <= kTiers; ++tier) {
    if (canTake(tier)) return tier;
  }
  return 1;
}

void QNFirstPayData::showIcon() const {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || !endsAt_) return;
  // An offer with 600 seconds left at 1000 ends at 1600, so a scene entered at 1400 gets a timer
  // of 200.
  const int64_t left = *endsAt_ - QNTime::getLocalTime();
  scene->changeFirstPayIcon(left > 0);
  if (left > 0) scene->scheduleForFirstPayIcon(static_cast<float>(left));
}

void QNFirstPayData::reqFistPayData() { Quen::JustSendTheMsg(CS_MSG_FIRST_PAY_INFO); }

void QNFirstPayData::reqGetFirstPayAward(unsigned tier) {
  CltMsg request;
  request.mutable_msgbody()->mutable_firstpaygetrqst()->set_giftidx(tier);
  Quen::sendMsg(request, CS_MSG_FIRST_PAY_GET);
}

void QNFirstPayData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_FIRST_PAY_INFO && body.has_firstpayinforsp()) takeOffer(body.firstpayinforsp());
  if (message.getMsgId() == CS_MSG_FIRST_PAY_GET && body.has_firstpaygetrsp()) takeGift(body.firstpaygetrsp());
}

void QNFirstPayData::takeOffer(const FirstPayInfoRsp& offer) {
  QNModel::writeToLogFile("fistpay lefttime = %u", offer.lefttime());
  const bool runs = offer.lefttime() > 0;
  // An offer that is over leaves the stored time and gifts as they were, but endsAt_ becomes the
  // present moment, so showIcon finds 0 seconds left and switches the icon off.
  if (runs) {
    leftTime_ = offer.lefttime();
    giftState_ = offer.giftstate();
  }
  endsAt_ = QNTime::getLocalTime() + offer.lefttime();
  showIcon();

  QNNewFirstPay* panel = findPanel();
  if (!panel) return;
  if (!runs) return panel->remove();
  panel->updateTime();
  panel->chooseDueTier();
}

void QNFirstPayData::takeGift(const FirstPayGetRsp& gift) {
  // After an error the gifts and the panel's button stay as they were.
  if (gift.result() != 0) return notice::showText(hub().getTextByErrorCode(gift.result()));
  giftState_ = gift.giftstate();
  if (QNNewFirstPay* panel = findPanel()) panel->updateByGiftState();
}
