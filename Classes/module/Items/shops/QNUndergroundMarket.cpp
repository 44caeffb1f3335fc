/*
 * Builds a panel with two picture buttons, each of which closes the panel and then calls a
 * function of the town scene's menu controller. scene() wraps the panel in a scene of its own. A
 * guide can be laid over either door, and it takes its place and size from that door's menu.
 */
#include "module/Items/shops/QNUndergroundMarket.h"

#include "QNMainScene.h"
#include "engine/scene/Scene.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/QNNewGuideLayer.h"

using namespace engine;

namespace {

constexpr int kPriority = 80, kClosePriority = 50;
constexpr uint32_t kMysteryShopGuide = 981, kAuctionGuide = 991;

}  // namespace

Scene* QNUndergroundMarket::scene() {
  QNUndergroundMarket* hub = create();
  if (!hub) return nullptr;
  Scene* scene = Scene::create();
  scene->addChild(hub);
  return scene;
}

bool QNUndergroundMarket::init() {
  if (!load("json/dixiacheng.json")) return false;
  setButtons({{kClose, &QNUndergroundMarket::close}}, kClosePriority);
  addDoor(kMysteryShop, {30, 210}, &QNMenuController::enterMythShop);
  // addDoor gives null when the door couldn't be added, and then there is nothing to carry the
  // picture. Its place is reckoned from the door's own size.
  if (Node* door = addDoor(kAuction, {30, 20}, &QNMenuController::enterAuction)) {
    const Size size = door->getContentSize();
    QNParts::picture(door, "gameUI/common/notOpen.png",
                     {.at = {size.width * 0.15f, size.height / 2}, .anchor = QNParts::kMiddle});
  }
  return setModal(kPriority, kClose);
}

Node* QNUndergroundMarket::addDoor(int tag, Vec2 position, void (QNMenuController::*open)()) {
  const auto go = [this, open](Node*) {
    remove();
    if (QNMainScene* town = QNMainScene::get()) (town->*open)();
  };
  QNMenu* door = QNMenu::createWithMenuItem("UI/Package/underMarketTouch.png", "", "", {this, go});
  return QNParts::add(this, door, {.at = position, .tag = tag}) ? door->getQNMenuItem() : nullptr;
}

// Other numbers leave a guide that is already shown alone. For 1 and 2 the old guide goes first,
// so that there is never more than one.
void QNUndergroundMarket::setGuide(int door) {
  if (door != 1 && door != 2) return;
  const auto* menu = getChild<QNMenu>(door == 1 ? kMysteryShop : kAuction);
  removeChildByTag(kGuide);
  QNNewGuideLayer* guide =
      menu ? QNParts::add(this, QNNewGuideLayer::create(), {.z = QNLayout::kGuideZ, .tag = kGuide}) : nullptr;
  if (guide)
    guide->runGuideData(door == 1 ? kMysteryShopGuide : kAuctionGuide, {menu->getPosition(), menu->getContentSize()},
                        false);
}
