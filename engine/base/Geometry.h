#pragma once

#include <algorithm>
#include <cstdint>

namespace engine {

struct Vec2 {
  float x = 0;
  float y = 0;

  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  friend Vec2 operator*(Vec2 a, float k) { return {a.x * k, a.y * k}; }
  friend bool operator==(Vec2 a, Vec2 b) = default;
  float length() const;
};

struct Size {
  float width = 0;
  float height = 0;

  friend Size operator*(Size a, float k) { return {a.width * k, a.height * k}; }
  friend bool operator==(Size a, Size b) = default;
};

// Origin is the lower left corner; for rectangles inside a picture it is the top left one.
struct Rect {
  Vec2 origin;
  Size size;

  Rect() = default;
  Rect(Vec2 o, Size s) : origin(o), size(s) {}
  Rect(float x, float y, float width, float height) : origin{x, y}, size{width, height} {}

  float minX() const { return origin.x; }
  float minY() const { return origin.y; }
  float midX() const { return origin.x + size.width / 2; }
  float midY() const { return origin.y + size.height / 2; }
  float maxX() const { return origin.x + size.width; }
  float maxY() const { return origin.y + size.height; }
  bool contains(Vec2 p) const { return p.x >= minX() && p.x <= maxX() && p.y >= minY() && p.y <= maxY(); }
  bool intersects(const Rect& o) const {
    return maxX() > o.minX() && o.maxX() > minX() && maxY() > o.minY() && o.maxY() > minY();
  }
  friend bool operator==(const Rect& a, const Rect& b) = default;
};

// x' = a x + c y + tx, y' = b x + d y + ty
struct Transform {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

  Vec2 apply(Vec2 p) const { return {a * p.x + c * p.y + tx, b * p.x + d * p.y + ty}; }
  Rect apply(const Rect& rect) const;  // the upright box around the transformed rectangle
  Transform inverse() const;           // the identity when there is none
  // First `inner`, then this one.
  Transform operator*(const Transform& inner) const;
};

struct Color3 {
  uint8_t r = 255, g = 255, b = 255;
  friend bool operator==(Color3 a, Color3 b) = default;
};

struct Color4 {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  friend bool operator==(Color4 a, Color4 b) = default;
};

enum class HAlign { Left, Center, Right };
enum class VAlign { Top, Center, Bottom };

}  // namespace engine
