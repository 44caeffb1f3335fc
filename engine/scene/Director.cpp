/*
 * Runs the game one frame at a time through step(). Calls from outside leave their wishes in the
 * shared State: scene requests fill one slot, input goes into a queue, and functions from other
 * threads into a list behind a mutex. step() takes these up in a fixed order, so that a scene
 * change waits until timers and actions have run. shutdown() empties the state again and, when
 * asked inside a frame, is put off to its end.
 */
#include "engine/scene/Director.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Notifications.h"
#include "engine/draw/Label.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/SpriteFrame.h"
#include "engine/scene/ActionRunner.h"
#include "engine/scene/Layer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Timers.h"
#include "engine/scene/TouchWalk.h"
#include "engine/ui/EditBox.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/Widget.h"

namespace engine {
namespace {

constexpr Size kDefaultWindow{1280, 720};
constexpr double kDefaultInterval = 1.0 / 60;

struct InputEvent {
  enum class Kind { Down, Move, Up, Cancel, Back } kind;
  int finger = 0;
  Vec2 location;
};

enum class Change { None, Replace, Push, Pop, PopToRoot };

// The leaving scene under growing black, then the running one under black that goes.
struct Fade {
  Ptr<Scene> leaving;
  double seconds = 0;
  double elapsed = 0;

  bool isOn() const { return seconds > 0; }
  bool isFirstHalf() const { return elapsed * 2 < seconds; }
  // Rises to 255 at the middle and falls back: with seconds 2, elapsed 0.5 gives 127, elapsed 1
  // gives 255 and elapsed 1.5 gives 127 again. It divides by seconds, so ask only while isOn().
  uint8_t blackness() const {
    const double fraction = std::clamp(elapsed / seconds, 0.0, 1.0);
    return static_cast<uint8_t>(255 * (fraction < 0.5 ? fraction * 2 : 2 - fraction * 2));
  }
};

}  // namespace

struct Director::State {
  Size window = kDefaultWindow;
  double interval = kDefaultInterval;
  bool animating = true;
  bool framesDrawn = true;
  bool ended = false;
  bool stepping = false;
  bool shutdownAsked = false;  // from inside a frame

  // Holds a scene at most once: changeScene() refuses to push one that is here, and moves it when
  // it is the target of a replace.
  std::vector<Ptr<Scene>> scenes;  // the running one is the last
  Change change = Change::None;
  Ptr<Scene> next;
  float nextFade = 0;
  Fade fade;

  Timers timers;
  ActionRunner actions;
  TouchWalk touches;
  std::vector<InputEvent> input;
  std::vector<Weak<Layer>> keyLayers;

  std::atomic<std::thread::id> mainThread = std::this_thread::get_id();
  std::mutex callsMutex;
  std::vector<std::function<void()>> calls;

  // One slot, not a queue: a push followed by a pop in the same frame leaves just the pop, and the
  // pushed scene is let go.
  void ask(Change wanted, Scene* scene, float fadeSeconds = 0) {
    change = wanted;
    next = scene;
    nextFade = fadeSeconds;
  }
  Scene* running() const { return scenes.empty() ? nullptr : scenes.back().get(); }

  void runCalls();
  void deliverInput();
  void deliver(const InputEvent& event);
  void deliverBackKey();
  void changeScene();
  void leave(bool forGood);
  void advanceFade(double seconds);
  void draw();
};

Director& Director::get() {
  static Director& instance = *new Director;  // outlives every static object that might still speak to it
  return instance;
}

Director::Director() : state_(new State) {}
Director::~Director() { delete state_; }

Timers& Timers::get() { return static_cast<Timers&>(Director::get().getScheduler()); }
ActionRunner& ActionRunner::get() { return Director::get().state_->actions; }

Scheduler& Director::getScheduler() { return state_->timers; }
TouchDispatcher& Director::getTouchDispatcher() { return state_->touches; }

Size Director::getWindowSize() const { return state_->window; }
void Director::setWindowSize(Size size) { state_->window = size; }

// --- scenes

void Director::runScene(Scene* scene) { replaceScene(scene); }

void Director::replaceScene(Scene* scene) { fadeToScene(scene, 0); }

void Director::fadeToScene(Scene* scene, float seconds) {
  if (!scene) return log("there is no scene to go to: the running one stays");
  state_->ask(Change::Replace, scene, seconds);
}

void Director::pushScene(Scene* scene) {
  if (!scene) return log("there is no scene to go to: the running one stays");
  state_->ask(Change::Push, scene);
}

void Director::popScene() { state_->ask(Change::Pop, nullptr); }
void Director::popToRootScene() { state_->ask(Change::PopToRoot, nullptr); }
Scene* Director::getRunningScene() const { return state_->running(); }
bool Director::isFading() const { return state_->fade.isOn(); }
void Director::end() { state_->ended = true; }
bool Director::hasEnded() const { return state_->ended; }

void Director::State::leave(bool forGood) {
  if (scenes.empty()) return;
  const Ptr<Scene> scene = scenes.back();
  // A covered scene had its onExit() when it was covered, so popToRootScene() gives it no second
  // one, just the cleanup.
  if (scene->isOnStage()) scene->onExit();
  if (!forGood) return;
  scene->cleanup();
  scenes.pop_back();
  scene->retain();
  scene->autorelease();  // to the end of the frame, as with any node that is removed
}

void Director::State::changeScene() {
  if (change == Change::None) return;
  // Taken out first: the scenes may ask for the next change while they leave and enter.
  const Change wanted = std::exchange(change, Change::None);
  const Ptr<Scene> entering = std::exchange(next, {});
  const double fadeSeconds = std::exchange(nextFade, 0.f);
  const bool known = std::ranges::find(scenes, entering) != scenes.end();
  if (wanted == Change::Push && known) return log("a scene that is on the stack was pushed: ignored");
  // With no scene underneath, a pop ends the game and leaves the stack as it is.
  if (wanted == Change::Pop && scenes.size() <= 1) {
    Director::get().end();
    return;
  }
  if (wanted == Change::PopToRoot && scenes.size() <= 1) return;

  fade = {};
  const Ptr<Scene> leaving = running();
  leave(wanted != Change::Push);
  // The top scene has left by now: of A, B, C, C went above and B goes here, so A remains.
  if (wanted == Change::PopToRoot) {
    while (scenes.size() > 1) leave(true);
  }
  if (entering) {
    // Going to a scene already on the stack moves it: replacing C by A in A, B, C gives B, A.
    std::erase(scenes, entering);
    scenes.push_back(entering);
  }
  // The leaving scene has had its exit and cleanup, but the fade holds it so that draw() can go on
  // showing it. Set before onEnter(), where isFading() is thus already true.
  if (fadeSeconds > 0) fade = {leaving, fadeSeconds, 0};
  if (Scene* scene = running()) scene->onEnter();
}

void Director::State::advanceFade(double seconds) {
  if (!fade.isOn()) return;
  fade.elapsed += seconds;
  // From the middle on the leaving scene is let go, which also makes draw() turn to the running
  // one.
  if (!fade.isFirstHalf()) fade.leaving.reset();
  if (fade.elapsed >= fade.seconds) fade = {};
}

// --- time

void Director::setFrameInterval(double seconds) { state_->interval = std::max(0.001, seconds); }
double Director::getFrameInterval() const { return state_->interval; }

void Director::stopAnimation() {
  if (!state_->animating) return;
  state_->animating = false;
  // Waiting events are dropped, perhaps the end of a touch among them, so touches under way are
  // cancelled too.
  state_->input.clear();
  state_->touches.cancelAll();
}

void Director::startAnimation() { state_->animating = true; }
bool Director::isAnimating() const { return state_->animating; }

void Director::setFramesDrawn(bool drawn) {
  state_->framesDrawn = drawn;
  textures::setDeferred(!drawn);
}

void Director::step(double seconds) {
  State& state = *state_;
  if (state.stepping) return log("a frame was asked for inside a frame: ignored");
  state.stepping = true;
  state.mainThread = std::this_thread::get_id();
  // Stands before the check of animating, so a queued call can start animation again for this very
  // frame.
  state.runCalls();
  if (state.animating) {
    state.deliverInput();
    // Takes the plain seconds, while actions get them times the time scale: at scale 0.5, a step
    // of 0.02 moves the fade by 0.02 and the actions by 0.01.
    state.advanceFade(seconds);
    state.timers.step(seconds);
    state.actions.step(static_cast<float>(seconds) * state.timers.getTimeScale());
    // After the updates, so that no scene is exchanged while timers or actions are being stepped,
    // and before drawing, so that the result shows in this frame.
    state.changeScene();
    if (state.framesDrawn) state.draw();
  }
  // Must be off before shutdown() is called below, which would otherwise just note the wish again.
  state.stepping = false;
  ReleasePool::drainCurrent();
  if (state.shutdownAsked) {
    shutdown();
    // shutdown() sets ended back to false, so the loop can be told to stop only after it.
    end();
  }
}

void Director::State::draw() {
  Renderer& renderer = Renderer::get();
  renderer.beginFrame(window);
  // Without a leaving scene, as in the second half or when the very first scene is faded in, the
  // running one is drawn under the black.
  const bool showsLeaving = fade.isOn() && fade.leaving;
  if (Scene* scene = showsLeaving ? fade.leaving.get() : running()) scene->visit(renderer);
  if (fade.isOn()) renderer.drawRect({{}, window}, {0, 0, 0, fade.blackness()});
  renderer.endFrame();
}

void Director::callOnMainThread(std::function<void()> call) {
  const std::lock_guard guard(state_->callsMutex);
  state_->calls.push_back(std::move(call));
}

void Director::State::runCalls() {
  std::vector<std::function<void()>> waiting;
  {
    const std::lock_guard guard(callsMutex);
    // Taken out under the lock but run without it: a call may itself use callOnMainThread(), which
    // would block on a mutex still held. What it adds runs in the next frame.
    waiting.swap(calls);
  }
  for (const auto& call : waiting) {
    if (call) call();
  }
}

bool Director::isMainThread() const { return state_->mainThread.load() == std::this_thread::get_id(); }

// --- input

void Director::touchDown(int finger, Vec2 location) {
  state_->input.push_back({InputEvent::Kind::Down, finger, location});
}
void Director::touchMove(int finger, Vec2 location) {
  state_->input.push_back({InputEvent::Kind::Move, finger, location});
}
void Director::touchUp(int finger, Vec2 location) { state_->input.push_back({InputEvent::Kind::Up, finger, location}); }
void Director::touchCancel(int finger) { state_->input.push_back({InputEvent::Kind::Cancel, finger, {}}); }
void Director::backKey() { state_->input.push_back({InputEvent::Kind::Back, 0, {}}); }

void Director::State::deliverInput() {
  // Events that handlers add wait for the next frame: with 3 queued and 1 added meanwhile, 3 are
  // delivered and erased and 1 stays.
  const size_t count = input.size();
  // Delivers a copy, because a handler may make the vector grow or, through stopAnimation(), empty
  // it. The check against the present size ends the loop in that case.
  for (size_t i = 0; i < count && i < input.size(); ++i) deliver(InputEvent(input[i]));
  input.erase(input.begin(), input.begin() + static_cast<ptrdiff_t>(std::min(count, input.size())));
}

void Director::State::deliver(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::Kind::Down:
      // Nobody can aim at what the black still covers.
      if (!fade.isOn()) touches.down(event.finger, event.location);
      break;
    // Passed on during a fade as well, so that a touch begun before it can still finish.
    case InputEvent::Kind::Move:
      touches.move(event.finger, event.location);
      break;
    case InputEvent::Kind::Up:
      touches.up(event.finger, event.location);
      break;
    case InputEvent::Kind::Cancel:
      touches.cancel(event.finger);
      break;
    case InputEvent::Kind::Back:
      if (!fade.isOn()) deliverBackKey();
      break;
  }
}

void Director::addKeyLayer(Layer* layer) {
  removeKeyLayer(layer);
  state_->keyLayers.emplace_back(layer);
}

void Director::removeKeyLayer(Layer* layer) {
  // Entries whose layer no longer exists go as well.
  std::erase_if(state_->keyLayers, [layer](const Weak<Layer>& each) { return !each || each.get() == layer; });
}

void Director::State::deliverBackKey() {
  if (const Ptr<EditBox> box = EditBox::getOpened()) return box->close();
  // A copy, since onBackKey() may add or remove layers. Each is checked at its turn, so one that
  // an earlier layer took off the stage is passed over.
  const std::vector<Weak<Layer>> asked = keyLayers;
  for (const Weak<Layer>& each : asked) {
    const Ptr<Layer> layer = each.lock();
    if (layer && layer->isOnStage() && layer->isKeysEnabled()) layer->onBackKey();
  }
}

// --- the end

void Director::purgeCaches() {
  Widget::clearLayouts();
  Skeleton::clearCache();
  frames::clear();
  textures::clear();
  Label::clearFonts();
}

void Director::shutdown() {
  State& state = *state_;
  state.shutdownAsked = state.stepping;
  if (state.stepping) return;  // the frame still stands on it
  state.ask(Change::None, nullptr);
  state.fade = {};
  while (!state.scenes.empty()) state.leave(true);
  // Once more, because scenes may have asked for a change while they left.
  state.ask(Change::None, nullptr);
  state.timers.clear();
  state.actions.clear();
  state.touches.clear();
  state.keyLayers.clear();
  state.input.clear();
  {
    const std::lock_guard guard(state.callsMutex);
    state.calls.clear();
  }
  notifications::clear();
  // Releases the scenes that leave() handed to the pool, before the caches are emptied.
  ReleasePool::drainCurrent();
  purgeCaches();
  // The window size and the framesDrawn switch keep their values.
  state.interval = kDefaultInterval;
  state.animating = true;
  state.ended = false;
}

}  // namespace engine
