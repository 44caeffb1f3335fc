#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"
#include "module/role/data/QNListener.h"
#include "module/role/data/QNRoleConfig.h"
#include "module/role/data/QNRoleData.h"

namespace Quen {
struct QNPetsConfig;
}

enum ESKILLType : int32_t { SKILL_ACTIVE = 0, SKILL_PASSIVE = 1 };
enum ESKILLATTRIBUTE : int32_t {
  SKILL_ICON = 0,
  SKILL_NAME = 1,
  SKILL_UNUSED_1 = 2,
  SKILL_UNUSED_2 = 3,
  SKILL_LEARN_YUELI = 4,
  SKILL_TIPS = 5,
  SKILL_OCCUPATION = 6,
};
enum EROLEJOB : int32_t { JOB_SINGLE = 1, JOB_GROUP = 2, JOB_DEFEND = 3, JOB_CONTROL = 4 };

// The attributes, skills and training of the logged-in role, of its pets and of the players one looks at, as the
// server last told them. Nearly every screen reads them here, by role id and attribute; what isn't known reads as ""
// or 0. After a change it posts a notification (`news::kGold` and the like) and marks its listeners.
//
// QNRolePropertyMgr.cpp has the talk with the server; QNRoleAttributes.cpp, QNRoleSkills.cpp and QNRoleTraining.cpp
// have what their names say.
class QNRolePropertyMgr : public engine::Ref {
 public:
  QNRolePropertyMgr();

  // --- requests
  void ReqSync(uint64_t roleId);  // one role or pet
  void ReqAllInfo();
  void ReqSkill();
  void SyncTili();
  void DailyRecTili();
  void reqBuyTiLI();
  void reqTiliTimer();
  void reqTrainning(uint32_t type);  // of the current instance, like the following
  void saveTrainning();
  void cancelTriannig();
  void syncTrainAttr();
  void reqOtherPlayerInfo(const std::string& name);
  void reqOtherPlayerPet(uint64_t roleId, uint64_t petId);

  void process(const CCSvrMsg& message);

  // --- attributes
  const QNRoleConfig* getQNRoleById(uint64_t roleId) const;
  std::string getRoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const;
  uint32_t getU32RoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const;
  std::vector<uint32_t> getTitleIdArry(uint64_t roleId) const;  // only the logged-in role has any
  uint32_t getMaxCopyId() const { return m_pExtraAttr.MaxCopyID; }
  uint32_t getTiliTimer() const { return m_pExtraAttr.GetTiliTimer; }
  uint32_t getNumByItemtype(Quen::Msg::EItemType type) const;  // how much the player has of a currency
  bool canMop(uint32_t times) const;                           // there is stamina to sweep the current copy so often
  uint32_t getExpToUpgrade(uint64_t roleId, int levelOffset) const;
  void removeRoleById(uint64_t roleId) { m_pDicRoles.erase(roleId); }

  // --- names and pictures
  static std::string getRoleCfgId(int level, int job, int sex);  // the row of the role table
  static std::string getNameByJob(EROLEJOB job);
  static std::string getDescriptionByJob(EROLEJOB job);
  static std::string getHeadFrameName(int job, int sex);
  static std::string getRoleBanShenFrameName(uint32_t job, uint32_t sex);
  std::string getRoleHeadIcon(uint32_t cfgId, uint64_t roleId, bool isPet) const;
  static std::string getRoleAttNameByIndex(uint32_t index);
  int getRoleType() const;  // 0: fights with strength, 1: with spirit

  // --- skills
  uint32_t getUniqueId(uint64_t roleId) const;  // the ultimate skill of the role's job
  static uint32_t getAttackType(uint32_t skillId);
  uint32_t getSkillCfgId(uint64_t roleId, int attackClass, ESKILLType kind) const;
  static std::string getSkillAtrribute(uint32_t skillId, ESKILLATTRIBUTE attribute);
  bool isSkillCanUpgrade(uint32_t skillId) const;
  uint32_t getSkillIdByIndex(uint32_t index) const;
  static uint32_t getLvBySkillId(uint32_t skillId) { return skillId % 100; }
  static uint32_t getIndexOfSkillId(uint32_t skillId) { return skillId / 1000 % 10; }
  static uint32_t getMaxSkillLv();
  void updateASkill(uint64_t roleId, uint32_t skillId);
  void removeSkill(uint64_t roleId) { m_pDicSkills.erase(roleId); }

  uint32_t skillToUpgrade = 0;                 // chosen on the skill page
  ESKILLType currentSkillType = SKILL_ACTIVE;  // the page's tab

  // --- training. Strength, stamina and spirit can be trained; for others these are "".
  std::string getTrainWillValue(EROLEATTRIBUTE attribute) const;  // what the last roll would bring
  std::string getTarinCurVlaue(EROLEATTRIBUTE attribute) const;   // what has been trained so far
  std::string getTrainMaxValue(EROLEATTRIBUTE attribute) const;   // as far as the current instance can go
  std::string getTrainTypeString(int floor) const;
  uint64_t m_trainRoleId = 0;  // whose roll is awaited

  static std::string getPetStartAttributeByCfgId(uint32_t cfgId, EROLEATTRIBUTE attribute);

  // The role or pet chosen on the role board.
  virtual uint64_t getCurrentInstanceId() const { return currentInstanceId_; }
  virtual void setCurrentInstanceId(uint64_t id) { currentInstanceId_ = id; }

  // --- another player and the pets of that player, while one looks at them
  std::vector<QNOtherPlayerBasicInfo> m_pOtherPlayers;
  void clearOtherPlayerInfo();

  // --- those who want to hear of changes, from their `onEnter` to their `onExit`
  void addListener(QNListener* listener) { listeners_.insert(listener); }
  void removeListener(QNListener* listener) { listeners_.erase(listener); }
  void postNotification() const;

 private:
  using TrainValues = std::map<int, int32_t>;  // by attribute

  static bool isLoggedInRole(uint64_t roleId);
  static const Quen::QNPetsConfig* findOwnPet(uint64_t id);
  static std::optional<Quen::QNRoleData> findRow(int level, int job, int sex);  // of the role table
  std::optional<Quen::QNRoleData> findRow(uint64_t roleId, int levelOffset = 0) const;
  std::optional<int64_t> findNumber(uint64_t roleId, EROLEATTRIBUTE attribute) const;

  void syncTiliWhenDue();
  QNRoleConfig& store(const Quen::Msg::RoleQryRsp& role);
  void replaceRole(const Quen::Msg::RoleQryRsp& role, bool oneOfAll);
  void replaceExtra(const Quen::Msg::RoleQryRsp& role);
  void changeAttributes(const Quen::Msg::UnitAttrUpdateNotify& update);
  static void changeRecord(Quen::Msg::RoleQryRsp& role, const Quen::Msg::AttrInfo& info);
  void changeExtra(const Quen::Msg::AttrInfo& info);
  void changeMaxCopyId(uint32_t copyId);
  void showOtherPlayer(const Quen::Msg::OthPlyEquipsQryRsp& other);
  void showOtherPet(const Quen::Msg::OthPetEquipsQryRsp& other);
  void takeTrained(const Quen::Msg::TrainRsp& trained);
  void rollTraining(const Quen::Msg::TrainRsp& roll);
  void trainingSaved();

  int64_t tiliAskedAt_;  // in seconds
  uint64_t currentInstanceId_ = 0;
  std::unordered_map<uint64_t, engine::Ptr<QNRoleConfig>> m_pDicRoles;
  std::unordered_map<uint64_t, std::unordered_map<uint32_t, uint32_t>> m_pDicSkills;  // by role and kind of attack
  ExtraRoleAttr m_pExtraAttr;
  TrainValues m_trainWill;    // what the last roll would change
  TrainValues m_trainCur;     // what has been kept
  uint64_t savedRoleId_ = 0;  // whose roll the server was asked to keep
  std::set<QNListener*> listeners_;
};
