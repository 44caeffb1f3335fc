#pragma once

#include <string>

#include "engine/draw/Label.h"
#include "engine/draw/RenderTexture.h"
#include "module/common/text/QNLabelTTF.h"

// A title or number whose letters are filled with a picture, over a black shadow. Its text is centred on its place
// until another anchor is set.
class QNGradualFont : public engine::Node {
 public:
  static constexpr int kTextTag = 998;
  static constexpr int kShadowTag = 999;
  static constexpr const char* kFill = "fonts/textBg.png";

  static QNGradualFont* create(const std::string& fill, const std::string& text, const std::string& font, float size,
                               float shadowOffset);
  static QNGradualFont* createTitle(const std::string& text);  // size 52

  void setString(const std::string& text);
  const std::string& getString() const { return text_; }
  void closeShaDow();
  engine::Sprite* getSprite() const;
  void setAnchor(engine::Vec2 anchor) override;  // of its text, not of the node
  void visit(engine::Renderer& renderer) override;

 private:
  bool initData(const std::string& fill, const std::string& text, const std::string& font, float size,
                float shadowOffset);
  bool redraw();
  void paint(engine::Renderer& renderer);

  std::string fill_;
  std::string font_;
  std::string text_;
  int size_ = 52;
  int shadowOffset_ = 1;
  engine::Ptr<engine::RenderTexture> canvas_;  // until it is painted
  uint32_t paintedIn_ = 0;                     // the surface's number
};
