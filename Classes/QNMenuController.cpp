#include "QNMenuController.h"

#include <algorithm>
#include <array>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "QNSceneController.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/gameHelper/QNSetup.h"
#include "module/model/QNSocketController.h"
#include "module/scene/QNStagePlayerInfo.h"

using namespace engine;

namespace {

constexpr int kHudZ = 9999;
constexpr int kHudPriority = 99;
constexpr int kBlackLayerZ = 19999;
constexpr int kWelcomeZ = 20000;
constexpr uint32_t kFirstNpc = 1043000;  // the stage object

}  // namespace

// What is missing here leaves a gap, no more: the scene needs its frame update.
bool QNMenuController::init() {
  if (!Layer::init()) return false;
  for (const char* sheet :
       {"gameUI/mainUI.plist", "gameUI/role/roleHead/roleHeadIcon.plist", "Equip.plist", "items.plist"}) {
    frames::load(sheet);
  }
  initMap();
  scheduleUpdate();
  return true;
}

void QNMenuController::update(float seconds) { Layer::update(seconds); }

// The buttons hang at the plate's right side, each by its own upper right corner.
void QNMenuController::initMap() {
  Sprite* plate = Sprite::createWithFrame("MainMapBg.png");
  if (QNModel::breakIf(!plate)) return;
  const Size size = plate->getContentSize();
  plate->setAnchor({1, 1});
  plate->setPosition(getContentSize().width, getContentSize().height);
  plate->setScale(QNLayout::getRate());
  plate->setVisible(QNGlobal::model()->getNextSceneId() < QNMainScene::kWorldBossScene);  // towns and fields only
  addChild(plate, kHudZ, kCornerTag);

  const auto addButton = [this, plate](const char* picture, void (QNMenuController::*onTap)(), Vec2 corner) {
    QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame(picture), nullptr, "", {this, onTap});
    if (QNModel::breakIf(!menu)) return;
    menu->setTouchPriority(kHudPriority);
    menu->setAnchor({1, 1});
    menu->setPosition(corner);
    plate->addChild(menu);
  };
  addButton("MainMapTouchArea.png", &QNMenuController::enterMap, {size.width, size.height});
  Label* name = Label::create(sceneName, QNLabelTTF::kPlainFont, 24);
  name->setPosition(size.width / 2, size.height / 2 + 10);
  plate->addChild(name);
  addButton("setupBtn.png", &QNMenuController::shareCallBack, {size.width - 12, 0});
  // Later: to its left the mail, then the gift codes ("keyBtn.png").
}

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
  QNGlobal::model()->runToStageObj(kFirstNpc);
}

// --- panels

void QNMenuController::enterMap() {
  const Ptr<QNSceneController> map(QNSceneController::create());  // it may go at once
  if (QNModel::breakIf(!map)) return;
  addChild(map.get(), QNSceneController::kMapZ);
}

void QNMenuController::openSetup() {
  if (getChildByTag(kSetupTag)) return removeChildByTag(kSetupTag);
  QNSetup* setup = QNSetup::create();
  if (!QNModel::breakIf(!setup)) setup->showOn(this, kSetupTag);
}

int QNMenuController::getOpenedViewerTag() const {
  for (int tag = QNMainScene::kFirstPanelTag; tag <= QNMainScene::kLastPanelTag; ++tag) {
    if (getChildByTag(tag)) return tag;
  }
  return 0;
}

void QNMenuController::closeBagWhenHaveOtherViewer() {
  static constexpr std::array bagGroup = {20035, 20036, 20037, 20038, 20055, 20039};
  bool bagOpen = false;
  bool otherOpen = false;
  for (const engine::Ptr<Node>& child : getChildren()) {
    const int tag = child->getTag();
    if (tag < QNMainScene::kFirstPanelTag || tag > QNMainScene::kLastPanelTag) continue;
    (std::ranges::count(bagGroup, tag) ? bagOpen : otherOpen) = true;
  }
  if (!bagOpen || !otherOpen) return;
  for (const int tag : bagGroup) removeChildByTag(tag);
}

void QNMenuController::openPlayerInfo(const std::string& name, uint32_t sex, uint32_t job, uint32_t level) {
  if (getChildByTag(kPlayerInfoTag)) return;
  QNStagePlayerInfo* info = QNStagePlayerInfo::create(name, sex, job, level);
  if (QNModel::breakIf(!info)) return;
  const float rate = QNLayout::getRate();
  info->setAnchor({0, 0});
  info->setPosition(900 * rate, 170 * rate);
  info->setScale(rate);
  addChild(info, 1000, kPlayerInfoTag);
}

void QNMenuController::closeAllLayerOnMainScene() {
  for (int tag = QNMainScene::kFirstPanelTag; tag <= QNMainScene::kLastPanelTag; ++tag) {
    while (getChildByTag(tag)) removeChildByTag(tag);
  }
}

// --- leaving

void QNMenuController::logOut() {
  closeAllLayerOnMainScene();
  QNGlobal::model()->socketController->disconnect();
  unscheduleUpdate();
  runSceneToLoading(0);
}

bool QNMenuController::runSceneToLoading(int kind) {
  if (kind != 0 && kind != 1) return true;
  QNLoading* loading = QNLoading::create(kind == 0 ? QNLoading::kToLogin : QNLoading::kToRoleSelect);
  if (!loading) return false;
  loading->switchSceneWithLoading();
  loading->autoRunProcess(1);
  return true;
}
