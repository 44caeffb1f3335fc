/*
 * Remembers which request is to open a panel when its answer comes, so that a late, refused or
 * forgotten one opens nothing. One node on the main scene holds one message number at a time:
 * `awaitPanel` sets it, `takeAwaited` uses it up, and `passAwaited` hands the wait on to a second
 * request.
 */
#include <string>

#include "News.h"
#include "QNMainScene.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"

using namespace engine;

namespace {

constexpr int kAwaitedTag = 20110;        // no other child of the main scene has it
constexpr int64_t kLongestWait = 30'000;  // milliseconds; an answer may never come

// On the main scene: the request whose answer is to open a panel.
class Awaited : public Node {
 public:
  static Awaited* of(const QNMainScene* scene) { return scene ? scene->getChild<Awaited>(kAwaitedTag) : nullptr; }

  void await(int msgId) {
    // The observer of the previous request has to go first, or its refusal would forget the new
    // one.
    notifications::ignoreAll(this);
    notifications::observe(news::kRefused + std::to_string(msgId), {this, &Awaited::forget});
    msgId_ = msgId;
    until_ = clock::milliseconds() + kLongestWait;
  }

  bool take(int msgId) {
    if (msgId_ != msgId) return false;
    // Forgotten even when too late: a second answer with this number finds nothing.
    forget();
    return clock::milliseconds() < until_;
  }

  void forget() { msgId_ = 0; }

  void onExit() override {
    forget();
    Node::onExit();
  }

 private:
  int msgId_ = 0;
  int64_t until_ = 0;
};

}  // namespace

void hud::awaitPanel(int msgId) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (!Awaited::of(scene)) scene->addChild(make<Awaited>(), 0, kAwaitedTag);
  Awaited::of(scene)->await(msgId);
  scene->targetChosen = false;
}

bool hud::takeAwaited(int msgId) {
  Awaited* awaited = Awaited::of(QNMainScene::get());
  return awaited && awaited->take(msgId);
}

bool hud::passAwaited(int msgId, int nextId) {
  if (!takeAwaited(msgId)) return false;
  Awaited::of(QNMainScene::get())->await(nextId);
  return true;
}

void hud::forgetAwaited() {
  if (Awaited* awaited = Awaited::of(QNMainScene::get())) awaited->forget();
}
