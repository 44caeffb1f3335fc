#pragma once

#include <string>

#include "engine/scene/Layer.h"
#include "engine/ui/Skeleton.h"

// Plays a skeletal animation in the middle of a panel: an opening box, a strengthened weapon. While it is shown it
// takes the touches that buttons leave over.
class QNArmatrureLayer : public engine::Layer {
 public:
  static constexpr int kAnimationTag = 100;
  static constexpr int kPriority = 102;

  // The result is already a child of the parent. The three files are the animation's picture, sheet and description.
  static QNArmatrureLayer* create(const std::string& picture, const std::string& sheet, const std::string& description,
                                  const std::string& name, int tag, engine::Node* parent);
  // −1: as its description says; 0: once; others: again and again. At the end of a loop of a movement that isn't
  // described as looping it calls back and goes.
  void playAni(int loop = -1, engine::Callback<> onEnd = {});
  void stopAni();  // and goes

  void registerWithTouchDispatcher() override;

 private:
  void armatueAniCallBack(engine::Skeleton::Event event, const std::string& movement);

  std::string name_;
  engine::Callback<> onEnd_;
};
