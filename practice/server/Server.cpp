/*
 * Serves clients over loopback TCP in one loop around `poll`. Bytes gather in a client's `in`,
 * `read` cuts them into frames and `handle` passes each request on; its `Reply` collects messages
 * and gives them to `answer` when it is destroyed. From there they go by `send` and `arrive` into
 * `out`, which `write` empties. Other threads come in through `post`, as `stop` does; the rest
 * expects the loop's thread. Time is `world_.milliseconds`, read from the system or moved by
 * `pass`.
 */
#include "practice/server/Server.h"

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <utility>

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int kBetweenShuffled = 40;  // milliseconds

}  // namespace

std::string frame(const std::string& message) {
  const char length[] = {static_cast<char>(message.size() & 0xff), static_cast<char>(message.size() >> 8)};
  return std::string(length, 2) + message;
}

Reply::~Reply() {
  if (server_) server_->answer(client_, std::move(messages_));
}

// The reference stays valid after further calls, as a deque doesn't move its elements when it
// grows at the end.
SvrMsgBody& Reply::add(int msgId) {
  SvrMsg& message = messages_.emplace_back();
  message.mutable_msghead()->set_msgid(msgId);
  message.mutable_msghead()->set_msgact(requestId_);
  return *message.mutable_msgbody();
}

void Reply::refuse(int errorCode) { add(CS_MSG_COMM_SVR_MSG).mutable_commmsg()->set_result(errorCode); }

bool Reply::deny(int errorCode) {
  refuse(errorCode);
  return false;
}

void Reply::hangUp() {
  if (!server_) return;
  for (const SvrMsg& message : std::exchange(messages_, {})) server_->send(client_, message);
  server_->hangUp(client_);
}

void Reply::after(int milliseconds, std::function<void(World&, Reply&)> answer) {
  if (!server_) return;
  // Captures server, client and id instead of `this`, because the reply is gone when the timer
  // runs. The client may be gone too, hence the check.
  server_->after(milliseconds, [&server = *server_, client = client_, id = requestId_, answer = std::move(answer)] {
    if (!server.isConnected(client)) return;
    Reply reply(server, client, id);
    answer(server.getWorld(), reply);
  });
}

Server::Server(World& world) : world_(world), wake_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) { readClock(); }

Server::~Server() {
  for (const Door& door : doors_) close(door.socket);
  for (const Client& client : clients_) close(client.socket);
  close(wake_);
}

// Keeps a pointer to `handlers`, which must outlive the server. Returns the port that was really
// opened, so 0 may be asked for, or 0 on failure.
uint16_t Server::listen(const Handlers& handlers, uint16_t port) {
  const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  address.sin_port = htons(port);
  socklen_t size = sizeof address;
  if (bind(socket, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(socket, 16) != 0) {
    close(socket);
    return 0;
  }
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  doors_.push_back({socket, &handlers});
  return ntohs(address.sin_port);
}

void Server::run() {
  while (!stopped_) {
    while (clockHeld_ && serve(0)) continue;  // a test's call finds all answered that was asked before it
    runPosted();
    const int patience = runTimers();
    // A posted call may have stopped the server, and `poll` could then wait without end.
    if (!stopped_) serve(patience);
  }
}

bool Server::serve(int patience) {
  // Holds `wake_`, then the doors, then the clients; the indices below rely on that. With no
  // patience `wake_` is left out, since nothing here reads it and a loop over `serve(0)` would go
  // on as long as it is set; `poll` skips a negative descriptor.
  std::vector<pollfd> watched{{patience == 0 ? -1 : wake_, POLLIN, 0}};
  for (const Door& door : doors_) watched.push_back({door.socket, POLLIN, 0});
  // On a test's clock requests wait for the test's next call. Else a quick answer could come within the same frame.
  const int requests = clockHeld_ && patience != 0 ? 0 : POLLIN;
  std::vector<uint64_t> served;
  for (const Client& client : clients_) {
    if (stalled_) break;
    // A leaving client is only written to. Even with nothing left to send, POLLOUT leads to
    // `write`, which then reports the end of the connection.
    const int events = client.leaving ? POLLOUT : requests | (client.out.empty() ? 0 : POLLOUT);
    watched.push_back({client.socket, static_cast<short>(events), 0});
    served.push_back(client.id);
  }
  if (poll(watched.data(), watched.size(), patience) <= 0) return false;
  readClock();

  for (size_t i = 0; i < served.size(); ++i) {
    const int events = watched[1 + doors_.size() + i].revents;
    Client* client = find(served[i]);
    if (!events || !client) continue;
    // Anything but POLLOUT goes to `read`, hang-ups and errors included, as `recv` finds out that
    // the connection has ended.
    const bool stays = (!(events & POLLOUT) || write(*client)) && (!(events & ~POLLOUT) || read(*client));
    if (stays) continue;
    close(client->socket);
    clients_.remove_if([client](const Client& other) { return &other == client; });
  }
  for (size_t i = 0; i < doors_.size(); ++i) {
    if (watched[1 + i].revents) accept(doors_[i]);
  }
  return true;
}

void Server::readClock() {
  using namespace std::chrono;
  if (!clockHeld_) world_.milliseconds = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
}

void Server::holdClock(int64_t milliseconds) {
  clockHeld_ = true;
  world_.milliseconds = milliseconds;
}

// At 1000, `pass(50)` runs timers of 1020 and 1050 with the clock at their times and leaves one of
// 1051. If the first sets another for 1040, that runs as well. Waiting requests are served before,
// so that their delays count from the old time. Returns the bytes written to the newest client
// since it connected.
uint64_t Server::pass(int64_t milliseconds) {
  const auto serveAll = [this] {
    while (serve(0)) continue;
  };
  serveAll();
  const int64_t end = world_.milliseconds + milliseconds;
  while (!timers_.empty() && timers_.begin()->first <= end) {
    world_.milliseconds = std::max(world_.milliseconds, timers_.begin()->first);
    timers_.extract(timers_.begin()).mapped()();
  }
  world_.milliseconds = end;
  serveAll();
  return clients_.empty() ? 0 : clients_.back().written;
}

void Server::complain(const std::string& line) const {
  std::fprintf(stderr, "server: %s\n", line.c_str());
  if (onComplaint) onComplaint("server: " + line);
}

void Server::stop() {
  post([this] { stopped_ = true; });
}

void Server::post(std::function<void()> call) {
  {
    const std::lock_guard lock(postedMutex_);
    posted_.push_back(std::move(call));
  }
  eventfd_write(wake_, 1);
}

void Server::runPosted() {
  eventfd_t count;
  // Read before the calls are fetched: a call posted in between leaves the counter set and wakes
  // the next `poll`. The other way round its wake-up could be lost.
  eventfd_read(wake_, &count);
  std::vector<std::function<void()>> calls;
  {
    const std::lock_guard lock(postedMutex_);
    calls.swap(posted_);
  }
  if (!calls.empty()) {  // a call means whoever had connected by then
    for (const Door& door : doors_) accept(door);
  }
  for (const auto& call : calls) call();
}

void Server::after(int milliseconds, std::function<void()> call) {
  timers_.emplace(world_.milliseconds + milliseconds, std::move(call));
}

// Returns the milliseconds to the next timer, or -1, with which `poll` waits without limit. On a
// held clock the timers are left to `pass`.
int Server::runTimers() {
  while (!timers_.empty() && !clockHeld_) {
    readClock();
    const int64_t left = timers_.begin()->first - world_.milliseconds;
    if (left > 0) return static_cast<int>(left);
    const auto call = timers_.extract(timers_.begin());
    call.mapped()();
  }
  return -1;
}

const Server::Client* Server::find(uint64_t id) const {
  for (const Client& client : clients_) {
    if (client.id == id) return &client;
  }
  return nullptr;
}

void Server::accept(const Door& door) {
  int socket;
  while ((socket = accept4(door.socket, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC)) != -1) {
    const int on = 1;
    setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    // Ids count up and aren't reused as socket numbers are, so a late answer can't reach a newer
    // client.
    clients_.push_back({++lastClient_, socket, door.handlers, {}, {}});
  }
}

bool Server::read(Client& client) {
  char bytes[16384];
  const ssize_t count = recv(client.socket, bytes, sizeof bytes, 0);
  if (count <= 0) return count < 0 && errno == EAGAIN;
  client.in.append(bytes, count);

  size_t read = 0;
  while (client.in.size() - read >= 2) {
    const auto byte = [&](size_t at) { return static_cast<unsigned char>(client.in[read + at]); };
    const size_t length = byte(0) | byte(1) << 8;
    // The rest of the frame comes with a later `recv`; until then its start stays in `in`.
    if (client.in.size() - read < 2 + length) break;
    CltMsg request;
    if (!request.ParseFromArray(client.in.data() + read + 2, static_cast<int>(length))) {
      complain("a request of " + std::to_string(length) + " bytes makes no sense; the client is sent away");
      return false;
    }
    read += 2 + length;
    handle(client, request);
  }
  client.in.erase(0, read);
  return true;
}

void Server::handle(Client& client, const CltMsg& request) {
  const int id = request.msghead().msgid();
  Reply reply(*this, client.id, id);
  if (listener && listener(request, reply)) return;
  if (const auto handler = client.handlers->find(id); handler != client.handlers->end()) {
    handler->second(request, world_, reply);
  } else {
    complain("nobody answers " + std::to_string(id));
  }
}

// Shuffling gives each message id one turn, so messages of the same id keep their order: A, B, A
// with turns 9 and 4 go out as B, A, A, at 0, 40 and 80 milliseconds. Unshuffled, all are sent at
// once.
void Server::answer(uint64_t client, std::deque<SvrMsg> messages) {
  if (onReply) onReply(messages);
  if (order_) {
    std::unordered_map<int, uint32_t> turns;
    for (const SvrMsg& message : messages) turns.try_emplace(message.msghead().msgid(), (*order_)());
    std::ranges::stable_sort(messages, {}, [&](const SvrMsg& message) { return turns[message.msghead().msgid()]; });
  }
  int wait = 0;
  for (SvrMsg& message : messages) {
    if (wait == 0) {
      send(client, message);
    } else {
      after(wait, [this, client, message = std::move(message)] { send(client, message); });
    }
    if (order_) wait += kBetweenShuffled;
  }
}

void Server::send(uint64_t client, const SvrMsg& message) {
  const std::string bytes = message.SerializePartialAsString();
  if (!message.IsInitialized() || bytes.size() > 0xffff) {
    return complain("answer " + std::to_string(message.msghead().msgid()) +
                    " is too long or lacks a required field: " + message.InitializationErrorString());
  }
  sendBytes(client, frame(bytes));
}

void Server::sendBytes(uint64_t id, std::string_view bytes) {
  // Copies the bytes and looks the client up on arrival, as both may be gone by then.
  arrive([this, id, bytes = std::string(bytes)] {
    if (Client* client = find(id)) client->out += bytes;
  });
}

void Server::hangUp(uint64_t id) {
  arrive([this, id] {
    if (Client* client = find(id)) client->leaving = true;
  });
}

void Server::arrive(std::function<void()> call) {
  // What is sent after a delayed message waits behind it, even once the delay is 0: with a last
  // arrival at 1100, bytes sent at 1050 also arrive at 1100. Otherwise they would overtake it.
  if (delay_ == 0 && lastArrival_ < world_.milliseconds) return call();
  lastArrival_ = std::max(lastArrival_, world_.milliseconds + delay_);
  timers_.emplace(lastArrival_, std::move(call));
}

bool Server::write(Client& client) {
  while (!client.out.empty()) {
    // `MSG_NOSIGNAL` makes a broken connection an error here instead of a SIGPIPE, which by
    // default ends the process.
    const ssize_t count = ::send(client.socket, client.out.data(), client.out.size(), MSG_NOSIGNAL);
    if (count <= 0) return count < 0 && errno == EAGAIN;
    client.out.erase(0, count);
    client.written += count;
  }
  return !client.leaving;
}

}  // namespace practice
