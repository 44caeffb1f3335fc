/*
 * Lays nodes out one after another and stretches the background to match. A node's tag is its
 * running number, and this is the only record of the order: `getNodes` walks the numbers and
 * passes over those whose node is gone. `updateContentSize` first measures the nodes and then
 * places them, since the top edge is known only after the sum. Adding or removing doesn't trigger
 * it. The horizontal class keeps the bookkeeping and swaps the axes.
 */
#include "module/viewer/QNTipsAutoSize.h"

#include <algorithm>

using namespace engine;

QNTipsAutoSize* QNTipsAutoSize::create(Sprite* background) {
  auto* box = make<QNTipsAutoSize>();
  return box->initWithSprite(background) ? box : nullptr;
}

bool QNTipsAutoSize::initWithSprite(Sprite* background) {
  if (!Layer::init()) return false;
  setContentSize({});
  background_ = background;
  if (!background) return true;
  background->setAnchor({0, 0});
  // Anchored at the lower left corner, the background grows up and to the right from the origin
  // when it is scaled.
  background->setPosition(0, 0);
  addChild(background, 0, kBackgroundTag);
  setContentSize(background->getContentSize());
  return true;
}

void QNTipsAutoSize::addChildNode(Node* node) {
  if (node) addChild(node, node->getZ(), count_++);
}

void QNTipsAutoSize::removeAll() {
  // `getNodes` returns a list of its own, so children can be removed while the loop runs over it.
  for (Node* node : getNodes()) removeChild(node);
  count_ = 0;
}

std::vector<Node*> QNTipsAutoSize::getNodes() const {
  std::vector<Node*> nodes;
  for (int tag = 0; tag < count_; ++tag) {
    if (Node* node = getChildByTag(tag)) nodes.push_back(node);
  }
  return nodes;
}

void QNTipsAutoSize::updateContentSize() {
  const std::vector<Node*> nodes = getNodes();
  Size size;
  for (const Node* node : nodes) {
    size.height += node->getContentSize().height + paddingMid_;
    size.width = std::max(size.width, node->getContentSize().width);
  }
  if (background_) {
    const Size picture = background_->getContentSize();
    // The width stays the picture's, and the height never falls below it. The scale is worked out
    // from the unscaled picture, so repeated calls don't add up: 60 over a picture of 40 gives 1.5
    // each time.
    size = {picture.width, std::max(size.height, picture.height)};
    background_->setScaleY(picture.height > 0 ? size.height / picture.height : 1);
  }
  setContentSize(size);

  float y = size.height;
  for (Node* node : nodes) {
    // Heights of 20 and 30 with a padding of 5 make 60 in all: the first node stands at 60 - 25 =
    // 35, the second at 35 - 35 = 0.
    y -= node->getContentSize().height + paddingMid_;
    node->setAnchor({0, 0});
    node->setPosition(paddingSide_, y);
  }
}

QNTipsAutoSizeHorizontal* QNTipsAutoSizeHorizontal::create(Sprite* background) {
  auto* box = make<QNTipsAutoSizeHorizontal>();
  return box->initWithSprite(background) ? box : nullptr;
}

bool QNTipsAutoSizeHorizontal::initWithSprite(Sprite* background) {
  if (!QNTipsAutoSize::initWithSprite(background)) return false;
  // The base class has already added it under its own tag, 1000; here it is to be found under
  // 1001.
  if (background) background->setTag(kBackgroundTag);
  return true;
}

void QNTipsAutoSizeHorizontal::updateContentSize() {
  const std::vector<Node*> nodes = getNodes();
  Size size;
  for (const Node* node : nodes) {
    size.width += node->getContentSize().width + paddingMid_;
    size.height = std::max(size.height, node->getContentSize().height);
  }
  if (background_) {
    const Size picture = background_->getContentSize();
    // Here the width grows and the height is the picture's, even when a node is taller.
    size = {std::max(size.width, picture.width), picture.height};
    background_->setScaleX(picture.width > 0 ? size.width / picture.width : 1);
  }
  setContentSize(size);

  float x = 0;
  for (Node* node : nodes) {
    const Size own = node->getContentSize();
    node->setAnchor({0, 0});
    // Widths of 20 and 30 with a padding of 5 put the nodes at 5 and 30 in a row of 60. With a
    // height of 40 and a top padding of 4, a node 10 high stands at 26.
    node->setPosition(x + paddingMid_, size.height - own.height - paddingSide_);
    x += own.width + paddingMid_;
  }
}
