/*
 * Checks a file against a list of MD5 digests, block by block, and has damaged blocks rewritten in
 * place. `read` turns the list into sizes and digests, and must have returned true before `check`
 * is used. The list holds no positions: `check` adds up the sizes, so the blocks have to stay in
 * their listed order.
 */
#include "module/common/update/QNBlockList.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <charconv>

#include "engine/base/Log.h"
#include "engine/base/PropertyList.h"
#include "module/common/update/MD5Checksum.h"

namespace {

constexpr int64_t kReadSize = 102'400;
constexpr int kMostRepairs = 3;
constexpr int64_t kLargestBlock = int64_t{1} << 32;  // so that their sum stays a number

}  // namespace

bool QNBlockList::read(const std::string& listFile) {
  blocks_.clear();
  const engine::Value list = engine::readPropertyList(listFile);
  const size_t entries = list.dictionary().size();
  // The dictionary has one entry that is no block: with 4 entries, only "1", "2" and "3" are read.
  for (size_t number = 1; number < entries; ++number) {
    const engine::Value& entry = list[std::to_string(number)];
    const std::string& size = entry["size"].text();
    Block block{0, entry["md5"].text()};
    // Text that is no number leaves the 0 in place, which the next test refuses.
    std::from_chars(size.data(), size.data() + size.size(), block.size);
    if (block.size <= 0 || block.size > kLargestBlock || block.digest.empty()) {
      engine::logf("update: block %zu of %s is missing or damaged", number, listFile.c_str());
      return false;
    }
    blocks_.push_back(std::move(block));
  }
  return !blocks_.empty();
}

bool QNBlockList::check(const std::string& path, const Repair& repair) const {
  const int file = open(path.c_str(), O_RDWR | O_CLOEXEC);
  if (file < 0) return false;
  int64_t offset = 0;
  bool good = !blocks_.empty();
  for (size_t i = 0; good && i < blocks_.size(); ++i) {
    const Block& block = blocks_[i];
    int repairs = 0;
    // The digest is taken anew after each repair: at most three repairs and four digests for a
    // block. A repair that answers false ends the whole check.
    while (good && digestOf(file, offset, block.size) != block.digest) {
      engine::logf("FILE %s num %zu Data is Error,tempPos=%lld", path.c_str(), i + 1, static_cast<long long>(offset));
      good = repairs++ < kMostRepairs && repair(file, offset, block.size);
    }
    // Sizes 100 and 50 put the third block at 150.
    offset += block.size;
  }
  // Nothing may hang on behind the last block. A list may make that one too long: the file must not grow.
  good = good && (lseek(file, 0, SEEK_END) <= offset || ftruncate(file, offset) == 0);
  close(file);
  return good;
}

std::string QNBlockList::digestOf(int file, int64_t offset, int64_t size) {
  CMD5Checksum checksum;
  std::vector<char> buffer(static_cast<size_t>(std::min(kReadSize, size)));
  for (int64_t done = 0; done < size;) {
    const size_t wanted = static_cast<size_t>(std::min(kReadSize, size - done));
    const ssize_t count = pread(file, buffer.data(), wanted, offset + done);
    if (count <= 0) break;  // the file is too short: the digest will differ
    checksum.Update(buffer.data(), static_cast<size_t>(count));
    done += count;
  }
  return checksum.Final();
}
