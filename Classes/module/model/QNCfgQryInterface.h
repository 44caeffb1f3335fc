#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "module/battle/lineup/QNFormationData.h"
#include "module/battle/result/BattleRollData.h"
#include "module/model/QNCopyData.h"
#include "module/role/data/QNRoleData.h"
#include "module/role/pets/QNPets.h"

class QNTextReader;

// Values of "xml/GlobalParam.pbd" that many calculations need.
struct GlobalInitValue {
  int32_t InitGrowvalue = 0;
  int32_t MaxSkillLevel = 0;
  float PercentBase = 0;  // what factors in the tables are divided by
};

// How a skill looks in a battle.
struct QN_SKILL_TYPES {
  uint32_t skillId = 0;
  bool isAttack = false;
  bool isCast = false;
  bool isMove = false;
  bool isMultiEffect = false;
  int32_t targetType = 0;
  std::string skillPicId;  // at the caster
  engine::Vec2 skillPicPoint;
  std::string defPicId;  // at the target
  engine::Vec2 defPicPoint;
  bool isUnderRole = false;
};

// Turns rows of the tables into records. Nothing comes back, and a line is logged, where a table or a row is missing.
// Main thread, and most of it only after the loading screen has filled the table caches.
class QNCfgQryInterface : public engine::Ref {
 public:
  QNCfgQryInterface() { loadGlobalInitValue(); }

  const GlobalInitValue& getGlobalInitValue() const { return globalInitValue_; }
  std::string getGlobalValue(const std::string& name) const;  // any parameter as text
  static std::string getCStringForKey(const QNTextReader* table, const std::string& column);

  std::optional<Quen::QNPets> getPetsByCfgId(uint32_t petCfgId) const;
  std::vector<Quen::QNPets> getStarPetsByLevel(int star) const;  // 1 to 5
  std::optional<Quen::NPCFeelData> getNPCFeelData(uint32_t npcFeelId) const;
  uint32_t getNPCFeelId(uint32_t npcId) const;
  uint32_t getNPCIdByItemID(uint32_t itemId) const;  // the pet that this item wins; 0 when it wins none

  std::optional<Quen::QNRoleData> getRoleAttribute(uint32_t roleCfgId) const;
  std::optional<Quen::QNSkillData> getSkillDataById(uint32_t skillId) const;
  static uint32_t convertSkillKeyToBasedKey(uint32_t skillId) { return skillId / 1000; }  // without its level
  QN_SKILL_TYPES getSkillEffectById(uint32_t skillId) const;
  std::optional<Quen::QNJobData> getJobDataWithType(int job) const;
  std::optional<QNTrainData> getTrainDataByLv(int level) const;
  std::optional<Quen::QNFormationAttr> getFormationDataByLv(int level) const;

  std::optional<Quen::ComCopyData> getComCopyDataById(uint32_t copyId) const;
  std::optional<Quen::QNCopySceneData> getCopySceneDataById(uint32_t sceneId) const;
  std::optional<Quen::QNCopyListData> getCopyListDataById(uint32_t listId) const;
  std::optional<Quen::QNMonsterData> getMonsterDataById(uint32_t monsterId) const;
  std::optional<BattleRollData> getBattleRollData(uint32_t rollId) const;

 private:
  void loadGlobalInitValue();

  GlobalInitValue globalInitValue_;
};
