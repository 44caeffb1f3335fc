/*
 * Installs a zip archive of resources in steps, each of which needs the one before: all names are
 * checked and the sizes added up, the entries are unpacked into the work folder, the caller judges
 * the version found there, and then the files move over the old ones. `checkNames` and `unpack`
 * each walk through the archive from its first entry, with `nextEntry` telling the end from an
 * error. Files are moved by renaming, which works only within one file system.
 */
#include "module/common/update/QNResourceArchive.h"

#include <fcntl.h>
#include <minizip/unzip.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Log.h"

namespace fs = std::filesystem;
using engine::logf;

namespace {

constexpr size_t kLongestName = 512;
constexpr size_t kCopySize = 8192;
constexpr size_t kLongestVersion = 19;
constexpr const char* kVersionFile = "version.txt";

using Archive = std::unique_ptr<void, int (*)(unzFile)>;
using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

// With all folders above it. Not by `stat`: on a 32-bit phone <minizip/unzip.h> changes how much that writes.
bool makeFolder(const fs::path& folder) {
  std::error_code error;
  fs::create_directories(folder, error);
  return fs::is_directory(folder, error);
}

// The current entry's name, "" for one that is too long or holds a zero.
std::string readEntry(unzFile archive, uint64_t& size) {
  char name[kLongestName + 1] = {};
  unz_file_info64 info{};
  // The last byte stays zero: a longer name comes without its end.
  if (unzGetCurrentFileInfo64(archive, &info, name, kLongestName, nullptr, 0, nullptr, 0) != UNZ_OK) return "";
  size = info.uncompressed_size;
  const std::string text = name;
  // Both a cut name and one with a zero inside are shorter here than the archive says: of 600
  // bytes, 512 arrive.
  return text.size() == info.size_filename ? text : "";
}

// The end of the list gives false but leaves `good` as it is; an error clears it as well. That is
// how the loops below can tell a finished walk from a broken one.
bool nextEntry(unzFile archive, bool& good) {
  const int result = unzGoToNextFile(archive);
  if (result != UNZ_OK && result != UNZ_END_OF_LIST_OF_FILE) {
    engine::log("can not read next file");
    good = false;
  }
  return result == UNZ_OK;
}

// All names are safe. Also tells how much room the files will take.
bool checkNames(unzFile archive, uint64_t& bytes) {
  bool good = unzGoToFirstFile(archive) == UNZ_OK;
  if (!good) engine::log("can not read file info");
  do {
    uint64_t size = 0;
    if (good && !QNResourceArchive::isSafeName(readEntry(archive, size))) {
      engine::log("update: the archive has an unsafe name in it, so it is refused");
      good = false;
    }
    // Stops at the largest number instead of wrapping round to a small one that would pass for
    // enough room.
    bytes = size > UINT64_MAX - bytes ? UINT64_MAX : bytes + size;
  } while (good && nextEntry(archive, good));
  return good;
}

bool copyEntry(unzFile archive, const fs::path& target) {
  if (!makeFolder(target.parent_path())) {
    logf("can not create directory %s", target.parent_path().c_str());
    return false;
  }
  if (unzOpenCurrentFile(archive) != UNZ_OK) {
    logf("can not open file %s", target.filename().c_str());
    return false;
  }
  File file(std::fopen(target.c_str(), "wb"), &std::fclose);
  if (!file) logf("can not open destination file %s", target.c_str());
  char buffer[kCopySize];
  int count = 0;
  bool good = file != nullptr;
  while (good && (count = unzReadCurrentFile(archive, buffer, sizeof(buffer))) > 0) {
    good = std::fwrite(buffer, 1, static_cast<size_t>(count), file.get()) == static_cast<size_t>(count);
  }
  const int closed = unzCloseCurrentFile(archive);  // tells whether the checksum was right
  // Closing writes out what is still buffered, so a full disk may show only here. `release` keeps
  // `file` from closing it a second time.
  if (file && std::fclose(file.release()) != 0) good = false;
  if (good && count == 0 && closed == UNZ_OK) return true;
  logf("can not read zip file %s, error code is %d", target.filename().c_str(), count < 0 ? count : closed);
  return false;
}

bool unpack(unzFile archive, const fs::path& folder, const std::function<bool()>& isCancelled) {
  bool good = unzGoToFirstFile(archive) == UNZ_OK;
  do {
    uint64_t size = 0;
    const std::string name = readEntry(archive, size);
    if (!good || name.empty() || isCancelled()) return false;
    if (name.back() == '/') {
      // The name ends in a slash, so the parent is the folder itself: "work/a/b/" gives
      // "work/a/b".
      good = makeFolder((folder / name).parent_path());
      if (!good) logf("can not create directory %s", name.c_str());
    } else {
      good = copyEntry(archive, folder / name);
    }
  } while (good && nextEntry(archive, good));
  return good;
}

// Everything written so far is on the disk afterwards, so that a power cut can't leave empty files behind.
void waitForDisk(const fs::path& folder) {
  const int handle = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (handle < 0) return;
  syncfs(handle);
  close(handle);
}

// What has the name but is of the other kind makes way.
bool moveOver(const fs::path& from, const fs::path& to) {
  std::error_code error;
  const bool folder = fs::is_directory(from, error);
  if (fs::exists(to, error) && fs::is_directory(to, error) != folder) fs::remove_all(to, error);
  // Folders are merged, not replaced: old files that the archive doesn't name stay.
  if (folder) return makeFolder(to);
  fs::rename(from, to, error);
  if (error) logf("update: can't put %s in place: %s", to.c_str(), error.message().c_str());
  return !error;
}

bool moveAll(const fs::path& from, const fs::path& to) {
  std::error_code error;
  std::vector<fs::path> names;  // folders before what is in them
  // Listed in full first, since the moves would change the folders while they are being walked
  // through.
  for (fs::recursive_directory_iterator entry(from, error), end; !error && entry != end; entry.increment(error)) {
    names.push_back(entry->path().lexically_relative(from));
  }
  if (error || !makeFolder(to)) return false;
  for (const fs::path& name : names) {
    // Only the top one waits; a "sub/version.txt" moves with the rest.
    if (name != kVersionFile && !moveOver(from / name, to / name)) return false;
  }
  // The new version must not reach the disk before the files it stands for.
  waitForDisk(to);
  return moveOver(from / kVersionFile, to / kVersionFile);
}

}  // namespace

bool QNResourceArchive::isSafeName(const std::string& name) {
  if (name.empty() || name.size() > kLongestName || name.front() == '/') return false;
  if (name.find('\\') != std::string::npos) return false;
  // Whole parts are compared: "a..b" passes, "a/../b" doesn't.
  for (const fs::path& part : fs::path(name)) {
    if (part == "..") return false;
  }
  return true;
}

std::string QNResourceArchive::readVersion(const std::string& folder) {
  // No slash is added, so `folder` must end with one.
  const std::string path = folder + kVersionFile;
  const File file(std::fopen(path.c_str(), "rb"), &std::fclose);
  if (!file) return "";
  char text[kLongestVersion];
  std::string version(text, std::fread(text, 1, sizeof(text), file.get()));
  while (!version.empty() && (version.back() == '\n' || version.back() == '\r')) version.pop_back();
  return version;
}

QNResourceArchive::Result QNResourceArchive::install(const std::string& path, const std::string& workFolder,
                                                     const std::string& resources,
                                                     const std::function<bool(const std::string& version)>& accepts,
                                                     const std::function<bool()>& isCancelled) {
  Archive archive(unzOpen64(path.c_str()), &unzClose);
  if (!archive) {
    logf("can not open downloaded zip file %s", path.c_str());
    return Result::Broken;
  }
  std::error_code error;
  // Leftovers would be moved into the resources together with the new files.
  fs::remove_all(workFolder, error);
  uint64_t bytes = 0;
  // With its closing slash, the parent of "x/work/" is "x/work". It has to exist before its free
  // space can be asked for.
  if (!checkNames(archive.get(), bytes) || !makeFolder(fs::path(workFolder).parent_path())) return Result::Broken;
  const fs::space_info space = fs::space(fs::path(workFolder).parent_path(), error);
  // When the free space can't be found out, unpacking is tried all the same, and a full disk then
  // ends as Broken.
  if (!error && space.available < bytes) {
    engine::log("no enough storage!!!");
    return Result::NoSpace;
  }

  bool good = unpack(archive.get(), workFolder, isCancelled);
  if (good && !accepts(readVersion(workFolder))) {
    engine::log("update: the archive has no new version in it");
    good = false;
  }
  good = good && moveAll(workFolder, resources);
  fs::remove_all(workFolder, error);
  if (good) return Result::Installed;
  // The cancel is looked at before each entry only; once the files are being moved, the
  // installation no longer stops for it.
  return isCancelled() ? Result::Cancelled : Result::Broken;
}
