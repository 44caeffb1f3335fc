#include "engine/base/Notifications.h"

#include <unordered_map>
#include <vector>

namespace engine::notifications {
namespace {

struct Observer {
  Callback<Ref*> call;
  Weak<Ref> object;
  bool anyObject = true;
  bool gone = false;

  // The object is compared only while it lives: another one may stand at its address later.
  bool isFor(const Ref* wanted) const { return wanted ? object.get() == wanted : anyObject; }
  bool hears(const Ref* posted) const { return !gone && (anyObject || (posted && isFor(posted))); }
  bool isOver() const { return gone || !call || (!anyObject && !object); }
};

// Observers that leave during a post are only marked, so that the walk keeps its place.
struct Board {
  std::unordered_map<std::string, std::vector<Observer>> observers;
  int posting = 0;
  bool untidy = false;

  void tidy() {
    if (posting > 0) {
      untidy = true;
      return;
    }
    untidy = false;
    for (auto& entry : observers) {
      std::erase_if(entry.second, [](const Observer& observer) { return observer.isOver(); });
    }
    std::erase_if(observers, [](const auto& entry) { return entry.second.empty(); });
  }
};

Board& board() {
  static Board& instance = *new Board;  // outlives every static object that might still speak to it
  return instance;
}

void markGone(std::vector<Observer>& observers, const Ref* target) {
  for (Observer& observer : observers) {
    if (observer.call.isBoundTo(target)) observer.gone = true;
  }
}

}  // namespace

void observe(const std::string& name, Callback<Ref*> call, Ref* object) {
  if (!call) return;
  std::vector<Observer>& observers = board().observers[name];
  for (const Observer& known : observers) {
    if (!known.isOver() && known.call == call && known.isFor(object)) return;
  }
  observers.push_back({std::move(call), Weak<Ref>(object), object == nullptr});
}

void ignore(const std::string& name, const Ref* target) {
  const auto found = board().observers.find(name);
  if (found == board().observers.end()) return;
  markGone(found->second, target);
  board().tidy();
}

void ignoreAll(const Ref* target) {
  for (auto& entry : board().observers) markGone(entry.second, target);
  board().tidy();
}

void post(const std::string& name, Ref* object) {
  const auto found = board().observers.find(name);
  if (found == board().observers.end()) return;
  const Ptr<Ref> held(object);
  std::vector<Observer>& observers = found->second;  // stays in place: nothing is erased while a post runs
  ++board().posting;
  const size_t count = observers.size();  // who comes during the post hears the next one
  for (size_t i = 0; i < count; ++i) {
    if (!observers[i].hears(object)) continue;
    const Callback<Ref*> call = observers[i].call;
    call(object);
    if (!call) board().untidy = true;
  }
  if (--board().posting == 0 && board().untidy) board().tidy();
}

void clear() {
  for (auto& entry : board().observers) {
    for (Observer& observer : entry.second) observer.gone = true;
  }
  board().tidy();
}

}  // namespace engine::notifications
