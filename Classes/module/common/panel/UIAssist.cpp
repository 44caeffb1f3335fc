#include "module/common/panel/UIAssist.h"

using namespace engine;

Sprite* UIAssist::createSpriteByName(const std::string& name) const {
  if (SpriteFrame* frame = frames::find(name)) return Sprite::createWithFrame(frame);
  return Sprite::create(name);
}

Label* UIAssist::addCCLableTTF(const std::string& text, float size, const std::string& font, Node* parent,
                               Vec2 position, Color3 color) const {
  Label* label = parent ? Label::create(text, font, size) : nullptr;
  if (!label) return nullptr;
  label->setAnchor({0, 0});
  label->setPosition(position);
  label->setColor(color);
  parent->addChild(label);
  return label;
}

int UIAssist::getNodeTouchIndex(const Touch& touch, const std::vector<Node*>& nodes) const {
  for (size_t i = 0; i < nodes.size(); ++i) {
    if (nodes[i] && nodes[i]->isTouched(touch)) return static_cast<int>(i);
  }
  return -1;
}

float UIAssist::getXFactor(const Node* a, const Node* b) const {
  const float width = a && b ? b->getContentSize().width : 0;
  return width > 0 ? a->getContentSize().width / width : 0;
}

float UIAssist::getYFactor(const Node* a, const Node* b) const {
  const float height = a && b ? b->getContentSize().height : 0;
  return height > 0 ? a->getContentSize().height / height : 0;
}
