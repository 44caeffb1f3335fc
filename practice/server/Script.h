#pragma once

#include <condition_variable>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

#include "practice/server/Server.h"

namespace practice {

// Both servers inside a test, in a thread of their own. They answer as in the running game until the test says
// otherwise. What goes to "the client" goes to the one that connected last.
class Script {
 public:
  Script();
  ~Script();

  uint16_t getCenterPort() const { return centerPort_; }
  uint16_t getGamePort() const { return gamePort_; }

  // --- what it does with requests
  void answer(int msgId, Handler handler);  // instead of the usual answer
  void ignore(int msgId) {
    answer(msgId, [](const Quen::Msg::CltMsg&, World&, Reply&) {});
  }
  void tamper(std::function<void(Quen::Msg::SvrMsg&)> change);  // with every answer from now on; empty: with none
  // The same with all messages of an answer at once; it may also add some and leave some out.
  void retell(std::function<void(std::deque<Quen::Msg::SvrMsg>&)> change);
  void delay(int milliseconds);  // all that it sends from now on
  void shuffle(uint32_t seed);   // the messages of each answer
  // The next request of that id, in the order they came, that no earlier call has had; waits for it.
  std::optional<Quen::Msg::CltMsg> waitFor(int msgId, int milliseconds = 60'000);
  std::vector<Quen::Msg::CltMsg> getRequests();  // all since the start or `forgetRequests`
  void forgetRequests();
  std::vector<std::string> getComplaints();  // requests that nobody answered, answers that couldn't be sent

  // --- time, for a test that moves it itself: see `Server`
  void holdClock(int64_t milliseconds);
  uint64_t pass(int64_t milliseconds);

  // --- what it does by itself
  void push(const Quen::Msg::SvrMsg& message);
  void push(int msgId, const std::function<void(Quen::Msg::SvrMsgBody& body)>& fill = {});
  void pushBytes(std::string bytes);  // one write: half a frame, several, or rubbish
  void stall();                       // neither reads nor writes
  void resume();
  void hangUp();
  void change(const std::function<void(World&)>& change);       // returns when done
  void act(const std::function<void(World&, Reply&)>& action);  // the same, and the client hears of it

 private:
  void call(const std::function<void()>& function);  // on the server's thread; returns when done
  bool hear(const Quen::Msg::CltMsg& request, Reply& reply);

  World world_;
  Server server_;
  uint16_t centerPort_;
  uint16_t gamePort_;
  std::unordered_map<int, Handler> answers_;  // the server thread's

  std::mutex mutex_;
  std::condition_variable came_;
  std::vector<Quen::Msg::CltMsg> requests_;
  std::vector<std::string> complaints_;
  std::unordered_map<int, size_t> had_;  // by id: how many requests `waitFor` has given out

  std::thread thread_;  // last: it uses all the others
};

}  // namespace practice
