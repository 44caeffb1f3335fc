#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/services/Http.h"
#include "module/common/update/MD5Checksum.h"
#include "support/WebServer.h"

// An update host on this machine, over HTTPS. It has the files that a test puts there, and gives parts of them.
class PracticeHost {
 public:
  PracticeHost() : server_(true, [this](const std::string& request) { return answer(request); }) {
    engine::http::setCertificateAuthority(server_.getAuthorityFile());
  }
  ~PracticeHost() { engine::http::setCertificateAuthority(""); }

  void put(const std::string& path, const std::string& bytes) {
    const std::lock_guard lock(mutex_);
    files_["/" + path] = bytes;
  }
  // An archive with its place, and the newest version when it is the latest.
  void putPatch(const std::string& version, const std::string& archive) {
    put("resources/resource_" + version + ".zip", archive);
  }
  // The digests of a file, in blocks of that size.
  void putList(const std::string& path, const std::string& bytes, size_t blockSize) {
    std::string list = "<plist><dict><key>count</key><string>ignored</string>";
    for (size_t start = 0, number = 1; start < bytes.size(); start += blockSize, ++number) {
      const std::string block = bytes.substr(start, blockSize);
      list += "<key>" + std::to_string(number) + "</key><dict><key>size</key><string>" + std::to_string(block.size()) +
              "</string><key>md5</key><string>" + CMD5Checksum::GetMD5OfString(block) + "</string></dict>";
    }
    put(path, list + "</dict></plist>");
  }

  // What the headers tell of a file that would be too long for a test.
  void claimMegabytes(const std::string& path, size_t megabytes) {
    const std::lock_guard lock(mutex_);
    lengths_["/" + path] = megabytes * 1024 * 1024;
  }

  // A host that misbehaves: asked first, with the path and the range ("bytes=0-", or "") of each GET. An answer of ""
  // lets the client hang; nothing lets the host answer as it should.
  struct Trick {
    bool played = false;
    std::string answer;
  };
  using Tricks = std::function<Trick(const std::string& path, const std::string& range)>;
  void setTricks(Tricks tricks) {
    const std::lock_guard lock(mutex_);
    tricks_ = std::move(tricks);
  }

  // What was asked for since the last call: "PATH" or "PATH RANGE"; questions for headers alone are left out.
  std::vector<std::string> getRequests() {
    const std::lock_guard lock(mutex_);
    return std::exchange(requests_, {});
  }
  std::string getAddress() const { return server_.url(""); }

 private:
  std::string answer(const std::string& request) {
    const std::lock_guard lock(mutex_);
    const bool headersOnly = request.starts_with("HEAD ");
    const size_t start = request.find(' ') + 1;
    const std::string path = request.substr(start, request.find(' ', start) - start);
    std::string range;
    if (const size_t at = request.find("Range: "); at != std::string::npos) {
      range = request.substr(at + 7, request.find('\r', at) - at - 7);
    }
    if (!headersOnly) {
      requests_.push_back(path.substr(1) + (range.empty() ? "" : " " + range));
      if (tricks_) {
        if (Trick trick = tricks_(path.substr(1), range); trick.played) return trick.answer;
      }
    }
    const auto file = files_.find(path);
    if (file == files_.end()) return WebServer::reply("404 Not Found", headersOnly ? "" : "<html>no such file</html>");
    if (headersOnly) {
      const auto claimed = lengths_.find(path);
      const size_t length = claimed == lengths_.end() ? file->second.size() : claimed->second;
      return "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: " + std::to_string(length) + "\r\n\r\n";
    }
    return range.empty() ? WebServer::reply("200 OK", file->second) : part(file->second, range.substr(6));
  }

  static std::string part(const std::string& bytes, const std::string& range) {
    const size_t minus = range.find('-');
    const size_t first = std::stoul(range);
    const std::string total = std::to_string(bytes.size());
    if (first >= bytes.size()) {
      return WebServer::reply("416 Range Not Satisfiable", "no", "Content-Range: bytes */" + total + "\r\n");
    }
    size_t last = bytes.size() - 1;
    if (minus + 1 < range.size()) last = std::min<size_t>(last, std::stoul(range.substr(minus + 1)));
    return WebServer::reply(
        "206 Partial Content", bytes.substr(first, last - first + 1),
        "Content-Range: bytes " + std::to_string(first) + "-" + std::to_string(last) + "/" + total + "\r\n");
  }

  std::mutex mutex_;
  std::map<std::string, std::string> files_;
  std::map<std::string, size_t> lengths_;
  std::vector<std::string> requests_;
  Tricks tricks_;
  WebServer server_;
};
