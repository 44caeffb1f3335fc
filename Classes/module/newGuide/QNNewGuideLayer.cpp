/*
 * Shows the steps of a guide over a screen and takes them away when the guide is done. Both forms
 * of `runGuideData` end in `show`, which keeps the id and the rectangle, adds the items and the
 * frame, and clears the guide's begun flag. From then on `update` watches the guide's done flag in
 * the model, which `markDoneOn` or a screen sets; a few guides end by a tap in the rectangle
 * instead. Either way `finish` begins the next guide and removes the layer.
 */
#include "module/newGuide/QNNewGuideLayer.h"

#include <algorithm>

#include "Hub.h"
#include "QNMessageBox.h"
#include "engine/draw/NineSlice.h"
#include "engine/scene/Director.h"
#include "module/common/panel/QNLayout.h"
#include "module/newGuide/QNNewGuideItem.h"

using namespace engine;

namespace {

constexpr uint32_t kBoardGuide = 101;  // lies hidden on the task board
constexpr uint32_t kGuidesEndedByTap[] = {kBoardGuide, 102, 241, 261, 271, 812};
constexpr int kItemZ = 100005;
constexpr float kHalfArrow = 38;

// Null for an unknown id and also when the hub has no guide model, which matters to `update`, as
// it asks on each frame.
const QNNewGuideData* findGuide(uint32_t guideId) {
  const auto guides = hub().newGuideModel;
  return guides ? guides->getStepData(guideId) : nullptr;
}

// Tables may name these pictures as frames.
void registerFrames() {
  for (const std::string name : {"arrow.png", "tips1.png", "newGuidebutton.png"}) {
    const Sprite* picture = Sprite::create("gameUI/newGuide/" + name);
    // Registered under the bare name, without the folder, because that is what the items look up.
    if (!QNModel::breakIf(!picture)) frames::add(name, picture->getFrame());
  }
}

NineSlice* createFrame(const Rect& around) {
  const char* file = "gameUI/newGuide/highLightFrame.png";
  NineSlice* frame = NineSlice::create(file);
  if (QNModel::breakIf(!frame)) return nullptr;
  frame->setInsets({{0, 0}, frame->getOriginalSize()});
  frame->setPreferredSize(around.size);
  frame->setPosition(around.origin);
  return frame;
}

}  // namespace

bool QNNewGuideLayer::init() {
  setContentSize(QNLayout::getDefalutSize());
  setAnchor({0, 0});
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  scheduleUpdate();
  registerFrames();
  return true;
}

// --- a step around a rectangle

void QNNewGuideLayer::runGuideData(uint32_t guideId, Rect rect, bool shift) {
  if (shift) rect.origin.y += kHalfArrow - rect.size.height / 2;
  show(guideId, rect, rect.origin, false);
}

void QNNewGuideLayer::runGuideData(uint32_t guideId, const Node* node) {
  if (QNModel::breakIf(!node)) return;
  Rect rect = node->getBoundingBox();
  // A box that starts at -100 in a window 1280 wide is moved to 1180.
  if (node->getPosition().x < 0) rect.origin.x += Director::get().getWindowSize().width;  // counted from the right
  // The items start at half the node's height, while the frame still goes around the whole box.
  show(guideId, rect, {rect.origin.x, rect.midY()}, true);
}

void QNNewGuideLayer::show(uint32_t guideId, Rect rect, Vec2 itemOrigin, bool isAroundNode) {
  // Kept even if the guide turns out to be unknown, so `getGuideId` tells what was asked for last.
  guideRect_ = rect;
  guideId_ = guideId;
  const QNNewGuideData* guide = findGuide(guideId);
  if (!guide) return;
  int tag = 0;
  for (const GuideStep& step : guide->steps) {
    addChild(QNNewGuideItem::create(step, {itemOrigin, rect.size}, isAroundNode), kItemZ, tag++);
  }
  if (Node* frame = guide->steps.empty() ? nullptr : createFrame(rect)) addChild(frame);
  // It is on the screen now, so `getIsBegin` must not offer it again.
  guides().setIsEnd(guideId);
}

// Only sets the flag; the overlay goes when its own `update` next sees it. It finds overlays with
// `kPanelTag` directly on the parent, no others.
bool QNNewGuideLayer::markDoneOn(const Node* parent) {
  const auto* overlay = parent ? parent->getChild<QNNewGuideLayer>(kPanelTag) : nullptr;
  if (overlay) guides().setNewGuideDone(overlay->guideId_, true);
  return overlay != nullptr;
}

bool QNNewGuideLayer::endsByTap() const { return std::ranges::count(kGuidesEndedByTap, guideId_) > 0; }

void QNNewGuideLayer::update(float /*seconds*/) {
  const QNNewGuideData* guide = findGuide(guideId_);
  if (!guide || !guide->isDone || endsByTap()) return;
  // Cleared before the end, or the same guide would vanish at once when it is shown again.
  guides().setNewGuideDone(guideId_, false);
  finish();
}

// Even the tap that ends a guide returns false, so that the button under the frame gets it as
// well. Only a flying arrow holds touches back. A hidden layer ignores them, except for the
// board's guide. After `finish` the layer may be gone, so no member is used there.
bool QNNewGuideLayer::onTouchBegan(const Touch& touch) {
  if (!isVisible() && guideId_ != kBoardGuide) return false;
  if (effectRunning_) return true;
  if (endsByTap() && findGuide(guideId_) && guideRect_.contains(toNode(touch.location))) finish();
  return false;
}

void QNNewGuideLayer::finish() {
  // First the next guide, then the removal, since the id belongs to this layer.
  guides().setOneStepNextBegin(guideId_);
  removeFromParent();
}

// --- a new feature

bool QNNewGuideLayer::createGirlGuide(uint32_t guideId, Callback<Node*> onTap) {
  // Uses the first step alone, for her picture and words. `guideId_` isn't set, so `update`
  // doesn't watch this guide's done flag.
  const QNNewGuideData* guide = findGuide(guideId);
  if (QNModel::breakIf(!onTap || !guide || guide->steps.empty())) return false;
  const GuideStep& step = guide->steps.front();
  QNMessageBox* box = QNMessageBox::createGirlGuide(step.textureName, step.instruction, std::move(onTap));
  guides().setIsEnd(guideId);
  if (QNModel::breakIf(!box)) return false;
  box->setAnchor({0, 0});
  box->setPosition(0, 0);
  addChild(box, 1, 1);
  return true;
}

QNMessageBox* QNNewGuideLayer::createMessageBoxByGuideType(int type, uint32_t /*item*/, const Callback<>& /*go*/) {
  QNModel::writeToLogFile("guide box %d: not in this edition", type);
  return nullptr;
}

void QNNewGuideLayer::createOpenFunctionEffect(Vec2 point, Callback<> onArrival) {
  if (!onArrival) return;
  Node* arrow = Sprite::create("gameUI/common/moveArrow.png");
  if (QNModel::breakIf(!arrow)) arrow = Node::create();  // the time passes all the same
  arrow->setPosition(640, 360);
  addChild(arrow, 100);
  // The callback comes after 1.5 seconds. Nothing here resets `effectRunning_` or removes the
  // layer, so whoever starts the effect has to remove it on arrival.
  arrow->runAction(actions::sequence({actions::moveTo(1.5f, point), actions::call(std::move(onArrival))}));
  effectRunning_ = true;
}
