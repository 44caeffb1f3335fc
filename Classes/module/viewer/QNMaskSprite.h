#pragma once

#include "engine/draw/RenderTexture.h"

// A picture cut to the shape of another one: it shows where the mask is opaque.
class QNMaskSprite : public engine::Sprite {
 public:
  // Both sprites are used up: the picture is stretched over the mask. Null when one is missing.
  static QNMaskSprite* create(engine::Sprite* picture, engine::Sprite* mask);
  void visit(engine::Renderer& renderer) override;

 private:
  bool init(engine::Sprite* picture, engine::Sprite* mask);
  void paint(engine::Renderer& renderer);

  engine::Ptr<engine::Sprite> picture_;
  engine::Ptr<engine::Sprite> mask_;
  engine::Ptr<engine::RenderTexture> canvas_;
  bool painted_ = false;
  uint32_t paintedIn_ = 0;  // the surface's number: another one has lost the picture
};
