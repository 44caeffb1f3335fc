// What `QNRolePropertyMgr` answers about a unit: its attributes, names and pictures.

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNRoleModel.h"
#include "module/model/TableRow.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace Quen::Msg;

namespace {

// Nothing for an attribute that isn't in a unit's record.
std::optional<int64_t> numberOf(const RoleQryRsp& role, EROLEATTRIBUTE attribute) {
  // An empty result is not the same as 0: as text it becomes "" instead of "0". Names, the
  // formation size and the player's currencies fall to the default, as they are answered before
  // this is reached.
  switch (attribute) {
    case ROLE_STR:
      return role.str();
    case ROLE_STA:
      return role.sta();
    case ROLE_SPI:
      return role.spi();
    case ROLE_DEX:
      return role.dex();
    case ROLE_PATK:
      return role.patk();
    case ROLE_PDEF:
      return role.pdef();
    case ROLE_MATK:
      return role.matk();
    case ROLE_MDEF:
      return role.mdef();
    case ROLE_HP_MAX:
      return role.hpmax();
    case ROLE_HP:
      return role.hp();
    case ROLE_HIT:
      return role.hit();
    case ROLE_DOD:
      return role.dod();
    case ROLE_CRI:
      return role.cri();
    case ROLE_TOU:
      return role.tou();
    case ROLE_PNT:
      return role.pnt();
    case ROLE_BLK:
      return role.blk();
    case ROLE_CRG:
      return role.crg();
    case ROLE_DSR:
      return role.dsr();
    case ROLE_MDSR:
      return role.mdsr();
    case ROLE_LEVEL:
      return role.level();
    case ROLE_EXP:
      return role.exp();
    case ROLE_SEX:
      return role.sex();
    case ROLE_JOB:
      return role.job();
    case ROLE_WASH:
      return role.wash();
    case ROLE_POWER:
      return role.power();
    default:
      return std::nullopt;
  }
}

// What the player has, whichever unit is asked about.
constexpr std::pair<EROLEATTRIBUTE, uint32_t ExtraRoleAttr::*> kExtras[] = {
    {ROLE_GOLD, &ExtraRoleAttr::Gold},
    {ROLE_COPPER, &ExtraRoleAttr::Copper},
    {ROLE_YUELI, &ExtraRoleAttr::Yueli},
    {ROLE_TILI, &ExtraRoleAttr::Tili},
    {ROLE_CUR_TOWER_FLOOR, &ExtraRoleAttr::CurTowerFloor},
    {ROLE_MAX_TOWER_FLOOR, &ExtraRoleAttr::MaxTowerFloor},
    {ROLE_VIP_LEVEL, &ExtraRoleAttr::Viplevel},
    {ROLE_GUILD_POSITION, &ExtraRoleAttr::GuildPosition},
    {ROLE_RECHARGE, &ExtraRoleAttr::Recharge},
    {ROLE_MELT, &ExtraRoleAttr::Melt},
    {ROLE_POTENTIAL, &ExtraRoleAttr::Potential},
};

std::optional<Quen::QNPets> findKindOfOwnPet(uint64_t id) {
  return hub().getPetsMgr() ? pets().getPetsById(id) : std::nullopt;
}

}  // namespace

// --- who a unit is

bool QNRolePropertyMgr::isLoggedInRole(uint64_t roleId) { return roleId == hub().getRoleId(); }

const Quen::QNPetsConfig* QNRolePropertyMgr::findOwnPet(uint64_t id) {
  return hub().getPetsMgr() ? pets().getPetConfigById(id) : nullptr;
}

// The digits are read back as one number: level 35, job 2 and sex 1 give "3521" and so row 3521.
std::optional<Quen::QNRoleData> QNRolePropertyMgr::findRow(int level, int job, int sex) {
  return tables().getRoleAttribute(QNTextReader::toUInt(getRoleCfgId(level, job, sex)));
}

// The offset may be negative: the sum is taken in unsigned 32 bits, where level 30 with offset -1
// wraps round to 29. A unit without a record has no row.
std::optional<Quen::QNRoleData> QNRolePropertyMgr::findRow(uint64_t roleId, int levelOffset) const {
  const QNRoleConfig* record = getQNRoleById(roleId);
  if (!record) return std::nullopt;
  const RoleQryRsp& role = record->message();
  return findRow(static_cast<int>(role.level() + static_cast<uint32_t>(levelOffset)), role.job(), role.sex());
}

// --- attributes

const QNRoleConfig* QNRolePropertyMgr::getQNRoleById(uint64_t roleId) const {
  // The pointer is borrowed from the map. Whoever lets other code run while using it must hold a
  // reference, as `changeAttributes` does, since `removeRoleById` may drop the record.
  const auto role = m_pDicRoles.find(roleId);
  return role == m_pDicRoles.end() ? nullptr : role->second.get();
}

// Looks first among the player's own numbers, then in the unit's record or, for the formation
// size, in the role table. A unit without a record gets nothing, not even the player's gold,
// although that number doesn't depend on the unit.
std::optional<int64_t> QNRolePropertyMgr::findNumber(uint64_t roleId, EROLEATTRIBUTE attribute) const {
  const QNRoleConfig* record = getQNRoleById(roleId);
  if (!record) return std::nullopt;
  for (const auto& [id, member] : kExtras) {
    if (id == attribute) return m_pExtraAttr.*member;
  }
  if (attribute != ROLE_FORMATION_UNITS) return numberOf(record->message(), attribute);
  const RoleQryRsp& role = record->message();
  const auto row = findRow(static_cast<int>(QNRoleModel::getKnownLevel(role.level())), role.job(), role.sex());
  return row ? std::optional<int64_t>(row->maxFormationUnitNum) : std::nullopt;
}

// An unknown unit, an attribute without a value and a true 0 read alike here;
// `getRoleAtributeById` gives "" for the first two.
uint32_t QNRolePropertyMgr::getU32RoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const {
  return static_cast<uint32_t>(findNumber(roleId, attribute).value_or(0));
}

std::string QNRolePropertyMgr::getRoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const {
  const QNRoleConfig* record = getQNRoleById(roleId);
  if (!record) return "";
  if (attribute == ROLE_JOB_NAME) return getNameByJob(static_cast<EROLEJOB>(record->message().job()));
  // A pet's name comes from the pets manager, not from its record. Units found neither there nor
  // as the logged-in role get "", so another player's name has to be taken from `m_pOtherPlayers`.
  if (attribute == ROLE_NAME) {
    if (isLoggedInRole(roleId)) return record->message().rolename();
    const auto pet = findKindOfOwnPet(roleId);
    return pet ? pet->name : "";
  }
  const std::optional<int64_t> number = findNumber(roleId, attribute);
  return number ? std::to_string(*number) : "";
}

std::vector<uint32_t> QNRolePropertyMgr::getTitleIdArry(uint64_t roleId) const {
  return isLoggedInRole(roleId) ? m_pExtraAttr.titleIds : std::vector<uint32_t>();
}

uint32_t QNRolePropertyMgr::getNumByItemtype(EItemType type) const {
  switch (type) {
    case ITEM_TYPE_EXP:
      return m_pExtraAttr.Exp;
    case ITEM_TYPE_COPPER:
      return m_pExtraAttr.Copper;
    case ITEM_TYPE_GOLD:
      return m_pExtraAttr.Gold;
    case ITEM_TYPE_YUELI:
      return m_pExtraAttr.Yueli;
    case ITEM_TYPE_POTENTIAL:
      return m_pExtraAttr.Potential;
    default:
      return 0;
  }
}

bool QNRolePropertyMgr::canMop(uint32_t times) const {
  const QNInstanceMgr* instances = hub().getQNInstanceMgr();
  return instances && QNInstanceMgr::canMop(instances->getCurrentCopyId(), times);
}

// Takes the table's cost at the unit's level plus the offset and, for a pet of the player's,
// scales it by `expFactor` over the percent base. A cost of 2000 with a factor of 150 and a base
// of 100 becomes 3000.
uint32_t QNRolePropertyMgr::getExpToUpgrade(uint64_t roleId, int levelOffset) const {
  const auto row = findRow(roleId, levelOffset);
  if (!row) return 0;
  const auto pet = isLoggedInRole(roleId) ? std::nullopt : findKindOfOwnPet(roleId);
  const auto base = QNPercent::whole<uint32_t>(tables().getGlobalInitValue().PercentBase);
  // A base of 0 would divide by zero below, so the unscaled cost is returned then, as it is for
  // units without pet data.
  if (!pet || base == 0) return row->expCostToUpgrade;
  // The product needs 64 bits: 3000000 times 2000 is 6000000000, more than 32 bits hold.
  const uint64_t cost = uint64_t{row->expCostToUpgrade} * pet->expFactor / base;  // whole numbers: 100 × 29 % is 29
  return static_cast<uint32_t>(std::min<uint64_t>(cost, UINT32_MAX));
}

// --- names and pictures

std::string QNRolePropertyMgr::getRoleCfgId(int level, int job, int sex) {
  // Joined as text, not added: 12, 3 and 2 give "1232". Rows stay distinct as long as job and sex
  // have one digit.
  return std::to_string(level) + std::to_string(job) + std::to_string(sex);
}

std::string QNRolePropertyMgr::getNameByJob(EROLEJOB job) {
  static constexpr const char* names[] = {"ERO_SINGLE_NAME", "ERO_GROUP_NAME", "ERO_DEFEND_NAME", "ERO_CONTROL_NAME"};
  // Jobs count from 1 and the array from 0, so job 3 reads entry 2. The range check keeps job 0,
  // which an unknown unit has, from reading before the array.
  return job >= JOB_SINGLE && job <= JOB_CONTROL ? say(names[job - 1]) : "";
}

std::string QNRolePropertyMgr::getDescriptionByJob(EROLEJOB job) {
  static constexpr const char* texts[] = {"ERO_SINGLE_STRING", "ERO_GROUP_STRING", "ERO_DEFEND_STRING",
                                          "ERO_CONTROL_STRING"};
  return job >= JOB_SINGLE && job <= JOB_CONTROL ? say(texts[job - 1]) : "";
}

std::string QNRolePropertyMgr::getHeadFrameName(int job, int sex) {
  static constexpr const char* jobs[] = {"JiYing.png", "QiTian.png", "PoJun.png", "HuangQuan.png"};
  // Sex 1 and job 2 give "nanQiTian.png"; a value out of range gives "" before it can index the
  // array.
  if (job < JOB_SINGLE || job > JOB_CONTROL || sex < 1 || sex > 2) return "";
  return std::string(sex == 1 ? "nan" : "nv") + jobs[job - 1];
}

std::string QNRolePropertyMgr::getRoleBanShenFrameName(uint32_t job, uint32_t sex) {
  const QNPTController* roles = hub().getRoleDict();
  const QNTextReader* row = roles ? roles->objectForKey(100 + 10 * job + sex) : nullptr;
  return row ? "gameUI/roleIcon/" + row->getString("role_Icon") : "";
}

std::string QNRolePropertyMgr::getRoleHeadIcon(uint32_t cfgId, uint64_t roleId, bool isPet) const {
  if (!isPet) return getHeadFrameName(static_cast<int>(getU32RoleAtributeById(roleId, ROLE_JOB)), 1);
  // A configuration id goes first and needs no pet of the player's; with 0, the pet is looked up
  // by its unit id.
  const auto pet = cfgId ? tables().getPetsByCfgId(cfgId) : findKindOfOwnPet(roleId);
  return pet ? pet->resId : "";
}

std::string QNRolePropertyMgr::getRoleAttNameByIndex(uint32_t index) {
  const QNTextReader* row = tableRow("xml/role_attr_name.pbd", index);
  return row ? row->getString("name") : "";
}

int QNRolePropertyMgr::getRoleType() const {
  const uint32_t job = getU32RoleAtributeById(getCurrentInstanceId(), ROLE_JOB);
  // Jobs 1 and 3 give 0 and the rest 1, including the job 0 read for a unit without a record.
  return job == JOB_SINGLE || job == JOB_DEFEND ? 0 : 1;
}
