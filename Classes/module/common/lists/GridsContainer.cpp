/*
 * Lays menu items out in pages on one content node and turns the pages by moving that node
 * sideways. Changes to the items or measures just set a flag; the next update() computes the
 * places once for all of them. A touch presses the item under it, and then either ends as a tap on
 * that item or becomes a drag that takes the press away and may turn the page. RadioContainer
 * changes what letting go and choosing mean, so that one item stays highlighted.
 */
#include "module/common/lists/GridsContainer.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Actions.h"
#include "module/common/panel/QNLayout.h"

using namespace engine;

namespace Quen {

// --- pages

GridsContainer* GridsContainer::create(const std::vector<MenuItem*>& items) {
  auto* grids = makeInit<GridsContainer>();
  for (MenuItem* item : items) grids->addGrid(item);
  return grids;
}

bool GridsContainer::init() {
  const Size page = QNLayout::getDefalutSize();
  setContentSize(page);
  setClip(Rect{{0, 0}, page});
  setPosition(page.width / 2, page.height / 2);
  setTouchEnabled(true);
  content_ = Node::create();
  addChild(content_.get(), 0, 0);
  scheduleUpdate();
  return true;
}

void GridsContainer::setContentSize(Size size) {
  Layer::setContentSize(size);
  // The width of a page is part of the items' places.
  changed_ = true;
}

void GridsContainer::setRowColumns(int rows, int columns) {
  // At least 1, because the layout divides by both numbers.
  rows_ = std::max(rows, 1);
  columns_ = std::max(columns, 1);
  changed_ = true;
}

void GridsContainer::setSectionInterval(float interval) {
  interval_ = interval;
  changed_ = true;
}

int GridsContainer::getSectionCount() const {
  // With 6 on a page, 6 items give (6 - 1) / 6 = 0 and 7 give 1. The empty case stands apart
  // because -1 / 6 would round to 0.
  return items_.empty() ? -1 : (static_cast<int>(items_.size()) - 1) / countOnPage();
}

void GridsContainer::turnToPage(int page) {
  page_ = page < 0 || page > getSectionCount() ? 0 : page;
  const float step = getContentSize().width + interval_;
  content_->stopAllActions();
  // With pages 1280 wide and an interval of 20, page 2 lies at x = -2600. The earlier move is
  // stopped first, or both would pull at the content.
  content_->runAction(actions::moveTo(0.2f, {-step * static_cast<float>(page_), 0}));
}

void GridsContainer::update(float /*seconds*/) {
  if (changed_) updateDefaultSize();
}

void GridsContainer::updateDefaultSize() {
  // Cleared before arranging: a callback run from there may change the items again, and that must
  // count for the next frame.
  changed_ = false;
  arrange();
}

Vec2 GridsContainer::getGridPositionByIndex(int index) const {
  const MenuItem* item = getGridByTag(index);
  if (!item) return {};
  // The item's own size serves as the cell size, so the grid is even only with items of one size.
  // With 2 rows, 3 columns, items of 100 × 100, pages of 1280 and no interval, index 7 is on page
  // 1, row 0, column 1: (1380, 100).
  const Size size = item->getContentSize();
  const auto page = static_cast<float>(index / countOnPage());
  const int row = index % countOnPage() / columns_;
  return {static_cast<float>(index % columns_) * size.width + page * (getContentSize().width + interval_),
          static_cast<float>(rows_ - 1 - row) * size.height};
}

void GridsContainer::arrange() {
  int index = 0;
  for (const Ptr<MenuItem>& item : items_) {
    const Size size = item->getContentSize();
    const Vec2 anchor = item->getAnchor();
    // The computed place is the lower left corner; the anchor's share is added for items anchored
    // elsewhere.
    item->setPosition(getGridPositionByIndex(index++) + Vec2{anchor.x * size.width, anchor.y * size.height});
  }
  // Removals can leave the page beyond the last one. The max() keeps an empty container, whose
  // last page is -1, from turning at each layout.
  if (page_ > std::max(getSectionCount(), 0)) turnToPage(getSectionCount());
}

// --- items

void GridsContainer::addGrid(MenuItem* item) {
  if (!item) return;
  items_.emplace_back(item);
  content_->addChild(item);
  changed_ = true;
}

void GridsContainer::removeGrid(MenuItem* item) {
  const int index = indexOfGrid(item);
  if (index < 0) return;
  items_.erase(items_.begin() + index);
  content_->removeChild(item);
  changed_ = true;
}

// Rows count on through the pages: with 2 rows, row 3 is the first of the second page.
void GridsContainer::removeGrid(int row, int column) { removeGrid(getGridByTag((row - 1) * columns_ + column - 1)); }

void GridsContainer::removeAllGrids() {
  items_.clear();
  content_->removeAllChildren();
  changed_ = true;
}

MenuItem* GridsContainer::getGridByTag(int index) const {
  return index >= 0 && index < static_cast<int>(items_.size()) ? items_[static_cast<size_t>(index)].get() : nullptr;
}

MenuItem* GridsContainer::getNextGrid(const MenuItem* item) const {
  const int index = indexOfGrid(item);
  // Without this check an unknown item, at -1, would be followed by the first one.
  return index < 0 ? nullptr : getGridByTag(index + 1);
}

int GridsContainer::indexOfGrid(const MenuItem* item) const {
  const auto found = std::ranges::find(items_, item, [](const Ptr<MenuItem>& each) { return each.get(); });
  return found == items_.end() ? -1 : static_cast<int>(found - items_.begin());
}

// --- touch

MenuItem* GridsContainer::itemForTouch(const Touch& touch) const {
  // From the back, so that of two overlapping items the one added later gets the touch.
  for (auto item = items_.rbegin(); item != items_.rend(); ++item) {
    if (!(*item)->isEnabled() || !(*item)->canBeSeenAt(touch.location)) continue;
    const auto* grid = dynamic_cast<const GridItem*>(item->get());
    const Rect area = grid ? grid->listenerRect() : (*item)->getContentBox();
    if (area.contains((*item)->toNode(touch.location))) return item->get();
  }
  return nullptr;
}

bool GridsContainer::onTouchBegan(const Touch& touch) {
  if (finger_ != kNoFinger || !isTouched(touch)) return false;
  finger_ = touch.id;
  last_ = toNode(touch.location);
  firstX_ = last_.x;
  dragged_ = false;
  pressed_ = itemForTouch(touch);
  if (MenuItem* item = pressed_.get()) item->selected();
  return true;
}

void GridsContainer::onTouchMoved(const Touch& touch) {
  constexpr float kSteady = 15;  // a finger that only trembles turns nothing
  const Vec2 point = toNode(touch.location);
  // Until the threshold is passed last_ stays put, so slow small steps add up. A single page is
  // never dragged, and its item stays pressed.
  if ((point - last_).length() <= kSteady || getSectionCount() < 1) return;
  if (MenuItem* item = pressed_.get()) letGo(item);
  pressed_.reset();
  content_->stopAllActions();
  content_->setPositionX(content_->getPosition().x + point.x - last_.x);
  last_ = point;
  dragged_ = true;
}

void GridsContainer::onTouchEnded(const Touch& touch) { endTouch(touch, true); }
void GridsContainer::onTouchCancelled(const Touch& touch) { endTouch(touch, false); }

// Off stage it would never get the touch's end.
void GridsContainer::onExit() {
  // The empty touch does no harm: an end that doesn't count never reads the location.
  if (finger_ != kNoFinger) endTouch({}, false);
  Layer::onExit();
}

void GridsContainer::endTouch(const Touch& touch, bool counts) {
  constexpr float kSwipe = 10.001f;
  finger_ = kNoFinger;
  // Held until the end, because the calls below may run a callback that removes the item.
  const Ptr<MenuItem> item = pressed_.lock();
  pressed_.reset();
  if (item) letGo(item.get());
  if (item && counts) return choose(item.get());
  if (!dragged_) return;
  const float way = counts ? toNode(touch.location).x - firstX_ : 0;
  // Leftwards is forward: a way of -40 turns to the next page. A shorter way, or a cancelled
  // touch, moves the content back to the current page.
  const int turn = way < -kSwipe ? 1 : way > kSwipe ? -1 : 0;
  // Clamped here because turnToPage() takes an unknown page for the first, and a swipe past the
  // last would jump there.
  turnToPage(std::clamp(page_ + turn, 0, std::max(getSectionCount(), 0)));
}

// --- one of them

RadioContainer* RadioContainer::create(const std::vector<MenuItem*>& items) {
  auto* grids = makeInit<RadioContainer>();
  for (MenuItem* item : items) grids->addGrid(item);
  return grids;
}

void RadioContainer::arrange() {
  GridsContainer::arrange();
  // Also when the highlighted item has been removed: the first one takes over.
  if (getHightLightIndex() < 0) setHightLighted(getGridByTag(0));
}

void RadioContainer::letGo(MenuItem* item) {
  if (highlighted_.get() != item) item->unselected();
}

void RadioContainer::choose(MenuItem* item) {
  // A tap on the highlighted item doesn't call back again.
  if (highlighted_.get() != item) setHightLighted(item);
}

void RadioContainer::setHightLighted(MenuItem* item) {
  if (!item) return;
  if (MenuItem* previous = highlighted_.get()) previous->unselected();
  const Ptr<MenuItem> held(item);
  // Set before activate(), so the callback sees the new choice. The callback may itself choose
  // another item, hence the comparison afterwards.
  highlighted_ = item;
  item->activate();
  if (highlighted_.get() == item) item->selected();
}

}  // namespace Quen
