// What `QNRolePropertyMgr` knows of skills. A skill's next level has the next id.

#include <algorithm>

#include "Hub.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/role/data/QNRolePropertyMgr.h"

uint32_t QNRolePropertyMgr::getUniqueId(uint64_t roleId) const {
  const auto job = tables().getJobDataWithType(static_cast<int>(getU32RoleAtributeById(roleId, ROLE_JOB)));
  return job ? job->uniqueSkillId : 0;
}

// A skill without a table row counts as a normal attack (1), and `updateASkill` then files it
// under that type.
uint32_t QNRolePropertyMgr::getAttackType(uint32_t skillId) {
  const auto skill = tables().getSkillDataById(skillId);
  return skill ? skill->isNormalAttack : 1;
}

// Reads what `updateASkill` has stored: for each role, one skill id per attack type. `attackClass`
// is looked up among the keys that `getAttackType` gives. 0 means no skill, be it for a kind other
// than `SKILL_ACTIVE`, an unknown role or an empty type.
uint32_t QNRolePropertyMgr::getSkillCfgId(uint64_t roleId, int attackClass, ESKILLType kind) const {
  const auto skills = m_pDicSkills.find(roleId);
  if (kind != SKILL_ACTIVE || skills == m_pDicSkills.end()) return 0;
  const auto skill = skills->second.find(static_cast<uint32_t>(attackClass));
  return skill == skills->second.end() ? 0 : skill->second;
}

std::string QNRolePropertyMgr::getSkillAtrribute(uint32_t skillId, ESKILLATTRIBUTE attribute) {
  const auto skill = tables().getSkillDataById(skillId);
  if (!skill) return "";
  switch (attribute) {
    case SKILL_ICON:
      return skill->iconId;
    case SKILL_NAME:
      return skill->name;
    case SKILL_UNUSED_1:
    case SKILL_UNUSED_2:
      return "0";
    case SKILL_LEARN_YUELI:
      return std::to_string(skill->learnYueli);
    case SKILL_TIPS:
      return skill->tips;
    case SKILL_OCCUPATION:
      return skill->occupation;
    default:
      return "";
  }
}

// The price stands in the row of the next level, not of the present one: for skill 1003 it is the
// `learnYueli` of 1004. Without such a row there is nothing to upgrade to.
bool QNRolePropertyMgr::isSkillCanUpgrade(uint32_t skillId) const {
  const auto next = tables().getSkillDataById(skillId + 1);
  return next && getU32RoleAtributeById(hub().getRoleId(), ROLE_YUELI) >= next->learnYueli;
}

uint32_t QNRolePropertyMgr::getSkillIdByIndex(uint32_t index) const {
  const uint32_t type = getU32RoleAtributeById(hub().getRoleId(), ROLE_JOB);
  const auto job = tables().getJobDataWithType(static_cast<int>(type));
  return job ? job->getASkill1Id(index) : 0;
}

uint32_t QNRolePropertyMgr::getMaxSkillLv() {
  // A negative table value would become a huge number in the cast, so it is raised to 0 first.
  return static_cast<uint32_t>(std::max(0, tables().getGlobalInitValue().MaxSkillLevel));
}

void QNRolePropertyMgr::updateASkill(uint64_t roleId, uint32_t skillId) {
  // A role has one skill per attack type, so a later one replaces the earlier. The test comes
  // first because `[]` would create an entry even for role 0.
  if (roleId && skillId) m_pDicSkills[roleId][getAttackType(skillId)] = skillId;
}
