#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// Shows a part of a picture, as a bar. The middle point is where the bar starts (a fraction of the picture; (0, 0.5):
// from the left), the change rate says on which axes it grows ((1, 0): only in width).
class ProgressBar : public Node {
 public:
  static ProgressBar* create(Sprite* sprite);
  void setPercent(float percent);  // clamped to 0 … 100
  float getPercent() const { return percent_; }
  void setMiddle(Vec2 middle) { middle_ = middle; }
  Vec2 getMiddle() const { return middle_; }
  void setChangeRate(Vec2 rate) { changeRate_ = rate; }
  void setSprite(Sprite* sprite);
  Sprite* getSprite() const { return sprite_.get(); }
  void setColor(Color3 color) override;
  void setOpacity(uint8_t opacity) override;
  void draw(Renderer& renderer) override;

 private:
  Ptr<Sprite> sprite_;
  float percent_ = 0;
  Vec2 middle_{0.5f, 0.5f};
  Vec2 changeRate_{1, 1};
};

}  // namespace engine
