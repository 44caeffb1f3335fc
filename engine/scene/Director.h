#pragma once

#include <functional>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

namespace engine {

class Layer;
class Renderer;
class Scene;
class Scheduler;
class TouchDispatcher;

// Runs the game: frames, scenes, and what belongs to neither. A frame is: calls queued for the main thread, input,
// timers and updates, actions, the pending scene change, drawing, the release pool.
class Director {
 public:
  static Director& get();

  Size getWindowSize() const;  // surface pixels; origin bottom left

  // --- scenes. Changes take effect after the frame's updates; the last one asked for wins.
  void runScene(Scene* scene);  // the first one
  void replaceScene(Scene* scene);
  void fadeToScene(Scene* scene, float seconds);  // over black; the new one runs from the start, input waits
  void pushScene(Scene* scene);                   // the covered scene gets onExit, and onEnter when it comes back
  void popScene();                                // the last one ends the game
  void popToRootScene();
  Scene* getRunningScene() const;
  bool isFading() const;
  void end();  // leaves the loop after this frame
  bool hasEnded() const;

  // --- time
  void setFrameInterval(double seconds);  // 1/60 by default
  double getFrameInterval() const;
  void stopAnimation();  // no drawing, no timers, no input; queued calls still run
  void startAnimation();
  bool isAnimating() const;
  void setFramesDrawn(bool drawn);  // off: frames do all but draw, for tests that look at few of them
  // One frame of so many seconds. The loop calls it; tests step by hand.
  void step(double seconds);

  // Any thread: runs the call on the main thread at the start of a frame, in order, also while animation is stopped.
  void callOnMainThread(std::function<void()> call);
  bool isMainThread() const;

  Scheduler& getScheduler();
  TouchDispatcher& getTouchDispatcher();

  // --- input, as the window or a test delivers it
  void touchDown(int finger, Vec2 location);
  void touchMove(int finger, Vec2 location);
  void touchUp(int finger, Vec2 location);
  void touchCancel(int finger);
  void backKey();
  // Layers that want the back key, while they are on stage. All of them hear it, in the order of coming.
  void addKeyLayer(Layer* layer);
  void removeKeyLayer(Layer* layer);

  // Empties the caches of textures, frames, fonts, layouts and skeletons, as after new resources came in.
  void purgeCaches();
  // The size a window or test gives the surface; scenes made afterwards see it.
  void setWindowSize(Size size);
  // Leaves all scenes, timers, actions, observers and caches behind: the end of the program or of a test.
  // Asked for inside a frame, it happens at its end, and ends the loop.
  void shutdown();

 private:
  Director();
  ~Director();
  friend class ActionRunner;
  struct State;
  State* state_;
};

}  // namespace engine
