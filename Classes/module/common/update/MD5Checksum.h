#pragma once

#include <cstddef>
#include <memory>
#include <string>

// The MD5 digest of a file or text, as 32 upper-case hexadecimal digits. The updater compares it with the list of
// the update server.
class CMD5Checksum {
 public:
  CMD5Checksum();
  virtual ~CMD5Checksum();

  void ClearData();  // ready for the next file
  void Update(const void* data, size_t length);
  std::string Final();

  static std::string GetMD5(const std::string& path);  // empty when the file can't be read
  static std::string GetMD5OfString(const std::string& text);

 private:
  struct State;
  std::unique_ptr<State> state_;
};
