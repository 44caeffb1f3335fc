#include "module/role/data/QNRolePropertyMgr.h"

#include <algorithm>
#include <cstdio>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/widgets/QNPercent.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/TableRow.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/vip/QNVipData.h"

using namespace Quen::Msg;
using engine::notifications::post;

namespace {

bool canBeTrained(uint32_t attribute) {
  return attribute == ROLE_STR || attribute == ROLE_STA || attribute == ROLE_SPI;
}

std::string textOf(const std::map<int, int32_t>& values, int attribute) {
  const auto found = values.find(attribute);
  return found == values.end() ? std::string() : std::to_string(found->second);
}

// What a role of this level, job and sex starts from.
std::optional<Quen::QNRoleData> startOf(int level, int job, int sex) {
  return tables().getRoleAttribute(QNTextReader::toUInt(QNRolePropertyMgr::getRoleCfgId(level, job, sex)));
}

std::optional<Quen::QNRoleData> startOf(const RoleQryRsp& role, int levelOffset = 0) {
  return startOf(static_cast<int>(role.level() + static_cast<uint32_t>(levelOffset)), role.job(), role.sex());
}

const Quen::QNPetsConfig* ownPet(uint64_t id) {
  const PetsMgr* pets = hub().getPetsMgr();
  return pets ? pets->getPetConfigById(id) : nullptr;
}

std::optional<Quen::QNPets> kindOfOwnPet(uint64_t id) {
  const Quen::QNPetsConfig* pet = ownPet(id);
  return pet ? tables().getPetsByCfgId(pet->cfgId) : std::nullopt;
}

}  // namespace

// --- requests

void QNRolePropertyMgr::ReqSync(uint64_t roleId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleqry()->set_roleid(roleId);
  Quen::sendMsg(request, CS_MSG_QRY_ROLE);
}

void QNRolePropertyMgr::ReqAllInfo() { Quen::JustSendTheMsg(CS_MSG_ROLE_ALL_INFO); }
void QNRolePropertyMgr::ReqSkill() { Quen::JustSendTheMsg(CS_MSG_SKILL_LIST); }
void QNRolePropertyMgr::SyncTili() { Quen::JustSendTheMsg(CS_MSG_SYNC_TILI); }
void QNRolePropertyMgr::DailyRecTili() { Quen::JustSendTheMsg(CS_MSG_DAILY_TILI); }
void QNRolePropertyMgr::reqBuyTiLI() { Quen::JustSendTheMsg(CS_MSG_BUY_TILI); }
void QNRolePropertyMgr::reqTiliTimer() { Quen::JustSendTheMsg(CS_MSG_TILI_TIMER); }

void QNRolePropertyMgr::reqTrainning(uint32_t type) {
  CltMsg request;
  TrainRqst& train = *request.mutable_msgbody()->mutable_train();
  train.set_roleid(getCurrentInstanceId());
  train.set_type(type);
  Quen::sendMsg(request, CS_MSG_TRAIN);
  trainWill_.clear();
}

void QNRolePropertyMgr::saveTrainning() {
  CltMsg request;
  request.mutable_msgbody()->mutable_savetrain()->set_roleid(getCurrentInstanceId());
  Quen::sendMsg(request, CS_MSG_SAVE_TRAIN);
}

void QNRolePropertyMgr::cancelTriannig() { Quen::JustSendTheMsg(CS_MSG_CANCEL_TRAIN); }

void QNRolePropertyMgr::syncTrainAttr() {
  CltMsg request;
  request.mutable_msgbody()->mutable_qrytrain()->set_roleid(getCurrentInstanceId());
  Quen::sendMsg(request, CS_MSG_QRY_TRAIN);
}

void QNRolePropertyMgr::reqOtherPlayerInfo(const std::string& name) {
  CltMsg request;
  request.mutable_msgbody()->mutable_othplyequipsqryrqst()->set_rolename(name);
  Quen::sendMsg(request, CS_MSG_OTH_PLY_EQUIPS_QRY);
}

void QNRolePropertyMgr::reqOtherPlayerPet(uint64_t roleId, uint64_t petId) {
  CltMsg request;
  OthPetEquipsQryRqst& pet = *request.mutable_msgbody()->mutable_othpetequipsqryrqst();
  pet.set_roleid(roleId);
  pet.set_petid(petId);
  Quen::sendMsg(request, CS_MSG_OTH_PET_EQUIPS_QRY);
}

// --- what the server says

void QNRolePropertyMgr::process(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_QRY_ROLE:
      if (body.has_roleqry()) replaceRole(body.roleqry(), false);
      break;
    case CS_MSG_ROLE_ALL_INFO:
      for (const RoleQryRsp& role : body.roleallinforsp().roleallinfolist()) replaceRole(role, true);
      break;
    case CS_MSG_UNIT_ATTR_UPDATE:
      if (body.has_unitattrupdate()) changeAttributes(body.unitattrupdate());
      break;
    case CS_MSG_DAILY_TILI:
      reqTiliTimer();
      break;
    case CS_MSG_BUY_TILI:
      if (hub().vipData) vip().updateBuyTiliCD();
      break;
    case CS_MSG_TILI_TIMER:
      if (!body.has_tilitimer()) break;
      extra_.GetTiliTimer = body.tilitimer().info();
      post(news::kStaminaGift);
      break;
    case CS_MSG_OTH_PLY_EQUIPS_QRY:
      if (body.has_othplyequipsqryrsp()) showOtherPlayer(body.othplyequipsqryrsp());
      break;
    case CS_MSG_OTH_PET_EQUIPS_QRY:
      if (body.has_othpetequipsqryrsp()) showOtherPet(body.othpetequipsqryrsp());
      break;
    case CS_MSG_SKILL_LIST:
      for (const SkillListInfo& list : body.allskilllistnotify().skilllistinfo()) {
        for (const uint32_t skill : list.askillid()) updateASkill(list.roleid(), skill);
      }
      postNotification();
      break;
    case CS_MSG_TRAIN:
      if (body.has_train()) {
        rollTraining(body.train());
      } else {
        trainWill_.clear();
      }
      post(news::kTrained);
      break;
    case CS_MSG_SAVE_TRAIN:
      trainWill_.clear();
      syncTrainAttr();
      break;
    case CS_MSG_QRY_TRAIN:
      if (body.has_train()) trainCur_.clear();  // it was of whoever was asked about before
      for (const OneAttr& one : body.train().attrs()) {
        if (canBeTrained(one.attrtype())) trainCur_[one.attrtype()] = one.attrvalue();
      }
      post(news::kTrainingData);
      break;
    default:
      break;
  }
}

bool QNRolePropertyMgr::isLoggedInRole(uint64_t roleId) { return roleId == hub().getRoleId(); }
bool QNRolePropertyMgr::isOwn(uint64_t roleId) { return isLoggedInRole(roleId) || ownPet(roleId); }

QNRoleConfig& QNRolePropertyMgr::store(const RoleQryRsp& role) {
  engine::Ptr<QNRoleConfig>& place = roles_[role.roleid()];
  if (!place) place = engine::Ptr<QNRoleConfig>::adopt(new QNRoleConfig);
  place->message() = role;
  return *place;
}

void QNRolePropertyMgr::replaceRole(const RoleQryRsp& role, bool oneOfAll) {
  store(role);
  if (isLoggedInRole(role.roleid())) replaceExtra(role);

  PetsMgr* pets = hub().getPetsMgr();
  if (pets && pets->petOptimizePending && role.roleid() == pets->getPetId(pets->selectedPetIndex)) {
    pets->petOptimizePending = false;
    post(news::kPetImproved);
  }

  for (const char* name : {news::kCopper, news::kGold, news::kBattlePower, news::kAttributes}) post(name);
  post(oneOfAll ? news::kSmeltPoints : news::kExp);
  post(oneOfAll ? news::kExp : news::kSmeltPoints);
  post(news::kPotential);
  postNotification();
}

void QNRolePropertyMgr::replaceExtra(const RoleQryRsp& role) {
  extra_ = {.Exp = role.exp(),
            .Gold = role.gold(),
            .Copper = role.copper(),
            .Yueli = role.yueli(),
            .Tili = role.tili(),
            .MaxCopyID = role.maxcopyid(),
            .GetTiliTimer = role.gettilitimer(),
            .CurTowerFloor = role.curtowerfloor(),
            .MaxTowerFloor = role.maxtowerfloor(),
            .Viplevel = role.viplevel(),
            .GuildPosition = role.guildposition(),
            .Recharge = role.recharge(),
            .Melt = role.melt(),
            .Potential = role.potential(),
            .titleIds = {role.honoridlist().begin(), role.honoridlist().end()}};
}

void QNRolePropertyMgr::changeAttributes(const UnitAttrUpdateNotify& update) {
  const auto role = roles_.find(update.unitid());
  if (role == roles_.end()) return ReqSync(update.unitid());

  const engine::Ptr<QNRoleConfig> held = role->second;  // whoever hears of a change may remove it
  for (const AttrInfo& info : update.newattr()) {
    QNModel::writeToLogFile("Type: %d, Value: %d", info.type(), static_cast<int32_t>(info.value()));
    changeRecord(held->message(), info);
    if (isLoggedInRole(update.unitid())) changeExtra(info);
    QNMainScene* scene = QNMainScene::get();
    if (scene && (info.type() == ROLE_ATTR_TILI || info.type() == ROLE_ATTR_POWER)) scene->openOfflineMopKeepGuide();
    if (info.type() == ROLE_ATTR_POWER) post(news::kBattlePower);
    if (info.type() == ROLE_ATTR_HONOR_IDS) post(news::kAttributes);
  }
  postNotification();
}

void QNRolePropertyMgr::changeRecord(RoleQryRsp& role, const AttrInfo& info) {
  switch (info.type()) {
    case ROLE_ATTR_HP_MAX:
      return role.set_hpmax(info.value());
    case ROLE_ATTR_LEVEL:
      return role.set_level(info.value());
    case ROLE_ATTR_EXP:
      return role.set_exp(info.value());
    case ROLE_ATTR_TILI:
      return role.set_tili(info.value());
    case ROLE_ATTR_POWER:
      return role.set_power(info.value());
    default:
      return;
  }
}

void QNRolePropertyMgr::changeExtra(const AttrInfo& info) {
  const uint32_t value = info.value();
  switch (info.type()) {
    case ROLE_ATTR_LEVEL:
      return post(news::kLevel);
    case ROLE_ATTR_EXP:
      extra_.Exp = value;
      return post(news::kExp);
    case ROLE_ATTR_GOLD:
      extra_.Gold = value;
      return post(news::kGold);
    case ROLE_ATTR_COPPER:
      extra_.Copper = value;
      return post(news::kCopper);
    case ROLE_ATTR_YUELI:
      extra_.Yueli = value;
      return;
    case ROLE_ATTR_TILI:
      extra_.Tili = value;
      return post(news::kStamina);
    case ROLE_ATTR_MAX_COPY_ID:
      return changeMaxCopyId(value);
    case ROLE_ATTR_CUR_TOWER_FLOOR:
      extra_.CurTowerFloor = value;
      return post(news::kTowerFloor);
    case ROLE_ATTR_MAX_TOWER_FLOOR:
      extra_.MaxTowerFloor = value;
      return;
    case ROLE_ATTR_VIP_LEVEL:
      extra_.Viplevel = value;
      post(news::kVipLevel);
      if (hub().vipData) vip().refushCDNum();
      if (hub().getWeaponData()) magicWeapon().reqMagicWeaponData();
      return;
    case ROLE_ATTR_GUILD_POSITION:
      extra_.GuildPosition = value;
      return;
    case ROLE_ATTR_HONOR_IDS:
      extra_.titleIds.assign(info.valuelist().begin(), info.valuelist().end());
      return;
    case ROLE_ATTR_RECHARGE:
      extra_.Recharge = value;
      return;
    case ROLE_ATTR_MELT:
      extra_.Melt = value;
      return post(news::kSmeltPoints);
    case ROLE_ATTR_POTENTIAL:
      extra_.Potential = value;
      return post(news::kPotential);
    default:
      return;
  }
}

void QNRolePropertyMgr::changeMaxCopyId(uint32_t copyId) {
  QNNewGuideModel* guide = hub().newGuideModel.get();
  if (guide && guide->getLastInsttanceId() == extra_.MaxCopyID) {
    guide->setLastInstanceId(UINT32_MAX);
    post(news::kHighestCopy);
  }
  extra_.MaxCopyID = copyId;
}

void QNRolePropertyMgr::rollTraining(const TrainRsp& roll) {
  size_t recorded = 0;
  QNRoleConfig::TrainResults results{};
  for (const OneAttr& one : roll.attrs()) {
    if (!canBeTrained(one.attrtype())) continue;
    const int attribute = static_cast<int>(one.attrtype());
    const int64_t kept = trainCur_.contains(attribute) ? trainCur_.at(attribute) : 0;
    const int32_t change = static_cast<int32_t>(one.attrvalue() - kept);
    trainWill_[attribute] = change;
    if (recorded < results.size()) results[recorded++] = {attribute, change};
  }
  if (const auto role = roles_.find(trainRoleId); role != roles_.end()) role->second->lastTraining = results;
}

void QNRolePropertyMgr::forgetLastTraining(uint64_t roleId) {
  if (const auto role = roles_.find(roleId); role != roles_.end()) role->second->lastTraining = {};
}

// --- another player

void QNRolePropertyMgr::showOtherPlayer(const OthPlyEquipsQryRsp& other) {
  clearOtherPlayerInfo();
  const RoleQryRsp& role = other.roleinfo();
  store(role).lastTraining = {};
  otherPlayers.push_back({role.roleid(), role.rolename(), role.level(), 0});
  if (!other.skillidlist().empty()) updateASkill(role.roleid(), other.skillidlist(0));
  for (const PetInfo& pet : other.petsinfo()) otherPlayers.push_back({pet.mid(), "", pet.mlevel(), pet.mconfid()});
  if (hub().packageModel) items().setOtherRoleEquip(other);
}

void QNRolePropertyMgr::showOtherPet(const OthPetEquipsQryRsp& other) {
  const uint64_t petId = other.petinfo().roleid();
  store(other.petinfo()).lastTraining = {};
  if (other.skillidlist_size() >= 2) updateASkill(petId, other.skillidlist(1));

  const auto line = std::ranges::find(otherPlayers, other.petid(), &QNOtherPlayerBasicInfo::id);
  if (line == otherPlayers.end()) return;
  const auto index = static_cast<uint32_t>(line - otherPlayers.begin());
  if (hub().packageModel) items().setOtherPlayerEquipByIndex(index, other);
  post(news::kUnitInfo);
}

void QNRolePropertyMgr::clearOtherPlayerInfo() {
  // One may look at oneself: what the game needs of the own role and its pets stays.
  for (const QNOtherPlayerBasicInfo& other : otherPlayers) {
    if (isOwn(other.id)) continue;
    removeRoleById(other.id);
    removeSkill(other.id);
  }
  otherPlayers.clear();
}

void QNRolePropertyMgr::postNotification() const {
  for (QNListener* listener : listeners_) listener->needUpdate();
}

// --- attributes

const QNRoleConfig* QNRolePropertyMgr::getQNRoleById(uint64_t roleId) const {
  const auto role = roles_.find(roleId);
  return role == roles_.end() ? nullptr : role->second.get();
}

std::string QNRolePropertyMgr::getRoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const {
  const QNRoleConfig* record = getQNRoleById(roleId);
  if (!record) return "";
  const RoleQryRsp& role = record->message();
  switch (attribute) {
    case ROLE_STR:
      return std::to_string(role.str());
    case ROLE_STA:
      return std::to_string(role.sta());
    case ROLE_SPI:
      return std::to_string(role.spi());
    case ROLE_DEX:
      return std::to_string(role.dex());
    case ROLE_PATK:
      return std::to_string(role.patk());
    case ROLE_PDEF:
      return std::to_string(role.pdef());
    case ROLE_MATK:
      return std::to_string(role.matk());
    case ROLE_MDEF:
      return std::to_string(role.mdef());
    case ROLE_HP_MAX:
      return std::to_string(role.hpmax());
    case ROLE_HP:
      return std::to_string(role.hp());
    case ROLE_HIT:
      return std::to_string(role.hit());
    case ROLE_DOD:
      return std::to_string(role.dod());
    case ROLE_CRI:
      return std::to_string(role.cri());
    case ROLE_TOU:
      return std::to_string(role.tou());
    case ROLE_PNT:
      return std::to_string(role.pnt());
    case ROLE_BLK:
      return std::to_string(role.blk());
    case ROLE_CRG:
      return std::to_string(role.crg());
    case ROLE_DSR:
      return std::to_string(role.dsr());
    case ROLE_MDSR:
      return std::to_string(role.mdsr());
    case ROLE_LEVEL:
      return std::to_string(role.level());
    case ROLE_EXP:
      return std::to_string(role.exp());
    case ROLE_GOLD:
      return std::to_string(extra_.Gold);
    case ROLE_COPPER:
      return std::to_string(extra_.Copper);
    case ROLE_YUELI:
      return std::to_string(extra_.Yueli);
    case ROLE_TILI:
      return std::to_string(extra_.Tili);
    case ROLE_SEX:
      return std::to_string(role.sex());
    case ROLE_JOB_NAME:
      return getNameByJob(static_cast<EROLEJOB>(role.job()));
    case ROLE_FORMATION_UNITS: {
      const auto row = startOf(role);
      return row ? std::to_string(row->maxFormationUnitNum) : "";
    }
    case ROLE_NAME: {
      if (isLoggedInRole(roleId)) return role.rolename();
      const auto pet = kindOfOwnPet(roleId);
      return pet ? pet->name : "";
    }
    case ROLE_JOB:
      return std::to_string(role.job());
    case ROLE_CUR_TOWER_FLOOR:
      return std::to_string(extra_.CurTowerFloor);
    case ROLE_MAX_TOWER_FLOOR:
      return std::to_string(extra_.MaxTowerFloor);
    case ROLE_VIP_LEVEL:
      return std::to_string(extra_.Viplevel);
    case ROLE_WASH:
      return std::to_string(role.wash());
    case ROLE_GUILD_POSITION:
      return std::to_string(extra_.GuildPosition);
    case ROLE_POWER:
      return std::to_string(role.power());
    case ROLE_RECHARGE:
      return std::to_string(extra_.Recharge);
    case ROLE_MELT:
      return std::to_string(extra_.Melt);
    case ROLE_POTENTIAL:
      return std::to_string(extra_.Potential);
    default:
      return "";
  }
}

uint32_t QNRolePropertyMgr::getU32RoleAtributeById(uint64_t roleId, EROLEATTRIBUTE attribute) const {
  return QNTextReader::toUInt(getRoleAtributeById(roleId, attribute));
}

std::vector<uint32_t> QNRolePropertyMgr::getTitleIdArry(uint64_t roleId) const {
  return isLoggedInRole(roleId) ? extra_.titleIds : std::vector<uint32_t>();
}

uint32_t QNRolePropertyMgr::getNumByItemtype(EItemType type) const {
  switch (type) {
    case ITEM_TYPE_EXP:
      return extra_.Exp;
    case ITEM_TYPE_COPPER:
      return extra_.Copper;
    case ITEM_TYPE_GOLD:
      return extra_.Gold;
    case ITEM_TYPE_YUELI:
      return extra_.Yueli;
    case ITEM_TYPE_POTENTIAL:
      return extra_.Potential;
    default:
      return 0;
  }
}

bool QNRolePropertyMgr::canMop(uint32_t times) const {
  const QNInstanceMgr* instances = hub().getQNInstanceMgr();
  return instances && QNInstanceMgr::canMop(instances->getCurrentCopyId(), times);
}

uint32_t QNRolePropertyMgr::getExpToUpgrade(uint64_t roleId, int levelOffset) const {
  const QNRoleConfig* role = getQNRoleById(roleId);
  const auto row = role ? startOf(role->message(), levelOffset) : std::nullopt;
  if (!row) return 0;
  const auto pet = isLoggedInRole(roleId) ? std::nullopt : kindOfOwnPet(roleId);
  const auto base = QNPercent::whole<uint32_t>(tables().getGlobalInitValue().PercentBase);
  if (!pet || base == 0) return row->expCostToUpgrade;
  const uint64_t cost = uint64_t{row->expCostToUpgrade} * pet->expFactor / base;  // whole numbers: 100 × 29 % is 29
  return static_cast<uint32_t>(std::min<uint64_t>(cost, UINT32_MAX));
}

// --- names and pictures

std::string QNRolePropertyMgr::getRoleCfgId(int level, int job, int sex) {
  return std::to_string(level) + std::to_string(job) + std::to_string(sex);
}

std::string QNRolePropertyMgr::getNameByJob(EROLEJOB job) {
  static constexpr const char* names[] = {"ERO_SINGLE_NAME", "ERO_GROUP_NAME", "ERO_DEFEND_NAME", "ERO_CONTROL_NAME"};
  return job >= JOB_SINGLE && job <= JOB_CONTROL ? say(names[job - 1]) : "";
}

std::string QNRolePropertyMgr::getDescriptionByJob(EROLEJOB job) {
  static constexpr const char* texts[] = {"ERO_SINGLE_STRING", "ERO_GROUP_STRING", "ERO_DEFEND_STRING",
                                          "ERO_CONTROL_STRING"};
  return job >= JOB_SINGLE && job <= JOB_CONTROL ? say(texts[job - 1]) : "";
}

std::string QNRolePropertyMgr::getHeadFrameName(int job, int sex) {
  static constexpr const char* jobs[] = {"JiYing.png", "QiTian.png", "PoJun.png", "HuangQuan.png"};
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
  const auto pet = cfgId ? tables().getPetsByCfgId(cfgId) : kindOfOwnPet(roleId);
  return pet ? pet->resId : "";
}

std::string QNRolePropertyMgr::getRoleAttNameByIndex(uint32_t index) {
  const QNTextReader* row = tableRow("xml/role_attr_name.pbd", index);
  return row ? row->getString("name") : "";
}

int QNRolePropertyMgr::getRoleType() const {
  const uint32_t job = getU32RoleAtributeById(getCurrentInstanceId(), ROLE_JOB);
  return job == JOB_SINGLE || job == JOB_DEFEND ? 0 : 1;
}

// --- skills

uint32_t QNRolePropertyMgr::getUniqueId(uint64_t roleId) const {
  const auto job = tables().getJobDataWithType(static_cast<int>(getU32RoleAtributeById(roleId, ROLE_JOB)));
  return job ? job->uniqueSkillId : 0;
}

uint32_t QNRolePropertyMgr::getAttackType(uint32_t skillId) {
  const auto skill = tables().getSkillDataById(skillId);
  return skill ? skill->isNormalAttack : 1;
}

uint32_t QNRolePropertyMgr::getSkillCfgId(uint64_t roleId, int attackClass, ESKILLType kind) const {
  const auto skills = skills_.find(roleId);
  if (kind != SKILL_ACTIVE || skills == skills_.end()) return 0;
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
  return static_cast<uint32_t>(std::max(0, tables().getGlobalInitValue().MaxSkillLevel));
}

void QNRolePropertyMgr::updateASkill(uint64_t roleId, uint32_t skillId) {
  if (roleId && skillId) skills_[roleId][getAttackType(skillId)] = skillId;
}

// --- training

std::string QNRolePropertyMgr::getTrainWillValue(EROLEATTRIBUTE attribute) const {
  return textOf(trainWill_, attribute);
}

std::string QNRolePropertyMgr::getTarinCurVlaue(EROLEATTRIBUTE attribute) const { return textOf(trainCur_, attribute); }

std::string QNRolePropertyMgr::getTrainMaxValue(EROLEATTRIBUTE attribute) const {
  const uint64_t id = getCurrentInstanceId();
  const QNRoleConfig* role = getQNRoleById(id);
  const auto training = tables().getTrainDataByLv(role ? static_cast<int>(role->message().level()) : 1);
  const auto row = role ? startOf(role->message()) : std::nullopt;
  if (!training || !row) return "";

  auto factor = static_cast<float>(QNPercent::fraction(training->factor, tables().getGlobalInitValue().PercentBase));
  const Quen::QNPetsConfig* pet = isLoggedInRole(id) ? nullptr : ownPet(id);
  const auto kind = pet ? tables().getPetsByCfgId(pet->cfgId) : std::nullopt;
  if (kind && pet->starLevel < kind->starFactors.size()) factor *= kind->starFactors[pet->starLevel];

  const auto limit = [factor](int32_t start) {
    return std::to_string(QNPercent::whole<int32_t>(static_cast<float>(start) * factor));
  };
  if (attribute == ROLE_STR) return limit(row->STR);
  if (attribute == ROLE_STA) return limit(row->STA);
  if (attribute == ROLE_SPI) return limit(row->SPI);
  return "";
}

std::string QNRolePropertyMgr::getTrainTypeString(int floor) const {
  const uint32_t level = getU32RoleAtributeById(getCurrentInstanceId(), ROLE_LEVEL);
  const auto training = tables().getTrainDataByLv(static_cast<int>(level));
  if (!training || floor < 0 || floor >= static_cast<int>(training->details.size())) return "";
  const QNTrainDetail& detail = training->details[floor];
  std::string text = detail.name;
  if (detail.consumeCopper) text += std::to_string(detail.consumeCopper);
  if (detail.consumeGold) text += std::to_string(detail.consumeGold);
  return text;
}

std::string QNRolePropertyMgr::getPetStartAttributeByCfgId(uint32_t cfgId, EROLEATTRIBUTE attribute) {
  const auto pet = tables().getPetsByCfgId(cfgId);
  const auto row = pet ? startOf(1, static_cast<int>(pet->occupation), 1) : std::nullopt;
  if (!row) return "";
  const double base = tables().getGlobalInitValue().PercentBase;
  const double growth = QNPercent::fraction(row->initGrowValue, base) * QNPercent::fraction(pet->growLowerFactor, base);
  const auto start = [&](int32_t value) {
    return std::to_string(QNPercent::whole<int32_t>(value * growth * pet->attrFactor + pet->fixValue));
  };
  switch (attribute) {
    case ROLE_STR:
      return start(row->STR);
    case ROLE_STA:
      return start(row->STA);
    case ROLE_SPI:
      return start(row->SPI);
    case ROLE_DEX:
      return start(row->DEX);
    case ROLE_GROWTH: {
      char text[32];
      std::snprintf(text, sizeof text, "%g", growth);
      return text;
    }
    default:
      return "";
  }
}
