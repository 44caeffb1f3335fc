/*
 * Measures vectors and applies, inverts and chains affine transforms by working directly on their
 * six coefficients.
 */
#include "engine/base/Geometry.h"

#include <cmath>

namespace engine {

float Vec2::length() const { return std::hypot(x, y); }

Rect Transform::apply(const Rect& rect) const {
  const Vec2 origin = apply(rect.origin);
  // The edges turn without the translation, and only their negative components pull the low corner
  // down. A quarter turn (0, 1, -1, 0) of a 4 by 2 box gives right (0, 4), up (-2, 0), so size 2
  // by 4.
  const Vec2 right{a * rect.size.width, b * rect.size.width};
  const Vec2 up{c * rect.size.height, d * rect.size.height};
  const Vec2 low =
      origin + Vec2{std::min(0.f, right.x) + std::min(0.f, up.x), std::min(0.f, right.y) + std::min(0.f, up.y)};
  return {low, {std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)}};
}

Transform Transform::inverse() const {
  const float determinant = a * d - b * c;
  if (determinant == 0 || !std::isfinite(determinant)) return {};
  const float k = 1 / determinant;
  return {d * k, -b * k, -c * k, a * k, (c * ty - d * tx) * k, (b * tx - a * ty) * k};
}

Transform Transform::operator*(const Transform& inner) const {
  return {a * inner.a + c * inner.b,        b * inner.a + d * inner.b,  //
          a * inner.c + c * inner.d,        b * inner.c + d * inner.d,  //
          a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
}

}  // namespace engine
