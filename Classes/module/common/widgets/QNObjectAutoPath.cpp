/*
 * Lets queued sprites set off from one point, one per timer tick, each with its own clone of the
 * shared action. The call at the end of that action removes the sprite. A type and id stay refused
 * until the whole batch has arrived, not just their own picture.
 */
#include "module/common/widgets/QNObjectAutoPath.h"

#include <algorithm>

using namespace engine;

QNObjectAutoPath* QNObjectAutoPath::createLinePath(float seconds, Vec2 end) {
  auto* path = makeInit<QNObjectAutoPath>();
  path->way_ = actions::moveTo(seconds, end);
  return path;
}

QNObjectAutoPath* QNObjectAutoPath::createWithData(float seconds, const Curve& curve) {
  auto* path = makeInit<QNObjectAutoPath>();
  path->way_ = actions::bezierTo(seconds, curve.control1, curve.control2, curve.end);
  return path;
}

void QNObjectAutoPath::addAutoPathObject(Sprite* sprite, uint32_t type, uint32_t id) {
  const std::pair thing{type, id};
  if (!sprite || std::ranges::find(things_, thing) != things_.end()) return;
  things_.push_back(thing);
  waiting_.emplace_back(sprite);
  ++moving_;
  if (busy_) return;
  busy_ = true;
  schedule(&QNObjectAutoPath::sendNext, kInterval);
}

void QNObjectAutoPath::sendNext() {
  // The timer stops one tick after the last start, so a sprite added in between still keeps its
  // distance.
  if (waiting_.empty()) {
    busy_ = false;
    return unschedule(&QNObjectAutoPath::sendNext);
  }
  // This pointer keeps the sprite alive between leaving the queue and becoming a child.
  const Ptr<Sprite> sprite = waiting_.front();
  waiting_.pop_front();
  sprite->setAnchor({0.5f, 0.5f});
  sprite->setPosition(kStart);
  addChild(sprite.get());
  sprite->runAction(actions::sequence({way_->clone(), actions::call(this, &QNObjectAutoPath::arrive)}));
}

void QNObjectAutoPath::arrive(Node* sprite) {
  removeChild(sprite);
  if (--moving_ == 0) things_.clear();
}
