#include <SDL.h>

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/base/Log.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/platform/Application.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/services/Settings.h"
#include "engine/ui/EditBox.h"

namespace engine::window {
namespace {

constexpr SDL_FingerID kMouse = -1;

struct State {
  Options options;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  bool wasAway = false;
  std::vector<std::pair<SDL_FingerID, bool>> fingers;  // which ones are down; the place is the engine's number
  Weak<EditBox> typedInto;                             // what the keyboard is up for
  Weak<EditBox> returned;                              // whose return key waits for the text that SDL sends behind it
  bool wasEditing = false;                             // when the last finger came down
  bool hasSwiped = false;                              // the system has taken it, and it had found a box open
};

State& state() {
  static State instance;
  return instance;
}

bool fail(const char* what) {
  logf("window: %s (%s)", what, SDL_GetError());
  close();
  return false;
}

// Where nothing can be seen, the drivers that show nothing come forward by themselves.
bool hasDisplay() {
  const std::string driver = SDL_GetCurrentVideoDriver();
  return driver != "offscreen" && driver != "dummy";
}

Size surfaceSize() {
  int width = 0;
  int height = 0;
  SDL_GL_GetDrawableSize(state().window, &width, &height);
  return {static_cast<float>(width), static_cast<float>(height)};
}

// What is on the stage stays as it was laid out; the next scene fits.
void takeSurfaceSize() {
  const Size size = surfaceSize();
  if (size.width > 0 && size.height > 0) Director::get().setWindowSize(size);
}

// The phone has thrown the old one away, with all that was on the card.
void takeNewContext() {
  if (const SDL_GLContext current = SDL_GL_GetCurrentContext()) state().context = current;
  Renderer::get().contextLost();
}

// Else the phone ends the game.
void dropWhatNothingShows() {
  frames::removeUnused();
  textures::removeUnused();
}

int numberOf(SDL_FingerID finger) {
  const auto& fingers = state().fingers;
  const auto found = std::find(fingers.begin(), fingers.end(), std::pair(finger, true));
  return found == fingers.end() ? -1 : static_cast<int>(found - fingers.begin());
}

void down(SDL_FingerID finger, Vec2 location) {
  if (numberOf(finger) >= 0) return;
  state().wasEditing = EditBox::getOpened() != nullptr;
  state().hasSwiped = false;
  auto& fingers = state().fingers;
  const auto free = std::find_if(fingers.begin(), fingers.end(), [](const auto& entry) { return !entry.second; });
  const auto number = static_cast<int>(free - fingers.begin());
  if (free == fingers.end()) {
    fingers.emplace_back(finger, true);
  } else {
    *free = {finger, true};
  }
  Director::get().touchDown(number, location);
}

void move(SDL_FingerID finger, Vec2 location) {
  if (const int number = numberOf(finger); number >= 0) Director::get().touchMove(number, location);
}

void up(SDL_FingerID finger, Vec2 location, bool isCancelled = false) {
  const int number = numberOf(finger);
  if (number < 0) return;
  state().fingers[static_cast<size_t>(number)].second = false;
  isCancelled ? Director::get().touchCancel(number) : Director::get().touchUp(number, location);
}

// A finger that is down when the player leaves the app never comes up here.
void cancelTouches() {
  for (size_t i = 0; i < state().fingers.size(); ++i) {
    if (std::exchange(state().fingers[i].second, false)) Director::get().touchCancel(static_cast<int>(i));
  }
}

Vec2 mouseLocation(int x, int y) {
  int width = 0;
  int height = 0;
  SDL_GetWindowSize(state().window, &width, &height);
  const Size surface = surfaceSize();
  const float scale = width > 0 ? surface.width / static_cast<float>(width) : 1;
  return {static_cast<float>(x) * scale, surface.height - static_cast<float>(y) * scale};
}

Vec2 fingerLocation(const SDL_TouchFingerEvent& event) {
  const Size surface = surfaceSize();
  return {event.x * surface.width, (1 - event.y) * surface.height};
}

// The key of a swipe comes when the finger lifts, however long after the system has taken it.
void pressBack() {
  const bool hasClosedBox = std::exchange(state().hasSwiped, false);
  // At once: a keyboard that goes with the same press must not find it open.
  if (EditBox* box = EditBox::getOpened()) return box->close();
  if (!hasClosedBox) Director::get().backKey();
}

void pressKey(SDL_Keycode key) {
  EditBox* box = EditBox::getOpened();
  switch (key) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
      return pressBack();
    case SDLK_BACKSPACE:
      if (box) box->eraseBack();
      return;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      state().returned = box;
      return;
    default:
      return;
  }
}

// Of a pasted line that ends with a break, SDL sends the return key first and then the text.
void finishLine() {
  if (const Ptr<EditBox> box = std::exchange(state().returned, {}).lock()) box->pressReturn();
}

void handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
      return Director::get().end();
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button == SDL_BUTTON_LEFT) down(kMouse, mouseLocation(event.button.x, event.button.y));
      return;
    case SDL_MOUSEMOTION:
      return move(kMouse, mouseLocation(event.motion.x, event.motion.y));
    case SDL_MOUSEBUTTONUP:
      if (event.button.button == SDL_BUTTON_LEFT) up(kMouse, mouseLocation(event.button.x, event.button.y));
      return;
    case SDL_FINGERDOWN:
      return down(event.tfinger.fingerId, fingerLocation(event.tfinger));
    case SDL_FINGERMOTION:
      return move(event.tfinger.fingerId, fingerLocation(event.tfinger));
    case SDL_FINGERUP: {
      // The app's Java side tells so that the system took the touch for a gesture of its own.
      const bool isTaken = event.tfinger.pressure < 0;
      if (isTaken) state().hasSwiped = state().wasEditing;
      return up(event.tfinger.fingerId, fingerLocation(event.tfinger), isTaken);
    }
    case SDL_KEYDOWN:
      // Of the keys that are held down, only erasing goes on.
      if (!event.key.repeat || event.key.keysym.sym == SDLK_BACKSPACE) pressKey(event.key.keysym.sym);
      return;
    case SDL_TEXTINPUT:
      if (EditBox* box = EditBox::getOpened()) box->type(event.text.text);
      return;
    case SDL_WINDOWEVENT:
      if (event.window.event == SDL_WINDOWEVENT_MINIMIZED) goToBackground();
      if (event.window.event == SDL_WINDOWEVENT_RESTORED) comeToForeground();
      if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) takeSurfaceSize();
      return;
    case SDL_APP_WILLENTERBACKGROUND:
      return goToBackground();
    case SDL_APP_DIDENTERFOREGROUND:
      return comeToForeground();
    case SDL_APP_LOWMEMORY:
      return dropWhatNothingShows();
    case SDL_RENDER_DEVICE_RESET:
      return takeNewContext();
    default:
      return;
  }
}

// The phone's keyboard is up exactly while a box is being edited. When the player has put it away, the box closes.
// Each box has a text input of its own, which starts a frame after the last one's end: else the phone goes on with the
// last one's text.
void matchKeyboardAndEditBox() {
  const bool isUp = SDL_IsTextInputActive() == SDL_TRUE;
  const Ptr<EditBox> typedInto = state().typedInto.lock();
  if (!isUp && typedInto) typedInto->close();  // nothing when it is closed; its listener may open the next one
  EditBox* box = EditBox::getOpened();
  const bool isLeftOver = isUp && (!box || box != typedInto.get());
  state().typedInto = isLeftOver ? nullptr : box;
  if (isLeftOver) SDL_StopTextInput();
  if (box && !isUp) SDL_StartTextInput();
}

}  // namespace

bool isPhone() { return SDL_GetPlatform() == std::string_view("Android"); }

void setOptions(Options options) { state().options = std::move(options); }

const Options& getOptions() { return state().options; }

bool open() {
  State& s = state();
  if (s.context) return true;
  if (s.options.offscreen) {
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "offscreen", SDL_HINT_OVERRIDE);
    setenv("LIBGL_ALWAYS_SOFTWARE", "1", 0);
  } else {
    SDL_ResetHint(SDL_HINT_VIDEODRIVER);
  }
  SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
  SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // a key like any other: it doesn't end the game
  // A full screen would stay upright on a phone that is held so now.
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    logf("window: there is no display (%s)", SDL_GetError());
    return false;
  }
  if (!s.options.offscreen && !hasDisplay()) {
    log("window: there is no display");
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    return false;
  }
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  s.window = SDL_CreateWindow(s.options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              static_cast<int>(s.options.size.width), static_cast<int>(s.options.size.height),
                              // Only a full screen hides a phone's bars.
                              SDL_WINDOW_OPENGL | (isPhone() ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0));
  if (!s.window) return fail("can't be opened");
  s.context = SDL_GL_CreateContext(s.window);
  if (!s.context) return fail("has no OpenGL ES 2");
  SDL_GL_SetSwapInterval(0);  // the loop keeps the time
  SDL_StopTextInput();
  takeSurfaceSize();
  return true;
}

void close() {
  State& s = state();
  if (!s.context && !s.window) return;
  if (s.context) SDL_GL_DeleteContext(s.context);
  if (s.window) SDL_DestroyWindow(s.window);
  s.context = nullptr;
  s.window = nullptr;
  s.fingers.clear();
  s.typedInto.reset();
  Renderer::get().contextLost();
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool isOpen() { return state().context != nullptr; }

void pollEvents() {
  if (!isOpen()) return;
  SDL_Event event;
  while (isOpen() && SDL_PollEvent(&event)) handle(event);
  finishLine();
  if (isOpen()) matchKeyboardAndEditBox();
}

void goToBackground() {
  cancelTouches();
  if (Application* application = Application::get()) application->onBackground();
  settings::flush();  // the phone may end the app without a word
}

void comeToForeground() {
  state().wasAway = true;
  if (Application* application = Application::get()) application->onForeground();
}

bool hasScreenKeyboard() { return SDL_HasScreenKeyboardSupport() == SDL_TRUE; }

void showKeyboard() { SDL_StartTextInput(); }

bool wasAway() { return std::exchange(state().wasAway, false); }

void present() {
  if (!isOpen() || state().options.offscreen) return;  // off-screen, the frame stays where it was drawn
  SDL_GL_SwapWindow(state().window);
}

bool saveScreenshot(const std::string& pngPath) {
  if (!isOpen()) {
    logf("window: no picture %s, nothing is open", pngPath.c_str());
    return false;
  }
  Scene* scene = Director::get().getRunningScene();
  if (!state().options.offscreen && scene) {
    // A window's frame is gone once it is shown: draw it again.
    Renderer::get().beginFrame(surfaceSize());
    scene->visit(Renderer::get());
    Renderer::get().endFrame();
  }
  return Renderer::get().readPixels().savePng(pngPath);
}

}  // namespace engine::window
