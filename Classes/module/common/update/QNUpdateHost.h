#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <string>

// The server that new versions of the game come from, over HTTPS alone. Its calls wait for the answer, so they belong
// on a worker thread; `cancel`, from any thread, ends them all at once.
class QNUpdateHost {
 public:
  enum class Result { Done, Missing, Failed, NoSpace, CannotWrite };
  using Progress = std::function<void(double present, double total)>;  // bytes of the file

  // "https://" and the host's name. With anything else there is no host, and all addresses are empty.
  explicit QNUpdateHost(const std::string& address);
  std::string getUrl(const std::string& path) const { return base_.empty() ? "" : base_ + path; }

  void setConnectionTimeout(unsigned seconds) { connectSeconds_ = seconds; }  // 0: the usual one
  unsigned getConnectionTimeout() const { return connectSeconds_; }

  // A small file. When it can't be had: "" and an error, the transfer's or the host's own; else 0.
  std::string getText(const std::string& url, int& error) const;
  // Asks for the headers only. Without an answer there is no such file, and its length is −1. One that the host doesn't
  // tell is 0.
  bool hasFile(const std::string& url) const;
  double getLength(const std::string& url) const;

  // Into a local file, of which the first bytes may be there already. What an interrupted download leaves can be
  // continued; an error page never gets into the file.
  Result download(const std::string& url, const std::string& path, int64_t present, const Progress& onProgress) const;
  // Exactly these bytes, or false. `file` is an open descriptor; they are written to the same place there.
  bool repair(const std::string& url, int file, int64_t offset, int64_t size) const;

  void cancel() { cancelled_ = true; }
  bool isCancelled() const { return cancelled_; }

 private:
  class Transfer;
  struct Growth;

  std::string base_;
  std::atomic<unsigned> connectSeconds_ = 2;
  std::atomic<bool> cancelled_ = false;
};
