#pragma once

#include <string>

#include "engine/base/Geometry.h"

namespace engine {

// The game's side of the program's life. There is one; `run` opens the window, calls onLaunch and loops until
// the director ends, then the object is destroyed by whoever made it.
class Application {
 public:
  Application();
  virtual ~Application();
  static Application* get();

  virtual bool onLaunch() = 0;      // false: end at once
  virtual void onBackground() = 0;  // the player left the app
  virtual void onForeground() = 0;

  int run();
};

// The one surface the game draws to: a window, or nothing visible with the same pixels.
namespace window {

bool isPhone();

struct Options {
  Size size{1280, 720};
  bool offscreen = false;
  std::string title;
};

void setOptions(Options options);  // before it opens
const Options& getOptions();
bool open();  // false and a log line when there is no display
void close();
bool isOpen();
// Window events → director and application. Called by the loop.
void pollEvents();
// The player leaves the app, and comes back: the window tells by itself, or the app's Java side does. Main thread.
void goToBackground();
void comeToForeground();
bool wasAway();  // true once after the player came back to the app: the time in between is none of the game's
void present();
bool saveScreenshot(const std::string& pngPath);  // of the last frame drawn
// A phone's keyboard covers the lower half of the window. It comes and goes with the edit box that is open.
bool hasScreenKeyboard();
void showKeyboard();  // once more: the player may have put it away without a word

}  // namespace window
}  // namespace engine
