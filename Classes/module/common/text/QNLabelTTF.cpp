/*
 * Gives a label its shadow in one of two ways: as a style of the label itself, or as a second
 * label hung behind it under kShadowTag. The second is a snapshot and doesn't follow later changes
 * of the label. Each adding first removes the copy found under that tag, so repeated calls don't
 * pile up.
 */
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

// Behind the label, in place of an earlier one.
Label* addCopy(Label* label, Color3 color) {
  // This comes before the check for an empty text, so a label that has lost its text loses its old
  // shadow too.
  QNLabelTTF::deleteBlackShadow(label);
  if (!label || label->getText().empty()) return nullptr;
  Label* copy = Label::create(label->getText(), label->getFont(), label->getFontSize(), label->getBox(),
                              label->getHAlign(), label->getVAlign());
  if (!copy) return nullptr;
  copy->setColor(color);
  copy->setOpacity(230);
  label->addChild(copy, -1, QNLabelTTF::kShadowTag);
  return copy;
}

}  // namespace

void QNLabelTTF::addShadow(Label* label) {
  if (label) label->setShadow(Shadow{{2, -2}, 125, 1, {0, 0, 0}});
}

void QNLabelTTF::addBlackShadow(Label* label) {
  Label* shadow = addCopy(label, {0, 0, 0});
  if (!shadow) return;
  const Size size = label->getContentSize();
  // One to the right of the middle and one below it: (51, 14) for a label of 100 by 30.
  shadow->setPosition(size.width * 0.5f + 1, size.height * 0.5f - 1);
}

void QNLabelTTF::addShadow(Label* label, Color3 color, Vec2 corner) {
  Label* shadow = addCopy(label, color);
  if (!shadow) return;
  shadow->setAnchor({0, 0});
  shadow->setPosition(corner);
}

void QNLabelTTF::addStroke(Label* label) {
  if (label) label->setStroke(Stroke{{0, 0, 0}, 1});
}

void QNLabelTTF::deleteBlackShadow(Label* label) {
  if (!label) return;
  if (Label* shadow = label->getChild<Label>(kShadowTag)) label->removeChild(shadow);
}

Size QNLabelTTF::getWidthOfFont(const std::string& text, const std::string& font, float size) {
  return Label::measure(text, font, size);
}
