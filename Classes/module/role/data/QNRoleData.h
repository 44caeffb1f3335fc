#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace Quen {

// What a role of some level, job and sex starts from.
struct QNRoleData {
  uint32_t cfgId = 0;  // level * 100 + job * 10 + sex
  uint32_t expCostToUpgrade = 0;
  int32_t DEX = 0;
  int32_t STR = 0;
  int32_t STA = 0;
  int32_t SPI = 0;
  int32_t initGrowValue = 0;  // the same for all
  int32_t maxFormationUnitNum = 1;
};

// A skill as panels show it.
struct QNSkillData {
  uint32_t id = 0;
  std::string iconId;
  std::string name;
  std::string occupation;
  std::string tips;
  uint32_t learnYueli = 0;
  uint32_t isNormalAttack = 0;  // the kind of attack: a unit has one skill of each
};

// The skills of a job.
struct QNJobData {
  int32_t job = 0;
  uint32_t uniqueSkillId = 0;
  std::vector<uint32_t> activeSkillIds;
  std::vector<uint32_t> passiveSkillIds;

  uint32_t getASkill1Id(size_t index) const { return index < activeSkillIds.size() ? activeSkillIds[index] : 0; }
};

}  // namespace Quen

// One way to train, and what it costs.
struct QNTrainDetail {
  int32_t vipLevel = 0;
  int32_t consumeCopper = 0;
  int32_t consumeGold = 0;
  int32_t floorType = 0;
  std::string name;
};

// Training at some level.
struct QNTrainData {
  int32_t level = 0;
  int32_t factor = 0;
  std::array<QNTrainDetail, 5> details;
};
