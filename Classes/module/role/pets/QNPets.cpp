/*
 * Turns a pet's `juezhaoId` and `skillId` into names from the skill table; an unknown id gives an
 * empty name.
 */
#include "module/role/pets/QNPets.h"

#include "Hub.h"
#include "module/model/QNCfgQryInterface.h"

namespace {

std::string skillName(uint32_t skillId) {
  const auto skill = tables().getSkillDataById(skillId);
  return skill ? skill->name : std::string();
}

}  // namespace

std::string Quen::QNPets::getJuezhaoName() const { return skillName(juezhaoId); }
std::string Quen::QNPets::getSkillName() const { return skillName(skillId); }
