#pragma once

#include <string>

#include "engine/draw/Blend.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/Node.h"

namespace engine {

// A picture. Its size is that of the (untrimmed) frame, texture or rectangle it shows.
// The creating functions answer null, with a log line, when the picture is missing.
class Sprite : public Node {
 public:
  static Sprite* create();  // shows nothing yet
  static Sprite* create(const std::string& file);
  static Sprite* createWithFrame(const std::string& name);
  static Sprite* createWithFrame(SpriteFrame* frame);
  static Sprite* createWithTexture(Texture* texture);
  static Sprite* createWithTexture(Texture* texture, Rect rect);  // from the picture's top left
  Sprite();

  // For derived classes, whose `init` may start with one of these.
  bool initWithFile(const std::string& file);
  bool initWithFrame(const std::string& name);
  bool initWithFrame(SpriteFrame* frame);
  bool initWithTexture(Texture* texture);
  bool initWithTexture(Texture* texture, Rect rect);

  virtual void setFrame(SpriteFrame* frame);
  bool setFrame(const std::string& name);                 // false, unchanged, when there is none
  SpriteFrame* getFrame() const { return frame_.get(); }  // what it shows now
  void setTexture(Texture* texture);                      // the whole of it
  Texture* getTexture() const;
  void setTextureRect(Rect rect);
  Rect getTextureRect() const;

  void setFlipX(bool flip) { flipX_ = flip; }
  void setFlipY(bool flip) { flipY_ = flip; }
  bool isFlipX() const { return flipX_; }
  bool isFlipY() const { return flipY_; }
  void setBlend(BlendPair blend) { blend_ = blend; }
  BlendPair getBlend() const { return blend_; }
  void setSmooth(bool smooth);  // of its texture

  void draw(Renderer& renderer) override;

 protected:
  void drawTinted(Renderer& renderer, Color3 tint) const;

 private:
  Ptr<SpriteFrame> frame_;
  bool flipX_ = false;
  bool flipY_ = false;
  BlendPair blend_;
};

// Sprites of one texture as children, drawn in one go. The renderer batches by itself, so this adds no speed;
// it is the common parent that games expect.
class SpriteBatch : public Node {
 public:
  static SpriteBatch* create(const std::string& file);
  static SpriteBatch* createWithTexture(Texture* texture);
  Texture* getTexture() const { return texture_.get(); }

 private:
  Ptr<Texture> texture_;
};

}  // namespace engine
