/*
 * Runs both servers on a thread of their own and lets a test steer them from another. Orders from
 * the test go through `call`, which runs them on the server's thread and waits, so world, server
 * and `answers_` need no lock. What flows back, requests and complaints, is kept under `mutex_`,
 * and `came_` wakes a test that sits in `waitFor`.
 */
#include "practice/server/Script.h"

#include <algorithm>
#include <chrono>
#include <future>
#include <utility>

#include "practice/server/Feature.h"
#include "practice/server/handlers/Chat.h"

using namespace Quen::Msg;

namespace practice {

// Opens the ports and sets the hooks before the thread starts, so a client can connect as soon as
// the constructor returns.
Script::Script() : server_(world_), centerPort_(server_.listen(centerServer)), gamePort_(server_.listen(gameServer())) {
  for (SvrDesc& server : *world_.center.servers.mutable_svrs()) server.set_svrport(gamePort_);
  world_.of<Chatter>().quiet = true;  // no line that a test hasn't asked for
  server_.listener = [this](const CltMsg& request, Reply& reply) { return hear(request, reply); };
  server_.onComplaint = [this](const std::string& line) {
    const std::lock_guard lock(mutex_);
    complaints_.push_back(line);
  };
  thread_ = std::thread([this] { server_.run(); });
}

Script::~Script() {
  server_.stop();
  thread_.join();
}

// Runs on the server's thread; true keeps the usual handler from running. The lock is released
// before the test's own handler is called, so that one may use `getRequests` without blocking
// itself.
bool Script::hear(const CltMsg& request, Reply& reply) {
  {
    const std::lock_guard lock(mutex_);
    requests_.push_back(request);
  }
  came_.notify_all();
  const auto answer = answers_.find(request.msghead().msgid());
  if (answer == answers_.end()) return false;
  answer->second(request, world_, reply);
  return true;
}

void Script::answer(int msgId, Handler handler) {
  call([&] { answers_[msgId] = std::move(handler); });
}

// Uses the same hook as `retell`, so the later of the two replaces the earlier.
void Script::tamper(std::function<void(SvrMsg&)> change) {
  if (!change) return retell({});
  retell([change = std::move(change)](std::deque<SvrMsg>& messages) { std::ranges::for_each(messages, change); });
}

void Script::retell(std::function<void(std::deque<SvrMsg>&)> change) {
  call([&] { server_.onReply = std::move(change); });
}

void Script::delay(int milliseconds) {
  call([&] { server_.setDelay(milliseconds); });
}

void Script::shuffle(uint32_t seed) {
  call([&] { server_.shuffle(seed); });
}

std::optional<CltMsg> Script::waitFor(int msgId, int milliseconds) {
  const CltMsg* found = nullptr;
  const auto look = [&] {
    // Counts down over requests of this id only: if one has been given out, the first match is
    // skipped and the second taken. A timeout leaves `had_` as it is.
    size_t before = had_[msgId];
    for (const CltMsg& request : requests_) {
      if (request.msghead().msgid() != msgId || before-- > 0) continue;
      found = &request;
      return true;
    }
    return false;
  };
  std::unique_lock lock(mutex_);
  if (!came_.wait_for(lock, std::chrono::milliseconds(milliseconds), look)) return {};
  ++had_[msgId];
  return *found;
}

std::vector<CltMsg> Script::getRequests() {
  const std::lock_guard lock(mutex_);
  return requests_;
}

void Script::forgetRequests() {
  const std::lock_guard lock(mutex_);
  requests_.clear();
  // The counts refer to places in `requests_`, so they must go with it.
  had_.clear();
}

std::vector<std::string> Script::getComplaints() {
  const std::lock_guard lock(mutex_);
  return complaints_;
}

void Script::holdClock(int64_t milliseconds) {
  call([&] { server_.holdClock(milliseconds); });
}

uint64_t Script::pass(int64_t milliseconds) {
  uint64_t sent = 0;
  call([&] { sent = server_.pass(milliseconds); });
  return sent;
}

void Script::push(const SvrMsg& message) {
  call([&] { server_.send(server_.getNewestClient(), message); });
}

void Script::push(int msgId, const std::function<void(SvrMsgBody&)>& fill) {
  SvrMsg message;
  message.mutable_msghead()->set_msgid(msgId);
  message.mutable_msghead()->set_msgact(msgId);
  if (fill) fill(*message.mutable_msgbody());
  push(message);
}

void Script::pushBytes(std::string bytes) {
  call([&] { server_.sendBytes(server_.getNewestClient(), bytes); });
}

void Script::stall() {
  call([this] { server_.setStalled(true); });
}

void Script::resume() {
  call([this] { server_.setStalled(false); });
}

void Script::hangUp() {
  call([this] { server_.hangUp(server_.getNewestClient()); });
}

void Script::change(const std::function<void(World&)>& change) {
  call([&] { change(world_); });
}

void Script::act(const std::function<void(World&, Reply&)>& action) {
  call([&] {
    // Hands its messages to the server when this function ends, before `act` returns.
    Reply reply(server_, server_.getNewestClient(), 0);
    action(world_, reply);
  });
}

// The references stay valid because the caller waits. Called on the server's thread itself, as
// from a handler, it would wait for ever.
void Script::call(const std::function<void()>& function) {
  std::promise<void> done;
  server_.post([&] {
    function();
    done.set_value();
  });
  done.get_future().wait();
}

}  // namespace practice
