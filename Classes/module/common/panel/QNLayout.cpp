/*
 * Panels are fitted by a single rate, while backgrounds for the whole window divide their parent's
 * scale out again. Opening and closing effects are pairs of actions, one for the scale and one for
 * the place, because scaling alone would turn around the node's own anchor and not around the
 * point that was asked for. `placeAtScale` finds the matching place from the node's present state,
 * so the order in which scales are read, set and computed matters. What is hung on a node, such as
 * a badge, tip or background, is found again by its tag.
 */
#include "module/common/panel/QNLayout.h"

#include <algorithm>
#include <cmath>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Label.h"
#include "engine/scene/Director.h"
#include "engine/scene/Layer.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/QNFloatTextList.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/newGuide/QNGuideLayer.h"

using namespace engine;

namespace {

constexpr const char* kOpenSound = "soundAndriod/music/qnOpenWindow.mp3";
constexpr const char* kCloseSound = "soundAndriod/music/qnCloseWindow.mp3";
// Tolerance when floats are compared with a bound. In `popWindow` and `pushWindow` a scale below
// it, such as 0, means that the caller leaves the choice to them.
constexpr float kAlmostNothing = 0.000001f;
constexpr uint8_t kGreyOpacity = 200;

Size windowSize() { return Director::get().getWindowSize(); }

bool canPivotOn(const Node* node, Vec2 anchor) {
  return node && anchor.x >= -kAlmostNothing && anchor.y <= 1 + kAlmostNothing;
}

// Where a node has to be for the point at `anchor` to stay in place while its scale becomes another.
Vec2 placeAtScale(const Node* node, Vec2 scale, bool child, Vec2 anchor) {
  Size size = node->getContentSize();
  // For a panel inside a panel the size is converted from window to design measure: in a window
  // 1920 wide, a width of 600 counts as 400.
  if (child && node->getParent()) {
    const Size window = windowSize();
    const Size design = QNLayout::getDefalutSize();
    size = {size.width * design.width / window.width, size.height * design.height / window.height};
  }
  // Example: a node 200 wide, with its own anchor at 0, shrinks from 1 to 0.5 around its middle.
  // It moves right by 0.5 × 200 × 0.5 = 50, and its middle is still 100 from the old left edge. If
  // both anchors are equal, it doesn't move.
  const Vec2 own = node->getAnchor();
  return node->getPosition() + Vec2{(node->getScaleX() - scale.x) * size.width * (anchor.x - own.x),
                                    (node->getScaleY() - scale.y) * size.height * (anchor.y - own.y)};
}

// Both actions get the same time, so that place and scale change in step and the pivot stands
// still on the way, not just at the end.
QNLayout::Zoom zoomTo(float seconds, Vec2 scale, Vec2 position) {
  return {actions::scaleTo(seconds, scale.x, scale.y), actions::moveTo(seconds, position)};
}

}  // namespace

// --- sizes and places

Size QNLayout::getScaleRate() {
  const Size window = windowSize();
  const Size design = getDefalutSize();
  // The smaller ratio is the one at which neither direction overflows: a window of 1600 × 720
  // gives 1.25 and 1, so the rate is 1 and 320 points of width stay free.
  const float rate = std::min(window.width / design.width, window.height / design.height);
  return {rate, rate};
}

void QNLayout::setScaleByRate(Node* node) {
  if (node) node->setScale(getRate());
}

Vec2 QNLayout::getNewScenePosition() {
  const Size window = windowSize();
  const Size area = getDefalutSize() * getRate();
  // Half of what the rate leaves over, so the area is centred: x 160 and y 0 in a window of 1600 ×
  // 720.
  return {(window.width - area.width) * 0.5f, (window.height - area.height) * 0.5f};
}

// The content size stays the unscaled design size, so children are placed in design points
// whatever the window is. The anchor has to be the lower left corner, because that is the point
// the position describes.
void QNLayout::newSceneAutoScale(Node* sceneLayer) {
  if (!sceneLayer) return;
  sceneLayer->setPosition(getNewScenePosition());
  sceneLayer->setScale(getRate());
  sceneLayer->setAnchor({0, 0});
  sceneLayer->setContentSize(getDefalutSize());
}

// Unlike `newSceneAutoScale`, this leaves the panel's position and content size as they are.
void QNLayout::childLayerAutoScale(Node* panel) {
  if (!panel) return;
  panel->setScale(getRate());
  panel->setAnchor({0, 0});
  addGreyLayer();
}

void QNLayout::addGreyLayer() {
  QNMainScene* scene = QNMainScene::get();
  // A layer that is already there is shared by further panels; a second one would darken the scene
  // again.
  if (!scene || scene->getChildByTag(kGreyLayerTag)) return;
  ColorLayer* grey = ColorLayer::create({0, 0, 0, kGreyOpacity});
  grey->setTouchEnabled(true);
  grey->setTouchPriority(kGreyLayerPriority);
  scene->addChild(grey, kGreyLayerZ, kGreyLayerTag);
  scene->greyLayerShown = true;
}

namespace {

Vec2 scaleToWindow(const Node* parent) {
  const Size window = windowSize();
  const Size design = QNLayout::getDefalutSize();
  // The layer inherits its parent's scale, so that is divided out. With a parent at scale 1 in a
  // window of 1600 × 720, a layer of the design size gets 1.25 across and 1 upwards.
  return {window.width / (parent->getScaleX() * design.width), window.height / (parent->getScaleY() * design.height)};
}

void shiftToWindow(Node* layer, const Node* parent) {
  // For a parent that stands at the corner of the fitted area: the layer goes down by the lower
  // margin, in the parent's own units. In a window of 1280 × 960 the margin is 120, so y becomes
  // −120 at parent scale 1.
  layer->setPositionY(-QNLayout::getNewScenePosition().y / parent->getScaleY());
}

}  // namespace

void QNLayout::autoScaleWindows(Node* layer, Node* parent, bool shift) {
  if (!layer || !parent) return;
  const Vec2 scale = scaleToWindow(parent);
  layer->setScale(scale.x, scale.y);
  if (shift) shiftToWindow(layer, parent);
}

void QNLayout::autoScaleWindowsAsMaxScale(Node* layer, Node* parent, bool shift) {
  if (!layer || !parent) return;
  const Vec2 scale = scaleToWindow(parent);
  // One scale for both directions keeps the picture's proportions, at the price of reaching past
  // the window: at 1600 × 720 both are 1.25, and a height of 720 becomes 900.
  layer->setScale(std::max(scale.x, scale.y));
  if (shift) shiftToWindow(layer, parent);
}

Vec2 QNLayout::GetTouchPointWithScale(Vec2 point) {
  const float rate = getRate();
  // A window without a size has the rate 0; the point then comes back unchanged instead of being
  // divided by it.
  return rate == 0 ? point : Vec2{point.x / rate, point.y / rate};
}

Vec2 QNLayout::getWindowPosByRelativeDistance(QNRelativeType horizontal, QNRelativeType vertical, Size distance,
                                              Node* node, bool newScene, bool uniform) {
  const Size design = getDefalutSize();
  // Each edge must belong to its own axis: left or right first, top or bottom second.
  const bool sidesFit = (horizontal == QNFROM_LEFT || horizontal == QNFROM_RIGHT) &&
                        (vertical == QNFROM_TOP || vertical == QNFROM_BOTTOM);
  const bool distanceFits = distance.width <= design.width && distance.height <= design.height &&
                            distance.width >= -kAlmostNothing && distance.height >= -kAlmostNothing;
  // Refused arguments give {0, 0}, which looks like any other place to the caller.
  if (!node || !sidesFit || !distanceFits) return {};

  const Size window = windowSize();
  const Size rate = uniform ? getScaleRate() : Size{window.width / design.width, window.height / design.height};
  // Both edges are brought to one form, the distance from the right or from the top: 100 from the
  // left is 1180 from the right.
  const float fromRight = horizontal == QNFROM_RIGHT ? distance.width : design.width - distance.width;
  const float fromTop = vertical == QNFROM_TOP ? distance.height : design.height - distance.height;
  // With a rate for each direction, 100 from the left in a window 1600 wide gives 1600 − 1180 ×
  // 1.25 = 125. Dividing by the node's scale turns window points into the node's units.
  Vec2 place{(window.width - fromRight * rate.width) / node->getScaleX(),
             (window.height - fromTop * rate.height) / node->getScaleY()};
  if (newScene) place.y -= getNewScenePosition().y / node->getScaleY();
  return place;
}

void QNLayout::setMidByAnchorPoint(Node* node, Vec2 anchor) {
  if (!node || !node->getParent()) {
    QNModel::writeToLogFile("setByAnchorPoint ERROR!!!!!!!!!!!!!!!!!");
    return;
  }
  setMidByAnchorPointWithParent(node, node->getParent(), anchor);
}

void QNLayout::setMidByAnchorPointWithParent(Node* node, Node* parent, Vec2 anchor) {
  if (!node || !parent) {
    QNModel::writeToLogFile("setByAnchorPointWithParent ERROR!!!!!!!!!!!!!!!!!");
    return;
  }
  // Only a sprite counts with its own anchor; other nodes are placed as if they hung by their
  // lower left corner. In a parent 1280 wide, a panel 400 wide at scale 1 gets x = 640 − 200 =
  // 440, whereas a sprite anchored in its middle gets 640.
  const Vec2 own = dynamic_cast<Sprite*>(node) ? node->getAnchor() : Vec2{};
  const Size size = node->getContentSize();
  const Size room = parent->getContentSize();
  node->setPosition(room.width * anchor.x + size.width * node->getScaleX() * (own.x - 0.5f),
                    room.height * anchor.y + size.height * node->getScaleY() * (own.y - 0.5f));
}

// Whole points, from the top down, with one point between.
void QNLayout::setWithRectAndItems(const Rect& rect, const std::vector<Node*>& nodes) {
  const int room = static_cast<int>(rect.size.width);
  int top = static_cast<int>(rect.origin.y + std::trunc(rect.size.height));
  for (Node* node : nodes) {
    // A null ends the stack: nodes behind it stay where they are.
    if (!node) break;
    const int width = static_cast<int>(node->getContentSize().width);
    const int height = static_cast<int>(node->getContentSize().height);
    const Vec2 anchor = node->getAnchor();
    const float x = rect.origin.x + static_cast<float>((room - width) / 2) + static_cast<float>(width) * anchor.x;
    const int y = static_cast<int>(static_cast<float>(top - height) + static_cast<float>(height) * anchor.y);
    node->setPosition(x, static_cast<float>(y));
    top = y - (height + 1);
  }
}

// --- coming and going

void QNLayout::popUpWindow(Node* node, bool child, float seconds, Vec2 anchor) {
  if (!canPivotOn(node, anchor)) return;
  // Place and scale are read before the node is made small, because they are where the actions
  // must bring it back to.
  const Vec2 position = node->getPosition();
  const Vec2 scale{node->getScaleX(), node->getScaleY()};
  const Vec2 small = scale * 0.3f;
  const Vec2 start = placeAtScale(node, small, child, anchor);
  node->setScale(small.x, small.y);
  node->slideTo(start);
  const Zoom zoom = zoomTo(seconds, scale, position);
  node->runAction(actions::together({zoom.scale.get(), zoom.move.get()}));
  QNAudioManager::play(kOpenSound);
}

void QNLayout::closeWindow(Node* node, Callback<> onEnd, bool child, float seconds, Vec2 anchor) {
  // When it returns here, `onEnd` is not called, so the node stays.
  if (!canPivotOn(node, anchor) || (child && !node->getParent())) return;
  const Vec2 small{node->getScaleX() * 0.1f, node->getScaleY() * 0.1f};
  const Zoom zoom = zoomTo(seconds, small, placeAtScale(node, small, child, anchor));
  // The callback waits behind the scale action, so the node has shrunk to a tenth before it is
  // removed.
  node->runAction(actions::together({
      actions::sequence({zoom.scale.get(), actions::call(std::move(onEnd))}),
      zoom.move.get(),
  }));
  QNAudioManager::play(kCloseSound);
}

QNLayout::Zoom QNLayout::popWindow(Node* node, float scaleX, float scaleY, bool child, float seconds, Vec2 anchor) {
  if (!canPivotOn(node, anchor)) return {};
  // Ends whatever else is running on the node too, so that no older action pulls at its scale or
  // place.
  node->stopAllActions();
  const Vec2 scale{scaleX < kAlmostNothing ? node->getScaleX() : scaleX,
                   scaleY < kAlmostNothing ? node->getScaleY() : scaleY};
  // Must come before `setScale`: the place is computed from the difference between the present
  // scale and the new one.
  const Vec2 position = placeAtScale(node, scale, child, anchor);
  node->setScale(scale.x, scale.y);
  node->slideTo(position);
  return zoomTo(seconds, scale, position);
}

QNLayout::Zoom QNLayout::pushWindow(Node* node, float scaleX, float scaleY, bool child, float seconds, Vec2 anchor) {
  if (!canPivotOn(node, anchor)) return {};
  node->stopAllActions();
  // Without a given scale the node shrinks to a tenth of its present one.
  const Vec2 scale{scaleX < kAlmostNothing ? 0.1f * node->getScaleX() : scaleX,
                   scaleY < kAlmostNothing ? 0.1f * node->getScaleY() : scaleY};
  // The node itself isn't changed here. The target place is computed from its state at this call,
  // not from its state when the action starts.
  return zoomTo(seconds, scale, placeAtScale(node, scale, child, anchor));
}

void QNLayout::popUIWindow(Node* node, bool child, float seconds, Vec2 anchor) {
  if (!canPivotOn(node, anchor)) return;
  const Vec2 scale{node->getScaleX(), node->getScaleY()};
  // Each call computes from where the one before left the node. The first sets it to 1.1 at once,
  // the second computes the way from there to 0.9, and the third puts it back to its own scale and
  // place, where the actions then start. Another order would give wrong places. With 0.15 seconds
  // the three parts last 0.18, 0.105 and 0.075.
  const Zoom grow = popWindow(node, 1.1f * scale.x, 1.1f * scale.y, child, 1.2f * seconds, anchor);
  const Zoom shrink = pushWindow(node, 0.9f * scale.x, 0.9f * scale.y, child, 0.7f * seconds, anchor);
  const Zoom settle = popWindow(node, scale.x, scale.y, child, 0.5f * seconds, anchor);
  node->runAction(actions::together({
      actions::sequence({grow.scale.get(), shrink.scale.get(), settle.scale.get()}),
      actions::sequence({grow.move.get(), shrink.move.get(), settle.move.get()}),
  }));
}

void QNLayout::autoUIEffect(Node* node, Callback<> onEnd, float seconds, bool child) {
  if (!node) return;
  const Vec2 scale{node->getScaleX(), node->getScaleY()};
  // The node jumps to 1.2 times its scale and stays so for `seconds`, then takes as long to come
  // back. `onEnd` therefore comes after twice that time.
  const Zoom hold = popWindow(node, 1.2f * scale.x, 1.2f * scale.y, child, seconds, kMiddle);
  const Zoom back = pushWindow(node, scale.x, scale.y, child, seconds, kMiddle);
  node->runAction(actions::together({
      actions::sequence({hold.scale.get(), back.scale.get()}),
      actions::sequence({hold.move.get(), back.move.get(), actions::call(std::move(onEnd))}),
  }));
}

void QNLayout::AddLayerSetMidAndPop(Node* parent, Node* layer, int tag, Vec2 anchor, int z, QNPOPType pop) {
  if (!parent || !layer) return;
  // The order counts: placing needs the parent, and the effects take the place they find as the
  // one to end at.
  parent->addChild(layer, z, tag);
  setMidByAnchorPoint(layer, anchor);
  if (pop == QNPOP_BOUNCE) popUIWindow(layer, false, 0.15f);
  if (pop == QNPOP_WINDOW) popUpWindow(layer);
}

// --- backgrounds

void QNLayout::createBackGround(Node* node, int tag, int z, uint8_t opacity) {
  // A background that already has this tag is kept as it is, with its old opacity.
  if (!node || node->getChildByTag(tag)) return;
  ColorLayer* layer = ColorLayer::create({0, 0, 0, opacity}, getDefalutSize());
  layer->setAnchor({0, 0});
  node->addChild(layer, z, tag);
  // The main scene starts at the window's corner, while other nodes are taken to start at that of
  // the fitted area, so both margins are taken back for them. At 1600 × 720 and scale 1 the layer
  // goes to x −160.
  const bool isInDesignArea = node != QNMainScene::get();
  autoScaleWindows(layer, node, isInDesignArea);
  if (isInDesignArea) layer->setPositionX(-getNewScenePosition().x / node->getScaleX());  // a wide window's margin
}

void QNLayout::destroyBackGround(Node* node, int tag) {
  if (node) node->removeChildByTag(tag);
}

// --- menu icons

void QNLayout::AddNumForMenuIcon(Node* icon, int buttonTag, Vec2 position, bool scaled) {
  const QNMainScene* scene = QNMainScene::get();
  // The hub is asked only once there is a model.
  const QNMenuManager* menus = QNGlobal::model() ? hub().getMenuManager() : nullptr;
  if (!icon || !menus || !scene || !scene->checkIfNormalScene()) return;
  const int count = menus->getOnMenuIconNum(static_cast<uint32_t>(buttonTag));
  // The old badge goes first, so that repeated calls don't pile badges up on the icon.
  delMenuNumForMenuIcon(icon, buttonTag);
  Sprite* badge = Sprite::create("gameUI/common/cishu.png");
  if (QNModel::breakIf(!badge)) return;
  badge->setAnchor({1, 1});
  badge->setPosition(position);
  icon->addChild(badge, 9999, kBadgeTag + buttonTag);
  Label* number = Label::create(std::to_string(count), QNLabelTTF::kPlainFont, 18);
  if (QNModel::breakIf(!number)) return;
  const Size size = badge->getContentSize();
  number->setPosition(size.width * 0.5f, size.height * 0.5f);
  badge->addChild(number, 1, kBadgeTag);
  // With a count of 0 the badge is still added, only hidden.
  badge->setVisible(count != 0);
  if (scaled) setScaleByRate(badge);
}

void QNLayout::delMenuNumForMenuIcon(Node* icon, int buttonTag) {
  if (icon) icon->removeChildByTag(kBadgeTag + buttonTag);
}

void QNLayout::AddMenuEffectForMenuIcon(Node* icon, int count, Callback<> onEnd) {
  const QNMainScene* scene = QNMainScene::get();
  if (!icon || !scene || !scene->checkIfNormalScene()) return;
  // An icon has one light, which is reused; its callback, visibility and repeat are set anew by
  // each call.
  auto* light = icon->getChild<QNCommonObject>(kIconEffectTag);
  if (!light) {
    light = QNCommonObject::create("Iconbiankuang", "gameUI/common");
    if (!light) return;
    icon->addChild(light, 1, kIconEffectTag);
  }
  const Size size = icon->getContentSize();
  light->setPlayEndCallBack(std::move(onEnd));
  light->setAnchor(kMiddle);
  light->setPosition(size.width * 0.5f, size.height * 0.5f);
  light->setFps(12);
  light->setVisible(count != 0);
  light->setRepeat(count != -1);
  light->playDefaultAni(count == -1);
}

void QNLayout::setOnMenuIconNum(uint32_t step, int count) {
  QNMenuManager* menus = hub().getMenuManager();
  if (!menus) return;
  // Where the step leads to no button directly, the way goes from the step to a menu type and from
  // that to the tag, starting with `MENU_ROLE` as the type.
  uint32_t tag = QNMenuManager::getMenuTagByStep(step);
  if (!tag) {
    uint32_t type = MENU_ROLE;
    QNMenuManager::getMenuIndexByGuidesStep(step, type);
    QNMenuManager::getMenuIconName(type, tag);
  }
  // The manager gets the number before the scene is looked for, so it is handed over even when no
  // main scene exists. Negative counts become 0.
  menus->setOnMenuIconNum(tag, std::max(count, 0));
  // A feature that isn't open yet has no button, and its number doesn't count for its group.
  if (QNMainScene* scene = QNMainScene::get()) return scene->showMenuIconEffect(step, std::max(count, 0));
  QNModel::writeToLogFile("QNMainScene  is  Not Show!");
}

// --- tips and guide

void QNLayout::playNotifyTips(const std::string& text, Node* node, int tag, Color3 color, Vec2 point) {
  constexpr int kSize = 25;
  if (text.empty() || !node) return;
  // A tip still showing under this tag is replaced, so that two texts don't lie on each other.
  node->removeChildByTag(tag);
  QNFloatTextList* tips = QNFloatTextList::create();
  node->addChild(tips, kTopZ, tag);
  tips->setColor(color);
  tips->setFontSize(kSize);
  tips->setAnchor({0, 0});
  // The text starts at its left edge, so half its width is taken off: in a node 400 wide, a text
  // of 100 starts at x 150.
  if (point.x < -10000) {
    const float width = QNLabelTTF::getWidthOfFont(text, QNLabelTTF::kPlainFont, kSize).width;
    const Size room = node->getContentSize();
    point = {room.width * 0.5f - width * 0.5f, room.height * 0.5f};
  }
  tips->setPosition(point);
  tips->addText(text);
  tips->play();
}

void QNLayout::createNewGuide(int step, Node* parent, Node* target, int layerTag, int markerTag, bool animated) {
  // Step 0 stands for no guide; a pointer that is already there then stays.
  if (step == 0 || !parent || !target) return;
  if (auto* old = parent->getChild<QNGuideLayer>(layerTag)) old->destroyGuideLayer();
  Node* teacher = QNGuideLayer::createNewGuideTeacher(static_cast<uint32_t>(step), parent, target, markerTag, animated);
  if (teacher) parent->addChild(teacher, kGuideZ, layerTag);
}

void QNLayout::destroyNewGuide(int step, Node* parent, int layerTag) {
  auto* teacher = parent ? parent->getChild<QNGuideLayer>(layerTag) : nullptr;
  // Only the pointer of this very step is removed, so a step that ends late doesn't take away its
  // successor's.
  if (teacher && teacher->getGuideId() == static_cast<uint32_t>(step)) teacher->destroyGuideLayer();
}

void QNLayout::setChildQNMenuEnable(Node* node, bool enabled) {
  if (!node) return;
  // The loop doesn't descend, so menus inside nested panels keep their state.
  for (const Ptr<Node>& child : node->getChildren()) {
    if (auto* menu = dynamic_cast<QNMenu*>(child.get())) menu->setEnabled(enabled);
  }
}
