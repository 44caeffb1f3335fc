#pragma once

#include <cstdint>
#include <optional>

#include "module/model/CCSvrMsg.h"

using QNAchieveRoleTaskData = Quen::Msg::AchieveRoleTaskInfoRsp;

// How far the role is with its achievements, and the title that it has won last. This edition has no panel for them.
class QNAchieveTitleData {
 public:
  void processRsp(const CCSvrMsg& message);
  const QNAchieveRoleTaskData* getRoleTaskData() const { return roleTaskData_ ? &*roleTaskData_ : nullptr; }
  int32_t getHonorId() const { return honorId_; }

 private:
  std::optional<QNAchieveRoleTaskData> roleTaskData_;
  int32_t honorId_ = 0;
};
