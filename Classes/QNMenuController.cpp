#include "QNMenuController.h"

#include <algorithm>
#include <array>

#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/draw/Label.h"
#include "engine/draw/Sprite.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

constexpr int kBlackLayerZ = 19999;
constexpr int kWelcomeZ = 20000;
constexpr uint32_t kFirstNpc = 1043000;  // the stage object

// The buttons hang at the plate's right side, each by its own upper right corner.
void initMap(QNMenuController& hud) {
  Sprite* plate = Sprite::createWithFrame("MainMapBg.png");
  if (QNModel::breakIf(!plate)) return;
  const Size size = plate->getContentSize();
  plate->setAnchor({1, 1});
  plate->setPosition(hud.getContentSize().width, hud.getContentSize().height);
  plate->setScale(QNLayout::getRate());
  plate->setVisible(QNGlobal::model()->getNextSceneId() < QNMainScene::kWorldBossScene);  // towns and fields only
  hud.addChild(plate, QNMenuController::kHudZ, panelTags::kCorner);

  const auto addButton = [&hud, plate](const char* picture, void (QNMenuController::*onTap)(), Vec2 corner) {
    QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame(picture), nullptr, "", {&hud, onTap});
    if (QNModel::breakIf(!menu)) return;
    menu->setTouchPriority(QNMenuController::kHudPriority);
    menu->setAnchor({1, 1});
    menu->setPosition(corner);
    plate->addChild(menu);
  };
  addButton("MainMapTouchArea.png", &QNMenuController::enterMap, {size.width, size.height});
  Label* name = Label::create(hud.sceneName, QNLabelTTF::kPlainFont, 24);
  name->setPosition(size.width / 2, size.height / 2 + 10);
  plate->addChild(name);
  addButton("setupBtn.png", &QNMenuController::shareCallBack, {size.width - 12, 0});
  // Later: to its left the mail, then the gift codes ("keyBtn.png").
}

}  // namespace

// What is missing here leaves a gap, no more: the scene needs its frame update.
bool QNMenuController::init() {
  if (!Layer::init()) return false;
  for (const char* sheet :
       {"gameUI/mainUI.plist", "gameUI/role/roleHead/roleHeadIcon.plist", "Equip.plist", "items.plist"}) {
    frames::load(sheet);
  }
  initMap(*this);
  scheduleUpdate();
  return true;
}

void QNMenuController::onEnter() { Layer::onEnter(); }

void QNMenuController::onExit() { Layer::onExit(); }

void QNMenuController::update(float seconds) { Layer::update(seconds); }

void QNMenuController::welcomeNewRole() {
  if (getChildByTag(panelTags::kWelcome)) return;
  QNMessageBox* box = QNMessageBox::create({this, &QNMenuController::findFirstNpc});
  if (!box) return findFirstNpc();  // without its pictures the way on must not be missing too
  QNLayout::createBackGround(this, panelTags::kBlackLayer, kBlackLayerZ, 200);
  box->setAnchor({0, 0});
  box->setPosition(QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, {0, 0}, this, true, true));
  addChild(box, kWelcomeZ, panelTags::kWelcome);
}

void QNMenuController::findFirstNpc() {
  QNLayout::destroyBackGround(this, panelTags::kBlackLayer);
  Quen::Msg::CltMsg request;
  request.mutable_msgbody()->mutable_rolelogin()->set_roleid(QNGlobal::model()->getRoleId());
  Quen::sendMsg(request, Quen::Msg::CS_MSG_FIND_FIRST_NPC);
  QNGlobal::model()->runToStageObj(kFirstNpc);
}
