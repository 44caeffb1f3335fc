#pragma once

#include <vector>

#include "module/scene/QNStageObject.h"

// Somebody who gives and takes tasks, or keeps a shop. A mark over the head tells how the tasks stand.
class QNStageObjectNpc : public QNStageObject {
 public:
  static constexpr size_t kMostMissions = 200;

  static QNStageObjectNpc* create(const std::string& picture);  // a sheet of the folder "stageObject"; null: missing

  uint32_t shopId = 0;
  uint32_t storageId = 0;

  void addMIds(uint32_t missionId);  // a task that is taken or handed in here
  uint32_t getMidsNum() const { return static_cast<uint32_t>(missions_.size()); }
  const std::vector<uint32_t>& getMissions() const { return missions_; }
  void putMainMissionsFirst();
  void updateNpcMisStatus();
  void clearStatuesSprite();  // hides the mark

 private:
  std::vector<uint32_t> missions_;
  engine::Sprite* mark_ = nullptr;  // a child
};
