/*
 * Converts text sources into four binary or XML formats. Dictionaries are put together byte by
 * byte in the protobuf wire format, while typed tables go through protobuf reflection with a
 * schema loaded at run time. Both start from readTable, which has already merged the parts and
 * resolved the escapes; property lists and walk maps read their lines directly. Each writer builds
 * its whole result in memory and writes the target at the end, so a fault in the source leaves an
 * older target as it was.
 */
#include "Tables.h"

#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <set>

#include "TextTable.h"

namespace pack {
namespace {

// A length-delimited field of the wire format.
void addField(std::string& message, int number, const std::string& bytes) {
  // The tag takes one byte, which is enough for field numbers up to 15.
  message += static_cast<char>(number << 3 | 2);
  // The size goes out in groups of seven bits, lowest first, with the high bit set while more
  // follow: 300 becomes AC 02.
  for (size_t size = bytes.size();; size >>= 7) {
    message += static_cast<char>((size & 127) | (size > 127 ? 128 : 0));
    if (size <= 127) break;
  }
  message += bytes;
}

// Elements and Key can share a number because they belong to different messages, the outer one and
// its entry.
enum { Elements = 1, Key = 1, Text = 2, Value = 3 };

// Returns the entry without its own tag and size; the caller adds them with addField. Nested
// messages are therefore built from the inside out, as a size stands before its content.
std::string element(const std::string& key, int field, const std::string& bytes) {
  std::string result;
  addField(result, Key, key);
  addField(result, field, bytes);
  return result;
}

// Makes names comparable across spellings: "equip_attr_config" with "dict" added and
// "EquipAttrConfigDict" both come to "equipattrconfigdict".
std::string lettersOf(std::string name) {
  std::erase_if(name, [](char letter) { return !std::isalnum(static_cast<unsigned char>(letter)); });
  std::transform(name.begin(), name.end(), name.begin(), [](unsigned char letter) { return std::tolower(letter); });
  return name;
}

// Searches the top-level messages in file order and takes the first that fits. The descriptor
// belongs to the pool, so it is valid only as long as the pool lives.
const google::protobuf::Descriptor* findTable(const google::protobuf::DescriptorPool& pool,
                                              const google::protobuf::FileDescriptorSet& schemas,
                                              const std::string& name) {
  for (const auto& file : schemas.file()) {
    for (const auto& message : file.message_type()) {
      if (lettersOf(message.name()) != lettersOf(name) + "dict") continue;
      return pool.FindMessageTypeByName((file.package().empty() ? "" : file.package() + ".") + message.name());
    }
  }
  return nullptr;
}

// The number must fill the whole cell: "12x", an empty cell or one with a space in front is
// refused.
template <class Number>
bool read(const std::string& cell, Number& number) {
  const auto [end, error] = std::from_chars(cell.data(), cell.data() + cell.size(), number);
  return error == std::errc() && end == cell.data() + cell.size();
}

bool setCell(google::protobuf::Message& row, const google::protobuf::FieldDescriptor* field, const std::string& cell) {
  const auto* access = row.GetReflection();
  switch (field->cpp_type()) {
    case google::protobuf::FieldDescriptor::CPPTYPE_STRING:
      access->SetString(&row, field, cell);
      return true;
    case google::protobuf::FieldDescriptor::CPPTYPE_UINT32: {
      // Read in 64 bits so that both signs fit: -1 is stored as 4294967295, and anything below
      // -2147483648 or above 4294967295 is refused instead of wrapped.
      int64_t number = 0;  // -1 is written as all ones
      if (!read(cell, number) || number < INT32_MIN || number > UINT32_MAX) return false;
      access->SetUInt32(&row, field, static_cast<uint32_t>(number));
      return true;
    }
    case google::protobuf::FieldDescriptor::CPPTYPE_FLOAT: {
      float number = 0;
      if (!read(cell, number)) return false;
      access->SetFloat(&row, field, number);
      return true;
    }
    default:
      return false;
  }
}

// Quotes can stay as they are, since the result is only put between tags and never into an
// attribute.
std::string escapeXml(const std::string& text) {
  std::string result;
  for (const char letter : text) {
    if (letter == '&') {
      result += "&amp;";
    } else if (letter == '<') {
      result += "&lt;";
    } else if (letter == '>') {
      result += "&gt;";
    } else {
      result += letter;
    }
  }
  return result;
}

}  // namespace

bool writeDictionary(const Path& source, const Path& target) {
  const auto table = readTable(source);
  if (!table) return false;
  // A first column called "key" only names the row; any other is a cell too.
  const size_t firstCell = table->columns[0] == "key" ? 1 : 0;
  std::string file;
  addField(file, Elements, element("version", Text, table->version));
  for (const Row& row : table->rows) {
    std::string cells;
    for (size_t i = firstCell; i < row.cells.size(); ++i) {
      addField(cells, Elements, element(table->columns[i], Text, row.cells[i]));
    }
    // The first cell is the row's key in either case; firstCell only decides whether it is
    // repeated among the cells.
    addField(file, Elements, element(row.cells[0], Value, cells));
  }
  return writeFile(target, file);
}

bool writeTypedTable(const Path& source, const Path& schemas, const Path& target) {
  const auto table = readTable(source);
  if (!table) return false;

  const auto bytes = readFile(schemas);
  google::protobuf::FileDescriptorSet files;
  if (!bytes || !files.ParseFromString(*bytes)) return fail(schemas, 0, "is no set of schemas");
  google::protobuf::DescriptorPool pool;
  // A file that imports another must come after it in the set. One that can't be built leaves its
  // messages out of the pool, and a table looking for them ends at "no schema".
  for (const auto& file : files.file()) pool.BuildFile(file);
  const auto* type = findTable(pool, files, target.stem());
  const auto* elements = type ? type->FindFieldByNumber(Elements) : nullptr;
  if (!elements || !elements->is_repeated() || !elements->message_type()) {
    return fail(source, 1, "no schema for this table in " + schemas.string());
  }

  // Looked up once, in the order of the columns, so that fields[i] belongs to cells[i]; readTable
  // gives every row as many cells as there are columns.
  std::vector<const google::protobuf::FieldDescriptor*> fields;
  for (const std::string& column : table->columns) {
    fields.push_back(elements->message_type()->FindFieldByName(column));
    if (!fields.back()) return fail(source, 1, "the schema has no column \"" + column + "\"");
  }
  if (fields[0]->number() != 1) return fail(source, 1, "the first column must be the row's id");

  // Must outlive the messages made from it. Declared after the pool and before the message, it is
  // destroyed between the two.
  google::protobuf::DynamicMessageFactory factory;
  const std::unique_ptr<google::protobuf::Message> file(factory.GetPrototype(type)->New());
  for (const Row& row : table->rows) {
    auto* message = file->GetReflection()->AddMessage(file.get(), elements);
    for (size_t i = 0; i < fields.size(); ++i) {
      if (row.cells[i].empty()) continue;  // reads as 0 or ""
      if (!setCell(*message, fields[i], row.cells[i])) {
        return fail(row.file, row.line, table->columns[i] + " can't be \"" + row.cells[i] + "\"");
      }
    }
  }
  return writeFile(target, file->SerializeAsString());
}

bool writePropertyList(const Path& source, const Path& target) {
  std::vector<std::pair<Path, Line>> lines;
  for (const Path& part : partsOf(source)) {
    const auto read = readLines(part);
    if (!read) return false;
    for (const Line& line : *read) lines.emplace_back(part, line);
  }
  std::string text =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
      "<plist version=\"1.0\">\n<dict>\n";
  // Tells whether a section's <dict> is open. Sections are never nested: a new one closes the
  // last, and the end of the file closes the one still open.
  bool inside = false;
  std::set<std::string> keys;
  std::string section;
  for (const auto& [part, line] : lines) {
    const std::string_view words = trim(line.text);
    std::string key;
    if (words.front() == '[' && words.back() == ']') {
      key = section = trim(words.substr(1, words.size() - 2));
      if (inside) text += "</dict>\n";
      inside = !key.empty();  // "[]" goes back to the top
      if (inside) text += "<key>" + escapeXml(key) + "</key>\n<dict>\n";
      if (!inside) continue;
    } else {
      // Splits at the first "=", so the text may hold more of them: "a = b=c" gives the key "a"
      // and the text "b=c".
      const auto equals = words.find('=');
      if (equals == std::string_view::npos) return fail(part, line.number, "neither \"key = text\" nor \"[key]\"");
      key = trim(words.substr(0, equals));
      text += "<key>" + escapeXml(key) + "</key>\n<string>" +
              escapeXml(textOf(std::string(trim(words.substr(equals + 1))))) + "</string>\n";
      // No line can hold a newline, so the joined name is unambiguous: one key may stand in two
      // sections but not twice in the same one. A section can't be opened a second time either.
      key = section + "\n" + key;
    }
    if (!keys.insert(key).second) return fail(part, line.number, "this key is there already");
  }
  text += inside ? "</dict>\n" : "";
  return writeFile(target, text + "</dict>\n</plist>\n");
}

bool writeWalkMap(const Path& source, const Path& target) {
  const auto lines = readLines(source);
  if (!lines || lines->empty()) return false;
  int width = 0, height = 0, cellWidth = 0, cellHeight = 0;
  const int found =
      std::sscanf((*lines)[0].text.c_str(), "map %dx%d cells %dx%d", &width, &height, &cellWidth, &cellHeight);
  // Each size is stored in two bytes.
  const auto fits = [](int size) { return size > 0 && size <= UINT16_MAX; };
  if (found != 4 || !fits(width) || !fits(height) || !fits(cellWidth) || !fits(cellHeight)) {
    return fail(source, (*lines)[0].number, "the first line is like \"map 2560x720 cells 40x40\"");
  }
  // Rounded up, so a cell cut off by the map's edge counts: 2560 by 40 gives 64 columns, 2570
  // gives 65.
  const size_t columns = static_cast<size_t>((width + cellWidth - 1) / cellWidth);
  const size_t rows = static_cast<size_t>((height + cellHeight - 1) / cellHeight);
  if (lines->size() != rows + 1) return fail(source, 1, "needs " + std::to_string(rows) + " rows of cells");
  // The extra byte holds the cells left over by the division; 64 by 18 cells take 144 bytes and
  // one spare.
  std::string bits(columns * rows / 8 + 1, '\0');
  if (bits.size() > 10000) return fail(source, 1, "has more cells than the game reads");
  for (size_t row = 0; row < rows; ++row) {
    const Line& line = (*lines)[row + 1];
    // readLines has cut spaces at the end and dropped lines starting with "#", so free cells need
    // another sign, such as ".".
    if (line.text.size() != columns) return fail(source, line.number, "needs " + std::to_string(columns) + " cells");
    for (size_t column = 0; column < columns; ++column) {
      // Rows follow each other without padding, lowest bit first: with 64 columns, column 3 of row
      // 1 is cell 67, which is bit 3 of byte 8.
      const size_t cell = column + row * columns;
      if (line.text[column] == 'x') bits[cell / 8] = static_cast<char>(bits[cell / 8] | 1 << (cell % 8));
    }
  }
  // The length is given because the text would otherwise end before its zero byte.
  std::string file("VMB\0", 4);
  // Low byte first: 2560 is written as 00 0A.
  for (const int number : {width, height, cellWidth, cellHeight}) {
    file += static_cast<char>(number & 255);
    file += static_cast<char>(number >> 8);
  }
  return writeFile(target, file + bits);
}

}  // namespace pack
