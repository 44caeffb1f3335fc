/*
 * Puts a coloured quality frame on item icons and, on request, a touch layer that opens the item's
 * popup. Frame and layer are children of the icon under fixed tags, so an icon that is reused for
 * another item can have them removed and made anew. The layer keeps the item's id, kind and unique
 * id and hands them to QNItemTips::show when a touch ends on it.
 */
#include "module/Items/tips/QNQualityIcon.h"

#include <string>

#include "Hub.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNItemTips.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

void QNQualityIcon::AddQualityIcon(Node* icon, int quality) {
  // Quality 0 means no frame. Otherwise the number picks the picture: 3 takes quality3.png.
  if (!icon || quality == 0) return;
  frames::load("gameUI/Package/Quality.plist");
  Sprite* frame = Sprite::createWithFrame("quality" + std::to_string(quality) + ".png");
  if (QNModel::breakIf(!frame)) return;
  const Size size = icon->getContentSize();
  frame->setPosition(size.width / 2, size.height / 2);
  icon->addChild(frame, 0, kFrameTag);
}

void QNQualityIcon::AddQualityIconByIdAndType(Node* icon, uint32_t id, int type, Node* screen, uint64_t uniqueId) {
  if (!icon) return;
  // Removed before the new quality is known, so a change to quality 0 leaves no old frame behind.
  icon->removeChildByTag(kFrameTag);
  AddQualityIcon(icon, items().getQualityById(type, id));
  if (!screen) return;
  icon->removeChildByTag(kTapTag);
  QNQualityLayer* taps = QNQualityLayer::create();
  // The size is taken now; an icon that is resized later needs this call again.
  taps->initData(icon->getContentSize(), {id, type, uniqueId}, screen);
  icon->addChild(taps, 150, kTapTag);
}

void QNQualityIcon::AddQualityIconByDic(Node* icon, const QNTextReader* row) {
  if (!icon) return;
  icon->removeChildByTag(kFrameTag);
  // Without a row the icon is left with no frame.
  if (row) AddQualityIcon(icon, row->getInt("quality"));
}

Sprite* QNQualityIcon::CreateIconWithQualityByID(uint32_t id, int type) {
  return CreateIconWithQualityByDic(items().getItemDictById(type, id));
}

Sprite* QNQualityIcon::CreateIconWithQualityByDic(const QNTextReader* row) {
  // Both sheets are loaded, as the icon may be in either.
  frames::load("Equip.plist");
  frames::load("items.plist");
  Sprite* icon = row ? Sprite::createWithFrame(row->getString("icon_id")) : nullptr;
  // A null row ends here too, so callers can get null.
  if (QNModel::breakIf(!icon)) return nullptr;
  AddQualityIcon(icon, row->getInt("quality"));
  return icon;
}

QNQualityLayer* QNQualityLayer::create() {
  auto* layer = makeInit<QNQualityLayer>();
  layer->setAnchor({0, 0});
  layer->setTouchPriority(kPriority);
  layer->setTouchEnabled(true);
  return layer;
}

void QNQualityLayer::initData(Size size, const Item& item, Node* screen) {
  setContentSize(size);
  item_ = item;
  screen_ = screen;
}

bool QNQualityLayer::onTouchBegan(const Touch& touch) {
  const Node* screen = screen_.get();
  // A missing or hidden screen leaves the touch unclaimed.
  return screen && screen->isVisible() && isTouched(touch);
}

// On release, so that a list can be scrolled by an icon.
void QNQualityLayer::onTouchEnded(const Touch& touch) {
  // A finger that has left the icon opens nothing. An id of 0 is turned away in show.
  if (isTouched(touch)) QNItemTips::show(touch.location, item_.type, item_.id, item_.uniqueId);
}
