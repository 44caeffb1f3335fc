#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// The digests of a large file, block by block, as the update host lists them. A damaged block is fetched again by
// itself instead of the whole file.
class QNBlockList {
 public:
  // Has to write these bytes of the good file into the open one.
  using Repair = std::function<bool(int file, int64_t offset, int64_t size)>;

  // From a property list with the entries "1", "2", … and one more. False when a block is missing or makes no sense.
  bool read(const std::string& listFile);
  // True when the file is exactly what is listed, maybe after repairs; a block gets three of them.
  bool check(const std::string& path, const Repair& repair) const;

 private:
  struct Block {
    int64_t size;
    std::string digest;
  };
  static std::string digestOf(int file, int64_t offset, int64_t size);

  std::vector<Block> blocks_;
};
