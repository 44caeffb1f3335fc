#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <optional>
#include <random>
#include <string>
#include <unordered_map>
#include <vector>

#include "pb/msg.pb.h"
#include "practice/server/World.h"

namespace practice {

class Server;

// Bytes as they travel: the length, 16 bits, low byte first; then the message.
std::string frame(const std::string& message);

// What a handler answers. Each `add` gives the empty body of one more message; they leave in that order when the
// handler returns.
class Reply {
 public:
  Reply(Server& server, uint64_t client, int requestId) : server_(&server), client_(client), requestId_(requestId) {}
  Reply() = default;  // to nobody
  ~Reply();
  Reply(const Reply&) = delete;
  Reply& operator=(const Reply&) = delete;

  Quen::Msg::SvrMsgBody& add() { return add(requestId_); }  // under the request's own id
  Quen::Msg::SvrMsgBody& add(int msgId);
  void refuse(int errorCode);  // the common server message; the game shows its text
  bool deny(int errorCode);    // the same for a function that answers whether it has succeeded: always false
  void hangUp();
  // More for the same client later on, unless it has gone.
  void after(int milliseconds, std::function<void(World&, Reply&)> answer);

 private:
  Server* server_ = nullptr;
  uint64_t client_ = 0;
  int requestId_ = 0;
  std::deque<Quen::Msg::SvrMsg> messages_;
};

using Handler = std::function<void(const Quen::Msg::CltMsg& request, World& world, Reply& reply)>;
using Handlers = std::unordered_map<int, Handler>;  // by the request's MsgId

// Speaks the game's protocol on ports of this machine, for any number of clients, in one thread: whoever calls `run`.
// The rest belongs to that thread too, but for `post` and `stop`, or is called before it runs.
class Server {
 public:
  explicit Server(World& world);
  ~Server();
  Server(const Server&) = delete;
  Server& operator=(const Server&) = delete;

  // Listens on a port, any free one for 0; answers the port, or 0 when it is taken.
  uint16_t listen(const Handlers& handlers, uint16_t port = 0);
  void run();
  void stop();                            // any thread
  void post(std::function<void()> call);  // any thread: runs it between two requests

  // Hears every request first; true when it has dealt with it.
  std::function<bool(const Quen::Msg::CltMsg& request, Reply& reply)> listener;
  // Hears of a request that nobody answers and of an answer that can't be sent; they are on standard error too.
  std::function<void(const std::string& line)> onComplaint;
  // May change all messages that a handler sends, just before they leave, also their number.
  std::function<void(std::deque<Quen::Msg::SvrMsg>& messages)> onReply;

  // A slow line: all that is sent from now on arrives so much later, in the same order.
  void setDelay(int milliseconds) { delay_ = milliseconds; }
  // What answers one request leaves in any order and spaced a little, as from a server of many processes; only
  // messages of one kind keep theirs, since the last one counts.
  void shuffle(uint32_t seed) { order_.emplace(seed); }

  // For tests that move the time themselves: the clock stands at that moment until `pass` moves it.
  void holdClock(int64_t milliseconds);
  // Answers what has been asked, then lets time pass. Tells how many bytes the newest client has been sent in all.
  uint64_t pass(int64_t milliseconds);

  void answer(uint64_t client, std::deque<Quen::Msg::SvrMsg> messages);
  void send(uint64_t client, const Quen::Msg::SvrMsg& message);
  void sendBytes(uint64_t client, std::string_view bytes);  // as they are, framed or not
  void hangUp(uint64_t client);                             // once everything is sent
  void after(int milliseconds, std::function<void()> call);
  bool isConnected(uint64_t client) const { return find(client) != nullptr; }
  uint64_t getNewestClient() const { return clients_.empty() ? 0 : clients_.back().id; }
  World& getWorld() { return world_; }
  void setStalled(bool stalled) { stalled_ = stalled; }  // neither reads nor writes meanwhile

 private:
  struct Door {
    int socket;
    const Handlers* handlers;
  };
  struct Client {
    uint64_t id;
    int socket;
    const Handlers* handlers;
    std::string in;
    std::string out;
    bool leaving = false;
    uint64_t written = 0;
  };

  const Client* find(uint64_t id) const;
  Client* find(uint64_t id) { return const_cast<Client*>(std::as_const(*this).find(id)); }
  void complain(const std::string& line) const;
  void readClock();
  bool serve(int patience);  // waits so long for something to read or write; false when there was nothing
  void runPosted();
  void arrive(std::function<void()> call);  // runs it once the line has brought what was sent before
  int runTimers();                          // milliseconds until the next one, -1 for none
  void accept(const Door& door);
  bool read(Client& client);  // false when the client has gone
  bool write(Client& client);
  void handle(Client& client, const Quen::Msg::CltMsg& request);

  World& world_;
  std::vector<Door> doors_;
  std::list<Client> clients_;
  std::multimap<int64_t, std::function<void()>> timers_;
  uint64_t lastClient_ = 0;
  int delay_ = 0;
  int64_t lastArrival_ = 0;
  std::optional<std::minstd_rand> order_;
  bool clockHeld_ = false;
  bool stalled_ = false;
  bool stopped_ = false;

  int wake_;  // readable when something was posted
  std::mutex postedMutex_;
  std::vector<std::function<void()>> posted_;
};

}  // namespace practice
