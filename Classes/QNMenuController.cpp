#include "QNMenuController.h"

#include "QNGlobal.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "module/common/QNLayout.h"

namespace {

constexpr int kBlackLayerZ = 19999;
constexpr int kWelcomeZ = 20000;

}  // namespace

bool QNMenuController::init() { return Layer::init(); }

void QNMenuController::update(float seconds) { Layer::update(seconds); }

void QNMenuController::welcomeNewRole() {
  if (getChildByTag(kWelcomeTag)) return;
  QNMessageBox* box = QNMessageBox::create({this, &QNMenuController::findFirstNpc});
  if (!box) return findFirstNpc();  // without its pictures the way on must not be missing too
  QNLayout::createBackGround(this, kBlackLayerTag, kBlackLayerZ, 200);
  box->setAnchor({0, 0});
  box->setPosition(QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, {0, 0}, this, true, true));
  addChild(box, kWelcomeZ, kWelcomeTag);
}

void QNMenuController::findFirstNpc() {
  QNLayout::destroyBackGround(this, kBlackLayerTag);
  Quen::Msg::CltMsg request;
  request.mutable_msgbody()->mutable_rolelogin()->set_roleid(QNGlobal::model()->getRoleId());
  Quen::sendMsg(request, Quen::Msg::CS_MSG_FIND_FIRST_NPC);
  // Later: the role walks to the stage object 1043000.
}
