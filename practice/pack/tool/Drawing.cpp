/*
 * Reads colours and styles from text files and draws lines of that language onto a canvas.
 * readStyles fills the tables that the drawing looks names up in, so it comes before draw. From
 * there drawLine handles repeats and mirrors and drawOnce decides what the first word means. A
 * style goes back to drawLine with a Place of its own, while shapes and texts end in drawShape,
 * which makes the masks and blends them.
 */
#include "Drawing.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numbers>

#include "Formula.h"

namespace pack {
namespace {

// Splits at commas that stand in no brackets.
std::vector<std::string> splitList(const std::string& text) {
  // Starts with one empty part, so even an empty text gives a list of one. "a,f(1,2)" gives "a"
  // and "f(1,2)".
  std::vector<std::string> parts(1);
  int depth = 0;
  for (const char letter : text) {
    depth += letter == '(' ? 1 : letter == ')' ? -1 : 0;
    if (letter == ',' && depth == 0) {
      parts.emplace_back();
    } else {
      parts.back() += letter;
    }
  }
  return parts;
}

// Colours and captions given on to another style: names that only have a meaning here are replaced by it.
std::string resolve(const std::string& value, const Meanings& meanings) {
  std::string result;
  for (const std::string& part : splitList(value)) {
    // The name ends at the first mark after its first letter, and the rest is kept. With base
    // standing for "gold", "base-20,red" becomes "gold-20,red".
    const size_t end = std::min(part.find_first_of("+-/@", 1), part.size());
    const auto known = meanings.find(part.substr(0, end));
    // Names with a number are left alone here, as their value is worked out by calculate.
    const bool isText = known != meanings.end() && !known->second.number;
    result += (result.empty() ? "" : ",") + (isText ? known->second.text + part.substr(end) : part);
  }
  return result;
}

// "tier{i+1}" becomes "tier3".
bool fillBraces(std::string& text, const Meanings& meanings) {
  for (size_t begin = text.find('{'); begin != std::string::npos; begin = text.find('{', begin)) {
    const size_t end = text.find('}', begin);
    const auto number =
        end == std::string::npos ? std::nullopt : calculate(text.substr(begin + 1, end - begin - 1), meanings);
    if (!number) return false;
    // Rounded to a whole number. The search goes on from the same place, where the number now
    // stands, so further braces in the word are found too.
    text.replace(begin, end + 1 - begin, std::to_string(std::lround(*number)));
  }
  return true;
}

// One colour of a run, at a share from 0 to 1. Stops must be in rising order, because colourAt
// takes the first one that isn't below the share.
struct Stop {
  float at = 0;
  Colour colour;
};

// What a mask is filled with: one colour or a run of them, in the shape's own space.
struct Paint {
  // Holds at least one stop, since colourAt falls back on the last.
  std::vector<Stop> stops;
  std::string direction = "down";
  // In turns for "around", in radians for "turned"; the other directions don't use it.
  double angle = 0;
  std::vector<double> grain, mist;  // amount, width, height, place
  Box box;

  Colour at(Point point) const {
    // The lower limit avoids dividing by zero for flat shapes such as a level line.
    const double width = std::max(0.001, box.right - box.left), height = std::max(0.001, box.bottom - box.top);
    const double across = (point.x - box.left) / width, down = (point.y - box.top) / height;
    double share = down;
    if (direction == "right") share = across;
    if (direction == "around") {  // clockwise from the angle, which 0 puts at the top
      // The top of the middle gives 0 and the right side 0.25. Taking off the whole part wraps
      // negative shares round, so -0.25 becomes 0.75.
      share = std::atan2(across - 0.5, 0.5 - down) / (2 * std::numbers::pi) - angle;
      share -= std::floor(share);
    }
    // The middle gives 0 and the middle of each side 1. Corners lie beyond 1 and take the last
    // colour.
    if (direction == "out") share = std::hypot(across - 0.5, down - 0.5) * 2;
    // Angle 0 runs down and 90 degrees runs right. At other angles the corners may fall outside 0
    // and 1, where the end colours go on.
    if (direction == "turned") share = 0.5 + (across - 0.5) * std::sin(angle) + (down - 0.5) * std::cos(angle);
    Colour result = colourAt(static_cast<float>(share));
    if (!grain.empty()) {
      const float noise = cloud((point.x + grain[3]) / grain[1], (point.y + grain[3]) / grain[2], 4);
      // Noise of 0.5 changes nothing. With an amount of 0.1, noise of 0.75 moves the colour 0.05
      // towards white.
      result = result.lit((noise - 0.5F) * 2 * static_cast<float>(grain[0]));
    }
    if (!mist.empty()) {
      float noise = cloud((point.x + mist[3]) / mist[1], (point.y + mist[3]) / mist[2], 5);
      // Stretches the middle of the noise over the full range, which leaves clear gaps and dense
      // patches: 0.3 and less become 0, 0.7 and more become 1.
      noise = std::clamp((noise - 0.3F) / 0.4F, 0.0F, 1.0F);
      result.alpha *= std::lerp(1.0F, noise, static_cast<float>(mist[0]));
    }
    return result;
  }

 private:
  Colour colourAt(float share) const {
    for (size_t i = 0; i < stops.size(); ++i) {
      // Two stops at the same place make a hard edge: a share just beyond them already starts from
      // the second.
      if (share > stops[i].at) continue;
      if (i == 0) return stops[0].colour;
      const float width = std::max(0.0001F, stops[i].at - stops[i - 1].at);
      return mix(stops[i - 1].colour, stops[i].colour, (share - stops[i - 1].at) / width);
    }
    return stops.back().colour;
  }
};

// Over lays paint on top. Inside colours what is already there and leaves its opacity. Cut takes
// away by the paint's opacity and ignores its colour.
enum class Blend { Over, Inside, Cut };

// The canvas is premultiplied and the paint is not, so the paint's colour is multiplied by its
// strength here. Over half opaque ground, half opaque paint gives 0.5 * 0.5 + 0.5 = 0.75.
void put(Colour& below, const Colour& paint, float cover, Blend blend) {
  float alpha = paint.alpha * cover;
  if (alpha <= 0) return;
  if (blend == Blend::Cut) {
    below = {below.red * (1 - alpha), below.green * (1 - alpha), below.blue * (1 - alpha), below.alpha * (1 - alpha)};
    return;
  }
  // Weighting with the opacity below keeps the result premultiplied, since Inside doesn't change
  // that opacity.
  const float strength = blend == Blend::Inside ? alpha * below.alpha : alpha;
  const float kept = 1 - alpha;
  below = {below.red * kept + paint.red * strength, below.green * kept + paint.green * strength,
           below.blue * kept + paint.blue * strength,
           blend == Blend::Inside ? below.alpha : below.alpha * kept + strength};
}

void paintMask(Canvas& canvas, const Mask& mask, Blend blend, int dx, int dy,
               const std::function<Colour(int, int)>& at) {
  // Limited to the canvas, so a mask may reach over its edges. The shift moves the mask, while the
  // colour function gets canvas coordinates.
  for (int y = std::max(0, mask.top + dy); y < std::min(canvas.height, mask.top + mask.height + dy); ++y) {
    for (int x = std::max(0, mask.left + dx); x < std::min(canvas.width, mask.left + mask.width + dx); ++x) {
      const float cover = mask.at(x - dx, y - dy);
      if (cover > 0) put(canvas.at(x, y), at(x, y), cover, blend);
    }
  }
}

// Options accepted on every line. drawShape refuses all others; drawStyle also takes the names
// known inside the style.
const char* const SharedWords[] = {"if",    "repeat", "turn",   "grow",  "mirror", "alpha",  "fill",  "to",
                                   "grain", "mist",   "stroke", "width", "blur",   "shadow", "bevel", "inside",
                                   "cut",   "size",   "font",   "bold",  "room",   "align"};

}  // namespace

// Spaces and equals signs inside brackets don't split, so formulas may hold both. Callers read the
// first word unasked, so a line must have one.
std::vector<Word> splitWords(const std::string& line) {
  std::vector<Word> words;
  size_t i = 0;
  while (true) {
    while (i < line.size() && std::isspace(static_cast<unsigned char>(line[i]))) ++i;
    if (i == line.size()) return words;
    Word word;
    int depth = 0;
    for (; i < line.size(); ++i) {
      const char letter = line[i];
      // A quote counts at the start of a value, which includes the place right after name=.
      // Elsewhere it is an ordinary letter.
      if (letter == '"' && word.value.empty()) {
        // Without a closing quote the text runs to the end of the line.
        const size_t end = std::min(line.find('"', i + 1), line.size());
        word.value = unescape(std::string_view(line).substr(i + 1, end - i - 1));
        word.quoted = true;
        i = std::min(end + 1, line.size());
        break;
      }
      if (std::isspace(static_cast<unsigned char>(letter)) && depth == 0) break;
      depth += letter == '(' ? 1 : letter == ')' ? -1 : 0;
      // The first equals sign parts name and value; later ones belong to the value.
      if (letter == '=' && word.name.empty() && depth == 0) {
        word.name = word.value;
        word.value.clear();
      } else {
        word.value += letter;
      }
    }
    words.push_back(word);
  }
}

// Where lines are drawn: the canvas, the place of the style on it, and what names mean there.
struct Drawing::Place {
  Canvas& canvas;
  Path file;
  Matrix matrix;
  Meanings meanings;
  float alpha = 1;
  int depth = 0;

  // Every Place needs "w" and "h" with numbers; draw and drawStyle put them in.
  double width() const { return *meanings.at("w").number; }
  double height() const { return *meanings.at("h").number; }
};

// One line, taken apart.
struct Drawing::Layer {
  std::string kind;
  std::vector<Word> words;              // the plain ones after the kind
  std::map<std::string, Word> options;  // the named ones
  Drawing& drawing;
  // This is drawLine's own copy, which changes from side to side, so the matrix and opacity seen
  // through it are the current ones.
  const Place& place;
  const Line& line;
  // Lets the const readers below note a bad value. The first one is reported, later ones keep
  // quiet, and drawShape returns false at its end.
  mutable bool wrong = false;

  bool has(const std::string& name) const { return options.contains(name); }

  double number(const std::string& formula) const {
    const auto result = calculate(formula, place.meanings);
    if (!result && !wrong) fail(place.file, line.number, "\"" + formula + "\" is no number here");
    wrong |= !result;
    return result.value_or(0);
  }
  double option(const std::string& name, double other) const {
    const auto found = options.find(name);
    return found == options.end() ? other : number(found->second.value);
  }
  // An absent option gives an empty list, which means the effect is off. A short one is filled up
  // with defaults: shadow=6 gives 6, 0.45, 2.
  std::vector<double> list(const std::string& name, std::vector<double> others) const {
    if (!has(name)) return {};
    const auto parts = splitList(options.at(name).value);
    for (size_t i = 0; i < parts.size() && i < others.size(); ++i) others[i] = number(parts[i]);
    return others;
  }
  std::vector<double> numbers() const {
    std::vector<double> result;
    for (const Word& word : words) result.push_back(number(word.value));
    return result;
  }
  std::string text(const Word& word) const {
    const auto known = place.meanings.find(word.value);
    // A quoted word is taken as written; a bare one that names a parameter gives that parameter's
    // text.
    return word.quoted || known == place.meanings.end() ? word.value : known->second.text;
  }

  // "gold", "#d8ae23", "gold-20" (darker), "gold+20" (lighter), "gold/50" (see-through)
  Colour colour(std::string name, int depth = 0) const {
    // Searched from the second letter. The changes after it are put on once the plain colour is
    // known.
    const size_t end = name.find_first_of("+-/", 1);
    const std::string change = end == std::string::npos ? "" : name.substr(end);
    name.resize(std::min(end, name.size()));
    Colour result;
    const auto known = place.meanings.find(name);
    const auto named = drawing.colours_.find(name);
    if (name.size() == 7 && name[0] == '#' &&
        name.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string::npos) {
      const auto bits = std::stoul(name.substr(1, 6), nullptr, 16);
      result = {static_cast<float>(bits >> 16 & 255) / 255, static_cast<float>(bits >> 8 & 255) / 255,
                static_cast<float>(bits & 255) / 255, 1};
    } else if (known != place.meanings.end() && depth < 8 && known->second.text != name) {
      // The text may have changes of its own, which come first. Names like "w" have themselves as
      // text and are skipped, and the depth ends circles of names.
      result = colour(known->second.text, depth + 1);
    } else if (named != drawing.colours_.end() && depth < 8) {
      result = colour(named->second, depth + 1);
    } else if (!wrong) {
      fail(place.file, line.number, "\"" + name + "\" is no colour");
      wrong = true;
    }
    // Changes work from left to right, each up to the next sign. The amounts are percentages and
    // may be formulas: "gold+20/50" is a fifth lighter and half as opaque.
    for (size_t i = 0; i < change.size();) {
      const size_t next = std::min(change.find_first_of("+-/", i + 1), change.size());
      const auto amount = static_cast<float>(number(change.substr(i + 1, next - i - 1)) / 100);
      if (change[i] == '/') {
        result.alpha *= amount;
      } else {
        result = result.lit(change[i] == '+' ? amount : -amount);
      }
      i = next;
    }
    return result;
  }

  // The option must be present. The box is the shape's before it is turned or scaled, so the
  // colours turn and grow with it.
  Paint paint(const std::string& option, Box box) const {
    Paint result;
    result.box = box;
    auto parts = splitList(options.at(option).value);
    // A parameter may stand for a whole run of colours.
    if (parts.size() == 1 && place.meanings.contains(parts[0])) parts = splitList(place.meanings.at(parts[0]).text);
    for (size_t i = 0; i < parts.size(); ++i) {
      const size_t mark = parts[i].find('@');
      // Without marks the colours are spread evenly: three stand at 0, 0.5 and 1. A mark is a
      // percentage, so "gold@30" stands at 0.3.
      const double even = parts.size() > 1 ? static_cast<double>(i) / static_cast<double>(parts.size() - 1) : 0;
      const double at = mark == std::string::npos ? even : number(parts[i].substr(mark + 1)) / 100;
      result.stops.push_back({static_cast<float>(at), colour(parts[i].substr(0, mark))});
    }
    if (has("to")) {
      result.direction = options.at("to").value;
      if (result.direction.starts_with("around")) {
        // The leading 0 makes a plain "around" a valid number; "around90" gives 90 / 360 = 0.25.
        result.angle = number("0" + result.direction.substr(6)) / 360;
        result.direction = "around";
      } else if (result.direction != "down" && result.direction != "right" && result.direction != "out") {
        // Anything that isn't a known word is read as a formula for degrees.
        result.angle = number(result.direction) * std::numbers::pi / 180;
        result.direction = "turned";
      }
    }
    result.grain = list("grain", {0.1, 30, 30, 0});
    result.mist = list("mist", {1, 100, 40, 0});
    return result;
  }
};

bool Drawing::readStyles(const Path& file) {
  const auto lines = readLines(file);
  if (!lines) return false;
  Style* style = nullptr;
  for (const Line& line : *lines) {
    // An indented line belongs to the style last opened; a colour line in between doesn't close
    // it.
    if (std::isspace(static_cast<unsigned char>(line.text[0]))) {
      if (!style) return fail(file, line.number, "belongs to no style");
      style->lines.push_back(line);
      continue;
    }
    const auto words = splitWords(line.text);
    if (words[0].value == "colour" && words.size() == 3) {
      // A later colour of the same name replaces the earlier one, unlike styles, which may be
      // given once.
      colours_[words[1].value] = words[2].value;
    } else if (words[0].value == "style" && words.size() > 1) {
      if (styles_.contains(words[1].value)) return fail(file, line.number, "this style is there already");
      style = &styles_[words[1].value];
      for (size_t i = 2; i < words.size(); ++i) {
        if (words[i].name != "view") {
          // Kept in order, because plain words of a call are matched by position. A bare word has
          // no default; name=value has one.
          style->parameters.push_back(words[i]);
        } else if (std::sscanf(words[i].value.c_str(), "%lfx%lf", &style->width, &style->height) != 2) {
          return fail(file, line.number, "a view is written as 64x64");
        }
      }
      style->file = file;
    } else {
      return fail(file, line.number, "neither a colour nor a style");
    }
  }
  return true;
}

bool Drawing::draw(Canvas& canvas, const Path& file, const std::vector<Line>& lines, Frame frame) {
  Place place{canvas, file, {}, {}};
  // Each name is its own text, so it can pass through where text is wanted, and Layer::colour
  // knows not to follow it.
  const auto set = [&](const char* name, double value) { place.meanings[name] = {value, name}; };
  set("w", canvas.width);
  set("h", canvas.height);
  set("i", frame.index);
  set("n", frame.count);
  set("t", static_cast<double>(frame.index) / frame.count);
  // Ends at the first line that fails; what earlier lines painted stays on the canvas.
  return std::all_of(lines.begin(), lines.end(), [&](const Line& line) { return drawLine(place, line); });
}

bool Drawing::drawLine(const Place& place, const Line& line) {
  // Each style inside another adds one to the depth, so a style that calls itself ends here with a
  // message.
  if (place.depth > 12) return fail(place.file, line.number, "this style draws itself");
  const auto words = splitWords(line.text);
  Place inner = place;
  int count = 1;
  for (int k = 0; k < count; ++k) {
    // Set before the braces are filled, so that each copy can have its own words and numbers.
    inner.meanings["k"] = {k, "k"};
    // Built afresh for each copy, since filling braces and looking up the kind change it.
    Layer layer{words[0].value, {}, {}, *this, inner, line};
    for (size_t i = 1; i < words.size(); ++i) {
      Word word = words[i];
      if (!fillBraces(word.value, inner.meanings)) {
        return fail(place.file, line.number, "\"" + word.value + "\" has no number in its braces");
      }
      if (word.name.empty()) {
        layer.words.push_back(word);
      } else {
        layer.options[word.name] = word;
      }
    }
    // Known after the first layer is built, which is why the loop starts with a count of one. An
    // "if" may use k and so drop single copies.
    count = static_cast<int>(layer.option("repeat", 1));
    if (count == 0 || layer.option("if", 1) == 0) continue;
    const std::string mirror = layer.has("mirror") ? layer.options["mirror"].value : "";
    // Multiplied on the way down, so a half opaque style inside another half opaque one ends at
    // 0.25.
    inner.alpha = place.alpha * static_cast<float>(layer.option("alpha", 1));
    for (int side = 0; side < 4; ++side) {
      // The two bits give the plain picture, the one mirrored in x, in y, and in both. "x" draws
      // two of them and "xy" four.
      const bool across = side & 1, down = side & 2;
      if ((across && mirror.find('x') == std::string::npos) || (down && mirror.find('y') == std::string::npos))
        continue;
      // Mirrors within the place: at a width of 100, x = 10 lands on 90.
      inner.matrix = place.matrix * Matrix::move(across ? place.width() : 0, down ? place.height() : 0) *
                     Matrix::grow(across ? -1 : 1, down ? -1 : 1);
      if (!drawOnce(inner, line, layer) || layer.wrong) return false;
    }
  }
  return true;
}

bool Drawing::drawOnce(const Place& place, const Line& line, Layer& layer) {
  // A style may be told what to draw: its parameter then stands where a shape's name would.
  const auto named = place.meanings.find(layer.kind);
  if (named != place.meanings.end()) layer.kind = named->second.text;
  // A parameter left empty draws nothing, so a caller may leave a part of a style out.
  if (layer.kind.empty()) return true;
  const auto style = styles_.find(layer.kind);
  // Looked up before the built-in kinds, so a style with the name of a shape takes its place.
  if (style != styles_.end()) return drawStyle(place, line, style->second, layer);
  if (layer.kind == "text") return drawText(place, line, layer);

  Shape shape;
  if (layer.kind == "path") {
    const auto& words = layer.words;
    for (size_t i = 0; i < words.size();) {
      const std::string step = words[i++].value;
      // How many numbers follow the step, two for each point; 0 marks an unknown step.
      const size_t needs = step == "M" || step == "L" ? 2 : step == "Q" ? 4 : step == "C" ? 6 : 0;
      if (needs == 0 || i + needs > words.size())
        return fail(place.file, line.number, "a path has M, L, Q and C steps");
      std::vector<Point> points;
      for (size_t j = 0; j < needs; j += 2) {
        points.push_back({layer.number(words[i + j].value), layer.number(words[i + j + 1].value)});
      }
      i += needs;
      if (step == "M") shape.moveTo(points[0]);
      // After an M step the shape has a point, so this catches paths that begin with something
      // else.
      if (shape.isEmpty()) return fail(place.file, line.number, "a path begins with M");
      if (step == "L") shape.lineTo(points[0]);
      if (step == "Q") shape.bendTo(points[0], points[1]);
      if (step == "C") shape.curveTo(points[0], points[1], points[2]);
    }
    // Without a fill the ends aren't joined, and a stroke leaves the gap open.
    shape.open = !layer.has("fill");
    return drawShape(place, line, layer, shape);
  }

  // Read after text and path are dealt with, as those have words that aren't numbers.
  const auto n = layer.numbers();
  const std::string& kind = layer.kind;
  const auto wants = [&](size_t count) { return n.size() == count; };
  if (kind == "rect" && wants(4)) {
    shape.addRound({n[0], n[1], n[0] + n[2], n[1] + n[3]}, 0);
  } else if (kind == "round" && wants(5)) {
    shape.addRound({n[0], n[1], n[0] + n[2], n[1] + n[3]}, n[4]);
  } else if (kind == "ellipse" && wants(4)) {
    // The first two numbers are the middle here, not a corner as with rect and round.
    shape.addEllipse({n[0], n[1]}, n[2], n[3]);
  } else if ((kind == "poly" || kind == "line") && n.size() >= 4 && n.size() % 2 == 0) {
    for (size_t i = 0; i < n.size(); i += 2) i == 0 ? shape.moveTo({n[0], n[1]}) : shape.lineTo({n[i], n[i + 1]});
    shape.open = kind == "line";
  } else if (kind == "star" && wants(5)) {  // middle, outer and inner radius, points
    for (int i = 0; i < static_cast<int>(n[4]) * 2; ++i) {
      // Starts straight up and goes clockwise, with outer and inner corners in turn. Five points
      // give ten corners, 36 degrees apart.
      const double angle = (i / n[4] - 0.5) * std::numbers::pi, radius = i % 2 == 0 ? n[2] : n[3];
      const Point point{n[0] + std::cos(angle) * radius, n[1] + std::sin(angle) * radius};
      i == 0 ? shape.moveTo(point) : shape.lineTo(point);
    }
  } else if (kind == "ridge" && wants(4)) {  // mountains: height of their feet and tops, width of one, seed
    // Begins and ends in the lower corners of the place, so the ground below the ridge is filled.
    shape.moveTo({0, place.height()});
    const int steps = 400;
    for (int i = 0; i <= steps; ++i) {
      const double x = place.width() * i / steps;
      // Walks along one row of the noise, and the seed picks the place, so each seed has its own
      // outline.
      const double top = cloud(x / n[2] + n[3] * 17.3, n[3] * 5.1, 7);
      // Noise from 0.2 to 0.8 is spread between feet and tops: with feet at 100 and tops at 20,
      // 0.5 gives 60.
      shape.lineTo({x, n[0] + (n[1] - n[0]) * std::clamp((top - 0.2) / 0.6, 0.0, 1.0)});
    }
    shape.lineTo({place.width(), place.height()});
  } else {
    // A bad number has been reported already, so no second message follows.
    return layer.wrong ? false : fail(place.file, line.number, "no style and no shape, or not its numbers: " + kind);
  }
  return drawShape(place, line, layer, shape);
}

bool Drawing::drawStyle(const Place& place, const Line& line, const Style& style, Layer& layer) {
  // Four numbers say where; without them the style fills the whole place.
  std::vector<double> box{0, 0, place.width(), place.height()};
  size_t first = 0;
  // The first word decides: if it is a number, four words are the box, otherwise they are all
  // parameters. "coin 10 10 64 64 gold" gives gold to the first parameter.
  if (layer.words.size() >= 4 && !layer.words[0].quoted && calculate(layer.words[0].value, place.meanings)) {
    for (; first < 4; ++first) box[first] = layer.number(layer.words[first].value);
  }
  // The names start out empty, so a style doesn't see its caller's parameters. What it needs must
  // be handed over.
  Place inner{place.canvas, style.file, place.matrix * Matrix::move(box[0], box[1]), {}, place.alpha, place.depth + 1};
  if (layer.has("turn") || layer.has("grow")) {
    const Matrix middle = Matrix::move(box[2] / 2, box[3] / 2);
    const double grow = layer.option("grow", 1);
    // Turned and grown about the middle of the box: that point is moved to (0, 0) first and back
    // last.
    inner.matrix = inner.matrix * middle * Matrix::turn(layer.option("turn", 0)) * Matrix::grow(grow, grow) *
                   Matrix::move(-box[2] / 2, -box[3] / 2);
  }
  for (const char* name : {"i", "n", "t"}) inner.meanings[name] = place.meanings.at(name);
  if (style.width > 0) {  // drawn in its own measure, in the middle of its place
    // The smaller factor makes the whole view fit. A 64x64 view in a 200x100 box grows by 1.5625
    // to 100x100 and is moved 50 to the right.
    const double scale = std::min(box[2] / style.width, box[3] / style.height);
    inner.matrix = inner.matrix *
                   Matrix::move((box[2] - style.width * scale) / 2, (box[3] - style.height * scale) / 2) *
                   Matrix::grow(scale, scale);
    box[2] = style.width;
    box[3] = style.height;
  }
  inner.meanings["w"] = {box[2], "w"};
  inner.meanings["h"] = {box[3], "h"};
  for (const Word& parameter : style.parameters) {
    const std::string name = parameter.name.empty() ? parameter.value : parameter.name;
    Word given = parameter.name.empty() ? Word{} : parameter;
    const Place* source = &inner;  // defaults may use the style's own size
    // A named option wins, then the next plain word, then the default. What the caller wrote is
    // worked out with the caller's names, since those are unknown inside.
    if (layer.has(name)) {
      given = layer.options.at(name);
      source = &place;
    } else if (first < layer.words.size()) {
      given = layer.words[first++];
      source = &place;
    }
    if (given.quoted) {
      inner.meanings[name] = {std::nullopt, given.value};
    } else {
      // Both the number and the text are kept, because the style may use a parameter as a measure,
      // a colour or a kind.
      inner.meanings[name] = {calculate(given.value, source->meanings), resolve(given.value, source->meanings)};
    }
  }
  if (first < layer.words.size()) return fail(place.file, line.number, layer.kind + " takes no further words");
  for (const auto& [name, word] : layer.options) {
    const bool shared = std::find(std::begin(SharedWords), std::end(SharedWords), name) != std::end(SharedWords);
    // Catches misspelt options, which would otherwise go unnoticed.
    if (!shared && !inner.meanings.contains(name)) return fail(place.file, line.number, "no \"" + name + "\" here");
  }
  return std::all_of(style.lines.begin(), style.lines.end(), [&](const Line& each) {
    // Adds the calling line to the message of the inner one, so a failure can be followed through
    // nested styles.
    return drawLine(inner, each) || fail(place.file, line.number, "in this " + layer.kind);
  });
}

bool Drawing::drawText(const Place& place, const Line& line, Layer& layer) {
  if (layer.words.size() != 3) return fail(place.file, line.number, "a text has x, y and the text");
  const std::string text = layer.text(layer.words[2]);
  // An empty caption isn't an error and needs no font.
  if (text.empty()) return true;
  double size = layer.option("size", 24);
  const std::string font = layer.has("font") ? layer.text(layer.options.at("font")) : "art";
  const double bold = layer.option("bold", 0);
  auto shape = fonts_.write(text, font, size, bold);
  if (!shape) return fail(place.file, line.number, "no font \"" + font + "\"");
  const Box box = shape->getBox();
  const double room = layer.option("room", 0);
  // Text is made smaller to fit but not larger: 200 wide in a room of 100 shrinks to half, in
  // height too. Its middle is at (0, 0), so it stays centred.
  if (room > 0 && box.right - box.left > room) {
    const double share = room / (box.right - box.left);
    shape = shape->transformed(Matrix::grow(share, share));
  }
  double x = layer.number(layer.words[0].value);
  const std::string align = layer.has("align") ? layer.options.at("align").value : "middle";
  // Moves the real edge of the letters to x: with a left edge at -40 and x = 10 the text is moved
  // to 50.
  if (align == "left") x -= shape->getBox().left;
  if (align == "right") x -= shape->getBox().right;
  return drawShape(place, line, layer, shape->transformed(Matrix::move(x, layer.number(layer.words[1].value))));
}

// Paints from the back to the front: shadow, fill, bevel, stroke. Masks are made in canvas pixels
// after the points are transformed, which keeps edges sharp at any scale.
bool Drawing::drawShape(const Place& place, const Line& line, const Layer& layer, const Shape& plain) {
  for (const auto& [name, word] : layer.options) {
    if (std::find(std::begin(SharedWords), std::end(SharedWords), name) == std::end(SharedWords)) {
      return fail(place.file, line.number, "no \"" + name + "\" here");
    }
  }
  const Box box = plain.getBox();
  Matrix matrix = place.matrix;
  if (layer.has("turn") || layer.has("grow")) {
    const double x = (box.left + box.right) / 2, y = (box.top + box.bottom) / 2, grow = layer.option("grow", 1);
    // Turns about the middle of the shape's box, not about the corner of the place.
    matrix = matrix * Matrix::move(x, y) * Matrix::turn(layer.option("turn", 0)) * Matrix::grow(grow, grow) *
             Matrix::move(-x, -y);
  }
  const Shape shape = plain.transformed(matrix);
  const double scale = matrix.scale();
  const double blur = layer.option("blur", 0) * scale;
  const double width = layer.option("width", 2) * scale;
  // Room for the blur to run out; without it soft edges would end in a straight cut.
  const int margin = static_cast<int>(blur * 2) + 1;
  const Matrix back = matrix.inverse();
  // When a line has both, cut wins over inside.
  const Blend blend = layer.option("cut", 0) != 0      ? Blend::Cut
                      : layer.option("inside", 0) != 0 ? Blend::Inside
                                                       : Blend::Over;
  const auto fillWith = [&](const Mask& mask, const Paint& paint) {
    paintMask(place.canvas, mask, blend, 0, 0, [&](int x, int y) {
      // The middle of the pixel is taken back into the shape's own space, where the paint's box
      // and noise are measured.
      Colour colour = paint.at(back({x + 0.5, y + 0.5}));
      colour.alpha *= place.alpha;
      return colour;
    });
  };

  // size, how dark, how far down
  const auto shadow = layer.list("shadow", {4, 0.45, 2});
  if (!shadow.empty() && shadow[0] > 0) {
    const int reach = static_cast<int>(shadow[0] * scale * 2) + 2;
    // An open shape has no area, so its stroke throws the shadow.
    Mask mask = shape.open ? Mask::stroke(shape, width, reach) : Mask::fill(shape, reach);
    mask.blur(shadow[0] * scale);
    const Colour dark{0.06F, 0.03F, 0.02F, static_cast<float>(shadow[1]) * place.alpha};
    // The shift is down the canvas even when the shape is turned, so shadows of different parts
    // agree.
    paintMask(place.canvas, mask, Blend::Over, 0, static_cast<int>(std::lround(shadow[2] * scale)),
              [&](int, int) { return dark; });
  }

  if (layer.has("fill") && !shape.open) {
    Mask mask = Mask::fill(shape, margin);
    if (blur > 0) mask.blur(blur);
    fillWith(mask, layer.paint("fill", box));
    // size, how strong: light from above on the edges
    const auto bevel = layer.list("bevel", {2, 0.35});
    if (!bevel.empty()) {
      const int reach = std::max(1, static_cast<int>(std::lround(bevel[0] * scale)));
      // A softened copy tells where the edges are, while the unchanged mask keeps the light within
      // the shape.
      Mask soft = mask;
      soft.blur(bevel[0] * scale * 0.5);
      paintMask(place.canvas, mask, Blend::Inside, 0, 0, [&](int x, int y) {
        // Compares the cover below with that above. At an upper edge the difference is positive
        // and gives light, at a lower edge negative and gives dark; far inside it is 0.
        const float rise = soft.at(x, y + reach) - soft.at(x, y - reach);
        const float light = rise > 0 ? 1.0F : 0.0F;
        return Colour{light, light, light * 0.9F, std::abs(rise) * static_cast<float>(bevel[1]) * place.alpha};
      });
    }
  }
  // Painted after the fill, as half of its width lies over the fill's edge.
  if (layer.has("stroke")) {
    Mask mask = Mask::stroke(shape, width, margin);
    if (blur > 0) mask.blur(blur);
    fillWith(mask, layer.paint("stroke", box));
  }
  // Asked last, because options are read all through the method and any of them may have held a
  // bad value.
  return !layer.wrong;
}

}  // namespace pack
