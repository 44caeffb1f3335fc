#pragma once

#include <map>

#include "Canvas.h"

namespace pack {

// One word of a drawing line: "text", name=value or a plain word.
struct Word {
  std::string name;  // "" for a plain one
  std::string value;
  bool quoted = false;
};

std::vector<Word> splitWords(const std::string& line);

// What a name stands for inside a style: a number, or a text that is a caption or a colour.
struct Meaning {
  std::optional<double> number;
  std::string text;
};
using Meanings = std::map<std::string, Meaning>;

// The drawing language of the picture lists: lines that name a shape or a style and say where and how. README.md
// tells its words.
class Drawing {
 public:
  explicit Drawing(Fonts& fonts) : fonts_(fonts) {}
  bool readStyles(const Path& file);

  struct Frame {
    int index = 0, count = 1;
  };
  // Draws the lines in order over the whole canvas. The first may leave out its place when it names a style.
  bool draw(Canvas& canvas, const Path& file, const std::vector<Line>& lines, Frame frame);

 private:
  struct Style {
    std::vector<Word> parameters;  // with their defaults
    std::vector<Line> lines;
    Path file;
    double width = 0, height = 0;  // its own measure, when it has one
  };
  struct Place;
  struct Layer;

  bool drawLine(const Place& place, const Line& line);
  bool drawOnce(const Place& place, const Line& line, Layer& layer);
  bool drawStyle(const Place& place, const Line& line, const Style& style, Layer& layer);
  bool drawText(const Place& place, const Line& line, Layer& layer);
  bool drawShape(const Place& place, const Line& line, const Layer& layer, const Shape& shape);

  Fonts& fonts_;
  std::map<std::string, Style> styles_;
  std::map<std::string, std::string> colours_;
};

}  // namespace pack
