/*
 * Asks the server for the worship count and for prayers, and passes the answers on to the HUD and,
 * if it is open, the panel. The stored count is what a newly opened panel starts with.
 */
#include "module/jishen/QNJiShenData.h"

#include "QNMainScene.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/hud/QNMenuItemIconCtrl.h"
#include "module/jishen/QNJiShen.h"

using namespace Quen::Msg;

void QNJiShenData::reqJiShenCount() { Quen::JustSendTheMsg(CS_MSG_QRY_WORSHIP); }

void QNJiShenData::reqJishen(Wish wish) {
  CltMsg request;
  request.mutable_msgbody()->mutable_worshiprqst()->set_index(wish);
  Quen::sendMsg(request, CS_MSG_WORSHIP);
}

void QNJiShenData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_QRY_WORSHIP && body.has_worship()) {
    worshipCount_ = body.worship().count();
    showWorshipCount();
    if (auto* panel = hud::find<QNJiShen>(panelTags::kWorship)) panel->show(worshipCount_);
    const QNMainScene* scene = QNMainScene::get();
    if (scene && scene->getItemIconCtrl()) scene->getItemIconCtrl()->updateZhaoCaiItemIcon(worshipCount_ > 0);
  } else if (message.getMsgId() == CS_MSG_WORSHIP && body.has_worshiprsp()) {
    // The count is stored after a refusal too, though the panel then keeps its own. The HUD's
    // number is not touched here; the panel's `leave` brings it up to date.
    worshipCount_ = body.worshiprsp().count();
    auto* panel = hud::find<QNJiShen>(panelTags::kWorship);
    if (panel) panel->updateCount(body.worshiprsp().stat() == 0, worshipCount_);
  }
}

void QNJiShenData::showWorshipCount() const {
  QNLayout::setOnMenuIconNum(featureSteps::kWorship, static_cast<int>(worshipCount_));
}
