#pragma once

#include "engine/base/Callback.h"

// Calls functions once a day, as soon as the server's time of day has passed their hour (20.5 is half past eight).
// The main scene drives it; a hundred functions fit in. One whose target is gone is forgotten.
class QNLoopCallFunction {
 public:
  template <class Target, class Class>
  static void AddFunctionToLoop(Target* target, float hour, void (Class::*function)()) {
    add(hour, function ? engine::Callback<>(target, function) : engine::Callback<>());
  }
  template <class Target, class Class>
  static void RemoveFunctionFromLoop(Target* target, float hour, void (Class::*function)()) {
    remove(hour, engine::Callback<>(target, function));
  }

  // Looks at the next function; after the last it rests for one call. A round takes 101 calls.
  static void RunLoop();

 private:
  static void add(float hour, engine::Callback<> function);
  static void remove(float hour, const engine::Callback<>& function);
};
