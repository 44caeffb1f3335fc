/*
 * Turns a text list into PNG pictures, sprite sheets with a plist, and tile maps. The list is read
 * completely first: patterns are written out, then its lines are gathered into groups of entries.
 * After that each frame of an entry is drawn on a canvas of its own and either written at once or,
 * in a sheet, kept until the group's pictures are cut, packed and written together. The names of
 * the files go into one set, which refuses a name used twice and becomes the record once
 * everything has succeeded.
 */
#include "Pictures.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>

#include "Record.h"

namespace pack {
namespace {

struct Entry {
  std::string name;  // "%d" in it stands for the frame's number
  int line = 0;
  int width = 0, height = 0;
  int first = 1, last = 1;
  std::vector<Line> lines;

  std::string nameOf(int number) const {
    const size_t mark = name.find('%');
    if (mark == std::string::npos) return name;
    // "walk_%02d.png" gives walk_03.png for 3 and walk_12.png for 12. Any other mark is taken to
    // be two characters long, as "%d" is.
    const bool padded = name.compare(mark, 4, "%02d") == 0;
    const std::string digits = padded && number < 10 ? "0" + std::to_string(number) : std::to_string(number);
    return name.substr(0, mark) + digits + name.substr(mark + (padded ? 4 : 2));
  }
};

// A folder of pictures, or a sheet of them.
struct Group {
  std::string path;
  bool sheet = false;
  std::vector<Entry> entries;
};

// NAME.png WIDTHxHEIGHT …, with "*12" or "*0-27" behind the name for frames
bool readEntry(const Path& list, const Line& line, Entry& entry) {
  std::istringstream words(line.text);
  std::string name, size;
  words >> name >> size;
  const size_t star = name.find('*');
  if (star != std::string::npos) {
    const std::string count = name.substr(star + 1);
    // "*12" fills only the first number, so 12 moves to the end and the frames run from 1 to 12.
    // "*0-27" fills both. With no number behind the star both stay 1.
    if (std::sscanf(count.c_str(), "%d-%d", &entry.first, &entry.last) == 1) {
      entry.last = entry.first;
      entry.first = 1;
    }
    // Without a "%" in the name all frames would end up with the same name.
    if (entry.last < entry.first || name.find('%') == std::string::npos) {
      return fail(list, line.number, "frames are written as \"name_%02d.png*12\"");
    }
    name.resize(star);
  }
  entry.name = name;
  entry.line = line.number;
  if (std::sscanf(size.c_str(), "%dx%d", &entry.width, &entry.height) != 2 || entry.width < 1 || entry.height < 1 ||
      entry.width > 4096 || entry.height > 4096) {
    return fail(list, line.number, "after the name comes the size, such as 120x40");
  }
  std::string rest;
  std::getline(words, rest);
  // Words behind the size become the entry's first drawing line, ahead of the indented ones that
  // readList() adds later.
  if (!trim(rest).empty()) entry.lines.push_back({line.number, std::string(trim(rest))});
  return true;
}

// A pattern of lines: "define NAME WORDS…" and what is indented below it.
struct Pattern {
  std::vector<std::string> words;
  std::vector<Line> lines;
};

// Writes the lines of patterns out where their names stand: "$who" becomes the word given for it.
bool writeOut(const Path& list, std::vector<Line>& lines) {
  // A pattern is known only from its definition on, so it has to stand above its uses. Lines
  // written out from it go straight to the result and are not looked up again, so one pattern
  // cannot call another.
  std::map<std::string, Pattern> patterns;
  std::vector<Line> result;
  for (size_t i = 0; i < lines.size(); ++i) {
    const auto words = splitWords(lines[i].text);
    if (words[0].value == "define" && words.size() > 1) {
      Pattern& pattern = patterns[words[1].value];
      for (size_t j = 2; j < words.size(); ++j) pattern.words.push_back(words[j].value);
      while (i + 1 < lines.size() && lines[i + 1].text.starts_with("  ")) {
        // Only two spaces are taken off: a line indented by four keeps two, and so still belongs
        // to the picture line above it when it is written out.
        pattern.lines.push_back({lines[i + 1].number, lines[i + 1].text.substr(2)});
        ++i;
      }
      continue;
    }
    const auto pattern = patterns.find(words[0].value);
    // An indented line belongs to a picture and stays as it is, even when it begins with the name
    // of a pattern.
    if (pattern == patterns.end() || std::isspace(static_cast<unsigned char>(lines[i].text[0]))) {
      result.push_back(lines[i]);
      continue;
    }
    if (words.size() != pattern->second.words.size() + 1) {
      return fail(list, lines[i].number,
                  words[0].value + " takes " + std::to_string(pattern->second.words.size()) + " words");
    }
    // Each line is copied, so the pattern keeps its "$" names for the next use.
    for (Line line : pattern->second.lines) {
      for (size_t j = 1; j < words.size(); ++j) {
        const std::string name = "$" + pattern->second.words[j - 1];
        for (size_t at = line.text.find(name); at != std::string::npos; at = line.text.find(name, at + 1)) {
          const size_t end = at + name.size();
          // With the words "a" and "ab", "$a" must not replace the start of "$ab". A letter or
          // digit right behind the name tells that a longer one is meant.
          const bool isLonger = end < line.text.size() && std::isalnum(static_cast<unsigned char>(line.text[end]));
          if (!isLonger) line.text.replace(at, name.size(), words[j].value);
        }
      }
      result.push_back(line);
    }
  }
  lines = std::move(result);
  return true;
}

std::optional<std::vector<Group>> readList(const Path& list) {
  auto lines = readLines(list);
  if (!lines || !writeOut(list, *lines)) return std::nullopt;
  // The first group has no path, so pictures above the first "folder" or "sheet" line land
  // directly in the root.
  std::vector<Group> groups(1);
  for (const Line& line : *lines) {
    auto& entries = groups.back().entries;
    if (std::isspace(static_cast<unsigned char>(line.text[0]))) {
      // A new group starts without entries, so an indented line right below "folder" or "sheet" is
      // refused instead of joining the last picture of the group before.
      if (entries.empty()) {
        fail(list, line.number, "belongs to no picture");
        return std::nullopt;
      }
      entries.back().lines.push_back(line);
    } else if (line.text.starts_with("folder ")) {
      groups.push_back({std::string(trim(line.text.substr(7))), false, {}});
    } else if (line.text.starts_with("sheet ")) {
      groups.push_back({std::string(trim(line.text.substr(6))), true, {}});
    } else if (!readEntry(list, line, entries.emplace_back())) {
      return std::nullopt;
    }
  }
  return groups;
}

// A picture on its way into a sheet: what is left of it after cutting off the empty edges, and where that goes.
struct Part {
  std::string name;
  Canvas picture;
  int left = 0, top = 0, width = 0, height = 0;
  int x = 0, y = 0;
};

void trimEdges(Part& part) {
  const Canvas& picture = part.picture;
  int right = 0, bottom = 0;
  // left and top start at the far edges so that the first visible pixel pulls them in. right and
  // bottom lie one past the last visible pixel, so 0 can only mean that none was found. With
  // columns 10 to 49 visible, left is 10, right is 50 and the width 40.
  part.left = picture.width;
  part.top = picture.height;
  for (int y = 0; y < picture.height; ++y) {
    for (int x = 0; x < picture.width; ++x) {
      if (picture.at(x, y).alpha < 0.002F) continue;
      part.left = std::min(part.left, x);
      part.top = std::min(part.top, y);
      right = std::max(right, x + 1);
      bottom = std::max(bottom, y + 1);
    }
  }
  if (right == 0) {  // an empty picture keeps one pixel
    part.left = part.top = 0;
    right = bottom = 1;
  }
  part.width = right - part.left;
  part.height = bottom - part.top;
}

enum { Gap = 2, LargestSheet = 4096 };

// Rows of falling height, as wide as makes the sheet about square.
Canvas arrange(std::vector<Part>& parts) {
  // Only these pointers are sorted. The parts stay in the order of the list, and the vector must
  // not grow while the pointers are in use.
  std::vector<Part*> order;
  double area = 0;
  int widest = 0;
  for (Part& part : parts) {
    order.push_back(&part);
    area += static_cast<double>(part.width + Gap) * (part.height + Gap);
    widest = std::max(widest, part.width + 2 * Gap);
  }
  // A stable sort keeps parts of equal height in the order of the list, so the same list gives the
  // same layout.
  std::stable_sort(order.begin(), order.end(), [](const Part* a, const Part* b) { return a->height > b->height; });
  // The widest part with a gap on both sides sets the least width, so every part fits into a row
  // of its own. Two parts of 10x10 have an area of 288 with their gaps, which gives 17 + 2 = 19.
  // The second does not fit beside the first (14 + 10 + 2 = 26), and the sheet becomes 19x26.
  const int width = std::max(widest, static_cast<int>(std::sqrt(area) * 1.05) + Gap);
  int x = Gap, y = Gap, row = 0;
  for (Part* part : order) {
    if (x + part->width + Gap > width) {
      x = Gap;
      y += row + Gap;
      row = 0;
    }
    part->x = x;
    part->y = y;
    x += part->width + Gap;
    row = std::max(row, part->height);
  }
  Canvas sheet(width, y + row + Gap);
  for (const Part& part : parts) {
    for (int down = 0; down < part.height; ++down) {
      // Only the rectangle left by trimEdges() is copied, row by row; the cut edges take no room
      // in the sheet.
      const Colour* from = &part.picture.at(part.left, part.top + down);
      std::copy(from, from + part.width, &sheet.at(part.x, part.y + down));
    }
  }
  return sheet;
}

std::string pair(double first, double second) {
  std::ostringstream text;
  // A stream leaves out trailing zeros: 15 becomes "15" and -0.5 stays "-0.5", where
  // std::to_string would write "15.000000".
  text << '{' << first << ',' << second << '}';
  return text.str();
}

std::string describe(const std::vector<Part>& parts, const Canvas& sheet, const std::string& texture) {
  const auto entry = [](const char* key, const std::string& text) {
    return "<key>" + std::string(key) + "</key><string>" + text + "</string>";
  };
  std::string text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<plist version=\"1.0\">\n<dict>\n<key>frames</key>\n<dict>\n";
  for (const Part& part : parts) {
    const std::string size = pair(part.width, part.height);
    // The offset leads from the middle of the whole picture to the middle of what is left, with y
    // pointing up. A picture of 100x50 cut to 40x20 at left 10 and top 0 gets {-20,15}: 10 + 20 -
    // 50 and 25 - 0 - 10.
    text += "<key>" + part.name + "</key><dict>" + entry("frame", "{" + pair(part.x, part.y) + "," + size + "}") +
            entry("offset", pair(part.left + part.width / 2.0 - part.picture.width / 2.0,
                                 part.picture.height / 2.0 - part.top - part.height / 2.0)) +
            "<key>rotated</key><false/>" +
            entry("sourceColorRect", "{" + pair(part.left, part.top) + "," + size + "}") +
            entry("sourceSize", pair(part.picture.width, part.picture.height)) + "</dict>\n";
  }
  return text + "</dict>\n<key>metadata</key>\n<dict><key>format</key><integer>2</integer>" +
         entry("realTextureFileName", texture) + entry("size", pair(sheet.width, sheet.height)) +
         entry("textureFileName", texture) + "</dict>\n</dict>\n</plist>\n";
}

bool writeSheet(const Path& list, const std::string& path, std::vector<Part>& parts, const Path& root) {
  // The order matters: arrange() needs the cut sizes, and describe() needs the places that
  // arrange() stores in the parts.
  for (Part& part : parts) trimEdges(part);
  const Canvas sheet = arrange(parts);
  // The size is known only after packing, and it is checked before either of the two files is
  // written.
  if (sheet.width > LargestSheet || sheet.height > LargestSheet) {
    return fail(list, 0, path + " grows beyond 4096 pixels: spread its pictures over two sheets");
  }
  const Path texture = Path(path).replace_extension(".png");
  return writeFile(root / path, describe(parts, sheet, texture.filename())) && writeFile(root / texture, sheet.toPng());
}

enum { Tile = 80 };

// A large picture becomes a tile map: its tiles in their order, in one layer.
bool writeMap(const Path& list, const Path& path, const Canvas& picture, const Path& root) {
  const int columns = picture.width / Tile, rows = picture.height / Tile;
  if (picture.width % Tile != 0 || picture.height % Tile != 0) {
    return fail(list, 0, path.string() + ": a map's width and height are multiples of 80");
  }
  const Path texture = Path(path).replace_extension(".png");
  const auto sizes = [](const char* wide, int width, const char* high, int height) {
    return std::string(" ") + wide + "=\"" + std::to_string(width) + "\" " + high + "=\"" + std::to_string(height) +
           "\"";
  };
  const std::string tile = sizes("tilewidth", Tile, "tileheight", Tile);
  const std::string size = sizes("width", columns, "height", rows);
  std::string text = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<map version=\"1.0\" orientation=\"orthogonal\"" +
                     size + tile + ">\n<tileset firstgid=\"1\" name=\"ground\"" + tile + ">\n<image source=\"" +
                     texture.filename().string() + "\"" + sizes("width", picture.width, "height", picture.height) +
                     "/>\n</tileset>\n<layer name=\"ground\"" + size + ">\n<data encoding=\"csv\">\n";
  // Tiles count from 1 to match firstgid, row by row. A picture of 160x240 has 2 columns and 3
  // rows and gives "1,2," then "3,4," then "5,6", with no comma after the last number.
  for (int i = 1; i <= columns * rows; ++i) {
    text += std::to_string(i) + (i == columns * rows ? "\n" : i % columns == 0 ? ",\n" : ",");
  }
  return writeFile(root / path, text + "</data>\n</layer>\n</map>\n") && writeFile(root / texture, picture.toPng());
}

}  // namespace

bool drawPictures(const Path& list, const Path& styles, const Path& fontFolder, const Path& root, const Path& record) {
  const auto groups = readList(list);
  Fonts fonts(fontFolder);
  Drawing drawing(fonts);
  if (!groups || !drawing.readStyles(styles)) return false;

  std::set<std::string> written;
  // Claims a file name before the file is written, so a second picture of that name stops the run
  // instead of replacing the first.
  const auto note = [&](const Path& name, int line) {
    return written.insert(name).second || fail(list, line, name.string() + " is there already");
  };
  for (const Group& group : *groups) {
    std::vector<Part> parts;
    std::set<std::string> frames;
    for (const Entry& entry : group.entries) {
      for (int number = entry.first; number <= entry.last; ++number) {
        Part part{entry.nameOf(number), Canvas(entry.width, entry.height)};
        // The drawing counts frames from 0 whatever the numbers in the names are: "*5-8" draws
        // index 0 to 3 of 4.
        if (!drawing.draw(part.picture, list, entry.lines, {number - entry.first, entry.last - entry.first + 1})) {
          return false;
        }
        if (group.sheet) {
          // Frame names have to differ only within their own sheet, so this set starts afresh with
          // each group.
          if (!frames.insert(part.name).second) return fail(list, entry.line, part.name + " is there already");
          parts.push_back(std::move(part));
          continue;
        }
        const Path path = Path(group.path) / part.name;
        const bool isMap = path.extension() == ".tmx";
        // A map is written as two files and claims both names: "ground.tmx" also takes
        // "ground.png", which a plain picture in that folder can then no longer use.
        if (!note(path, entry.line) || (isMap && !note(Path(path).replace_extension(".png"), entry.line)) ||
            !(isMap ? writeMap(list, path, part.picture, root) : writeFile(root / path, part.picture.toPng()))) {
          return false;
        }
      }
    }
    if (!group.sheet) continue;
    if (parts.empty()) return fail(list, 0, group.path + " has no pictures");
    if (!note(group.path, 0) || !note(Path(group.path).replace_extension(".png"), 0) ||
        !writeSheet(list, group.path, parts, root)) {
      return false;
    }
  }

  // Reached only when every picture, map and sheet has been written, since each failure above
  // returns first.
  return writeRecord(record, written);
}

}  // namespace pack
