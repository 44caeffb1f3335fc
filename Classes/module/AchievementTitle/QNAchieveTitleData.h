#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "pb/achieve.pb.h"

class CCSvrMsg;

using QNAchieveRoleTaskData = Quen::Msg::AchieveRoleTaskInfoRsp;  // how far the role is with each achievement
using QNTitleInfoData = Quen::Msg::AchieveHonorInfo;              // one title

// What a panel of achievements offers: a child of the main scene under `panelTags::kAchievements` that derives from
// this gets the server's news. This edition opens no such panel.
class AchievementView {
 public:
  virtual ~AchievementView() = default;
  virtual void updateRoleTaskData(const QNAchieveRoleTaskData& tasks) = 0;
  virtual void updateTitleData(const std::vector<QNTitleInfoData>& titles) = 0;
};

// How far the role is with its achievements, and the title that it has won last. Lists of titles are not kept, only
// handed to the panel.
class QNAchieveTitleData {
 public:
  void processRsp(const CCSvrMsg& message);

  const QNAchieveRoleTaskData* getRoleTaskData() const { return roleTaskData_ ? &*roleTaskData_ : nullptr; }
  void setRoleTaskData(QNAchieveRoleTaskData tasks) { roleTaskData_ = std::move(tasks); }
  int32_t getHonorId() const { return honorId_; }
  void setHonorId(int32_t id) { honorId_ = id; }

 private:
  void takeTasks(const QNAchieveRoleTaskData& tasks, bool wereAskedFor);
  void takeHonor(uint32_t id);

  std::optional<QNAchieveRoleTaskData> roleTaskData_;
  int32_t honorId_ = 0;
};
