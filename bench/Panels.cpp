#include <GLES2/gl2.h>
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <ctime>

#include "engine/base/Log.h"
#include "engine/platform/Application.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "support/game/Openers.h"
#include "support/game/PlayTest.h"

// What the advanced role's town costs: a frame with the whole HUD and a crowd, opening each panel, and what opening
// them all again and again leaves in memory.

namespace {

using engine::Director;

double threadMilliseconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) / 1e6;
}

// A test gives the log back to standard error when it ends.
struct QuietAfterwards {
  ~QuietAfterwards() { engine::setLogPrinted(false); }
};

class Playing : QuietAfterwards, public PlayTest {
 public:
  Playing() {
    engine::setLogListener(nullptr);  // its lines would count as memory
    enterAdvanced();
    Director::get().setFramesDrawn(true);
    step();
    finishFrame();
  }
  ~Playing() override { TearDown(); }
  using PlayTest::server;
  using PlayTest::town;

  // The longest of the frames in which the panel opens and gets its answers, as the main thread feels it.
  double open(const Opener& opener) {
    double longest = 0;
    for (int frame = 0; frame < 3; ++frame) {
      const double begin = threadMilliseconds();
      if (frame == 0) opener.open(*town());
      step(0.15);
      longest = std::max(longest, threadMilliseconds() - begin);
      finishFrame();
    }
    return longest;
  }
  bool close() {  // false when nothing was open
    const bool wasOpen = town()->getOpenedViewerTag() != 0 || town()->getChildByTag(panelTags::kRecharge);
    town()->closeAllLayerOnMainScene();
    town()->closeViewerByTag(panelTags::kRecharge);
    step();
    finishFrame();
    return wasOpen;
  }

 private:
  void TestBody() override {}
  // As showing it on a display would. Frames that pile up make the driver take new memory for each.
  static void finishFrame() {
    if (engine::window::isOpen()) glFinish();
  }
};

// Really drawn: reading pictures, painting texts and bringing both to the card count; filling the pixels, which the
// card or its stand-in does beside the main thread, doesn't.
void OpenPanel(benchmark::State& state) {
  const Opener& opener = openers[state.range(0)];
  const Surface surface;
  Playing game;
  state.SetLabel(opener.name);
  state.counters["firstMs"] = game.open(opener);
  if (!game.close()) return state.SkipWithError("it doesn't open");
  for (auto _ : state) {
    state.SetIterationTime(game.open(opener) / 1e3);
    game.close();
  }
}
BENCHMARK(OpenPanel)
    ->DenseRange(0, std::size(openers) - 1)
    ->Iterations(10)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond);

void OpenEveryPanelTwentyTimes(benchmark::State& state) {
  Playing game;
  const auto round = [&game] {
    for (const Opener& opener : openers) {
      game.open(opener);
      game.close();
    }
    game.server.forgetRequests();  // its memory is not the game's
    return static_cast<double>(mallinfo2().uordblks) / 1e6;
  };
  const double first = round();
  double last = first;
  for (auto _ : state) last = round();
  state.counters["firstMB"] = first;
  state.counters["grownMB"] = last - first;
}
BENCHMARK(OpenEveryPanelTwentyTimes)->Iterations(19)->Unit(benchmark::kMillisecond);

// Each player gets a new target as soon as the last one is reached. Nothing goes to a card.
void FrameWithWalkingPlayers(benchmark::State& state) {
  const Playing game;
  std::vector<QNStageObjectPlayer*> others;
  for (int i = 0; i < state.range(0); ++i) {
    QNOnePlayerInfo player;
    player.playerId = static_cast<uint32_t>(30000 + i);
    player.info.set_name("过客" + std::to_string(i));
    player.info.set_occupation(static_cast<uint32_t>(1 + i % 4));
    player.info.set_sex(static_cast<uint32_t>(1 + i % 2));
    player.info.set_level(10);
    player.info.mutable_position()->set_x(static_cast<uint32_t>(100 + i * 6));
    player.info.mutable_position()->set_y(300);
    others.push_back(game.town()->getPlayerPlayerObject(player));
  }
  unsigned turn = 0;
  for (auto _ : state) {
    for (QNStageObjectPlayer* other : others) {
      if (other->isWalking()) continue;
      game.town()->otherPlayerRunto(other, {static_cast<float>(100 + ++turn * 977 % 1200), 330});
    }
    Director::get().step(1.0 / 60);
  }
}
BENCHMARK(FrameWithWalkingPlayers)->Arg(200)->Iterations(800)->Unit(benchmark::kMicrosecond);  // before the menus fold

}  // namespace
