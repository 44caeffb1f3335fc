#pragma once

#include "engine/draw/Sprite.h"

namespace engine {

// A picture that grows without its corners: the insets' rectangle (from the picture's top left) stretches, the border
// does not. An empty rectangle means the middle third; it may cover the whole picture. Anchor (0, 0).
class NineSlice : public Node {
 public:
  static NineSlice* create(const std::string& file, Rect insets = {});
  static NineSlice* create(const std::string& file, Rect source, Rect insets);
  static NineSlice* createWithFrame(const std::string& name, Rect insets = {});
  static NineSlice* createWithFrame(SpriteFrame* frame, Rect insets = {});
  NineSlice();

  void setPreferredSize(Size size) { setContentSize(size); }
  Size getOriginalSize() const { return original_; }
  void setInsets(Rect insets);
  void draw(Renderer& renderer) override;

 private:
  Ptr<SpriteFrame> frame_;
  Rect insets_;
  Size original_;
};

}  // namespace engine
