/*
 * Makes an outlined, shadowed word and plays it once: it grows from nothing, stays for a moment
 * and takes itself off its parent.
 */
#include "module/battle/field/QNFloatText.h"

#include <cmath>

#include "engine/scene/Actions.h"
#include "module/common/text/QNLabelTTF.h"

using namespace engine;

QNFloatText* QNFloatText::create(const std::string& text) {
  if (text.empty()) return nullptr;
  auto* label = make<QNFloatText>();
  if (!label->initWithText(text, QNLabelTTF::kArtFont, 70)) return nullptr;
  label->setColor({250, 60, 20});
  QNLabelTTF::addShadow(label);
  label->setStroke(Stroke{{40, 0, 0}, 3});  // the red number of the blow rises behind it
  return label;
}

void QNFloatText::play() {
  const float scaleX = getScaleX();  // negative when the figure is mirrored
  const float scaleY = getScaleY();
  // The scale is read before this line, as it is the size to grow to.
  setScale(0, 0);
  // A larger word grows for longer: 0.3 seconds at scale 1, 0.15 at scale 0.5.
  runAction(actions::sequence({
      actions::scaleTo(0.3f * std::abs(scaleY), scaleX, scaleY),
      actions::delay(0.5f),
      actions::call(this, &QNFloatText::dismiss),
  }));
}
