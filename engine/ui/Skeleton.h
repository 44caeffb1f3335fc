#pragma once

#include <memory>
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

  // By index in the description. A movement that ends stays at its last moment.
  void play(int movement, Loop loop = Loop::AsDescribed);
  bool play(const std::string& movement, Loop loop = Loop::AsDescribed);
  void stop();
  bool isPlaying() const;
  bool isMovementLooping(const std::string& movement) const;  // as its description says
  // Event, and the movement's name.
  void setListener(Callback<Event, const std::string&> listener);

  Node* getBone(const std::string& name) const;  // the joint, on which other things may be hung

  void onEnter() override;
  void update(float seconds) override;
  ~Skeleton() override;

 private:
  Skeleton();
  void pose();
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace engine
