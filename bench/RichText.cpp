#include <benchmark/benchmark.h>

#include "engine/platform/Application.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/common/text/QNRichText.h"

// What a line of the chat costs from the server's text to its picture in the chat panel: one as people write them, one
// of characters that the game has never shown, and two that somebody made to hurt.

namespace {

using namespace engine;

constexpr int kCharacters = 100;

// Chinese characters in turn; all of them are thousands.
std::string nextCharacter() {
  static unsigned last = 0;
  const unsigned character = 0x4e00 + ++last % 20000;
  return {static_cast<char>(0xe0 | character >> 12), static_cast<char>(0x80 | (character >> 6 & 0x3f)),
          static_cast<char>(0x80 | (character & 0x3f))};
}

std::string usualText() {
  std::string text = "#FFD700[世界]#FFFFFF";
  for (int i = 0; i < kCharacters / 10; ++i) text += "今晚八点在桃花坞集合";
  return text;
}

std::string newText() {
  std::string text;
  for (int i = 0; i < kCharacters; ++i) text += nextCharacter();
  return text;
}

// Another size, colour, shadow and stroke for each character.
std::string hostileText() {
  std::string text = "#w";
  for (int i = 0; i < kCharacters; ++i) {
    text +=
        "#s" + std::to_string(8 + i * 31 % 57) + "#k" + std::to_string(i % 10) + "FF00" + std::to_string(10 + i % 90);
    text += nextCharacter() + "#k";
  }
  return text;
}

// 10 KB that go round and round the sizes, with a stroke.
std::string longText() {
  std::string text = "#k2FF0000";
  for (int i = 0; text.size() < 10'000; ++i) text += "#s" + std::to_string(8 + i % 57) + nextCharacter();
  return text;
}

void run(benchmark::State& state, std::string (*write)()) {
  constexpr Size kArea{880, 120};
  window::setOptions({{1280, 720}, true, "bench"});
  if (!window::open()) return state.SkipWithError("no surface");
  Scene* scene = Scene::create();
  Director::get().runScene(scene);
  Director::get().step(0);
  for (auto _ : state) {
    const std::string text = write();
    scene->removeAllChildren();
    QNRichText::createChatLine(text, 22, kArea);  // tells the row's height
    scene->addChild(QNRichText::createChatLine(text, 22, kArea));
    Director::get().step(1.0 / 60);
  }
  Director::get().shutdown();
  window::close();
}

BENCHMARK_CAPTURE(run, Usual, usualText)->Name("ChatLine/Usual")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, New, newText)->Name("ChatLine/New")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, Hostile, hostileText)->Name("ChatLine/Hostile")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(run, Long, longText)->Name("ChatLine/Long")->Unit(benchmark::kMillisecond);

}  // namespace
