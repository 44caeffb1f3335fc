/*
 * Shows a weapon's picture with a light on it and keeps both moving. show() fades out what is
 * there and schedules appearEffect(), which fades in the new picture; when that is done,
 * updateWeaponEffect() starts the timer for bobbing and breathing. The tags tell the current
 * picture from those on their way out.
 */
#include "module/magicWeapon/QNWeaponPicture.h"

#include <algorithm>

#include "QNModel.h"
#include "engine/scene/Actions.h"
#include "module/common/panel/QNParts.h"

using namespace engine;

namespace {

constexpr float kFadeIn = 1.5f;
constexpr int kBreath = 8;  // opacity a tick
constexpr int kFaintest = 203;

}  // namespace

void QNWeaponPicture::show(const std::string& icon) {
  if (icon.empty()) return;
  icon_ = icon;
  // Both timers stop here, or the start planned for the previous picture would cut into the new
  // one's fade.
  unschedule(&QNWeaponPicture::updateWeaponEffectByTimer);
  unschedule(&QNWeaponPicture::updateWeaponEffect);
  Node* old = getChildByTag(kPicture);
  if (!old) return appearEffect();
  // Frees kPicture for the next picture. The light keeps that tag under the old one, which is how
  // the loop below finds it.
  old->setTag(kOldPicture);
  for (Node* part : {old, old->getChildByTag(kPicture)}) {
    if (!part) continue;
    part->stopAllActions();
    part->runAction(actions::fadeTo(1, 0));
  }
  scheduleOnce(&QNWeaponPicture::appearEffect, 0.25f);
}

void QNWeaponPicture::appearEffect() {
  // If show() is called again within the 0.25 s, it finds no picture and comes here at once. The
  // call that was still scheduled then stops at this line.
  if (getChildByTag(kPicture)) return;
  QNModel::writeToLogFile("QNMagicWeapon::appearEffect call");
  const std::string name = "gameUI/xianbao/" + icon_;
  Node* picture = QNParts::picture(this, name + ".png", {.z = 1, .tag = kPicture});
  Node* light = QNParts::picture(picture, name + "Top.png", {.z = 1, .tag = kPicture});
  for (Node* part : {picture, light}) {
    if (!part) continue;
    part->setOpacity(0);
    part->runAction(actions::fadeIn(kFadeIn));
  }
  ticks_ = 0;
  opacityStep_ = kBreath;
  scheduleOnce(&QNWeaponPicture::updateWeaponEffect, kFadeIn);
}

// Quick changes can leave several old pictures, hence the loop.
void QNWeaponPicture::updateWeaponEffect() {
  schedule(&QNWeaponPicture::updateWeaponEffectByTimer, 1.0f / 12);
  while (getChildByTag(kOldPicture)) removeChildByTag(kOldPicture);
}

void QNWeaponPicture::updateWeaponEffectByTimer() {
  Node* picture = getChildByTag(kPicture);
  if (!picture) return;
  ++ticks_;
  picture->setPositionY(picture->getPosition().y + changeOffset());
  Node* light = picture->getChildByTag(kPicture);
  if (!light) return;
  // From 255 the first step gives 263, which turns the direction and is clamped to 255. Then it
  // falls by 8 to 199, the first value not above 203, and climbs again.
  const int opacity = light->getOpacity() + opacityStep_;
  if (opacity > 255) opacityStep_ = -kBreath;
  if (opacity <= kFaintest) opacityStep_ = kBreath;
  light->setOpacity(static_cast<uint8_t>(std::clamp(opacity, 0, 255)));
}

// A point every fourth tick: up twice, down twice.
float QNWeaponPicture::changeOffset() const {
  // Tick 4 is phase 1 and tick 8 phase 2, both up; tick 12 is phase 3 and tick 16 phase 0, both
  // down. After 16 ticks the picture is back at its height.
  if (ticks_ % 4 != 0) return 0;
  const int phase = ticks_ / 4 % 4;
  return phase == 1 || phase == 2 ? 1 : -1;
}
