#include <algorithm>
#include <utility>
#include <vector>

#include "News.h"
#include "QNMainScene.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"

using namespace engine;

namespace {

constexpr int kAwaitedTag = 20110;       // no other child of the main scene has it
constexpr int64_t kLongestWait = 10000;  // milliseconds; an answer may never come

// On the main scene: the request whose answer is to open a panel, and whether the player has turned to something else.
class Awaited : public Node {
 public:
  static Awaited* of(const QNMainScene& scene) { return scene.getChild<Awaited>(kAwaitedTag); }

  void await(int msgId) {
    notifications::ignoreAll(this);
    notifications::observe(news::kRefused + std::to_string(msgId), {this, &Awaited::forget});
    scheduleUpdate();
    msgId_ = msgId;
    until_ = clock::milliseconds() + kLongestWait;
    open_ = listWindows();
  }

  bool take(int msgId) {
    watch();
    if (msgId_ != msgId) return false;
    forget();
    return clock::milliseconds() < until_;
  }

  void onExit() override {
    forget();
    Node::onExit();
  }
  void update(float /*seconds*/) override { watch(); }

 private:
  void forget() { msgId_ = 0; }

  void watch() {
    std::vector<int> now = listWindows();
    if (std::ranges::any_of(now, [this](int tag) { return std::ranges::count(open_, tag) == 0; })) forget();
    open_ = std::move(now);
  }

  // The login award opens by itself when the player comes back to the town.
  std::vector<int> listWindows() const {
    std::vector<int> tags;
    for (const Ptr<Node>& child : getParent()->getChildren()) {
      const int tag = child->getTag();
      if (hud::isWindow(*child) && !hud::isAside(tag) && tag != panelTags::kLoginAward) tags.push_back(tag);
    }
    return tags;
  }

  int msgId_ = 0;
  int64_t until_ = 0;
  std::vector<int> open_;  // by their tags
};

}  // namespace

void hud::awaitPanel(int msgId) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (!Awaited::of(*scene)) scene->addChild(make<Awaited>(), 0, kAwaitedTag);
  Awaited::of(*scene)->await(msgId);
}

bool hud::takeAwaited(int msgId) {
  const QNMainScene* scene = QNMainScene::get();
  Awaited* awaited = scene ? Awaited::of(*scene) : nullptr;
  return awaited && awaited->take(msgId);
}
