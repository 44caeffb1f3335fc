/*
 * Puts a light or a line of text on an icon and takes the text off again. The icon's own children,
 * found by tag, are the only state, so the callers keep nothing.
 */
#include "module/battle/worldBoss/BonusIcon.h"

#include <string>

#include "QNModel.h"
#include "module/battle/worldBoss/QNBufState.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"

using namespace engine;

namespace {

constexpr int kTipTag = 1000;
constexpr int kLightTag = 1001;

}  // namespace

void bonusIcon::lightUp(Node* icon) {
  if (!icon) return;
  // The old light goes first, so that repeated calls do not pile them up.
  icon->removeChildByTag(kLightTag);
  QNCommonObject* light = QNCommonObject::create("bufEff", "gameUI/worldBoss");
  if (!QNParts::put(icon, light, {QNParts::middleOf(icon), QNParts::kMiddle, 11, kLightTag})) return;
  light->setFps(3);
  light->playDefaultAni(true);
}

void bonusIcon::showTip(Node* icon, uint32_t buffRow, uint32_t percent) {
  const auto texts = QNPbDictListController::createWithPdbAndHash("xml/buff_External.pbd");
  if (!icon || QNModel::breakIf(!texts)) return;
  // The percent is appended to the table's text: 20 ends the line with "20%".
  const std::string text = texts->getChildCCStringValueForKey(buffRow, "tipsdescribe") + std::to_string(percent) + "%";
  icon->removeChildByTag(kTipTag);
  QNParts::put(icon, QNBufTips::create(text), {.at = {50, 5}, .z = 10, .tag = kTipTag});
}

void bonusIcon::hideTip(Node* icon, const Touch& touch) {
  // A touch on the icon itself leaves the tip standing.
  if (icon && !icon->isTouched(touch)) icon->removeChildByTag(kTipTag);
}
