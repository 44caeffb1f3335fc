#include "module/common/text/QNFloatTextList.h"

#include "engine/scene/Actions.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

namespace {

constexpr float kHeight = 150;     // that a text rises
constexpr float kRiseTime = 1.5f;  // seconds for all of it
constexpr float kFadeTime = 0.5f;
constexpr float kFirstDelay = 0.1f;
constexpr float kLastDelay = 1.1f;

}  // namespace

bool QNFloatTextList::init() {
  setContentSize({0, kHeight});
  return Layer::init();
}

void QNFloatTextList::addText(const std::string& text) {
  Label* label = Label::create(text, QNLabelTTF::kPlainFont, static_cast<float>(fontSize_));
  if (!label) return;
  label->setColor(color_);
  addLabel(label);
}

void QNFloatTextList::addLabel(Label* label) {
  if (!label) return;
  label->setPosition(0, 0);
  label->setAnchor({0, 0});
  label->setOpacity(0);
  addChild(label, 0, added_++);
}

void QNFloatTextList::play() { schedule(&QNFloatTextList::playNextText, kFirstDelay); }

void QNFloatTextList::playNextText() {
  auto* label = getChild<Label>(shown_);
  if (!label) {
    unschedule(&QNFloatTextList::playNextText);
    runAction(actions::sequence({actions::delay(kLastDelay), actions::removeSelf()}));
    return;
  }
  ++shown_;
  QNLabelTTF::addShadow(label);
  label->setStroke(Stroke{{20, 10, 5}, 2});  // it rises over light and dark alike
  label->runAction(actions::fadeTo(kFadeTime, 255));
  label->runAction(actions::sequence({
      actions::moveTo(kRiseTime, {0, kHeight}),
      actions::removeSelf(),
  }));
  // The next one follows when this one has risen by its own height.
  schedule(&QNFloatTextList::playNextText, label->getContentSize().height / (kHeight / kRiseTime));
}
