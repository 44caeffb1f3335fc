/*
 * Keeps one item of a menu highlighted and runs its callback when the highlight moves there.
 * Touches and `setHilightedIndex` both lead to `setHightLighted`, which does the change. A touch
 * only remembers the item it began on; the highlight moves on release, and an item that already
 * has it isn't activated again.
 */
#include "module/common/buttons/QNRadioMenu.h"

#include <algorithm>

using namespace engine;

namespace Quen {

QNRadioMenu* QNRadioMenu::createWithArray(const std::vector<MenuItem*>& items) {
  auto* menu = make<QNRadioMenu>();
  return menu->initWithArray(items, 0) ? menu : nullptr;
}

bool QNRadioMenu::initWithArray(const std::vector<MenuItem*>& items, int index) {
  if (!Layer::init()) return false;
  setTouchEnabled(true);
  setEnabled(true);
  addItems(items);
  tracking_ = false;
  // Runs the callback of the chosen item before the create method has returned, so that callback
  // can't yet use the pointer its caller will get.
  setHilightedIndex(index);
  return true;
}

void QNRadioMenu::setHilightedIndex(int index) {
  const auto& items = getChildren();
  if (index == getHilightedIndex() || index < 0 || index >= static_cast<int>(items.size())) return;
  setHightLighted(dynamic_cast<MenuItem*>(items[static_cast<size_t>(index)].get()));
}

int QNRadioMenu::getHilightedIndex() const {
  const auto& items = getChildren();
  // Without a highlighted item, or after it is gone, this looks for null, which matches no child,
  // and the result is −1.
  const auto found = std::ranges::find(items, highlighted_.get(), &Ptr<Node>::get);
  return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

void QNRadioMenu::setHightLighted(MenuItem* item) {
  if (!item) return;
  const Ptr<QNRadioMenu> self(this);  // the call may remove the menu
  const Ptr<MenuItem> held(item);
  if (const Ptr<MenuItem> old = highlighted_.lock()) old->unselected();
  // Set before the activation, so that the callback already sees the new item and index. Calling
  // this directly with the highlighted item runs its callback again.
  highlighted_ = item;
  item->activate();
  if (highlighted_.get() == item) item->selected();  // unless the call chose another
}

void QNRadioMenu::orderMenuItemByDefault(Vec2 start) {
  if (getChildren().empty()) return;
  const Size size = getChildren().front()->getContentSize();
  const auto gap = static_cast<float>(interval_);
  // Items 100 wide with an interval of 10 stand 110 apart in a row; a column goes down by height
  // plus interval.
  const Vec2 step = direction_ == kAlignRow ? Vec2{size.width + gap, 0} : Vec2{0, -(size.height + gap)};
  for (const Ptr<Node>& child : getChildren()) {
    child->setPosition(start);
    start = start + step;
  }
}

bool QNRadioMenu::onTouchBegan(const Touch& touch) {
  MenuItem* item = canTrack() ? itemForTouch(touch) : nullptr;
  if (!item) return false;
  selected_ = item;
  tracking_ = true;
  return true;
}

void QNRadioMenu::onTouchEnded(const Touch& /*touch*/) {
  const Ptr<MenuItem> item = selected_.lock();
  letGo();
  if (highlighted_.get() != item.get()) setHightLighted(item.get());
}

// A touch that comes to nothing leaves the highlighted item as it is.
void QNRadioMenu::letGo() {
  selected_.reset();
  tracking_ = false;
}

}  // namespace Quen
