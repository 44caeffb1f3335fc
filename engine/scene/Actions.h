#pragma once

#include <functional>
#include <initializer_list>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/scene/Node.h"

namespace engine {

class SpriteFrame;

// Something that happens to a node over time. An action object runs on one node at a time; clone it for another.
// The last step sets the exact end value; a duration of 0 ends with the next step.
class Action : public Ref {
 public:
  void setTag(int tag) { tag_ = tag; }
  int getTag() const { return tag_; }
  float getDuration() const { return duration_; }  // infinite for repeatForever
  bool isDone() const { return done_; }

  virtual Action* clone() const = 0;
  virtual Action* reverse() const;  // null, with a log line, where there is no way back

  // For the runner and for actions made of actions.
  virtual void start(Node* target);
  virtual void stop();  // at its end or before
  // Goes on by so many seconds; answers those left over after the end (0 while it still runs).
  virtual float advance(float seconds);
  virtual void progress(float /*fraction*/) {}  // 0 … 1 of the duration

 protected:
  explicit Action(float duration = 0) : duration_(duration) {}
  Node* target_ = nullptr;
  float duration_ = 0;
  double elapsed_ = 0;
  bool done_ = false;
  unsigned run_ = 0;  // changes with every start and stop: a call from inside may end or begin the action anew

 private:
  friend class Node;
  int tag_ = kNoTag;
};

struct Animation {
  std::vector<Ptr<SpriteFrame>> frames;
  float secondsPerFrame = 0;
  float duration() const { return static_cast<float>(frames.size()) * secondsPerFrame; }
};

namespace actions {

Action* moveTo(float seconds, Vec2 position);
Action* moveBy(float seconds, Vec2 offset);
Action* bezierTo(float seconds, Vec2 control1, Vec2 control2, Vec2 end);
Action* scaleTo(float seconds, float scale);
Action* scaleTo(float seconds, float x, float y);
Action* rotateTo(float seconds, float degrees);  // from the current angle modulo 360, never taking the shorter way
Action* rotateBy(float seconds, float degrees);
Action* fadeTo(float seconds, uint8_t opacity);
Action* fadeIn(float seconds);
Action* fadeOut(float seconds);
Action* blink(float seconds, int times);  // ends visible
Action* delay(float seconds);
Action* animate(Animation animation);              // the last frame's time included
Action* progressTo(float seconds, float percent);  // of a ProgressBar, from what it shows
Action* progressFromTo(float seconds, float from, float to);
Action* show();
Action* hide();
Action* removeSelf(bool cleanup = true);
Action* call(Callback<> function);
Action* callWithNode(Callback<Node*> function);
// A member function of the target, with or without the node.
template <class T, class C>
Action* call(T* target, void (C::*function)()) {
  return call(Callback<>(target, function));
}
template <class T, class C>
Action* call(T* target, void (C::*function)(Node*)) {
  return callWithNode(Callback<Node*>(target, function));
}

Action* sequence(std::vector<Action*> steps);
Action* together(std::vector<Action*> actions);
Action* repeat(Action* action, int times);
Action* repeatForever(Action* action);

}  // namespace actions
}  // namespace engine
