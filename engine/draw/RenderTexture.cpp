/*
 * Lets the renderer draw into a texture, which a child sprite then shows. Drawing goes between
 * begin and end, which push and pop a target on the renderer and so must be paired. The
 * framebuffer is not made at creation but at the first begin with an open window, and again when
 * the drawing context has changed.
 */
#include "engine/draw/RenderTexture.h"

#include <GLES2/gl2.h>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/platform/Application.h"

namespace engine {
namespace {

constexpr int kMaxSide = 4096;

}  // namespace

RenderTexture* RenderTexture::create(int width, int height) {
  if (width < 1 || height < 1 || width > kMaxSide || height > kMaxSide) {
    logf("render texture: impossible size of %d x %d", width, height);
    return nullptr;
  }
  const Size size{static_cast<float>(width), static_cast<float>(height)};
  // Zeros in all four channels, so the picture starts out transparent. The sides are captured by
  // value, so the function does not depend on this call's variables.
  Texture* texture = Texture::create(size, [width, height] {
    return Image{width, height, std::vector<uint8_t>(static_cast<size_t>(width) * static_cast<size_t>(height) * 4)};
  });
  texture->isTarget_ = true;
  RenderTexture* picture = make<RenderTexture>();
  Sprite* sprite = Sprite::createWithTexture(texture);
  // OpenGL fills the texture from the bottom row up, while pictures are otherwise stored from the
  // top; the flip sets it upright.
  sprite->setFlipY(true);
  sprite->setAnchor({});
  picture->setContentSize(size);
  picture->texture_ = texture;
  picture->sprite_ = sprite;
  picture->addChild(sprite);
  return picture;
}

RenderTexture::~RenderTexture() {
  // The number means something only in the context that made it; in a newer one it could belong to
  // another framebuffer.
  if (framebuffer_ && window::isOpen() && context_ == Renderer::get().getContext()) {
    glDeleteFramebuffers(1, &framebuffer_);
  }
}

Texture* RenderTexture::getTexture() const { return texture_.get(); }

void RenderTexture::begin() {
  // Comes first because it may replace framebuffer_ and binds what it makes.
  prepare();
  Renderer::get().pushTarget(framebuffer_, texture_->getSize());
}

void RenderTexture::beginWithClear(Color4 color) {
  begin();
  // Zero here means that the window is closed, so there is nothing to clear.
  if (!framebuffer_) return;
  const float alpha = static_cast<float>(color.a) / 255;
  // The colours are multiplied by the opacity: red 255 with an opacity of 51 clears to 0.2 for
  // both.
  const auto part = [&](uint8_t c) { return static_cast<float>(c) / 255 * alpha; };
  glClearColor(part(color.r), part(color.g), part(color.b), alpha);
  glClear(GL_COLOR_BUFFER_BIT);
}

void RenderTexture::end() { Renderer::get().popTarget(); }

void RenderTexture::prepare() {
  const uint32_t context = Renderer::get().getContext();
  if (!window::isOpen()) {
    // Forgotten, so that the next begin with an open window makes a new one.
    framebuffer_ = 0;
    return;
  }
  if (framebuffer_ && context_ == context) return;
  context_ = context;
  const GLuint handle = texture_->getHandle();
  glGenFramebuffers(1, &framebuffer_);
  glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, handle, 0);
  if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE) {
    log("render texture: the card can't draw into it");
  }
}

Image RenderTexture::readPixels() const {
  Renderer& renderer = Renderer::get();
  // Sets and removes its own target, so it needs no begin and end around it and leaves the
  // renderer's targets as they were.
  renderer.pushTarget(framebuffer_, texture_->getSize());
  Image image = renderer.readPixels();
  renderer.popTarget();
  return image;
}

}  // namespace engine
