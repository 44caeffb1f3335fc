#include "module/common/text/QNLabelTTF.h"

using namespace engine;

void QNLabelTTF::addShadow(Label* label) {
  if (label) label->setShadow(Shadow{{2, -2}, 125, 1, {0, 0, 0}});
}

void QNLabelTTF::addBlackShadow(Label* label) {
  if (!label) return;
  deleteBlackShadow(label);
  if (label->getText().empty()) return;
  Label* shadow = Label::create(label->getText(), label->getFont(), label->getFontSize(), label->getBox(),
                                label->getHAlign(), label->getVAlign());
  if (!shadow) return;
  const Size size = label->getContentSize();
  shadow->setColor({0, 0, 0});
  shadow->setOpacity(230);
  shadow->setPosition(size.width * 0.5f + 1, size.height * 0.5f - 1);
  label->addChild(shadow, -1, kShadowTag);
}

void QNLabelTTF::deleteBlackShadow(Label* label) {
  if (!label) return;
  if (Label* shadow = label->getChild<Label>(kShadowTag)) label->removeChild(shadow);
}

Size QNLabelTTF::getWidthOfFont(const std::string& text, const std::string& font, float size) {
  return Label::measure(text, font, size);
}
