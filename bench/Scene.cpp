#include <benchmark/benchmark.h>

#include <cmath>

#include "Allocations.h"
#include "engine/draw/Label.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

// What a frame costs before the graphics card gets it: visiting, sorting, transforming and batching.
// No window is open, so nothing is drawn.

namespace {

using namespace engine;

constexpr int kSheets = 20;

// Figures that walk about and stand before one another by their height, as on the town's map: either all mixed, so that
// nearly each is of another sheet than the one before, or those of a sheet together.
class Crowd {
 public:
  Crowd(int count, bool mixed) : scene_(Scene::create()), mixed_(mixed) {
    const Image picture{64, 64, std::vector<uint8_t>(64 * 64 * 4, 255)};
    for (int i = 0; i < kSheets; ++i) sheets_.emplace_back(Texture::create(picture));
    for (int i = 0; i < count; ++i) {
      Sprite* figure = Sprite::createWithTexture(sheets_[static_cast<size_t>(i * kSheets / count)].get());
      figures_.push_back(figure);
      scene_->addChild(figure);
    }
  }

  void walk(int frame) {
    for (size_t i = 0; i < figures_.size(); ++i) {
      const float phase = static_cast<float>(frame) * 0.02f + static_cast<float>(i);
      const Vec2 place{640 + 500 * std::sin(phase), 360 + 250 * std::cos(phase * 1.3f)};
      figures_[i]->setPosition(place);
      // Each tenth frame a figure takes its new place in the order.
      if (i % 10 != static_cast<size_t>(frame) % 10) continue;
      const size_t sheet = i * kSheets / figures_.size();
      figures_[i]->setZ(static_cast<int>(720 - place.y) + (mixed_ ? 0 : static_cast<int>(sheet) * 1000));
    }
  }

  void draw() {
    Renderer& renderer = Renderer::get();
    renderer.beginFrame({1280, 720});
    scene_->visit(renderer);
    renderer.endFrame();
  }

 private:
  Ptr<Scene> scene_;
  bool mixed_;
  std::vector<Ptr<Texture>> sheets_;
  std::vector<Sprite*> figures_;
};

void movingSprites(benchmark::State& state) {
  const ReleasePool pool;
  Crowd crowd(static_cast<int>(state.range(0)), state.range(1) != 0);
  int frame = 0;
  for (; frame < 20; ++frame) {  // until all buffers have grown
    crowd.walk(frame);
    crowd.draw();
  }
  const long before = countAllocations();
  for (auto _ : state) {
    crowd.walk(frame++);
    crowd.draw();
  }
  state.counters["allocations"] =
      benchmark::Counter(static_cast<double>(countAllocations() - before), benchmark::Counter::kAvgIterations);
  state.counters["draw calls"] = Renderer::get().countDrawCalls();
}
BENCHMARK(movingSprites)
    ->ArgNames({"sprites", "mixed"})
    ->Args({2000, 0})
    ->Args({2000, 1})
    ->Unit(benchmark::kMicrosecond);

// A chat line or a row of a list: a text not seen before.
void newText(benchmark::State& state) {
  const ReleasePool pool;
  int number = 0;
  for (auto _ : state) {
    const ReleasePool frame;
    benchmark::DoNotOptimize(Label::create("获得经验 " + std::to_string(number++), "Arial", 20));
  }
}
BENCHMARK(newText)->Unit(benchmark::kMicrosecond);

}  // namespace
