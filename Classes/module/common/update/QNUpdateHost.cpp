/*
 * Sends blocking HTTPS requests through libcurl, each as a `Transfer` that hands the body to a
 * sink piece by piece. A sink that refuses a piece ends its transfer. `download` uses a `Growth`
 * as sink, which looks at the status and the range before the first byte is written; `repair` does
 * this for each piece. The transfers poll the host's cancel flag, which nothing here sets back, so
 * a cancelled host sends no further requests.
 */
#include "module/common/update/QNUpdateHost.h"

#include <curl/curl.h>
#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <string_view>

#include "engine/base/Log.h"
#include "engine/services/Http.h"

namespace {

constexpr std::string_view kScheme = "https://";
constexpr long kStallSeconds = 30;   // a download that stands still for so long has failed
constexpr long kAnswerSeconds = 10;  // for a small file or the headers, as a whole
constexpr size_t kLongestText = 64 * 1024;

// What a server says about the part that it sends: "bytes FIRST-LAST/TOTAL", or "bytes */TOTAL" when it has none.
struct ContentRange {
  int64_t first = -1;
  int64_t last = -1;
  int64_t total = -1;

  explicit ContentRange(std::string_view text) {
    if (!text.starts_with("bytes ")) return;
    text.remove_prefix(6);
    const size_t slash = text.find('/');
    if (slash == std::string_view::npos) return;
    total = toNumber(text.substr(slash + 1));
    const size_t minus = text.find('-');
    if (minus >= slash) return;
    first = toNumber(text.substr(0, minus));
    last = toNumber(text.substr(minus + 1, slash - minus - 1));
  }

 private:
  static int64_t toNumber(std::string_view text) {
    int64_t number = -1;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : -1;
  }
};

// `pwrite` may take only a part, so the rest is offered again; a signal isn't counted as a
// failure.
bool writeAt(int file, const char* data, size_t size, int64_t offset) {
  while (size > 0) {
    const ssize_t count = pwrite(file, data, size, offset);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    data += count;
    size -= static_cast<size_t>(count);
    offset += count;
  }
  return true;
}

// Closes the file when the function that opened it is left.
struct File {
  int handle;
  ~File() {
    if (handle >= 0) close(handle);
  }
};

}  // namespace

// One request. The sink gets the body as it comes, after the status and the headers are known; it may refuse it.
class QNUpdateHost::Transfer {
 public:
  using Sink = std::function<bool(const char* data, size_t size)>;

  Transfer(const QNUpdateHost& host, const std::string& url) : host_(host), easy_(curl_easy_init()) {
    curl_easy_setopt(easy_, CURLOPT_URL, url.c_str());
    curl_easy_setopt(easy_, CURLOPT_PROTOCOLS_STR, "https");
    curl_easy_setopt(easy_, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(easy_, CURLOPT_SSL_VERIFYHOST, 2L);
    const std::string authority = engine::http::getCertificateAuthority();
    if (!authority.empty()) curl_easy_setopt(easy_, CURLOPT_CAINFO, authority.c_str());
    // Timeouts must not use signals, as the requests run on worker threads.
    curl_easy_setopt(easy_, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy_, CURLOPT_QUICK_EXIT, 1L);  // or the end would wait for a name that nobody resolves
    curl_easy_setopt(easy_, CURLOPT_WRITEFUNCTION, &Transfer::write);
    curl_easy_setopt(easy_, CURLOPT_WRITEDATA, this);
    // Without this libcurl wouldn't call `progress`, and a running transfer couldn't be cancelled.
    curl_easy_setopt(easy_, CURLOPT_NOPROGRESS, 0L);
    curl_easy_setopt(easy_, CURLOPT_XFERINFOFUNCTION, &Transfer::progress);
    curl_easy_setopt(easy_, CURLOPT_XFERINFODATA, this);
  }
  ~Transfer() { curl_easy_cleanup(easy_); }
  // libcurl holds the address of this object, so it must not move.
  Transfer(const Transfer&) = delete;
  Transfer& operator=(const Transfer&) = delete;

  void setRange(const std::string& range) { curl_easy_setopt(easy_, CURLOPT_RANGE, range.c_str()); }
  void setHeadersOnly() { curl_easy_setopt(easy_, CURLOPT_NOBODY, 1L); }
  void setShort() {
    curl_easy_setopt(easy_, CURLOPT_CONNECTTIMEOUT, static_cast<long>(host_.getConnectionTimeout()));
    curl_easy_setopt(easy_, CURLOPT_TIMEOUT, kAnswerSeconds);
  }
  // There is no limit for the whole, since a large file may take long; under 1 byte a second for
  // 30 seconds ends it.
  void setLong() {
    curl_easy_setopt(easy_, CURLOPT_CONNECTTIMEOUT, kStallSeconds);
    curl_easy_setopt(easy_, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy_, CURLOPT_LOW_SPEED_TIME, kStallSeconds);
  }

  // False when the answer didn't arrive whole.
  bool perform(Sink sink = {}, Progress onProgress = {}) {
    sink_ = std::move(sink);
    onProgress_ = std::move(onProgress);
    error_ = host_.isCancelled() ? CURLE_ABORTED_BY_CALLBACK : curl_easy_perform(easy_);
    if (error_ != CURLE_OK) engine::logf("update: a transfer failed: %s", curl_easy_strerror(error_));
    return error_ == CURLE_OK;
  }

  int getError() const { return error_; }
  // An error page counts as arrived, so callers must look at this too.
  long getStatus() const {
    long status = 0;
    curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
    return status;
  }
  double getLength() const {
    curl_off_t length = -1;
    curl_easy_getinfo(easy_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return static_cast<double>(length);
  }
  ContentRange getContentRange() const {
    curl_header* header = nullptr;
    const bool found = curl_easy_header(easy_, "Content-Range", 0, CURLH_HEADER, -1, &header) == CURLHE_OK;
    return ContentRange(found ? header->value : "");
  }

 private:
  static size_t write(const char* data, size_t size, size_t count, Transfer* self) {
    if (!self->sink_) return size * count;
    return self->sink_(data, size * count) ? size * count : 0;
  }
  // libcurl also calls this while no data comes, so a stalled transfer can be cancelled. A total
  // of 0 means that it isn't known.
  static int progress(Transfer* self, curl_off_t total, curl_off_t received, curl_off_t /*toSend*/,
                      curl_off_t /*sent*/) {
    if (self->onProgress_ && total > 0) {
      self->onProgress_(static_cast<double>(received), static_cast<double>(total));
    }
    return self->host_.isCancelled() ? 1 : 0;
  }

  const QNUpdateHost& host_;
  CURL* easy_;
  CURLcode error_ = CURLE_OK;
  Sink sink_;
  Progress onProgress_;
};

// A file to which the host's answer is added, if it follows on what is there. A whole file starts over.
struct QNUpdateHost::Growth {
  const Transfer& answer;
  int file;
  int64_t start;       // where the answer begins in the file
  int64_t end;         // of what is in the file
  int64_t total = -1;  // what it will be, when the host tells
  // `begin` runs once, with the first piece. If the answer has no body, `fits` stays false and the
  // file doesn't count as whole.
  bool begun = false;
  bool fits = false;
  int writeError = 0;

  bool add(const char* data, size_t size) {
    if (!begun && !begin()) return false;
    if (!writeAt(file, data, size, end)) {
      writeError = errno;
      return false;
    }
    end += static_cast<int64_t>(size);
    return true;
  }
  bool isWhole() const { return fits && (total < 0 || end == total); }

 private:
  // With 1000 bytes present, "bytes 1000-4999/5000" fits, and `end` grows from 1000 to 5000. A 200
  // means that the host ignored the range and sends everything, so the file is emptied first. Any
  // other answer is refused before a byte is written.
  bool begin() {
    begun = true;
    const long status = answer.getStatus();
    const ContentRange range = answer.getContentRange();
    fits = status == 200 || (status == 206 && range.first == start);
    if (status == 206) total = range.total;
    if (status == 200) start = end = 0;
    return fits && ftruncate(file, end) == 0;
  }
};

QNUpdateHost::QNUpdateHost(const std::string& address) {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  if (address.empty()) return;
  if (!address.starts_with(kScheme) || address.size() == kScheme.size()) {
    engine::log("update: the host's address must begin with https://, so there is none");
    return;
  }
  base_ = address;
  if (base_.back() != '/') base_ += '/';
}

std::string QNUpdateHost::getText(const std::string& url, int& error) const {
  std::string text;
  Transfer transfer(*this, url);
  transfer.setShort();
  const bool arrived = transfer.perform([&text](const char* data, size_t size) {
    text.append(data, size);
    // A text over 65536 bytes ends the transfer, and the caller gets libcurl's write error.
    return text.size() <= kLongestText;
  });
  const int status = static_cast<int>(transfer.getStatus());
  // The transfer's error comes first: a text that broke off can have the status 200.
  error = !arrived ? transfer.getError() : status == 200 ? 0 : status;
  return error == 0 ? text : "";
}

bool QNUpdateHost::hasFile(const std::string& url) const { return getLength(url) >= 0; }

double QNUpdateHost::getLength(const std::string& url) const {
  Transfer transfer(*this, url);
  transfer.setShort();
  transfer.setHeadersOnly();
  // libcurl says −1 for a length it doesn't know; that becomes 0, since −1 stands for no file
  // here.
  return transfer.perform() && transfer.getStatus() == 200 ? std::max(0.0, transfer.getLength()) : -1;
}

QNUpdateHost::Result QNUpdateHost::download(const std::string& url, const std::string& path, int64_t present,
                                            const Progress& onProgress) const {
  const File file{open(path.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644)};
  // Cuts off what lies behind `present`. The file must hold at least that many bytes, or the gap
  // would be filled with zeros and pass for downloaded.
  if (file.handle < 0 || ftruncate(file.handle, present) != 0) return Result::CannotWrite;

  Transfer transfer(*this, url);
  transfer.setLong();
  transfer.setRange(std::to_string(present) + "-");
  Growth growth{transfer, file.handle, present, present};
  const bool arrived = transfer.perform([&growth](const char* data, size_t size) { return growth.add(data, size); },
                                        [&growth, &onProgress](double received, double expected) {
                                          // libcurl counts only this answer: 500 of 4000 bytes
                                          // after 1000 present are shown as 1500 of 5000.
                                          const auto start = static_cast<double>(growth.start);
                                          if (growth.fits && onProgress) onProgress(start + received, start + expected);
                                        });

  // Before the status, because a failed write also breaks off the transfer and would look like a
  // network failure.
  if (growth.writeError != 0) return growth.writeError == ENOSPC ? Result::NoSpace : Result::CannotWrite;
  const long status = transfer.getStatus();
  if (status == 404 || status == 410) return Result::Missing;
  if (status == 416 && present > 0 && transfer.getContentRange().total == present) return Result::Done;
  // What is present doesn't match the host's file. The second call has 0 present, so it can't
  // start over again.
  if (present > 0 && (status == 416 || (status == 206 && !growth.fits)) && !isCancelled()) {
    engine::log("update: the host can't continue the download, so it starts over");
    return download(url, path, 0, onProgress);
  }
  return arrived && growth.isWhole() ? Result::Done : Result::Failed;
}

bool QNUpdateHost::repair(const std::string& url, int file, int64_t offset, int64_t size) const {
  // Ranges include their last byte: 50 bytes at 100 are "100-149".
  const int64_t last = offset + size - 1;
  int64_t written = 0;
  Transfer transfer(*this, url);
  transfer.setLong();
  transfer.setRange(std::to_string(offset) + "-" + std::to_string(last));
  const bool arrived = transfer.perform([&](const char* data, size_t count) {
    const ContentRange range = transfer.getContentRange();
    // A 200 would bring the file from its beginning, and that would land in the wrong place.
    if (transfer.getStatus() != 206 || range.first != offset || range.last != last) return false;
    // Nothing past the block is written, so its neighbours stay as they are.
    if (written + static_cast<int64_t>(count) > size) return false;
    if (!writeAt(file, data, count, offset + written)) return false;
    written += static_cast<int64_t>(count);
    return true;
  });
  return arrived && written == size;
}
