#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

struct QNMissionData;

// The right half of the task panel: what the NPC says of a task, its target and awards, and the buttons to walk there
// or to give it up.
class QNMissionDetailView : public engine::Layer {
 public:
  enum Tags {
    kTitle = 0,
    kWords,
    kTarget,
    kCopper,
    kExperience,
    kFindWay = 8,
    kGiveUp,
    kAwardHeading = 11,
    kFirstFrame,
    kReceive = 17,
    kFirstIcon,
  };

  // `onWalk`: the role sets out; the panel must go at once.
  static QNMissionDetailView* create(engine::Callback<> onWalk);
  void updateMissionDetailView(uint32_t taskId);  // nothing is shown of one that is in no list
  void clearAll();

 private:
  void showAwards();
  void showButtons(const QNMissionData& task);
  void findWay();
  void giveUp() const;

  uint32_t taskId_ = 0;
  uint32_t traceTarget_ = 0;
  engine::Callback<> onWalk_;
};
