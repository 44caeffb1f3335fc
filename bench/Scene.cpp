#include <GLES2/gl2.h>
#include <benchmark/benchmark.h>

#include <cmath>

#include "Allocations.h"
#include "engine/draw/Label.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "support/Pictures.h"

// What a frame costs before the graphics card gets it: visiting, sorting, transforming and batching.
// Unless a surface is open, nothing is drawn.

namespace {

using namespace engine;

constexpr int kSheets = 20;

void drawFrame(Node& scene) {
  Renderer& renderer = Renderer::get();
  renderer.beginFrame({1280, 720});
  scene.visit(renderer);
  renderer.endFrame();
}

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

  void draw() { drawFrame(*scene_); }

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

// The same really drawn, off the screen.
void drawnSprites(benchmark::State& state) {
  const Surface surface;
  const ReleasePool pool;
  Crowd crowd(2000, state.range(0) != 0);
  int frame = 0;
  for (; frame < 20; ++frame) crowd.walk(frame);
  for (int i = 0; i < 2; ++i) crowd.draw();
  glFinish();
  for (auto _ : state) {
    crowd.walk(frame++);
    crowd.draw();
    glFinish();
  }
  state.counters["draw calls"] = Renderer::get().countDrawCalls();
}
BENCHMARK(drawnSprites)->ArgName("mixed")->Arg(0)->Arg(1)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

// A frame of few large pictures: a background, a veil, a window.
void drawnPictures(benchmark::State& state) {
  const Surface surface;
  const ReleasePool pool;
  const Ptr<Scene> scene = Scene::create();
  for (const int width : {1280, 1280, 900, 400}) {
    const Image picture{width, 720, std::vector<uint8_t>(static_cast<size_t>(width) * 720 * 4, 200)};
    Sprite* sprite = Sprite::createWithTexture(Texture::create(picture));
    sprite->setPosition(640, 360);
    scene->addChild(sprite);
  }
  for (auto _ : state) {
    drawFrame(*scene);
    glFinish();
  }
}
BENCHMARK(drawnPictures)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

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
