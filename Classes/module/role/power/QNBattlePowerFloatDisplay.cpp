/*
 * Floats a "+" number over the town scene that rolls from the old battle power up to the new one,
 * with a flash beneath it. showInTown builds the layer and puts it in the scene; init starts the
 * flash and the rolling number side by side. The layer goes when both are over: done_ tells the
 * flash's end callback that the number has finished, and a missing flash child tells finish the
 * reverse.
 */
#include "module/role/power/QNBattlePowerFloatDisplay.h"

#include "Hub.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNScoreDynamicAdd.h"

using namespace engine;

namespace {

constexpr const char* kFill = "fonts/battlePowerFontBG.png";
constexpr Vec2 kCaptionPlace{70, 103};

}  // namespace

QNBattlePowerFloatDisplay* QNBattlePowerFloatDisplay::create(uint32_t before, uint32_t now) {
  return makeInit<QNBattlePowerFloatDisplay>(before, now);
}

void QNBattlePowerFloatDisplay::showInTown(int64_t before, int64_t now) {
  const auto bounded = [](int64_t power) { return QNPercent::whole<uint32_t>(static_cast<double>(power)); };
  QNMainScene* town = QNMainScene::get();
  QNBattlePowerFloatDisplay* display = town ? create(bounded(before), bounded(now)) : nullptr;
  // Returns before the old display is taken down, so a failed create leaves the one on show.
  if (!display) return;
  town->removeChildByTag(panelTags::kPowerRise);
  display->setAnchor({0, 0});
  display->setPosition(Vec2{650, 310} * QNLayout::getRate());
  QNLayout::setScaleByRate(display);
  town->addChild(display, 65530, panelTags::kPowerRise);
}

bool QNBattlePowerFloatDisplay::init(uint32_t before, uint32_t now) {
  Sprite* background = Sprite::create("gameUI/common/battlePowerBG.png");
  const std::string& text = say("battlePowerText");
  QNGradualFont* caption = QNGradualFont::create(kFill, text, QNLabelTTF::kArtFont, 36, 1);
  QNGradualFont* number = QNGradualFont::create(kFill, "+" + std::to_string(before), QNLabelTTF::kPlainFont, 36, 1);
  if (QNModel::breakIf(!background || !caption || !number)) return false;
  background->setAnchor({0, 0});
  addChild(background, 1, kBackground);
  setContentSize(background->getContentSize());
  addFlash();
  caption->setAnchor({0, 0});
  caption->setPosition(kCaptionPlace);
  addChild(caption, 3, kCaption);
  number->setAnchor({0, 0});
  number->setPosition(kCaptionPlace + Vec2{80, -3});
  addChild(number, 3, kNumber);

  // The rise is 0 unless now is larger: both are unsigned, so 100 to 90 would otherwise wrap to
  // 4294967286. From 100 to 150 the label starts at "+100" and the roller is given 50 to add.
  QNScoreDynamicAdd* rolling = QNScoreDynamicAdd::create(now > before ? now - before : 0, before, number);
  rolling->setScoreAddEndCallBack({this, &QNBattlePowerFloatDisplay::rolled});
  addChild(rolling);
  return true;
}

void QNBattlePowerFloatDisplay::addFlash() {
  QNCommonObject* flash = QNCommonObject::create("BattleUpdate", "gameUI/role");
  if (!flash) return;
  flash->setAnchor({0, 0});
  flash->setFps(12);
  flash->setPlayEndCallBack({this, [this] {
                               if (done_) removeFromParent();
                             }});
  addChild(flash, 2, kFlash);
  flash->playDefaultAni(true);
}

void QNBattlePowerFloatDisplay::rolled() { scheduleOnce(&QNBattlePowerFloatDisplay::finish, 0.5f); }

void QNBattlePowerFloatDisplay::finish() {
  done_ = true;
  // With the flash still a child, its end callback removes the layer, as done_ is now true. With
  // no flash there, nothing else would.
  if (!getChildByTag(kFlash)) removeFromParent();
}
