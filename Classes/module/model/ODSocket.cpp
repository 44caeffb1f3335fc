/*
 * Wraps the system's socket calls for IPv4 addresses. A client goes through `Create`, `Connect`,
 * `Send` and `Recv`, a server through `Create`, `Bind`, `Listen` and `Accept`, all on one
 * descriptor that is -1 while nothing is open. A failed socket call leaves its reason in `errno`,
 * to be read before another call changes it.
 */
#include "module/model/ODSocket.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <utility>

namespace {

std::string dotted(const in_addr& address) {
  char text[INET_ADDRSTRLEN] = "";
  inet_ntop(AF_INET, &address, text, sizeof text);
  return text;
}

sockaddr_in makeAddress(uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  return address;
}

}  // namespace

// Closes what was open before, so the same object can be created again without leaking a
// descriptor.
bool ODSocket::Create(int family, int type, int protocol) {
  Close();
  descriptor_ = socket(family, type | SOCK_CLOEXEC, protocol);
  return descriptor_ != -1;
}

void ODSocket::SetNonBlocking() { fcntl(descriptor_, F_SETFL, O_NONBLOCK); }

int ODSocket::Connect(const std::string& ip, uint16_t port) {
  sockaddr_in address = makeAddress(port);
  // `inet_pton` answers 0 for malformed text without setting `errno`; without a reason set here,
  // `GetError` would give an older one.
  if (inet_pton(AF_INET, ip.c_str(), &address.sin_addr) != 1) {
    errno = EINVAL;
    return -1;
  }
  const auto set = [this](int level, int option, int value) {
    setsockopt(descriptor_, level, option, &value, sizeof value);
  };
  // Requests are small and written whole: none is to wait until the one before it has been acknowledged.
  set(IPPROTO_TCP, TCP_NODELAY, 1);
  // A phone's line can end without a word. The time-out also ends the probes, so they need no count.
  set(IPPROTO_TCP, TCP_USER_TIMEOUT, kSilence * 1000);
  set(SOL_SOCKET, SO_KEEPALIVE, 1);
  set(IPPROTO_TCP, TCP_KEEPIDLE, kSilence / 2);
  set(IPPROTO_TCP, TCP_KEEPINTVL, kSilence / 6);
  // On a non-blocking socket this usually gives -1 with `EINPROGRESS`, which `hasError` doesn't
  // count: the attempt goes on, and `Wait` with `POLLOUT` tells when it has ended.
  return connect(descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof address);
}

bool ODSocket::Bind(uint16_t port) {
  const int on = 1;
  setsockopt(descriptor_, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  const sockaddr_in address = makeAddress(port);
  return bind(descriptor_, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

bool ODSocket::Listen(int backlog) { return listen(descriptor_, backlog) == 0; }

bool ODSocket::Accept(ODSocket& client, std::string* ip) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  const int accepted = accept(descriptor_, reinterpret_cast<sockaddr*>(&address), &size);
  if (accepted == -1) return false;
  // Only after a successful accept, so a failed one leaves the client's former connection as it
  // was.
  client.Close();
  client.descriptor_ = accepted;
  if (ip) *ip = dotted(address.sin_addr);
  return true;
}

int ODSocket::Wait(int events, int milliseconds) {
  using Clock = std::chrono::steady_clock;
  const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
  pollfd watched{descriptor_, static_cast<short>(events), 0};
  int left = milliseconds;
  while (poll(&watched, 1, left) == -1 && errno == EINTR) {
    if (milliseconds < 0) continue;
    // A signal must not start the time anew: when 400 of 1000 milliseconds have passed, the next
    // `poll` gets 600.
    const auto rest = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
    left = rest > 0 ? static_cast<int>(rest) : 0;
  }
  return watched.revents;
}

int ODSocket::Send(const char* data, size_t length, int flags) {
  size_t sent = 0;
  while (sent < length) {
    const ssize_t count = send(descriptor_, data + sent, length - sent, flags | MSG_NOSIGNAL);
    if (count > 0) {
      sent += count;
      continue;
    }
    if (count == -1 && errno == EINTR) continue;
    const bool full = count == -1 && !hasError();
    // The patience is for each wait, not for the whole call, so a slow but moving connection can
    // take longer in all. An error event also ends the wait, and the next `send` then reports it.
    if (full && Wait(POLLOUT, kSendPatience)) continue;
    if (full) errno = ETIMEDOUT;
    return -1;
  }
  return static_cast<int>(length);
}

int ODSocket::Recv(char* buffer, size_t length, int flags) {
  return static_cast<int>(recv(descriptor_, buffer, length, flags));
}

void ODSocket::Shutdown() { shutdown(descriptor_, SHUT_RDWR); }

void ODSocket::Close() {
  // The member is -1 afterwards, so the destructor can't close a number that the system has since
  // given to another file.
  if (descriptor_ != -1) close(std::exchange(descriptor_, -1));
}

int ODSocket::GetError() { return errno; }

bool ODSocket::hasError() { return errno != EAGAIN && errno != EINPROGRESS; }

bool ODSocket::DnsParse(const std::string& host, std::string& out) {
  addrinfo wanted{};
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_STREAM;
  addrinfo* found = nullptr;
  if (host.empty() || getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0) return false;
  out = dotted(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr);
  freeaddrinfo(found);
  return true;
}
