#include "engine/platform/Application.h"

#include <atomic>
#include <chrono>
#include <clocale>
#include <thread>

#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/services/Audio.h"
#include "engine/services/Http.h"
#include "engine/services/Settings.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;

std::atomic<Application*> theApplication = nullptr;  // the surface may be made anew on another thread

// Frames at the director's interval. Each is told the time that really passed since the one before.
void loop() {
  Director& director = Director::get();
  Clock::time_point last = Clock::now();
  Clock::time_point next = last;
  while (!director.hasEnded()) {
    window::pollEvents();
    const Clock::time_point now = Clock::now();
    if (window::wasAway()) last = now;
    const Scene* before = director.getRunningScene();
    director.step(Seconds(now - last).count());
    if (director.isAnimating()) window::present();
    // What a new scene took to build is not time that passed in it.
    last = director.getRunningScene() == before ? now : Clock::now();
    next += std::chrono::duration_cast<Clock::duration>(Seconds(director.getFrameInterval()));
    const Clock::time_point done = Clock::now();
    if (next < done) {
      next = done;  // late: go on from here instead of hurrying after
    } else {
      std::this_thread::sleep_until(next);
    }
  }
}

}  // namespace

Application::Application() { theApplication = this; }

Application::~Application() {
  if (theApplication == this) theApplication = nullptr;
}

Application* Application::get() { return theApplication; }

int Application::run() {
  std::setlocale(LC_NUMERIC, "C");  // Java takes over the player's, and files write 0.5, not 0,5
  if (!window::open()) return 1;
  const bool launched = onLaunch();
  if (launched) {
    loop();
  } else {
    log("application: the game did not start");
  }
  http::shutdown();
  Director::get().shutdown();
  audio::shutdown();
  settings::flush();
  window::close();
  return launched ? 0 : 1;
}

}  // namespace engine
