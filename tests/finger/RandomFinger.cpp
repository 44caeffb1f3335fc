// A finger without a plan plays the game. Nothing may crash or leak, and from wherever it stops, taps lead
// back to the town. For a longer run: QUEN_SEEDS=40 QUEN_MOVES=3000 ./check finger

#include <cstdlib>
#include <random>
#include <set>

#include "QNMessageBox.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/MenuItem.h"
#include "engine/ui/TableView.h"
#include "module/gameHelper/settings/QNSetup.h"
#include "module/model/QNSocketController.h"
#include "support/game/PlayTest.h"

using namespace engine;

namespace {

constexpr uint32_t kCopyGate = 1000005;

int setting(const char* name, int usual) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : usual;
}

class RandomFinger : public PlayTest, public testing::WithParamInterface<int> {
 protected:
  RandomFinger() : PlayTest(GetParam() % 2 ? Size{1280, 720} : Size{1280, 960}), dice_(GetParam()) {}

  void move() {
    const size_t kind = roll(100);
    if (EditBox::getOpened() && kind < 70) {
      typeSomething();
    } else if (kind < 64) {
      tap(aim());
    } else if (kind < 72) {
      tapTwice();
    } else if (kind < 80) {
      tap(anywhere());
    } else if (kind < 88) {
      drag(aim(), roll(2) ? aim() : anywhere(), 0.1);
    } else if (kind < 92) {
      holdAndDrag();
    } else if (kind < 95) {
      back();
    } else if (kind < 96 && isInTown()) {
      model->runToStageObj(kCopyGate);  // too far for chance
      skip(8);
    } else {
      skip(static_cast<double>(roll(6)));
    }
    rest();
  }

  // Mostly in what lies in front.
  Vec2 aim() {
    std::vector<Vec2> targets;
    for (const Node* part : partsOfTheScreen()) {
      collect(part, targets);
      if (!targets.empty() && roll(4) > 0 && part->getZ() > QNMenuController::kHudZ) break;
    }
    return targets.empty() ? anywhere() : targets[roll(targets.size())];
  }

  // It stays in the game: the question whether to leave it, and the settings with their ways out, are closed at once.
  void rest() {
    Director::get().setFramesDrawn(true);
    step(0.05 + static_cast<double>(roll(4)) * 0.2);
    Director::get().setFramesDrawn(false);
    if (Node* front = QNModel::getFrontLayer()) front->removeChildByTag(QNModel::kExitBoxTag);
    if (QNSetup* setup = panel<QNSetup>()) setup->remove();
  }

  static bool isInTown() {
    return town() && town()->isOnStage() && town()->checkIfNormalScene() && !box() &&
           std::ranges::none_of(town()->getChildren(), [](const Ptr<Node>& child) {
             return panelTags::isPanel(child->getTag()) || child->getTag() == panelTags::kRecharge;
           });
  }

  size_t roll(size_t sides) { return dice_() % sides; }

 private:
  Vec2 anywhere() {
    const Size window = Director::get().getWindowSize();
    return {static_cast<float>(roll(static_cast<size_t>(window.width))),
            static_cast<float>(roll(static_cast<size_t>(window.height)))};
  }

  // The foremost first.
  static std::vector<const Node*> partsOfTheScreen() {
    std::vector<const Node*> parts;
    for (const Ptr<Node>& layer : stage()->getChildren()) {
      for (const Ptr<Node>& part : layer->getChildren()) parts.push_back(part.get());
    }
    std::ranges::reverse(parts);
    return parts;
  }

  // A layer that takes touches may be a grid with many things on it.
  static int countTargets(const Node* node) {
    if (const auto* item = dynamic_cast<const MenuItem*>(node)) return item->isEnabled() ? 1 : 0;
    if (dynamic_cast<const TableCell*>(node)) return 1;
    const auto* layer = dynamic_cast<const Layer*>(node);
    if (!layer || !layer->isTouchEnabled() || dynamic_cast<const QNMenu*>(node)) return 0;
    const float width = layer->getContentSize().width;
    return width < 200 ? 1 : width < 800 ? 6 : 0;
  }

  void collect(const Node* node, std::vector<Vec2>& targets) {
    if (!node->isVisible()) return;
    const Rect window{{}, Director::get().getWindowSize()};
    const Rect box = node->getContentBox();
    const auto within = [this](float length) { return length * static_cast<float>(10 + roll(80)) / 100; };
    for (int count = countTargets(node); count > 0; --count) {
      const Vec2 point = node->toWindow(box.origin + Vec2{within(box.size.width), within(box.size.height)});
      if (window.contains(point) && node->canBeSeenAt(point)) targets.push_back(point);
    }
    for (const Ptr<Node>& child : node->getChildren()) collect(child.get(), targets);
  }

  void tapTwice() {
    const Vec2 point = aim();
    tap(point);
    step(roll(2) ? 0.02 : 0.12);
    tap(point);
  }

  void holdAndDrag() {
    press(aim());
    skip(0.7);
    moveTo(aim());
    release();
  }

  void typeSomething() {
    static const std::string texts[] = {"7",           "0",       "-5", "99999999999", "云中鹤",
                                        "对小莲说:好", "%s%n#g1", " ",  ":",           std::string(300, 'w')};
    type(texts[roll(std::size(texts))]);
    if (EditBox* open = EditBox::getOpened()) open->pressReturn();
  }

  std::minstd_rand dice_;
};

TEST_P(RandomFinger, BreaksNothingAndFindsBackToTheTown) {
  // Every third has the guide and the story before it.
  GetParam() % 3 == 0 ? enterNew() : enterAdvanced();
  for (int moves = setting("QUEN_MOVES", 400); moves > 0; --moves) {
    move();
    ASSERT_TRUE(model->socketController->isConnected());
    ASSERT_FALSE(Director::get().hasEnded());
  }
  for (int taps = 0; taps < 1500 && !isInTown(); ++taps) {
    tap(aim());
    rest();
  }
  EXPECT_TRUE(isInTown()) << testing::PrintToString(textsOf(stage()));
  EXPECT_EQ(server.getComplaints(), std::vector<std::string>());
  if (std::getenv("QUEN_SEEDS")) {
    for (const std::string& line : log.getTroubles()) std::cout << "trouble: " << line << "\n";
    const std::vector<int> ids = sentIds();
    for (const int id : std::set(ids.begin(), ids.end())) std::cout << "sent: " << id << "\n";
  }
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomFinger, testing::Range(1, 1 + setting("QUEN_SEEDS", 4)));

}  // namespace
