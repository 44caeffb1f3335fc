#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// A picture that is drawn into. Draw nodes between `begin` and `end`, at their own positions in its space.
// Rows are held bottom up: whoever cuts its texture from (0, 0) flips the sprite. The node shows it upright.
// It is empty after a lost context: draw it again when `Renderer::getContext` has changed.
class RenderTexture : public Node {
 public:
  static RenderTexture* create(int width, int height);
  ~RenderTexture() override;

  void begin();  // keeps what is there
  void beginWithClear(Color4 color);
  void end();
  Sprite* getSprite() const { return sprite_.get(); }
  Texture* getTexture() const;
  Image readPixels() const;  // top row first

 private:
  void prepare();

  Ptr<Texture> texture_;
  Ptr<Sprite> sprite_;
  uint32_t framebuffer_ = 0;
  uint32_t context_ = 0;  // the one the framebuffer belongs to
};

}  // namespace engine
