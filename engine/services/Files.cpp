/*
 * Finds files by name, reads them whole and replaces them whole. Reading, fullPath and exists all
 * go through one lookup, which checks the name's text, then tries the remembered place and then
 * the search paths in order. Writing fills a temporary file beside the target and renames it over
 * the old one. One mutex guards the paths and the remembered places, another lets one write run at
 * a time.
 */
#include "engine/services/Files.h"

#include <SDL.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "engine/base/Log.h"

namespace engine::files {
namespace {

// Folder of the game's own files inside the user's data folder.
constexpr const char* kAppFolder = "quen";
constexpr const char* kUnfinished = ".unfinished-";  // in the name of a file that is being written

struct State {
  std::mutex mutex;
  std::vector<std::string> searchPaths;
  // From the name as asked for to its whole path. Holds only for the current search paths, so
  // setSearchPaths clears it.
  std::unordered_map<std::string, std::string> found;
  std::string writablePath;
};

State& state() {
  static State* instance = new State;  // never destroyed: threads may still read files while the program ends
  return *instance;
}

bool isFile(const std::string& path) {
  struct stat info {};
  return !path.empty() && stat(path.c_str(), &info) == 0 && S_ISREG(info.st_mode);
}

std::string withSlash(std::string folder) {
  // Empty stays empty, so that no folder turns into the root "/" by accident.
  if (!folder.empty() && folder.back() != '/') folder += '/';
  return folder;
}

// A relative name that ".." doesn't lead out of its folder.
bool staysInside(const std::string& name) {
  if (name.starts_with('/')) return false;
  if (name.find("..") == std::string::npos) return true;
  // "a/../b" becomes "b" and passes, "a/../../b" becomes "../b" and doesn't. Names without ".."
  // have skipped this work.
  const std::filesystem::path plain = std::filesystem::path(name).lexically_normal();
  return plain.empty() || *plain.begin() != "..";
}

// A whole path, as `fullPath` gives them.
bool liesInOwnFolder(const std::string& path, const State& s) {
  const auto holds = [&path](const std::string& folder) {
    // The slash keeps "/data/game2/x" from counting as inside "/data/game". The rest is checked as
    // well, or "/data/game/../x" would pass.
    const std::string start = withSlash(folder);
    return !start.empty() && path.starts_with(start) && staysInside(path.substr(start.size()));
  };
  return holds(s.writablePath) || std::ranges::any_of(s.searchPaths, holds);
}

// Where the name is, or "" when it is nowhere.
std::string find(const std::string& name) {
  if (name.empty()) return {};
  State& s = state();
  const std::lock_guard lock(s.mutex);
  // Whole paths come first, since staysInside refuses a leading slash; so a result of fullPath can
  // be passed in again.
  if (liesInOwnFolder(name, s) && isFile(name)) return name;
  if (!staysInside(name)) return {};
  if (const auto known = s.found.find(name); known != s.found.end()) {
    // A file that turns up later in an earlier folder goes unnoticed while this one exists, until
    // the search paths are set again.
    if (isFile(known->second)) return known->second;
    s.found.erase(known);  // deleted meanwhile
  }
  for (const std::string& folder : s.searchPaths) {
    std::string path = withSlash(folder) + name;
    if (isFile(path)) return s.found[name] = std::move(path);
  }
  // Misses aren't remembered, so a file written later is found.
  return {};
}

std::string defaultWritablePath() {
  char* folder = SDL_GetPrefPath("", kAppFolder);
  if (!folder) {
    logf("files: no folder for the user's data (%s), using the current one", SDL_GetError());
    return "./";
  }
  std::string path = folder;
  SDL_free(folder);
  return withSlash(std::move(path));
}

bool writeAll(int file, const std::string& bytes) {
  size_t done = 0;
  while (done < bytes.size()) {
    // A write may take only part: after 4096 of 10000 bytes, the next one starts at 4096 with 5904
    // left.
    const ssize_t count = write(file, bytes.data() + done, bytes.size() - done);
    if (count < 0 && errno == EINTR) continue;
    // 0 counts as failure too, or the loop might never end.
    if (count <= 0) return false;
    done += static_cast<size_t>(count);
  }
  return true;
}

std::string folderOf(const std::string& path) {
  const size_t slash = path.rfind('/');
  // "saves/a.dat" gives "saves/", and "a.dat" gives "./".
  return slash == std::string::npos ? "./" : path.substr(0, slash + 1);
}

// What earlier writes of that file left behind when the program was killed.
void removeUnfinished(const std::string& path) {
  namespace fs = std::filesystem;
  // For "saves/a.dat" this is "a.dat.unfinished-", so leftovers of other files stay.
  const std::string start = fs::path(path).filename().string() + kUnfinished;
  std::error_code error;
  for (fs::directory_iterator each(folderOf(path), error); !error && each != fs::directory_iterator();
       each.increment(error)) {
    if (each->path().filename().string().starts_with(start)) unlink(each->path().c_str());
  }
}

// A rename is only safe from a power cut once its folder is on the disk as well.
void syncFolderOf(const std::string& path) {
  const int handle = open(folderOf(path).c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  // Failure is ignored: the new file is already in place under its name.
  if (handle < 0) return;
  fsync(handle);
  close(handle);
}

}  // namespace

void setSearchPaths(std::vector<std::string> paths) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  s.searchPaths = std::move(paths);
  s.found.clear();
}

std::vector<std::string> getSearchPaths() {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  return s.searchPaths;
}

std::string fullPath(const std::string& name) {
  std::string path = find(name);
  return path.empty() ? name : path;
}

bool exists(const std::string& name) { return !find(name).empty(); }

std::optional<std::string> read(const std::string& name) {
  const std::string path = find(name);
  if (path.empty()) return std::nullopt;
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return std::nullopt;
  std::string bytes;
  struct stat info {};
  // The size only spares reallocations; the loop reads to the end even if the file has grown.
  if (fstat(file, &info) == 0 && info.st_size > 0) bytes.reserve(static_cast<size_t>(info.st_size) + 1);
  // Lies on the stack, so the calling thread needs 64 KiB to spare.
  char part[64 * 1024];
  ssize_t count = 0;
  do {
    count = ::read(file, part, sizeof(part));
    if (count > 0) bytes.append(part, static_cast<size_t>(count));
  } while (count > 0 || (count < 0 && errno == EINTR));
  close(file);
  // What was read before an error is dropped rather than passed off as the whole file.
  if (count < 0) return std::nullopt;
  return bytes;
}

std::string getWritablePath() {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  // Empty means not chosen yet, so setting "" brings the default back here.
  if (s.writablePath.empty()) s.writablePath = defaultWritablePath();
  return s.writablePath;
}

void setWritablePath(std::string path) {
  State& s = state();
  const std::lock_guard lock(s.mutex);
  s.writablePath = withSlash(std::move(path));
}

bool writeWhole(const std::string& path, const std::string& bytes, bool onlyForUser) {
  static std::mutex& writing = *new std::mutex;  // or one would remove what another is writing
  const std::lock_guard lock(writing);
  removeUnfinished(path);
  // In the target's own folder, because a rename can't cross file systems. mkostemp replaces the
  // six X in place.
  std::string temporary = path + kUnfinished + "XXXXXX";
  const int file = mkostemp(temporary.data(), O_CLOEXEC);  // readable by the user alone
  if (file < 0) {
    logf("files: can't write %s: %s", path.c_str(), std::strerror(errno));
    return false;
  }
  // The data must be on the disk before the rename, or a power cut could leave the new name with
  // missing contents.
  bool ok = writeAll(file, bytes) && (onlyForUser || fchmod(file, 0644) == 0) && fsync(file) == 0;
  // Saved at once, as close may overwrite it; the first failure is the one that gets logged.
  int error = errno;
  if (close(file) != 0 && ok) {
    ok = false;
    error = errno;
  }
  if (ok && rename(temporary.c_str(), path.c_str()) != 0) {
    ok = false;
    error = errno;
  }
  if (!ok) {
    unlink(temporary.c_str());
    logf("files: can't write %s: %s", path.c_str(), std::strerror(error));
    return false;
  }
  syncFolderOf(path);
  return true;
}

}  // namespace engine::files
