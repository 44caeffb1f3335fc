#pragma once

#include <optional>
#include <string>

#include "engine/draw/Sprite.h"

namespace engine {

struct Shadow {
  Vec2 offset;  // in points, y up
  uint8_t opacity = 128;
  float blur = 0;
  Color3 color{0, 0, 0};
};

struct Stroke {
  Color3 color{0, 0, 0};
  float width = 1;
};

// A text. "Arial" (or any other font name) means the built-in font, which has Chinese glyphs; a name ending in
// ".ttf" is a font file. "\n" and "\r" break lines; with a box, lines wrap, also between any two Chinese characters.
// The size is exact as soon as the text is set; a text that doesn't change is drawn into its texture once.
// The texture is white and tinted when drawn; only with a shadow or stroke it holds the colours itself. Those reach
// beyond the label's size: another sprite takes its frame (or its texture, to include them in the size).
class Label : public Sprite {
 public:
  static Label* create(const std::string& text, const std::string& font, float size);
  static Label* create(const std::string& text, const std::string& font, float size, Size box,
                       HAlign horizontal = HAlign::Left, VAlign vertical = VAlign::Top);
  Label();
  bool initWithText(const std::string& text, const std::string& font, float size, Size box = {},
                    HAlign horizontal = HAlign::Center, VAlign vertical = VAlign::Top);

  virtual void setText(const std::string& text);
  const std::string& getText() const { return text_; }
  void setFont(const std::string& font);
  const std::string& getFont() const { return font_; }
  void setFontSize(float size);
  float getFontSize() const { return fontSize_; }
  // A width alone wraps; with a height too the text is aligned inside it, and written smaller when it doesn't fit: down
  // to half its size, then it is cut. {0, 0}: as large as the text.
  void setBox(Size box);
  Size getBox() const { return box_; }
  void setAlign(HAlign horizontal, VAlign vertical);
  HAlign getHAlign() const { return horizontal_; }
  VAlign getVAlign() const { return vertical_; }

  void setShadow(std::optional<Shadow> shadow);
  void setStroke(std::optional<Stroke> stroke);

  // The size that a text would have.
  static Size measure(const std::string& text, const std::string& font, float size);
  static void clearFonts();  // closes all font files; they are opened again when needed

  void setColor(Color3 color) override;
  void draw(Renderer& renderer) override;

 private:
  void redraw();

  std::string text_;
  std::string font_;
  float fontSize_ = 0;
  Size box_;
  HAlign horizontal_ = HAlign::Center;
  VAlign vertical_ = VAlign::Top;
  std::optional<Shadow> shadow_;
  std::optional<Stroke> stroke_;
  float shownScale_ = 0;  // in the last frame
};

// Digits and signs cut from one glyph picture: `first` is the character of the leftmost glyph.
class NumberLabel : public Node {
 public:
  static NumberLabel* create(const std::string& text, const std::string& file, int glyphWidth, int glyphHeight,
                             char first);
  void setText(const std::string& text);
  const std::string& getText() const { return text_; }
  void draw(Renderer& renderer) override;

 private:
  std::string text_;
  Ptr<Texture> texture_;
  int glyphWidth_ = 0;
  int glyphHeight_ = 0;
  char first_ = '0';
};

}  // namespace engine
