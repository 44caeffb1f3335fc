#pragma once

#include <string>

#include "engine/scene/Node.h"

// The magic weapon as it floats in its panel: it bobs, and a light on it breathes. Another picture takes its place by
// fading in while the old one fades out.
class QNWeaponPicture : public engine::Node {
 public:
  static constexpr int kPicture = 2;  // also of the light, on the picture
  static constexpr int kOldPicture = 3;

  static QNWeaponPicture* create() { return engine::make<QNWeaponPicture>(); }
  void show(const std::string& icon);  // "item_icon" of a weapon's row

 private:
  void appearEffect();
  void updateWeaponEffect();
  void updateWeaponEffectByTimer();
  float changeOffset() const;

  std::string icon_;
  int ticks_ = 0;
  int opacityStep_ = 0;
};
