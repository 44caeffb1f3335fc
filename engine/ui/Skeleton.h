#pragma once

#include <string>

#include "engine/scene/Node.h"

namespace engine {

// A figure of pictures on bones that plays named movements. Its description, sheet and picture are loaded once by name.
class Skeleton : public Node {
 public:
  enum class Event { Start, Complete, LoopComplete };
  enum class Loop { AsDescribed, Once, Forever };

  static bool load(const std::string& picture, const std::string& sheet, const std::string& description);
  static Skeleton* create(const std::string& name);  // null and one log line when nothing of that name is loaded
  static void clearCache();

  void play(int movement, Loop loop = Loop::AsDescribed);  // by index in the description
  bool play(const std::string& movement, Loop loop = Loop::AsDescribed);
  void stop();
  bool isPlaying() const;
  bool isMovementLooping(const std::string& movement) const;  // as its description says
  // Event, and the movement's name.
  void setListener(Callback<Event, const std::string&> listener);

  void update(float seconds) override;
  ~Skeleton() override;

 private:
  Skeleton();
  struct State;
  State* state_;
};

}  // namespace engine
