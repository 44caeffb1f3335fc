/*
 * Puts pairs of mirrored pictures along the edges of a window or sprite, and a close button in its
 * top right corner. Sizes come from the parent, so the layer has to be in the window before the
 * button or its own frame is made; addTo keeps that order. It makes the button before the frame,
 * while the child list still tells whether the button is there.
 */
#include "module/common/widgets/QNFigureLayer.h"

#include "module/common/buttons/QNMenu.h"

using namespace engine;

bool QNFigureLayer::init() {
  setAnchor({0, 0});
  setPosition(0, 0);
  return Layer::init();
}

bool QNFigureLayer::addTo(Node* window, QN_Figure_Type type, Callback<Node*> onClose, int priority, int tag) {
  constexpr int kZ = 2;
  QNFigureLayer* frame = create();
  window->addChild(frame, kZ, tag);
  frame->setCloseButton(std::move(onClose), priority);
  // The pieces come later, so an empty list here means that the button's picture didn't load.
  if (frame->getChildren().empty()) return false;
  frame->setItems(type);
  return true;
}

void QNFigureLayer::setItems(QN_Figure_Type type) {
  if (getParent()) build(this, getParent()->getContentSize(), type);
}

void QNFigureLayer::setItems(Sprite* sprite, QN_Figure_Type type) {
  if (sprite) build(sprite, sprite->getContentSize(), type);
}

void QNFigureLayer::build(Node* target, Size size, QN_Figure_Type type) const {
  // Places a picture twice at one height, the right one mirrored. With a width of 400 and the
  // default offsets the two stand at x = 1 and x = 399. A picture that doesn't load is left out,
  // and the other rows still appear.
  const auto addRow = [&](const char* picture, float y) {
    for (const bool onRight : {false, true}) {
      Sprite* piece = Sprite::create(picture);
      if (!piece) continue;
      piece->setFlipX(onRight);
      piece->setPosition(onRight ? size.width + right_ : left_, y);
      target->addChild(piece);
    }
  };
  if (type == QNFIGURE_MESSAGE_BOX) {
    addRow("UI/common/messageBoxFrameTop.png", size.height);
    addRow("UI/common/messageBoxFrameDown.png", 0);
  } else if (type == QNFIGURE_BIG) {
    addRow("UI/common/bigFrameTop.png", size.height);
    addRow("UI/common/bigFrameBottom.png", 0);
    addRow("UI/common/bigFrameMid.png", size.height * 0.5f);
  }
}

void QNFigureLayer::setCloseButton(Callback<Node*> onClose, int priority) {
  if (!getParent()) return;
  Sprite* picture = Sprite::create("UI/common/commonClose.png");
  if (!picture) return;
  MenuItemSprite* item = MenuItemSprite::create(picture, nullptr, nullptr, std::move(onClose));
  const Size window = getParent()->getContentSize();
  const Size button = picture->getContentSize();
  // Half a button in from both edges: a 40 by 40 picture in a 400 by 300 window goes to 380, 280.
  item->setPosition(window.width - button.width * 0.5f, window.height - button.height * 0.5f);
  QNMenu* menu = QNMenu::createWithItem(item);
  menu->setTouchPriority(priority);
  menu->setPosition(0, 0);
  addChild(menu, 1);
}
