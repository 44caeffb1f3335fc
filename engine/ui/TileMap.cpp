/*
 * Turns a TMX file into nodes that draw its tile layers. TileMap::read drives it: MapReader parses
 * the XML, then come all tilesets, then each layer, whose tile numbers are checked against budgets
 * for tiles in view and painted area before a TileLayer is made and added as a child. Any failure
 * stops the reading, and create then gives back null. When drawn, a TileLayer finds the columns
 * and rows in view and keeps its triangles, one list for each tileset, until that range, its
 * colour or its opacity changes.
 */
#include "engine/ui/TileMap.h"

#include <tinyxml2.h>
#include <zlib.h>

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <optional>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/Texture.h"
#include "engine/services/Files.h"

namespace engine {
namespace {

using tinyxml2::XMLElement;

// A small file may stand for any number of tiles.
constexpr int kMostTiles = 2'000'000;  // in all layers
// In pixels. It bounds the sides of tiles and of the grid, and also the spacing and margin of a
// tileset, so sums of them stay far from the end of an int.
constexpr int kLargestTile = 2048;
constexpr int kMostParts = 64;     // tilesets, and layers
constexpr Size kView{2048, 1024};  // more than one ever sees of a map
// For all layers together: the count for one layer is multiplied by the number of layers.
constexpr double kMostTilesInView = 65'536;
constexpr double kMostCoats = 32;  // how often the tiles cover the map

// The highest bits of a tile number say how the tile is laid down, the rest which tile it is.
constexpr uint32_t kFlipX = 0x80000000;
constexpr uint32_t kFlipY = 0x40000000;
constexpr uint32_t kTurn = 0x20000000;  // mirrored at the diagonal, before the flips
// One bit more than the three above. All four are masked off before a tile is looked up, and the
// fourth changes nothing in how it is drawn.
constexpr uint32_t kFlags = 0xF0000000;

// The tiles of one picture, in rows from its top left.
struct TileSet {
  // The map's number for this picture's first tile. It is never 0, which stands for an empty cell,
  // and has none of the flag bits; readTileSet refuses both.
  uint32_t first = 0;
  int count = 0;
  int columns = 1;
  Size tile;
  float margin = 0;   // around all tiles
  float spacing = 0;  // between them
  Ptr<Texture> texture;

  // Takes a number without its flags. The first test must come first: the subtraction is unsigned
  // and would wrap to a huge value for a smaller number.
  bool has(uint32_t tileId) const { return tileId >= first && tileId - first < static_cast<uint32_t>(count); }

  // Corners in the texture (0 … 1) of a tile's box. The renderer takes nothing from beyond them.
  Rect partOf(uint32_t tileId) const {
    // With first 1, 4 columns, tiles of 32, margin 1 and spacing 2, tile 7 has index 6, so column
    // 2 and row 1: x = 1 + 2 · 34 = 69, y = 1 + 34 = 35. The caller must have asked has() before.
    const int index = static_cast<int>(tileId - first);
    const Size whole = texture->getSize();
    const float x = margin + static_cast<float>(index % columns) * (tile.width + spacing);
    const float y = margin + static_cast<float>(index / columns) * (tile.height + spacing);
    return {x / whole.width, y / whole.height, tile.width / whole.width, tile.height / whole.height};
  }
};

// The grid of one layer. The numbers still carry their flag bits, and 0 is an empty cell. at()
// checks no bounds; readLayer lets only grids with exactly columns · rows numbers through.
struct Tiles {
  int columns = 0;
  int rows = 0;
  std::vector<uint32_t> ids;  // top row first
  uint32_t at(int column, int row) const {
    return ids[static_cast<size_t>(row) * static_cast<size_t>(columns) + static_cast<size_t>(column)];
  }
};

// One layer. Its triangles are made anew only when other tiles come into view or its looks change.
class TileLayer : public Node {
 public:
  // The tilesets are copied, because the vector in TileMap::read is gone once the map has been
  // read.
  TileLayer(std::string name, Tiles tiles, Size tileSize, const std::vector<TileSet>& sets)
      : name_(std::move(name)), tiles_(std::move(tiles)), tileSize_(tileSize), sets_(sets) {
    setContentSize(
        {static_cast<float>(tiles_.columns) * tileSize.width, static_cast<float>(tiles_.rows) * tileSize.height});
    // One list for each tileset, under the same index as in sets_.
    triangles_.resize(sets_.size());
    for (const TileSet& set : sets_) {
      // How far the largest tile sticks out of its cell: one 64 wide on a grid of 32 reaches 32
      // further. The search for visible columns and rows widens its boxes by that much, or such a
      // tile would vanish while part of it is still in view.
      reach_.width = std::max(reach_.width, set.tile.width - tileSize.width);
      reach_.height = std::max(reach_.height, set.tile.height - tileSize.height);
    }
  }

  const std::string& getName() const { return name_; }

  // The setting belongs to the texture, so it also changes other layers that draw from the same
  // tileset.
  void setSmooth(bool smooth) {
    for (const TileSet& set : sets_) set.texture->setSmooth(smooth);
  }

  void draw(Renderer& renderer) override {
    // All that the triangles depend on, apart from what is fixed when the layer is made.
    const Shown now{findColumns(renderer), findRows(renderer), getColor(), getOpacity()};
    // An unseen layer leaves shown_ and its triangles as they are, so coming back to the same view
    // costs no rebuilding.
    if (now.columns.empty() || now.rows.empty() || now.opacity == 0) return;
    // At first shown_ holds empty ranges, which can't equal the ranges that got past the line
    // above, so the first visible draw builds the triangles.
    if (now != shown_) {
      shown_ = now;
      buildTriangles();
    }
    // One call for each tileset in use. Within a layer, tiles of a later tileset therefore lie
    // over those of an earlier one, whatever their rows.
    for (size_t i = 0; i < sets_.size(); ++i) {
      if (!triangles_[i].empty()) renderer.drawTriangles(sets_[i].texture.get(), triangles_[i]);
    }
  }

 private:
  struct Range {
    int from = 0;
    int to = 0;  // one behind
    bool empty() const { return from >= to; }
    friend bool operator==(Range a, Range b) = default;
  };
  struct Shown {
    Range columns, rows;
    Color3 color;
    uint8_t opacity = 0;
    friend bool operator==(const Shown& a, const Shown& b) = default;
  };

  // Tiles larger than the grid reach to the right and up.
  Range findColumns(const Renderer& renderer) const {
    // Each column is tested as one strip over the full height of the layer, whatever cells it
    // holds.
    const float height = getContentSize().height + reach_.height;
    return findRange(tiles_.columns, [&](int column) {
      return renderer.isHidden(
          {static_cast<float>(column) * tileSize_.width, 0, tileSize_.width + reach_.width, height});
    });
  }
  Range findRows(const Renderer& renderer) const {
    const float width = getContentSize().width + reach_.width;
    return findRange(tiles_.rows, [&](int row) {
      return renderer.isHidden({0, bottomOf(row), width, tileSize_.height + reach_.height});
    });
  }
  template <class Hidden>
  static Range findRange(int count, Hidden hidden) {
    // Trims hidden lines from both ends and stops at the first one in view on each side; those
    // between are not tested. Of 10 columns with 0 to 2 and 8 to 9 hidden, 3 up to 8 remain. When
    // all are hidden, from meets to and the range is empty.
    Range range{0, count};
    while (range.from < range.to && hidden(range.from)) ++range.from;
    while (range.from < range.to && hidden(range.to - 1)) --range.to;
    return range;
  }

  // Rows count down from the top while y grows upwards. With 10 rows of 32, row 0 starts at 288
  // and row 9 at 0.
  float bottomOf(int row) const { return static_cast<float>(tiles_.rows - 1 - row) * tileSize_.height; }

  void buildTriangles() {
    // Clearing keeps the memory of the vectors, so scrolling needn't allocate it again each time.
    for (std::vector<Vertex>& vertices : triangles_) vertices.clear();
    for (int row = shown_.rows.from; row < shown_.rows.to; ++row) {
      for (int column = shown_.columns.from; column < shown_.columns.to; ++column) {
        if (const uint32_t id = tiles_.at(column, row)) addTile(id, column, row);
      }
    }
  }

  // Adds two triangles to the list of the first tileset that has the tile. A number that belongs
  // to no tileset draws nothing.
  void addTile(uint32_t id, int column, int row) {
    const uint32_t tile = id & ~kFlags;
    for (size_t i = 0; i < sets_.size(); ++i) {
      const TileSet& set = sets_[i];
      if (!set.has(tile)) continue;
      const Rect part = set.partOf(tile);
      // Upper left, upper right, lower left, lower right, as the texture counts.
      std::array<Vec2, 4> corners{Vec2{part.minX(), part.minY()}, Vec2{part.maxX(), part.minY()},
                                  Vec2{part.minX(), part.maxY()}, Vec2{part.maxX(), part.maxY()}};
      // Swapping these two corners mirrors the picture at its diagonal. The turn must precede the
      // flips, as they don't commute: turn and then flip in x puts the picture's lower left corner
      // at the upper left of the box, which is a quarter turn clockwise.
      if (id & kTurn) std::swap(corners[1], corners[2]);
      if (id & kFlipX) {
        std::swap(corners[0], corners[1]);
        std::swap(corners[2], corners[3]);
      }
      if (id & kFlipY) {
        std::swap(corners[0], corners[2]);
        std::swap(corners[1], corners[3]);
      }
      // A turned tile that isn't square stands with its sides exchanged, or its picture would be
      // stretched.
      const Size size = id & kTurn ? Size{set.tile.height, set.tile.width} : set.tile;
      // The box starts at the lower left corner of its cell, so a larger tile grows to the right
      // and up.
      const Rect box{{static_cast<float>(column) * tileSize_.width, bottomOf(row)}, size};
      const Color4 color{shown_.color.r, shown_.color.g, shown_.color.b, shown_.opacity};
      // Texture rows count downwards and node coordinates upwards, hence the upper edge (maxY)
      // goes with the first two corners.
      const std::array<Vertex, 4> quad{
          Vertex{{box.minX(), box.maxY()}, corners[0], color}, Vertex{{box.maxX(), box.maxY()}, corners[1], color},
          Vertex{{box.minX(), box.minY()}, corners[2], color}, Vertex{{box.maxX(), box.minY()}, corners[3], color}};
      // Upper left, upper right, lower left make one triangle; upper right, lower right, lower
      // left the other.
      for (const size_t corner : {0, 1, 2, 1, 3, 2}) triangles_[i].push_back(quad[corner]);
      return;
    }
  }

  std::string name_;
  Tiles tiles_;
  Size tileSize_;
  Size reach_;
  std::vector<TileSet> sets_;
  Shown shown_;
  std::vector<std::vector<Vertex>> triangles_;  // by tileset
};

// --- what a map costs

int countChildren(const XMLElement& parent, const char* name) {
  // Counts direct children only, as do the loops in TileMap::read that walk over the same
  // elements.
  int count = 0;
  for (const XMLElement* each = parent.FirstChildElement(name); each; each = each->NextSiblingElement(name)) ++count;
  return count;
}

// In one layer, at most. Tiles larger than the grid reach into view from outside.
double countTilesInView(Size map, Size grid, const std::vector<TileSet>& sets) {
  // The map is given in tiles, the grid in pixels. A map of 100 by 100 on a grid of 32 with tiles
  // of 32 gives min(100, 2080 / 32) · min(100, 1056 / 32) = 65 · 33 = 2145. The longest side of
  // any tile is added in both directions, which covers turned tiles too.
  float reach = 0;
  for (const TileSet& set : sets) reach = std::max({reach, set.tile.width, set.tile.height});
  return std::min(map.width, (kView.width + reach) / grid.width) *
         std::min(map.height, (kView.height + reach) / grid.height);
}

// The sum of the areas of all tiles in a layer, overlaps counted each time. It picks the tileset
// as addTile does, and numbers without one cost nothing, since they are not drawn.
double paintedArea(const Tiles& tiles, const std::vector<TileSet>& sets) {
  double area = 0;
  for (const uint32_t id : tiles.ids) {
    if (id == 0) continue;
    const auto set = std::ranges::find_if(sets, [id](const TileSet& each) { return each.has(id & ~kFlags); });
    if (set != sets.end()) area += set->tile.width * set->tile.height;
  }
  return area;
}

// --- reading. Whatever is wrong ends in one line that names the file.

class MapReader {
 public:
  explicit MapReader(std::string file) : file_(std::move(file)) {}

  // Always false, so that a caller can log and give up in one return statement.
  bool fail(const std::string& what) const {
    logf("tile map %s: %s", file_.c_str(), what.c_str());
    return false;
  }

  // A file named by another one stands beside it.
  static std::string beside(const std::string& file, const std::string& name) {
    // From maps/one.tmx the name tiles.png becomes maps/tiles.png. An absolute name, or any name
    // when the first file has no folder, stays as it is.
    const size_t slash = file.rfind('/');
    return name.starts_with('/') || slash == std::string::npos ? name : file.substr(0, slash + 1) + name;
  }

  // The caller supplies the document because root points into it: it has to live as long as root
  // or any element below it is in use.
  bool parse(const std::string& file, const char* rootName, tinyxml2::XMLDocument& document, const XMLElement*& root) {
    const std::optional<std::string> bytes = files::read(file);
    if (!bytes) return fail("there is no file " + file);
    if (document.Parse(bytes->data(), bytes->size()) != tinyxml2::XML_SUCCESS) {
      return fail(file + " is damaged at line " + std::to_string(document.ErrorLineNum()));
    }
    root = document.FirstChildElement(rootName);
    return root || fail(file + " has no <" + rootName + ">");
  }

  bool readTileSet(const XMLElement& element, std::vector<TileSet>& sets) {
    TileSet set;
    set.first = element.UnsignedAttribute("firstgid");
    // A missing attribute reads as 0 and is refused here as well.
    if (set.first == 0 || set.first & kFlags) return fail("a tileset has no first tile number");
    const char* source = element.Attribute("source");
    // A tileset in a file of its own still takes its first number from the map. Its picture,
    // however, is looked for beside the tileset's file, which is why that name is passed on.
    if (!source) return readTiles(element, file_, set, sets);
    tinyxml2::XMLDocument document;
    const XMLElement* root = nullptr;
    const std::string file = beside(file_, source);
    return parse(file, "tileset", document, root) && readTiles(*root, file, set, sets);
  }

  std::optional<Tiles> readLayer(const XMLElement& element, int columns, int rows) {
    Tiles tiles{columns, rows, {}};
    const size_t count = static_cast<size_t>(columns) * static_cast<size_t>(rows);
    const XMLElement* data = element.FirstChildElement("data");
    if (!data) {
      fail("a layer has no data");
      return {};
    }
    const char* encoding = data->Attribute("encoding");
    const char* text = data->GetText();
    bool read = false;
    if (!encoding) {
      // Stops one tile beyond the expected count: enough for the check at the end to see that
      // there are too many, without collecting them all.
      for (const XMLElement* tile = data->FirstChildElement("tile"); tile && tiles.ids.size() <= count;
           tile = tile->NextSiblingElement("tile")) {
        tiles.ids.push_back(tile->UnsignedAttribute("gid"));
      }
      read = true;
    } else if (text && std::string_view(encoding) == "csv") {
      read = readNumbers(text, count, tiles.ids);
    } else if (text && std::string_view(encoding) == "base64") {
      const char* compression = data->Attribute("compression");
      read = readBase64(text, compression ? compression : "", count, tiles.ids);
    }
    // The one place where the count is checked for all forms. An unknown encoding or an element
    // without text leaves read false and ends here too.
    if (read && tiles.ids.size() == count) return tiles;
    fail("the data of a layer is damaged or in a form that isn't read");
    return {};
  }

 private:
  bool readTiles(const XMLElement& element, const std::string& file, TileSet& set, std::vector<TileSet>& sets) {
    const int width = element.IntAttribute("tilewidth");
    const int height = element.IntAttribute("tileheight");
    const int spacing = element.IntAttribute("spacing");
    const int margin = element.IntAttribute("margin");
    const XMLElement* picture = element.FirstChildElement("image");
    const char* source = picture ? picture->Attribute("source") : nullptr;
    if (!source) return fail("a tileset has no picture");
    const auto inRange = [](int value, int lowest) { return value >= lowest && value <= kLargestTile; };
    // A missing tile width or height reads as 0 and fails; missing spacing or margin reads as 0
    // and is accepted. As a tile has at least 1 pixel, the division below never has a divisor of
    // 0.
    if (!inRange(width, 1) || !inRange(height, 1) || !inRange(spacing, 0) || !inRange(margin, 0)) {
      return fail("a tileset has impossible sizes");
    }
    const std::string path = beside(file, source);
    set.texture = textures::get(path);
    if (!set.texture) return false;  // logged by name
    const Size whole = set.texture->getSize();
    const auto fitting = [&](float length, int tile) {
      // The last tile needs no gap behind it, so one spacing is added before dividing. A length of
      // 136 with margin 1, spacing 2 and tiles of 32 gives (136 − 2 + 2) / 34 = 4 tiles; 135 gives
      // 3. A margin larger than the picture gives 0.
      return std::max(0, (static_cast<int>(length) - 2 * margin + spacing) / (tile + spacing));
    };
    set.tile = {static_cast<float>(width), static_cast<float>(height)};
    set.margin = static_cast<float>(margin);
    set.spacing = static_cast<float>(spacing);
    set.columns = fitting(whole.width, width);
    set.count = set.columns * fitting(whole.height, height);
    // Also catches a picture too narrow for one column, so that partOf never divides by 0 columns.
    if (set.count == 0) return fail("there are no tiles of that size in " + path);
    sets.push_back(std::move(set));
    return true;
  }

  // Commas and blanks separate alike, so an empty field is skipped and not read as 0. Anything
  // else that is no unsigned number of 32 bits fails, as does one number more than allowed. Too
  // few numbers pass here and fail in readLayer.
  static bool readNumbers(std::string_view text, size_t most, std::vector<uint32_t>& ids) {
    const char* at = text.data();
    const char* end = at + text.size();
    while (true) {
      while (at != end && (*at == ',' || *at == ' ' || *at == '\n' || *at == '\r' || *at == '\t')) ++at;
      if (at == end) return true;
      uint32_t id = 0;
      const auto [next, error] = std::from_chars(at, end, id);
      if (error != std::errc() || ids.size() == most) return false;
      ids.push_back(id);
      at = next;
    }
  }

  // Decodes the text into bytes, unpacks them if they are compressed, and joins four bytes to each
  // tile number.
  static bool readBase64(std::string_view text, std::string_view compression, size_t count,
                         std::vector<uint32_t>& ids) {
    std::vector<uint8_t> bytes;
    uint32_t bits = 0;
    int filled = 0;
    for (const char c : text) {
      int value = 0;
      if (c >= 'A' && c <= 'Z') {
        value = c - 'A';
      } else if (c >= 'a' && c <= 'z') {
        value = c - 'a' + 26;
      } else if (c >= '0' && c <= '9') {
        value = c - '0' + 52;
      } else if (c == '+' || c == '/') {
        value = c == '+' ? 62 : 63;
      } else if (c == '=' || c == ' ' || c == '\n' || c == '\r' || c == '\t') {
        continue;
      } else {
        return false;
      }
      // Each character adds 6 bits, and a byte is written as soon as 8 are waiting. Values 19 and
      // 22 give 19 · 64 + 22 = 1238 with 12 bits waiting; shifted right by 4 that is byte 77, and
      // 4 bits wait on. Older bits remain above them, but the cast to a byte cuts them off.
      bits = bits << 6 | static_cast<uint32_t>(value);
      filled += 6;
      if (filled < 8) continue;
      filled -= 8;
      bytes.push_back(static_cast<uint8_t>(bits >> filled));
    }
    if (compression == "zlib" || compression == "gzip") {
      if (!unpack(bytes, count * 4)) return false;
    } else if (!compression.empty()) {
      return false;
    }
    // Bytes that came uncompressed get their length checked here; the loop below relies on it.
    if (bytes.size() != count * 4) return false;
    ids.resize(count);
    for (size_t i = 0; i < count; ++i) {
      const uint8_t* four = &bytes[i * 4];
      // The lowest byte comes first, whatever the byte order of the machine: 2, 1, 0, 0 is 258.
      ids[i] = uint32_t{four[0]} | uint32_t{four[1]} << 8 | uint32_t{four[2]} << 16 | uint32_t{four[3]} << 24;
    }
    return true;
  }

  // To exactly so many bytes.
  static bool unpack(std::vector<uint8_t>& bytes, size_t size) {
    // The buffer has the expected size from the start and never grows, so data that unpacks to
    // more ends in an error instead of taking more memory.
    std::vector<uint8_t> unpacked(size);
    z_stream stream{};
    // Added to the window bits, it makes zlib tell by the header whether the data is in zlib or
    // gzip form.
    constexpr int kEitherHeader = 32;
    if (inflateInit2(&stream, MAX_WBITS + kEitherHeader) != Z_OK) return false;
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = unpacked.data();
    stream.avail_out = static_cast<uInt>(unpacked.size());
    // The stream must end and the buffer must be full: the first fails when there is too much data
    // or it breaks off, the second when there is too little.
    const bool whole = inflate(&stream, Z_FINISH) == Z_STREAM_END && stream.avail_out == 0;
    inflateEnd(&stream);
    bytes = std::move(unpacked);
    return whole;
  }

  std::string file_;
};

}  // namespace

// A map that fails halfway isn't handed out, even if some of its layers were already added.
TileMap* TileMap::create(const std::string& file) {
  TileMap* map = make<TileMap>();
  return map->read(file) ? map : nullptr;
}

bool TileMap::read(const std::string& file) {
  MapReader reader(file);
  tinyxml2::XMLDocument document;
  const XMLElement* root = nullptr;
  if (!reader.parse(file, "map", document, root)) return false;
  const char* orientation = root->Attribute("orientation");
  if ((orientation && std::string_view(orientation) != "orthogonal") || root->BoolAttribute("infinite")) {
    return reader.fail("only orthogonal maps of fixed size are read");
  }
  const int columns = root->IntAttribute("width");
  const int rows = root->IntAttribute("height");
  const int tileWidth = root->IntAttribute("tilewidth");
  const int tileHeight = root->IntAttribute("tileheight");
  const int layers = countChildren(*root, "layer");
  // Comes before the check of sizes, which shares out the allowed tiles among the layers.
  if (layers > kMostParts || countChildren(*root, "tileset") > kMostParts) {
    return reader.fail("it has too many layers or tilesets");
  }
  // Divides instead of multiplying, as columns · rows · layers could overflow an int. With 4
  // layers and 1000 rows, 2'000'000 / 4 / 1000 allows 500 columns. The test for rows below 1
  // stands before the division by rows, and a map without layers counts as one.
  if (columns < 1 || rows < 1 || columns > kMostTiles / std::max(layers, 1) / rows || tileWidth < 1 || tileHeight < 1 ||
      tileWidth > kLargestTile || tileHeight > kLargestTile) {
    return reader.fail("it has impossible sizes");
  }
  const Size map{static_cast<float>(columns), static_cast<float>(rows)};  // in tiles
  const Size tile{static_cast<float>(tileWidth), static_cast<float>(tileHeight)};
  setContentSize({map.width * tile.width, map.height * tile.height});

  std::vector<TileSet> sets;
  // All tilesets are read before any layer, since the checks and each TileLayer need the whole
  // list.
  for (const XMLElement* each = root->FirstChildElement("tileset"); each; each = each->NextSiblingElement("tileset")) {
    if (!reader.readTileSet(*each, sets)) return false;
  }
  if (layers * countTilesInView(map, tile, sets) > kMostTilesInView) return reader.fail("its grid is too fine");
  // A budget that all layers draw on together. A map smaller than the view gets that of the view,
  // so small maps may stack more tiles on each other.
  double paint = kMostCoats * std::max(getContentSize().width * getContentSize().height, kView.width * kView.height);
  for (const XMLElement* each = root->FirstChildElement("layer"); each; each = each->NextSiblingElement("layer")) {
    std::optional<Tiles> tiles = reader.readLayer(*each, columns, rows);
    if (!tiles) return false;
    // Must happen before the tiles are moved into the layer below.
    paint -= paintedArea(*tiles, sets);
    if (paint < 0) return reader.fail("too many of its tiles lie on each other");
    const char* name = each->Attribute("name");
    auto* layer = make<TileLayer>(name ? name : "", std::move(*tiles), tile, sets);
    const float opacity = each->FloatAttribute("opacity", 1);
    // 0.5 becomes 128. A value out of range, or one that is no number, fails the comparison and
    // leaves the layer opaque.
    layer->setOpacity(opacity >= 0 && opacity <= 1 ? static_cast<uint8_t>(std::lround(opacity * 255)) : 255);
    layer->setVisible(each->BoolAttribute("visible", true));
    const float x = each->FloatAttribute("offsetx");
    const float y = each->FloatAttribute("offsety");
    // The file counts offsets downwards and nodes count upwards, hence the minus. An infinite or
    // undefined offset is ignored.
    if (std::isfinite(x) && std::isfinite(y)) layer->setPosition(x, -y);
    addChild(layer);
  }
  return true;
}

// The first layer with exactly that name, or null. Children of other types are passed over, and a
// layer without a name in the file answers to the empty string.
Node* TileMap::getLayer(const std::string& name) const {
  for (const Ptr<Node>& child : getChildren()) {
    const auto* layer = dynamic_cast<const TileLayer*>(child.get());
    if (layer && layer->getName() == name) return child.get();
  }
  return nullptr;
}

void TileMap::setSmooth(bool smooth) {
  for (const Ptr<Node>& child : getChildren()) {
    if (auto* layer = dynamic_cast<TileLayer*>(child.get())) layer->setSmooth(smooth);
  }
}

}  // namespace engine
