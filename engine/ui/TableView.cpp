#include "engine/ui/TableView.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/Director.h"

namespace engine {
namespace {

constexpr float kDragStart = 14.0f / 720;  // of the window's height: less is a tap
constexpr float kFriction = 2.6f;          // a flick loses this share of its speed each second, and goes on
constexpr float kStiffness = 13;           // of the spring at the ends
constexpr float kSlow = 12;                // points a second: as good as standing
constexpr float kCatchSpeed = 120;         // touching a list that runs faster only stops it
constexpr float kHair = 0.01f;             // less of a cell doesn't show

}  // namespace

TableCell* TableCell::create() { return make<TableCell>(); }

TableView* TableView::create(Size view, Direction direction) {
  TableView* table = make<TableView>();
  table->direction_ = direction;
  table->setViewSize(view);
  return table;
}

TableView::TableView() {
  container_ = Node::create();
  addChild(container_);
  setTouchSwallows(false);
  setTouchEnabled(true);
}

void TableView::onEnter() {
  Layer::onEnter();
  scheduleUpdate();
}

void TableView::onExit() {
  endTouch();
  motion_ = Motion::None;
  moveTo(clampedOffset(offset_));
  Layer::onExit();
}

void TableView::cleanup() {
  for (const Ptr<TableCell>& cell : waiting_) cell->cleanup();
  Layer::cleanup();
}

// --- measures. Everything along the direction of scrolling is one number.

float TableView::viewLength() const { return isVertical() ? getViewSize().height : getViewSize().width; }

float TableView::minOffset() const {
  const float room = viewLength() - (ends_.empty() ? 0 : ends_.back());
  return isVertical() ? room : std::min(room, 0.0f);
}

float TableView::maxOffset() const { return std::max(minOffset(), 0.0f); }

float TableView::clampedOffset(float offset) const { return std::clamp(offset, minOffset(), maxOffset()); }

// The further past an end, the harder the content is to drag.
float TableView::pull(float past) const {
  const float length = std::max(viewLength(), 1.0f);
  return length * (1 - 1 / (past * 0.55f / length + 1));
}

float TableView::unpull(float shown) const {
  const float length = std::max(viewLength(), 1.0f);
  const float share = std::min(shown / length, 0.95f);
  return length / 0.55f * (1 / (1 - share) - 1);
}

Vec2 TableView::getOffset() const { return isVertical() ? Vec2{0, offset_} : Vec2{offset_, 0}; }
Vec2 TableView::getMinOffset() const { return isVertical() ? Vec2{0, minOffset()} : Vec2{minOffset(), 0}; }
Vec2 TableView::getMaxOffset() const { return isVertical() ? Vec2{0, maxOffset()} : Vec2{maxOffset(), 0}; }

Size TableView::getScrollSize() const {
  const float length = ends_.empty() ? 0 : ends_.back();
  return isVertical() ? Size{getViewSize().width, length} : Size{length, getViewSize().height};
}

// Where a cell stands in the container.
Rect TableView::slotOf(int index) const {
  const auto i = static_cast<size_t>(index);
  const float start = index == 0 ? 0 : ends_[i - 1];
  const float length = ends_[i] - start;
  if (!isVertical()) return {start, 0, length, getViewSize().height};
  const float y = order_ == Order::BottomUp ? start : ends_.back() - ends_[i];
  return {0, y, getViewSize().width, length};
}

void TableView::measure() {
  ends_.clear();
  const Ptr<const Ref> held = sourceLife_.lock();
  if (!held) return;
  const int layout = layout_;
  const int count = std::max(source_->countCells(this), 0);
  std::vector<float> ends;
  float end = 0;
  for (int i = 0; i < count && layout == layout_; ++i) {
    const Size size = source_->getCellSize(this, i);
    const float length = isVertical() ? size.height : size.width;
    if (std::isfinite(length) && length > 0) end += length;
    ends.push_back(end);
  }
  if (layout == layout_) ends_ = std::move(ends);
}

// --- cells

void TableView::reload(Kept kept) {
  const Ptr<TableView> self(this);
  const int layout = ++layout_;
  // What fitted whole showed its top edge, and so does what comes.
  const bool atStart = maxOffset() - minOffset() <= 0;
  unmark();
  if (layout != layout_) return;
  storeAll();
  if (layout != layout_) return;
  const float top = minOffset();
  measure();
  if (layout != layout_) return;
  container_->setContentSize(getScrollSize());
  const float start = isVertical() ? minOffset() : maxOffset();
  const float moved = kept == Kept::Top ? minOffset() - top : 0;
  dragged_ = atStart ? start : clampedOffset(offset_ + moved);
  target_ = clampedOffset(target_ + moved);
  moveTo(dragged_);
}

void TableView::setOrder(Order order) {
  if (order == order_) return;
  order_ = order;
  reload();
}

void TableView::setViewSize(Size view) {
  const float grown = isVertical() ? view.height - getViewSize().height : 0;
  setContentSize(view);
  setClip(Rect{{}, view});
  offset_ += grown;  // what stood at the top edge stays there
  reload();
}

void TableView::moveTo(float offset) {
  const Ptr<TableView> self(this);
  const bool moved = offset != offset_;
  offset_ = offset;
  container_->setPosition(getOffset());
  showVisible();
  if (!moved) return;
  if (const Ptr<const Ref> held = eventsLife_.lock()) events_->onScrolled(this);
}

// Stores the cells that went out of view and asks for those that came in. Cells and source may move the table
// meanwhile: then the walk that this started has done the work.
void TableView::showVisible() {
  const int walk = ++walk_;
  const float from =
      isVertical() && order_ == Order::TopDown && !ends_.empty() ? ends_.back() + offset_ - viewLength() : -offset_;
  const float to = from + viewLength();
  const auto firstVisible = std::upper_bound(ends_.begin(), ends_.end(), from + kHair);
  const int first = static_cast<int>(firstVisible - ends_.begin());
  int last = first;  // one behind
  const int count = static_cast<int>(ends_.size());
  while (last < count && (last == 0 ? 0 : ends_[static_cast<size_t>(last) - 1]) < to - kHair) ++last;

  std::vector<Ptr<TableCell>> leaving;
  std::erase_if(cells_, [&](const auto& entry) {
    if (entry.first >= first && entry.first < last) return false;
    leaving.push_back(entry.second);
    return true;
  });
  for (const Ptr<TableCell>& cell : leaving) storeCell(cell);
  for (int i = first; i < last && walk == walk_; ++i) {
    if (!cells_.contains(i)) showCell(i);
  }
}

void TableView::showCell(int index) {
  const Ptr<const Ref> held = sourceLife_.lock();
  if (!held) return;
  const int walk = walk_;
  const Rect slot = slotOf(index);
  if (slot.size.width <= 0 || slot.size.height <= 0) return;
  const Ptr<TableCell> cell(source_->makeCell(this, index));
  if (!cell || walk != walk_) return;  // a gap, or the table changed under its feet

  // A source that keeps its cells may hand out one that still stands elsewhere.
  std::erase_if(cells_, [&](const auto& entry) { return entry.second == cell; });
  std::erase(waiting_, cell);
  cell->removeFromParent(false);
  cell->index_ = index;
  cell->setPosition(slot.origin);
  if (cell->getContentSize() == Size{}) cell->setContentSize(slot.size);
  cells_[index] = cell;
  cell->setHighlighted(index == highlighted_);
  container_->addChild(cell.get());
}

void TableView::storeCell(const Ptr<TableCell>& cell) {
  container_->removeChild(cell.get(), false);
  cell->reset();
  cell->index_ = -1;
  waiting_.push_back(cell);
}

void TableView::storeAll() {
  const std::map<int, Ptr<TableCell>> cells = std::move(cells_);
  cells_.clear();
  for (const auto& [index, cell] : cells) storeCell(cell);
}

TableCell* TableView::takeReusableCell() {
  if (waiting_.empty()) return nullptr;
  TableCell* cell = waiting_.back().get();
  cell->retain();
  cell->autorelease();  // lives until the source has handed it back
  waiting_.pop_back();
  return cell;
}

void TableView::updateCell(int index) {
  const auto found = cells_.find(index);
  if (found == cells_.end()) return;
  const Ptr<TableView> self(this);
  const Ptr<TableCell> cell = found->second;
  cells_.erase(found);
  storeCell(cell);
  if (index < static_cast<int>(ends_.size()) && !cells_.contains(index)) showCell(index);
}

TableCell* TableView::getCell(int index) const {
  const auto found = cells_.find(index);
  return found == cells_.end() ? nullptr : found->second.get();
}

std::vector<TableCell*> TableView::getCells() const {
  std::vector<TableCell*> cells;
  for (const auto& [index, cell] : cells_) cells.push_back(cell.get());
  return cells;
}

void TableView::highlight(int index) {
  if (index == highlighted_) return;
  const Ptr<TableCell> before(getCell(highlighted_));
  const Ptr<TableCell> now(getCell(index));
  highlighted_ = index;
  if (before) before->setHighlighted(false);
  if (now) now->setHighlighted(true);
}

// --- scrolling

void TableView::setOffset(Vec2 offset, bool animated) {
  const float wanted = isVertical() ? offset.y : offset.x;
  if (!std::isfinite(wanted)) return;
  speed_ = 0;
  target_ = wanted;
  motion_ = animated ? Motion::Spring : Motion::None;
  if (animated) return;
  dragged_ = wanted;
  moveTo(wanted);
}

void TableView::scrollToIndex(int index) {
  if (index < 0 || index >= static_cast<int>(ends_.size())) return;
  const Rect slot = slotOf(index);
  const float start = isVertical() ? slot.minY() : slot.minX();
  const float end = isVertical() ? slot.maxY() : slot.maxX();
  float offset = offset_;
  if (end + offset > viewLength()) offset = viewLength() - end;
  if (start + offset < 0) offset = -start;
  offset = clampedOffset(offset);
  setOffset(isVertical() ? Vec2{0, offset} : Vec2{offset, 0});
}

void TableView::update(float seconds) {
  if (seconds <= 0) return;
  if (finger_ >= 0) {
    // Speed over the last few frames: the finger's last twitch doesn't count, nor does a flick before a rest.
    const float share = 1 - std::exp(-seconds / 0.04f);
    speed_ += (unmeasured_ / seconds - speed_) * share;
    unmeasured_ = 0;
    return;
  }
  if (motion_ == Motion::None) return;

  float offset = offset_;
  if (motion_ == Motion::Glide) {
    const float left = std::exp(-kFriction * seconds);
    offset += speed_ / kFriction * (1 - left);
    const float edge = clampedOffset(offset);
    if (offset == edge) {
      speed_ *= left;
      if (std::abs(speed_) < kSlow) motion_ = Motion::None;
    } else {
      // Runs into the end with what speed it has there; the spring takes over for the rest of the time.
      const float leftAtEdge = std::clamp(1 - kFriction * (edge - offset_) / speed_, left, 1.0f);
      seconds += std::log(leftAtEdge) / kFriction;
      speed_ = bounces_ ? speed_ * leftAtEdge : 0;
      offset = target_ = edge;
      motion_ = bounces_ ? Motion::Spring : Motion::None;
    }
  }
  if (motion_ == Motion::Spring) {
    // Critically damped, in closed form: the same at any frame rate.
    const float away = offset - target_;
    const float rush = speed_ + kStiffness * away;
    const float left = std::exp(-kStiffness * seconds);
    offset = target_ + (away + rush * seconds) * left;
    speed_ = (speed_ - kStiffness * rush * seconds) * left;
    if (std::abs(offset - target_) < 0.5f && std::abs(speed_) < kSlow) {
      offset = target_;
      motion_ = Motion::None;
    }
  }
  moveTo(offset);
}

// Lets the content go: on with its speed, or back to the end that it was dragged past.
void TableView::settle() {
  const float edge = clampedOffset(offset_);
  if (offset_ != edge) {
    target_ = edge;
    speed_ = 0;
    motion_ = Motion::Spring;
  } else {
    motion_ = std::abs(speed_) > kSlow ? Motion::Glide : Motion::None;
  }
}

// --- touches

int TableView::indexAt(const Touch& touch) const {
  const Vec2 point = container_->toNode(touch.location);
  for (const auto& [index, cell] : cells_) {
    if (slotOf(index).contains(point)) return index;
  }
  return -1;
}

bool TableView::isRunning() const { return motion_ != Motion::None && std::abs(speed_) > kCatchSpeed; }

// The list itself may have been asked already.
bool TableView::offersTouch(const Node& /*child*/, const Touch& touch) const {
  return touch.id == finger_ ? !caught_ : !isRunning();
}

bool TableView::takesOver(const Touch& touch) const {
  const float far = kDragStart * Director::get().getWindowSize().height;
  return (touch.location - touch.start).length() >= far;
}

bool TableView::onTouchBegan(const Touch& touch) {
  if (finger_ >= 0 || !isTouched(touch)) return false;
  const Ptr<TableView> self(this);
  caught_ = isRunning();
  finger_ = touch.id;
  dragging_ = false;
  unmeasured_ = speed_ = 0;
  motion_ = Motion::None;
  press(caught_ ? -1 : indexAt(touch));
  return true;
}

void TableView::press(int index) {
  pressed_ = index;
  const Ptr<TableCell> cell(getCell(index));
  if (!cell) return;
  marked_ = true;
  if (const Ptr<const Ref> held = eventsLife_.lock()) events_->onCellHighlighted(this, cell.get());
}

// Takes the finger's mark off its cell. The finger may stay: rows that are loaded anew under it can still be tapped.
void TableView::unmark() {
  if (!marked_) return;
  marked_ = false;
  const Ptr<TableCell> cell(getCell(pressed_));
  if (!cell) return;
  if (const Ptr<const Ref> held = eventsLife_.lock()) events_->onCellUnhighlighted(this, cell.get());
}

void TableView::onTouchMoved(const Touch& touch) {
  if (touch.id != finger_) return;
  const Ptr<TableView> self(this);
  Vec2 from = touch.previous;
  if (!dragging_) {
    if (!takesOver(touch)) return;
    dragging_ = true;
    from = touch.start;
    const float edge = clampedOffset(offset_);
    const float past = offset_ - edge;
    dragged_ = edge + std::copysign(unpull(std::abs(past)), past);
    unmark();
    if (touch.id != finger_) return;
  }
  const Vec2 way = toNode(touch.location) - toNode(from);
  const float moved = isVertical() ? way.y : way.x;
  dragged_ += moved;
  unmeasured_ += moved;
  const float edge = clampedOffset(dragged_);
  const float past = dragged_ - edge;
  if (!bounces_) dragged_ = edge;
  moveTo(bounces_ ? edge + std::copysign(pull(std::abs(past)), past) : edge);
}

void TableView::onTouchEnded(const Touch& touch) {
  if (touch.id != finger_) return;
  const Ptr<TableView> self(this);
  const bool tapped = !dragging_ && pressed_ >= 0 && indexAt(touch) == pressed_;
  const int index = pressed_;
  endTouch();
  settle();
  if (!tapped || !isOnStage()) return;
  const Ptr<TableCell> cell(getCell(index));
  if (!cell) return;
  if (const Ptr<const Ref> held = eventsLife_.lock()) events_->onCellTouched(this, cell.get());
}

void TableView::onTouchCancelled(const Touch& touch) {
  if (touch.id != finger_) return;
  const Ptr<TableView> self(this);
  endTouch();
  settle();
}

void TableView::endTouch() {
  finger_ = -1;
  dragging_ = false;
  unmark();
  pressed_ = -1;
}

}  // namespace engine
