#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "Source.h"

// Drawing with smooth edges: shapes become masks, masks are filled with colours.
namespace pack {

struct Point {
  double x = 0, y = 0;
};

// x right, y down.
struct Matrix {
  double a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;

  Point operator()(Point point) const { return {a * point.x + c * point.y + x, b * point.x + d * point.y + y}; }
  Matrix operator*(const Matrix& inner) const;  // inner first
  Matrix inverse() const;
  double scale() const;
  static Matrix move(double x, double y) { return {1, 0, 0, 1, x, y}; }
  static Matrix grow(double x, double y) { return {x, 0, 0, y, 0, 0}; }
  static Matrix turn(double degrees);  // clockwise
};

struct Box {
  double left = 0, top = 0, right = 0, bottom = 0;
};

// Closed contours, or open ones that only can be stroked.
class Shape {
 public:
  void moveTo(Point point);
  void lineTo(Point point);
  void bendTo(Point control, Point point);
  void curveTo(Point first, Point second, Point point);
  void addRound(Box box, double radius);
  void addEllipse(Point middle, double width, double height);

  Box getBox() const;
  Shape transformed(const Matrix& matrix) const;
  bool isEmpty() const { return points_.empty(); }

  bool open = false;

 private:
  friend class Fonts;
  friend class Mask;
  enum Kind : char { Bend = 0, Corner = 1, Curve = 2 };  // as the rasteriser marks them
  void add(Point point, Kind kind);

  std::vector<Point> points_;
  std::vector<Kind> kinds_;
  std::vector<size_t> begins_;
};

// How much of each pixel a shape covers, within a rectangle of the picture.
class Mask {
 public:
  static Mask fill(const Shape& shape, int margin = 0);
  static Mask stroke(const Shape& shape, double width, int margin = 0);
  void blur(double size);

  float at(int x, int y) const {
    x -= left;
    y -= top;
    return x < 0 || y < 0 || x >= width || y >= height ? 0 : cover[static_cast<size_t>(y) * width + x];
  }

  int left = 0, top = 0, width = 0, height = 0;
  std::vector<float> cover;
};

struct Colour {
  float red = 0, green = 0, blue = 0, alpha = 1;
  Colour lit(float amount) const;  // towards white, or black when below 0
};

Colour mix(const Colour& from, const Colour& to, float share);

// Four floats a pixel, premultiplied; the top row first.
struct Canvas {
  Canvas(int w, int h) : width(w), height(h), pixels(static_cast<size_t>(w) * h, Colour{0, 0, 0, 0}) {}
  Colour& at(int x, int y) { return pixels[static_cast<size_t>(y) * width + x]; }
  const Colour& at(int x, int y) const { return pixels[static_cast<size_t>(y) * width + x]; }
  std::string toPng() const;

  int width, height;
  std::vector<Colour> pixels;
};

// Cloudy noise in 0 … 1, the same for the same place.
float cloud(double x, double y, int octaves);
float chance(double seed);  // 0 … 1

// The fonts of captions by name: files "art.ttf", "kai.ttf" and "plain.ttf" in one folder.
class Fonts {
 public:
  explicit Fonts(Path folder) : folder_(std::move(folder)) {}
  Fonts(const Fonts&) = delete;
  ~Fonts();
  // The text as a shape, its middle at (0, 0); `bold` thickens the strokes by that share of the size.
  std::optional<Shape> write(const std::string& text, const std::string& font, double size, double bold);

 private:
  struct Face;
  Face* open(const std::string& name);
  Path folder_;
  std::vector<Face*> faces_;
};

}  // namespace pack
