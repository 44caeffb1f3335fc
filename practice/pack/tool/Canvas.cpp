/*
 * Turns vector shapes and text into coverage masks, and finished pixels into a PNG. Shapes are
 * lists of points with y down; fill and stroke hand them to FreeType with y turned up, and render
 * brings the result back into picture coordinates. Letters from Fonts::write become shapes of the
 * same form, so they take the same path. Noise from chance and cloud depends on the arguments
 * alone, so a picture drawn again comes out the same.
 */
#include "Canvas.h"

#include <ft2build.h>
#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/base/Utf8.h"
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

namespace pack {
namespace {

// Made at the first call and shared by masks, strokers and fonts, because a face belongs to the
// library that opened it. It is kept until the program ends.
FT_Library library() {
  static FT_Library instance = [] {
    FT_Library made = nullptr;
    FT_Init_FreeType(&made);
    return made;
  }();
  return instance;
}

// FreeType counts in 64ths of a pixel: 1.5 becomes 96.
FT_Pos toFixed(double value) { return std::lround(value * 64); }

}  // namespace

// The offset of the product is the inner offset sent through the whole outer matrix. So move(10,
// 0) * grow(2, 2) takes x = 3 to 16, while grow(2, 2) * move(10, 0) takes it to 26.
Matrix Matrix::operator*(const Matrix& inner) const {
  const Point at = (*this)({inner.x, inner.y});
  return {a * inner.a + c * inner.b,
          b * inner.a + d * inner.b,
          a * inner.c + c * inner.d,
          b * inner.c + d * inner.d,
          at.x,
          at.y};
}

Matrix Matrix::inverse() const {
  const double size = a * d - b * c;
  // A matrix that flattens everything cannot be undone; the identity stands in, which avoids a
  // division by zero.
  if (size == 0) return {};
  const Matrix turned{d / size, -b / size, -c / size, a / size, 0, 0};
  // The offset is undone after the turned part: for x' = 2x + 10 the factor is 0.5 and the offset
  // -5.
  const Point at = turned({x, y});
  return {turned.a, turned.b, turned.c, turned.d, -at.x, -at.y};
}

// The root of the change in area, so uneven growth gives a mean: grow(2, 8) has scale 4. The
// absolute value keeps mirrored matrices positive.
double Matrix::scale() const { return std::sqrt(std::abs(a * d - b * c)); }

Matrix Matrix::turn(double degrees) {
  const double angle = degrees * std::numbers::pi / 180;
  return {std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 0};
}

// Points and kinds run in parallel and must stay equally long, as the masks read them by the same
// index.
void Shape::add(Point point, Kind kind) {
  points_.push_back(point);
  kinds_.push_back(kind);
}

void Shape::moveTo(Point point) {
  // Noted before the point is added, so that it is the index of the contour's first point.
  begins_.push_back(points_.size());
  add(point, Corner);
}

void Shape::lineTo(Point point) { add(point, Corner); }

void Shape::bendTo(Point control, Point point) {
  add(control, Bend);
  add(point, Corner);
}

void Shape::curveTo(Point first, Point second, Point point) {
  add(first, Curve);
  add(second, Curve);
  add(point, Corner);
}

void Shape::addRound(Box box, double radius) {
  // At most half the shorter side, or the corners would overlap. The box must have its right and
  // bottom not below its left and top, since clamp needs its limits in order.
  radius = std::clamp(radius, 0.0, std::min(box.right - box.left, box.bottom - box.top) / 2);
  // This is the distance of the control points from the box corner. With radius 10 they lie 4.477
  // from the corner and 5.523 from the ends of the curve.
  const double near = radius * 0.4477;  // a quarter of a circle as a curve
  const auto [l, t, r, b] = box;
  moveTo({l + radius, t});
  lineTo({r - radius, t});
  if (radius > 0) curveTo({r - near, t}, {r, t + near}, {r, t + radius});
  lineTo({r, b - radius});
  if (radius > 0) curveTo({r, b - near}, {r - near, b}, {r - radius, b});
  lineTo({l + radius, b});
  if (radius > 0) curveTo({l + near, b}, {l, b - near}, {l, b - radius});
  lineTo({l, t + radius});
  if (radius > 0) curveTo({l, t + near}, {l + near, t}, {l + radius, t});
}

void Shape::addEllipse(Point middle, double width, double height) {
  Shape circle;
  circle.addRound({-1, -1, 1, 1}, 1);
  // A circle of radius 1 round (0, 0) is stretched by half the width and height, then moved,
  // because the right matrix works first.
  const Shape placed = circle.transformed(Matrix::move(middle.x, middle.y) * Matrix::grow(width / 2, height / 2));
  // The circle is a single contour beginning at its point 0, so its start here is just the number
  // of points already present.
  begins_.push_back(points_.size());
  points_.insert(points_.end(), placed.points_.begin(), placed.points_.end());
  kinds_.insert(kinds_.end(), placed.kinds_.begin(), placed.kinds_.end());
}

Box Shape::getBox() const {
  if (points_.empty()) return {};
  Box box{1e9, 1e9, -1e9, -1e9};
  // Control points count too, so the box of a curved shape may be larger than its visible edge.
  for (const Point& point : points_) {
    box = {std::min(box.left, point.x), std::min(box.top, point.y), std::max(box.right, point.x),
           std::max(box.bottom, point.y)};
  }
  return box;
}

Shape Shape::transformed(const Matrix& matrix) const {
  Shape result = *this;
  for (Point& point : result.points_) point = matrix(point);
  return result;
}

namespace {

// The rasteriser's own form of a shape; y goes up there.
struct Outline {
  std::vector<FT_Vector> points;
  std::vector<char> tags;
  std::vector<short> ends;
  FT_Outline view{};

  // The view points into the vectors, which may move when they grow, so this has to be called
  // again after the last change to them. The counts are shorts, which limits an outline to 32767
  // points.
  void show() {
    view.n_points = static_cast<short>(points.size());
    view.n_contours = static_cast<short>(ends.size());
    view.points = points.data();
    view.tags = tags.data();
    view.contours = ends.data();
  }
};

Mask render(Outline& outline, int margin) {
  FT_BBox box;
  FT_Outline_Get_CBox(&outline.view, &box);
  Mask mask;
  // Edges are rounded outwards to whole pixels: from 70 to 130 in 64ths gives left 1 and right 3.
  // The margin is then added on both sides.
  mask.left = static_cast<int>(box.xMin >> 6) - margin;
  mask.width = static_cast<int>((box.xMax + 63) >> 6) - mask.left + margin;
  const int bottom = static_cast<int>(box.yMin >> 6) - margin;
  mask.height = static_cast<int>((box.yMax + 63) >> 6) - bottom + margin;
  // Back to y down: an outline from 0 to 10 above the base line, without margin, gets top -10 and
  // height 10.
  mask.top = -(bottom + mask.height);
  // An empty outline, or a mask over 8192 pixels in either direction, gives an empty mask, which
  // reads as 0 everywhere.
  if (outline.points.empty() || mask.width <= 0 || mask.height <= 0 || mask.width > 8192 || mask.height > 8192) {
    return {};
  }
  std::vector<uint8_t> bytes(static_cast<size_t>(mask.width) * mask.height);
  FT_Bitmap bitmap{};
  bitmap.width = mask.width;
  bitmap.rows = mask.height;
  bitmap.pitch = mask.width;
  bitmap.buffer = bytes.data();
  bitmap.num_grays = 256;
  bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
  // The bitmap's lower left corner is the rasteriser's origin, so the outline is moved there. A
  // positive pitch means the top row comes first, as Mask::at expects.
  FT_Outline_Translate(&outline.view, -mask.left * 64, -bottom * 64);
  FT_Outline_Get_Bitmap(library(), &outline.view, &bitmap);
  mask.cover.resize(bytes.size());
  std::transform(bytes.begin(), bytes.end(), mask.cover.begin(), [](uint8_t byte) { return byte / 255.0F; });
  return mask;
}

}  // namespace

Mask Mask::fill(const Shape& shape, int margin) {
  Outline outline;
  for (const Point& point : shape.points_) outline.points.push_back({toFixed(point.x), toFixed(-point.y)});
  for (const Shape::Kind kind : shape.kinds_) outline.tags.push_back(kind);
  // FreeType wants the last point of each contour, which is one before the next beginning:
  // beginnings 0 and 4 with 9 points give ends 3 and 8.
  for (size_t i = 1; i < shape.begins_.size(); ++i) outline.ends.push_back(static_cast<short>(shape.begins_[i] - 1));
  if (!shape.points_.empty()) outline.ends.push_back(static_cast<short>(shape.points_.size() - 1));
  outline.show();
  return render(outline, margin);
}

Mask Mask::stroke(const Shape& shape, double width, int margin) {
  FT_Stroker stroker = nullptr;
  FT_Stroker_New(library(), &stroker);
  // The stroker takes the distance from the middle line to the edge, hence half the width.
  FT_Stroker_Set(stroker, toFixed(width / 2), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
  const auto fixed = [](Point point) { return FT_Vector{toFixed(point.x), toFixed(-point.y)}; };
  Outline outline;
  for (size_t contour = 0; contour < shape.begins_.size(); ++contour) {
    const size_t begin = shape.begins_[contour];
    const size_t end = contour + 1 < shape.begins_.size() ? shape.begins_[contour + 1] : shape.points_.size();
    Outline one;
    // Each contour is stroked as an outline of its own, with its indices starting at 0 again. One
    // that the stroker refuses is left out and the others are still drawn.
    for (size_t i = begin; i < end; ++i) {
      one.points.push_back(fixed(shape.points_[i]));
      one.tags.push_back(shape.kinds_[i]);
    }
    one.ends.push_back(static_cast<short>(end - begin - 1));
    one.show();
    FT_Stroker_Rewind(stroker);
    if (FT_Stroker_ParseOutline(stroker, &one.view, shape.open) != 0) continue;
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    Outline border;
    // Export writes into arrays that must already be large enough, so the counts are asked first.
    border.points.resize(points);
    border.tags.resize(points);
    border.ends.resize(contours);
    border.show();
    border.view.n_points = border.view.n_contours = 0;  // it adds to them
    FT_Stroker_Export(stroker, &border.view);
    // The exported ends count from this border's own first point; they are shifted by the points
    // gathered so far.
    const auto first = static_cast<short>(outline.points.size());
    outline.points.insert(outline.points.end(), border.points.begin(), border.points.end());
    outline.tags.insert(outline.tags.end(), border.tags.begin(), border.tags.end());
    for (const short last : border.ends) outline.ends.push_back(static_cast<short>(first + last));
  }
  FT_Stroker_Done(stroker);
  outline.show();
  return render(outline, margin);
}

void Mask::blur(double size) {
  // Three box blurs look like a soft one.
  const int reach = std::max(1, static_cast<int>(std::lround(size * 0.6)));
  // Slides a window over each line and keeps its sum, so the cost doesn't grow with the reach. The
  // step leads to the next pixel of a line and the stride to the next line, which lets one
  // function do rows and columns.
  const auto pass = [&](int count, int length, int step, int stride) {
    std::vector<float> line(static_cast<size_t>(length));
    for (int i = 0; i < count; ++i) {
      float* const first = cover.data() + static_cast<size_t>(i) * stride;
      float sum = 0;
      // The line is copied because the window still needs old values after their pixels have been
      // overwritten.
      for (int j = 0; j < length; ++j) line[j] = first[static_cast<size_t>(j) * step];
      for (int j = 0; j < std::min(reach, length); ++j) sum += line[j];
      for (int j = 0; j < length; ++j) {
        if (j + reach < length) sum += line[j + reach];
        if (j - reach > 0) sum -= line[j - reach - 1];
        // The divisor stays the full window at the borders too, so what lies outside counts as
        // empty. The lower limit catches tiny negative sums left by rounding.
        first[static_cast<size_t>(j) * step] = std::max(0.0F, sum / static_cast<float>(2 * reach + 1));
      }
    }
  };
  // Each round spreads the edge by the reach: size 4 gives reach 2 and 6 pixels in all. The mask
  // needs that much margin or the softness is cut off.
  for (int i = 0; i < 3 && width > 0; ++i) {
    pass(height, width, 1, width);
    pass(width, height, width, 1);
  }
}

Colour Colour::lit(float amount) const {
  const float target = amount > 0 ? 1.0F : 0.0F;
  // The share is cut at 1, and 0 changes nothing. Red 0.5 becomes 0.6 for 0.2, and 0.4 for -0.2.
  Colour result = mix(*this, {target, target, target, alpha}, std::min(1.0F, std::abs(amount)));
  result.alpha = alpha;
  return result;
}

// Opacity is mixed like the colours. The share isn't limited, so callers keep it within 0 and 1.
Colour mix(const Colour& from, const Colour& to, float share) {
  return {from.red + (to.red - from.red) * share, from.green + (to.green - from.green) * share,
          from.blue + (to.blue - from.blue) * share, from.alpha + (to.alpha - from.alpha) * share};
}

float chance(double seed) {
  // Seeds are rounded to thousandths, so two that differ by less may give the same number.
  uint64_t bits = static_cast<uint64_t>(static_cast<int64_t>(std::llround(seed * 1000))) + 0x9E3779B97F4A7C15ULL;
  bits = (bits ^ (bits >> 30)) * 0xBF58476D1CE4E5B9ULL;
  bits = (bits ^ (bits >> 27)) * 0x94D049BB133111EBULL;
  // The top 24 bits fit a float exactly; divided by 2^24 they stay below 1.
  return static_cast<float>((bits ^ (bits >> 31)) >> 40) / 16777216.0F;
}

// Adds layers of smoothed random grids, each twice as fine and half as strong as the one before.
// At least one octave is needed, as the sum is divided by the total weight.
float cloud(double x, double y, int octaves) {
  const auto corner = [](int64_t column, int64_t row, int layer) {
    auto bits = static_cast<uint32_t>(column * 374761393 + row * 668265263 + layer * 974634777);
    bits = (bits ^ (bits >> 13)) * 1274126177U;
    return static_cast<float>((bits ^ (bits >> 16)) & 0xFFFF) / 65535.0F;
  };
  float sum = 0, weight = 0.5F, total = 0;
  for (int layer = 0; layer < octaves; ++layer, x *= 2, y *= 2, weight /= 2) {
    // Rounded down rather than towards zero, so cells go on evenly below 0: -0.5 lies in column
    // -1, halfway across.
    const double column = std::floor(x), row = std::floor(y);
    const auto c = static_cast<int64_t>(column), r = static_cast<int64_t>(row);
    auto across = static_cast<float>(x - column), down = static_cast<float>(y - row);
    // Eases the share so that its slope is 0 at the cell borders, which hides the grid; 0.25
    // becomes about 0.156.
    across *= across * (3 - 2 * across);
    down *= down * (3 - 2 * down);
    const float upper = std::lerp(corner(c, r, layer), corner(c + 1, r, layer), across);
    const float lower = std::lerp(corner(c, r + 1, layer), corner(c + 1, r + 1, layer), across);
    sum += weight * std::lerp(upper, lower, down);
    total += weight;
  }
  return sum / total;
}

std::string Canvas::toPng() const {
  std::string rows;
  rows.reserve(pixels.size() * 4 + height);
  for (int y = 0; y < height; ++y) {
    rows += '\0';  // rows as they are
    for (int x = 0; x < width; ++x) {
      const Colour& pixel = at(x, y);
      const float alpha = std::clamp(pixel.alpha, 0.0F, 1.0F);
      // A little noise below one step keeps soft gradients free of bands.
      const float step = chance(x * 7.31 + y * 1571.7);
      const auto byte = [&](float value) {
        // The noise is added before the fraction is dropped: 100.3 becomes 101 for about three
        // pixels in ten and 100 for the rest.
        return static_cast<char>(static_cast<uint8_t>(std::clamp(value * 255 + step, 0.0F, 255.0F)));
      };
      // PNG stores colours that aren't multiplied by opacity, so it is divided out again; clear
      // pixels have nothing to divide.
      const float share = alpha > 0 ? 1 / alpha : 0;
      rows += byte(pixel.red * share);
      rows += byte(pixel.green * share);
      rows += byte(pixel.blue * share);
      rows += static_cast<char>(static_cast<uint8_t>(std::lround(alpha * 255)));
    }
  }
  // Four bytes, the highest first, as PNG wants: 258 becomes 0, 0, 1, 2.
  const auto number = [](std::string& text, uLong value) {
    for (int shift = 24; shift >= 0; shift -= 8) text += static_cast<char>(value >> shift & 255);
  };
  const auto part = [&](std::string& file, const std::string& kind, const std::string& bytes) {
    // The length counts the content alone, while the checksum covers the kind as well.
    number(file, bytes.size());
    file += kind + bytes;
    const std::string checked = kind + bytes;
    number(file, crc32(0, reinterpret_cast<const Bytef*>(checked.data()), static_cast<uInt>(checked.size())));
  };
  // Room for the worst case; compress2 puts the real length into size and the rest is cut off.
  std::string packed(compressBound(rows.size()), '\0');
  uLongf size = packed.size();
  compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()), rows.size(),
            4);
  packed.resize(size);
  std::string header;
  number(header, width);
  number(header, height);
  // The length is given because the literal holds zeros, where a plain conversion would end.
  header += std::string("\x08\x06\0\0\0", 5);  // eight bits each of red, green, blue, opacity
  std::string file = "\x89PNG\r\n\x1a\n";
  part(file, "IHDR", header);
  part(file, "IDAT", packed);
  part(file, "IEND", "");
  return file;
}

// One opened font file, owned by the Fonts object. The handle stays null when the file can't be
// opened.
struct Fonts::Face {
  std::string name;
  FT_Face face = nullptr;
};

Fonts::~Fonts() {
  for (Face* face : faces_) {
    if (face->face) FT_Done_Face(face->face);
    delete face;
  }
}

Fonts::Face* Fonts::open(const std::string& name) {
  for (Face* face : faces_) {
    if (face->name == name) return face;
  }
  auto* face = new Face{name, nullptr};
  // Kept even when opening fails, so a missing font is looked for just once.
  faces_.push_back(face);
  FT_New_Face(library(), (folder_ / (name + ".ttf")).c_str(), 0, &face->face);
  return face;
}

std::optional<Shape> Fonts::write(const std::string& text, const std::string& font, double size, double bold) {
  Face* const wanted = open(font);
  // Letters that the wanted font lacks come from here, so this font must exist even for texts that
  // don't need it.
  Face* const other = open("plain");
  if (!wanted->face || !other->face) return std::nullopt;
  Shape shape;
  double pen = 0;
  for (size_t i = 0; i < text.size();) {
    const char32_t letter = engine::utf8::next(text, i);
    FT_Face face = FT_Get_Char_Index(wanted->face, letter) ? wanted->face : other->face;
    // Set for each letter, since the face may change and keeps the size of an earlier call. At 72
    // dots an inch a point is a pixel.
    FT_Set_Char_Size(face, 0, toFixed(size), 72, 72);
    if (FT_Load_Char(face, letter, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0) continue;
    FT_Outline& outline = face->glyph->outline;
    if (bold > 0) {
      FT_Outline_Embolden(&outline, toFixed(size * bold));
      // Emboldening grows the outline to the right and upwards; half of it back keeps the letter
      // in place. Size 40 with 0.05 adds 2 pixels and moves back 1.
      FT_Outline_Translate(&outline, -toFixed(size * bold / 2), -toFixed(size * bold / 2));
    }
    for (int contour = 0, begin = 0; contour < outline.n_contours; begin = outline.contours[contour++] + 1) {
      shape.begins_.push_back(shape.points_.size());
      for (int p = begin; p <= outline.contours[contour]; ++p) {
        // The low two bits tell corners from the two sorts of control point, with the same values
        // as Shape::Kind.
        const char tag = outline.tags[p] & 3;
        // The base line lies 0.375 of the size below 0: at size 24 it is y = 9, so a letter 18
        // high reaches from -9 to 9.
        shape.add({pen + outline.points[p].x / 64.0, size * 0.375 - outline.points[p].y / 64.0},
                  static_cast<Shape::Kind>(tag));
      }
    }
    // The unrounded advance, in 65536ths of a pixel, keeps the spacing true at small sizes.
    pen += face->glyph->linearHoriAdvance / 65536.0 + size * bold / 2;
  }
  return shape.transformed(Matrix::move(-pen / 2, 0));
}

}  // namespace pack
