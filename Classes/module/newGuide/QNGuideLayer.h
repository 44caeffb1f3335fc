#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

// The teacher: a figure with a few words at the edge of a panel, and a hand on the button that she means. The layer
// itself shows nothing; it takes all touches while she slides in, and knows how to take both away again. Panels get her
// through `GuidePointer`.
class QNGuideLayer : public engine::Layer {
 public:
  static constexpr int kPriority = -129;

  // Puts her on the parent and the hand on the target, both with that tag. Null for a guide without her words.
  static QNGuideLayer* createNewGuideTeacher(uint32_t guideId, engine::Node* parent, engine::Node* target, int tag,
                                             bool slideIn);
  bool init(uint32_t guideId, engine::Node* parent, engine::Node* target, int tag, bool slideIn);
  uint32_t getGuideId() const { return guideId_; }
  void destroyGuideLayer();  // the step is done: the next one begins
  void takeBack();           // it can't be done now: it waits until a screen asks for it again
  bool onTouchBegan(const engine::Touch& touch) override;

  // A reminder (QNKeepGuideLayer) of an item, a pet or a feature; false when it isn't due or the role is in no town.
  static bool createGuideByType(uint32_t keepId, uint32_t value, engine::Node* parent, engine::Callback<> onYes,
                                engine::Callback<> onClose = {});

  // The story has begun a guide: the main scene shows it, once the dialogue that may be open has ended.
  static void showBegunGuide();
  // NPCs and the task board wait just as long as a reminder or the news of a feature is on the screen.
  static void renewGuideRunning();
  static void endPause();  // the player goes on, whatever is still shown

 private:
  engine::Node* addHand(engine::Node* target) const;
  void showHand();
  void leave();

  uint32_t guideId_ = 0;
  int markTag_ = engine::kNoTag;
  engine::Weak<engine::Node> figure_;  // on the parent; either may go first
  engine::Weak<engine::Node> targetNode_;
};
