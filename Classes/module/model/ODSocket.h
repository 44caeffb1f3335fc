#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// A thin wrapper around one socket, closed with it. Calls answer what the system answers, -1 for a failure with
// its reason in `GetError`.
class ODSocket {
 public:
  explicit ODSocket(int descriptor = -1) : descriptor_(descriptor) {}
  ~ODSocket() { Close(); }
  ODSocket(const ODSocket&) = delete;
  ODSocket& operator=(const ODSocket&) = delete;

  bool Create(int family, int type, int protocol = 0);
  void SetNonBlocking();
  int Connect(const std::string& ip, uint16_t port);  // a dotted address
  bool Bind(uint16_t port);
  bool Listen(int backlog = 5);
  bool Accept(ODSocket& client, std::string* ip = nullptr);

  // Waits until the socket can be read or written, or has failed: the `poll` events that came; 0 when the time is up.
  int Wait(int events, int milliseconds);
  // Writes all of it, waiting for room for up to `kSendPatience`. After a failure the connection is of no more use.
  int Send(const char* data, size_t length, int flags = 0);
  int Recv(char* buffer, size_t length, int flags = 0);
  void Shutdown();  // ends the connection but keeps the descriptor: safe while another thread still uses it
  void Close();

  static int GetError();
  static bool hasError();  // the last failure was more than "not yet"
  // The first IPv4 address of a host, dotted.
  static bool DnsParse(const std::string& host, std::string& out);

  operator int() const { return descriptor_; }

  static constexpr int kSendPatience = 3000;  // milliseconds
  static constexpr int kSilence = 30;         // seconds without a sign of the other side, after which it is gone

 private:
  int descriptor_;
};
