#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/Label.h"

namespace engine {

// All that says how a text looks. Labels that agree in it share one texture.
struct TextStyle {
  std::string text;
  std::string font;
  float fontSize = 0;
  Size box{};
  HAlign horizontal = HAlign::Center;
  VAlign vertical = VAlign::Top;
  std::optional<Shadow> shadow{};
  std::optional<Stroke> stroke{};
  Color3 color{};  // of the letters, when there is a shadow or stroke; otherwise they are white

  // The same text for the same look.
  std::string key() const;
};

// Breaks texts into lines and draws them. However long a text or large its box, its picture takes a few megabytes at
// most: the rest is left out.
namespace text {

struct Extent {
  Size size;     // as `measure` has it
  Rect picture;  // from the top left of that: where the letters are, with their shadow and stroke
};

Size measure(const TextStyle& style);  // without shadow and stroke
// The style's own, or as much smaller as lets the text fit into a box with a width and a height; half of it at least.
float fittingSize(const TextStyle& style);
int margin(const TextStyle& style);  // what shadow and stroke add on each side
Extent extentOf(const TextStyle& style);
Image draw(const TextStyle& style, float scale);  // as large as the extent's picture, times the scale
void clearFonts();
// The largest font in these folders that shows Chinese; one with serifs only if there is no other, "" if there is none.
std::string findChineseFont(const std::vector<std::string>& folders);
// Signs that close something stay on the line of what they close.
bool mayBeginLine(std::string_view character);
// Lays a colour over a pixel of an image (straight, not premultiplied), as thick as the alpha says.
void layOver(uint8_t* pixel, Color3 color, unsigned alpha);

}  // namespace text

// The picture of a text. Its size is in points; its pixels are as fine as it is shown.
class TextTexture : public Texture {
 public:
  TextTexture(TextStyle style, Size size);  // that of its extent's picture
  float getScale() const { return scale_; }
  void sharpenTo(float scale);  // never coarser again: labels of other sizes may share it

 private:
  TextStyle style_;
  float scale_ = 1;
};

}  // namespace engine
