/*
 * Builds what stands on the HUD around its menus, part by part, when `addDisplays` is called. Most
 * parts go through `put`, which leaves out a missing node and gives the others their place, scale
 * and tag. Some results feed later parts: the height of the experience bar is the foot of the
 * chat, and the corner of the head places the battle power and the flights of items. The scene's
 * number decides what is hidden and which event display is added; if that display fails, the role
 * is led home.
 */
#include "hud/Displays.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "QNSceneController.h"
#include "engine/draw/Label.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/chat/QNBannerChat.h"
#include "module/chat/QNMiniChatLayer.h"
#include "module/chat/mail/QNMailIcon.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/hud/EventTimes.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/mission/QNDailyBoard.h"
#include "module/mission/QNMissionBoard.h"
#include "module/role/head/QNRoleExpBar.h"
#include "module/role/head/QNRoleHead.h"
#include "module/role/power/QNBattlePowerDisplay.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/copy/QNMutiCopy.h"

using namespace engine;
using namespace panelTags;

namespace {

using Hud = QNMenuController;

// From 1280 × 720 to the window, each direction by itself.
Vec2 stretched(float x, float y) {
  // With a design of 1280 × 720 and a window of 1920 × 720, (400, 50) becomes (600, 50): only the
  // width has grown.
  const Size window = Director::get().getWindowSize();
  const Size design = QNLayout::getDefalutSize();
  return {x * window.width / design.width, y * window.height / design.height};
}

// False when there is no node.
bool put(Hud& hud, Node* node, int tag, Vec2 position, int z = Hud::kHudZ) {
  if (QNModel::breakIf(!node)) return false;
  // The position means the lower left corner. Callers that want another anchor or scale set it
  // after `put`, which would overwrite it.
  node->setAnchor({0, 0});
  node->setPosition(position);
  node->setScale(QNLayout::getRate());
  hud.addChild(node, z, tag);
  return true;
}

QNMenu* createButton(Hud& hud, Sprite* picture, void (Hud::*onTap)(), int itemTag = kNoTag) {
  QNMenu* menu = QNMenu::createWithMenuItem(picture, nullptr, "", {&hud, onTap});
  // A null goes on to `put` or `hang`, which skip it.
  if (!menu) return nullptr;
  menu->setTouchPriority(Hud::kHudPriority);
  menu->getQNMenuItem()->setTag(itemTag);
  return menu;
}

// The buttons hang under the plate from right to left, each by its own upper right corner.
void addCorner(Hud& hud) {
  Sprite* plate = Sprite::createWithFrame("MainMapBg.png");
  if (!put(hud, plate, kCorner, {hud.getContentSize().width, hud.getContentSize().height})) return;
  const Size size = plate->getContentSize();
  // Only now does the plate hang from the corner of the window; `put` had anchored it at its lower
  // left.
  plate->setAnchor({1, 1});
  plate->setVisible(hud::isInTown());

  // Answers where the next button's corner goes: one 60 wide at x 200 gives x 140. A missing
  // button gives back the same corner, so that the next one closes the gap.
  const auto hang = [plate](Node* button, Vec2 corner) {
    if (QNModel::breakIf(!button)) return corner;
    button->setAnchor({1, 1});
    button->setPosition(corner);
    plate->addChild(button);
    return corner - Vec2{button->getContentSize().width, 0};
  };
  const auto button = [&hud](const char* frame, void (Hud::*onTap)(), int tag) {
    return createButton(hud, Sprite::createWithFrame(frame), onTap, tag);
  };
  hang(button("MainMapTouchArea.png", &Hud::enterMap, buttonTags::kWorldMap), {size.width, size.height});
  Label* name = Label::create(hud.sceneName, QNLabelTTF::kPlainFont, 24);
  name->setPosition(size.width / 2, size.height / 2 + 10);
  plate->addChild(name);
  // Height 0 is the lower edge of the plate; anchored by their upper corners, the buttons hang
  // below it.
  Vec2 next = hang(button("setupBtn.png", &Hud::shareCallBack, buttonTags::kCornerSetup), {size.width - 12, 0});
  next = hang(QNMailIcon::create(), next);
  hang(button("keyBtn.png", &Hud::openActivationNum, buttonTags::kGiftCode), next);
}

// The main task's stands on the line so far from the top, the daily one hangs from its own.
void addBoards(Hud& hud) {
  const auto add = [&hud](Node* board, int tag, float fromTop, int z) {
    const float rate = QNLayout::getRate();
    // In a HUD 720 high at rate 1, the main board's upper edge is at 443 and the daily one's at
    // 430.
    const Vec2 place{7 * rate, hud.getContentSize().height - fromTop * rate};
    // On an event's map the boards still exist under their tags, but stand far outside the window.
    if (put(hud, board, tag, hud::isInTown() ? place : Vec2{-10000, -10000}, z)) board->setAnchor({0, 1});
  };
  add(QNMissionBoard::create(true), kMissionBoard, 277, Hud::kHudZ);
  add(QNDailyBoard::create(true), kDailyBoard, 290, Hud::kHudZ - 1);
}

// Answers its height.
float addExpBar(Hud& hud) {
  QNRoleExpBar* bar = QNRoleExpBar::create();
  if (!put(hud, bar, kExpBar, {0, 0}, Hud::kHudZ + 1)) return 0;
  // Across, the bar fills the window instead of keeping the common rate. Its height keeps that
  // rate, hence the vertical scale in the answer.
  bar->setScaleX(stretched(1, 1).x);
  return bar->getContentSize().height * bar->getScaleY();
}

// Answers its lower left corner.
Vec2 addHead(Hud& hud) {
  Quen::QNRoleHead* head = Quen::QNRoleHead::create({&hud, &Hud::roleBoard});
  // Without a head the height is 0, and the corner falls on the upper edge; what is placed by it
  // is still built.
  const float height = head ? head->getContentSize().height : 0;
  const Vec2 corner{0, hud.getContentSize().height - height * QNLayout::getRate()};
  put(hud, head, kRoleHead, corner);
  return corner;
}

void addBattlePower(Hud& hud, Vec2 head) {
  const float rate = QNLayout::getRate();
  // The place for a node's lower left corner, so its own height is taken off too: at rate 1, a
  // node 40 high with a gap of 3 stands 43 below the head's corner and 4 to the right.
  const auto below = [&](const Node* node, float gap) {
    return head + Vec2{4, -(node ? node->getContentSize().height : 0) - gap} * rate;
  };
  Sprite* plate = Sprite::create("gameUI/role/mainBattlePower.png");
  put(hud, plate, kNoTag, below(plate, 3));
  QNMenu* area =
      createButton(hud, Sprite::create("gameUI/role/touchArea.png"), &Hud::wantStrongCallback, buttonTags::kWantStrong);
  put(hud, area, kNoTag, below(area, 0));
  put(hud, QNBattlePowerDisplay::create(hub().getRoleId(), 0, BATTLEPOWER_HUD), kBattlePower,
      {head.x + 190 * rate, below(area, 0).y + 31 * rate});
}

// It grows with the window; its letters don't.
void addChatStrip(Hud& hud, Size horn, float foot) {
  const Vec2 size = stretched(400, horn.height + 10);
  QNMiniChatLayer* strip = QNMiniChatLayer::create(static_cast<int>(size.x), static_cast<int>(size.y));
  if (!put(hud, strip, kChatStrip, {stretched(horn.width, 0).x, foot})) return;
  // The size was already stretched to the window; the rate set by `put` would scale it a second
  // time.
  strip->setScale(1);
  strip->setVisible(false);
}

void addChat(Hud& hud, float foot) {
  constexpr int kBannerZ = 65531;
  QNSpecialMenuItem* horn =
      QNSpecialMenuItem::create(Sprite::create("gameUI/chat/horn.png"), {&hud, &Hud::enterChatLayer});
  if (!QNModel::breakIf(!horn)) {
    horn->setTag(kChatButton);
    QNMenu* menu = QNMenu::createWithItem(horn);
    menu->setTouchPriority(Hud::kHudPriority);
    put(hud, menu, kChatButton, {0, foot + 2});
  }
  // Without a horn the strip begins at the left edge, with only the added 10 as its height before
  // stretching.
  addChatStrip(hud, horn ? horn->getContentSize() : Size{}, foot);
  const Vec2 place =
      QNLayout::getWindowPosByRelativeDistance(QNFROM_LEFT, QNFROM_BOTTOM, {480, 550}, &hud, false, true);
  put(hud, QNBannerChat::create("bannerChat"), kBanner, place, kBannerZ);
}

void addCountDownButton(Hud& hud) {
  QNMenu* button =
      createButton(hud, Sprite::create("gameUI/countdown/gua.png"), &Hud::enterCountDown, kCountDownButton);
  if (!put(hud, button, kCountDownButton, hud::getCountDownPlace())) return;
  // The place is that of the upper left corner, so the item hangs down from it, while the menu
  // itself keeps the anchor from `put`.
  button->getQNMenuItem()->setAnchor({0, 1});
  button->setVisible(false);
}

// The display of a boss's map holds the way out. Where it can't be made, the role is taken home.
void leadHome(Hud& hud) {
  QNModel::writeToLogFile("scene %d lacks its display: back to the town", hub().getNextSceneId());
  // Runs after a second and then every second again, as one request may not get through. It ends
  // when the HUD goes with its scene.
  const auto leave = [] {
    if (!QNMainScene::get()) return;  // logged out
    hub().runToStageObj(0);           // or a walk to this map would begin anew
    // A team copy is left by asking the room manager; from the boss's map the way leads straight
    // to the town.
    if (QNMainScene::isTeamCopy(hub().getNextSceneId())) return rooms().reqLeaveMutiCopy();
    QNSceneController::returnToTown();
  };
  hud.runAction(actions::repeatForever(actions::sequence({actions::delay(1), actions::call(leave)})));
}

// Also without its times. Outside them the clock runs to the first round's end.
void addWorldBoss(Hud& hud) {
  const std::optional<EventTimes> times = EventTimes::read(EventTimes::kWorldBoss);
  const EventTimes::Window* round = times ? times->findOpen(EventTimes::now()) : nullptr;
  // This points into `times`, which must live until the end has been read from it. Without times
  // the end is 0.
  if (!round && times && !times->windows.empty()) round = &times->windows.front();
  QNWorldBoss* event = QNWorldBoss::create(EventTimes::toHours(round ? round->end : 0));
  event ? hud.addChild(event, Hud::kHudZ, kWorldBoss) : leadHome(hud);
}

void addTeamCopy(Hud& hud) {
  const QNRoomMgr* rooms = hub().getRoomMgr();
  // Without a room manager the copy counts as one that can't be made, and the role is led home.
  QNMutiCopy* copy = rooms ? QNMutiCopy::create(rooms->getCopyId(), rooms->getMutiCopyTimeLeft()) : nullptr;
  copy ? hud.addChild(copy, Hud::kHudZ, kTeamCopy) : leadHome(hud);
}

}  // namespace

void hud::addDisplays(QNMenuController& hud) {
  addCorner(hud);
  addBoards(hud);
  // The bar comes before the chat, which stands on it, and the head before the battle power below.
  const float foot = addExpBar(hud);
  const Vec2 head = addHead(hud);
  addChat(hud, foot);
  if (hub().getNextSceneId() != QNMainScene::kWorldBossScene) {  // there the boss's head has its place
    // Sideways it goes by the rate like the top menu, whose first button it would cover in a wide window.
    put(hud, createButton(hud, Sprite::create("gameUI/common/payBtn.png"), &Hud::enterPayChage, buttonTags::kRecharge),
        kNoTag, {368 * QNLayout::getRate(), stretched(0, 637).y});
  }
  addCountDownButton(hud);
  addBattlePower(hud, head);
  const int sceneId = hub().getNextSceneId();
  if (sceneId == QNMainScene::kWorldBossScene) addWorldBoss(hud);
  if (QNMainScene::isTeamCopy(sceneId)) addTeamCopy(hud);
  // The offset is added after the conversion, so 60 and 50 are not scaled by the rate here.
  const Vec2 portrait = QNLayout::GetTouchPointWithScale(head) + Vec2{60, 50};
  put(hud, QNObjectAutoPath::createLinePath(1.5f, portrait), kItemFlights, {0, 0});
}

Vec2 hud::getCountDownPlace() { return stretched(0, 310); }

// Goes by the order of the numbers: the boss's scene and all above it count as event maps. A new
// town or field needs a lower number.
bool hud::isInTown() { return hub().getNextSceneId() < QNMainScene::kWorldBossScene; }
