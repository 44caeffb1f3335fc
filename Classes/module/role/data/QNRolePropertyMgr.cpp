/*
 * Keeps the server's records of units by id, together with the numbers that belong to the
 * logged-in role alone. Requests are sent from here, and answers arrive in `process`, which picks
 * the step for their message id. A full answer replaces a record, while a change notice alters a
 * few fields of one already held, or asks for the full record if there is none. Screens learn of
 * it through posted notifications and through marked listeners; code that hears a post may itself
 * change the records.
 */
#include "module/role/data/QNRolePropertyMgr.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scheduler.h"
#include "hud/Panels.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/time/QNTime.h"
#include "module/jishen/QNJiShenData.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/vip/QNVipData.h"

using namespace Quen::Msg;
using engine::notifications::post;

// Starting from the present time makes the first request due after a full interval, not at once.
QNRolePropertyMgr::QNRolePropertyMgr() : tiliAskedAt_(QNTime::getLocalTime()) {
  engine::Director::get().getScheduler().schedule({this, &QNRolePropertyMgr::syncTiliWhenDue}, 1);
}

// --- requests

void QNRolePropertyMgr::ReqSync(uint64_t roleId) {
  CltMsg request;
  request.mutable_msgbody()->mutable_roleqry()->set_roleid(roleId);
  Quen::sendMsg(request, CS_MSG_QRY_ROLE);
}

void QNRolePropertyMgr::ReqAllInfo() { Quen::JustSendTheMsg(CS_MSG_ROLE_ALL_INFO); }
void QNRolePropertyMgr::ReqSkill() { Quen::JustSendTheMsg(CS_MSG_SKILL_LIST); }
void QNRolePropertyMgr::DailyRecTili() { Quen::JustSendTheMsg(CS_MSG_DAILY_TILI); }
void QNRolePropertyMgr::reqBuyTiLI() { Quen::JustSendTheMsg(CS_MSG_BUY_TILI); }
void QNRolePropertyMgr::reqTiliTimer() { Quen::JustSendTheMsg(CS_MSG_TILI_TIMER); }

void QNRolePropertyMgr::SyncTili() {
  tiliAskedAt_ = QNTime::getLocalTime();
  Quen::JustSendTheMsg(CS_MSG_SYNC_TILI);
}

// The town asks every minute. By the clock, stamina also grows while another screen covers it, and while the phone
// sleeps.
void QNRolePropertyMgr::syncTiliWhenDue() {
  constexpr int64_t kTownsInterval = 60;  // seconds
  // At exactly 60 seconds nothing is sent, at 61 it is. A call of `SyncTili` on the minute thus
  // comes first and resets the time, which saves a second request.
  if (QNTime::getLocalTime() - tiliAskedAt_ > kTownsInterval) SyncTili();
}

void QNRolePropertyMgr::reqOtherPlayerInfo(const std::string& name) {
  // Marks the panel as awaited before the request leaves; `showOtherPlayer` takes the mark back
  // and opens the board only if it was there.
  hud::awaitPanel(CS_MSG_OTH_PLY_EQUIPS_QRY);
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
  // The `has_` checks matter because protobuf returns a default message for a part that isn't set:
  // without them, `replaceRole` would store an empty record under id 0. The lists need no check,
  // since an absent one has no entries.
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
      m_pExtraAttr.GetTiliTimer = body.tilitimer().info();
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
      // An answer without values clears the roll, so an earlier one can't pass for the new result.
      // The news goes out either way.
      body.has_train() ? rollTraining(body.train()) : m_trainWill.clear();
      post(news::kTrained);
      break;
    case CS_MSG_SAVE_TRAIN:
      trainingSaved();
      break;
    case CS_MSG_QRY_TRAIN:
      if (body.has_train()) takeTrained(body.train());
      post(news::kTrainingData);
      break;
    default:
      break;
  }
}

// Reuses the record a unit already has: `lastTraining` and pointers handed out before survive, and
// just the message is overwritten. For a new id, `operator[]` adds an empty entry, which is filled
// at once.
QNRoleConfig& QNRolePropertyMgr::store(const RoleQryRsp& role) {
  engine::Ptr<QNRoleConfig>& place = m_pDicRoles[role.roleid()];
  if (!place) place = engine::Ptr<QNRoleConfig>::adopt(new QNRoleConfig);
  place->message() = role;
  return *place;
}

void QNRolePropertyMgr::replaceRole(const RoleQryRsp& role, bool oneOfAll) {
  store(role);
  if (isLoggedInRole(role.roleid())) replaceExtra(role);

  PetsMgr* pets = hub().getPetsMgr();
  if (pets && pets->petOptimizePending && role.roleid() == pets->getPetId(pets->selectedPetIndex)) {
    // Cleared before the post, so that a handler which starts another improvement doesn't have its
    // flag wiped afterwards.
    pets->petOptimizePending = false;
    post(news::kPetImproved);
  }

  for (const char* name : {news::kCopper, news::kGold, news::kBattlePower, news::kAttributes}) post(name);
  // These two change places in an answer about all units.
  post(oneOfAll ? news::kSmeltPoints : news::kExp);
  post(oneOfAll ? news::kExp : news::kSmeltPoints);
  post(news::kPotential);
  postNotification();
}

void QNRolePropertyMgr::replaceExtra(const RoleQryRsp& role) {
  const uint32_t vipBefore = m_pExtraAttr.Viplevel;
  // The whole struct is replaced, so a field not listed here falls back to its default. A field
  // added to `ExtraRoleAttr` must be added here too, in the order of declaration.
  m_pExtraAttr = {.Exp = role.exp(),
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
  if (hub().vipData && role.viplevel() != vipBefore) vip().refushCDNum();  // the day's limits may have come before
}

void QNRolePropertyMgr::changeAttributes(const UnitAttrUpdateNotify& update) {
  const auto role = m_pDicRoles.find(update.unitid());
  // The change itself is dropped for an unknown unit, as the full record asked for here takes its
  // place.
  if (role == m_pDicRoles.end()) return ReqSync(update.unitid());

  const engine::Ptr<QNRoleConfig> held = role->second;  // whoever hears of a change may remove it
  for (const AttrInfo& info : update.newattr()) {
    QNModel::writeToLogFile("Type: %d, Value: %d", info.type(), static_cast<int32_t>(info.value()));
    // The record goes first: for a new level, `changeExtra` stores nothing and just posts the
    // news, counting on the record to hold the value.
    changeRecord(held->message(), info);
    if (isLoggedInRole(update.unitid())) changeExtra(info);
    QNMainScene* scene = QNMainScene::get();
    if (scene && (info.type() == ROLE_ATTR_TILI || info.type() == ROLE_ATTR_POWER)) scene->openOfflineMopKeepGuide();
    if (info.type() == ROLE_ATTR_POWER) post(news::kBattlePower);
    if (info.type() == ROLE_ATTR_HONOR_IDS) post(news::kAttributes);
  }
  postNotification();
}

// Takes over five fields; the others, such as strength, stay as they were until a full answer
// comes. The ids are the server's, not those of `EROLEATTRIBUTE`.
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

// Some values, such as `Yueli`, have no news of their own and reach the panels through the marking
// at the end of `changeAttributes`.
void QNRolePropertyMgr::changeExtra(const AttrInfo& info) {
  const uint32_t value = info.value();
  switch (info.type()) {
    case ROLE_ATTR_LEVEL:
      return post(news::kLevel);
    case ROLE_ATTR_EXP:
      m_pExtraAttr.Exp = value;
      return post(news::kExp);
    case ROLE_ATTR_GOLD:
      m_pExtraAttr.Gold = value;
      return post(news::kGold);
    case ROLE_ATTR_COPPER:
      m_pExtraAttr.Copper = value;
      return post(news::kCopper);
    case ROLE_ATTR_YUELI:
      m_pExtraAttr.Yueli = value;
      return;
    case ROLE_ATTR_TILI:
      m_pExtraAttr.Tili = value;
      return post(news::kStamina);
    case ROLE_ATTR_MAX_COPY_ID:
      return changeMaxCopyId(value);
    case ROLE_ATTR_CUR_TOWER_FLOOR:
      m_pExtraAttr.CurTowerFloor = value;
      return post(news::kTowerFloor);
    case ROLE_ATTR_MAX_TOWER_FLOOR:
      m_pExtraAttr.MaxTowerFloor = value;
      return;
    case ROLE_ATTR_VIP_LEVEL:
      m_pExtraAttr.Viplevel = value;
      post(news::kVipLevel);
      if (hub().vipData) vip().refushCDNum();
      if (hub().getWeaponData()) magicWeapon().reqMagicWeaponData();
      if (hub().getJiShenData()) shrine().reqJiShenCount();
      return;
    case ROLE_ATTR_GUILD_POSITION:
      m_pExtraAttr.GuildPosition = value;
      return;
    case ROLE_ATTR_HONOR_IDS:
      // Titles come as a list, not in `value`; `changeAttributes` posts `kAttributes` after this.
      m_pExtraAttr.titleIds.assign(info.valuelist().begin(), info.valuelist().end());
      return;
    case ROLE_ATTR_RECHARGE:
      m_pExtraAttr.Recharge = value;
      return;
    case ROLE_ATTR_MELT:
      m_pExtraAttr.Melt = value;
      return post(news::kSmeltPoints);
    case ROLE_ATTR_POTENTIAL:
      m_pExtraAttr.Potential = value;
      return post(news::kPotential);
    default:
      return;
  }
}

void QNRolePropertyMgr::changeMaxCopyId(uint32_t copyId) {
  QNNewGuideModel* guide = hub().newGuideModel.get();
  // The guide's id is compared with the former highest copy, so the new one may be stored only
  // after this. UINT32_MAX then keeps the same match from being found again.
  if (guide && guide->getLastInsttanceId() == m_pExtraAttr.MaxCopyID) {
    guide->setLastInstanceId(UINT32_MAX);
    post(news::kHighestCopy);
  }
  m_pExtraAttr.MaxCopyID = copyId;
}

// --- another player

// A second answer leaves the board alone that the first has opened. The one before goes first: it takes what it shows
// along.
void QNRolePropertyMgr::showOtherPlayer(const OthPlyEquipsQryRsp& other) {
  const bool opens = hud::takeAwaited(CS_MSG_OTH_PLY_EQUIPS_QRY);
  if (opens) QNMainScene::get()->closeViewerByTag(panelTags::kRoleBoard);
  // A board still open belongs to an answer shown earlier; returning here keeps the records it
  // reads.
  if (hud::isOpen(panelTags::kRoleBoard)) return;
  clearOtherPlayerInfo();
  const RoleQryRsp& role = other.roleinfo();
  store(role).lastTraining = {};
  m_pOtherPlayers.push_back({role.roleid(), role.rolename(), role.level(), 0});
  if (!other.skillidlist().empty()) updateASkill(role.roleid(), other.skillidlist(0));
  for (const PetInfo& pet : other.petsinfo()) m_pOtherPlayers.push_back({pet.mid(), "", pet.mlevel(), pet.mconfid()});
  if (hub().packageModel) items().setOtherRoleEquip(other);
  if (opens) QNMainScene::get()->openOtherPlayerDetailInfo();
}

void QNRolePropertyMgr::showOtherPet(const OthPetEquipsQryRsp& other) {
  const uint64_t petId = other.petinfo().roleid();
  store(other.petinfo()).lastTraining = {};
  if (other.skillidlist_size() >= 2) updateASkill(petId, other.skillidlist(1));

  // Without a line for this pet, its record stays stored, but no equipment is set and no news goes
  // out.
  const auto line = std::ranges::find(m_pOtherPlayers, other.petid(), &QNOtherPlayerBasicInfo::id);
  if (line == m_pOtherPlayers.end()) return;
  const auto index = static_cast<uint32_t>(line - m_pOtherPlayers.begin());
  if (hub().packageModel) items().setOtherPlayerEquipByIndex(index, other);
  post(news::kUnitInfo);
}

void QNRolePropertyMgr::clearOtherPlayerInfo() {
  // One may look at oneself: what the game needs of the own role and its pets stays.
  for (const QNOtherPlayerBasicInfo& other : m_pOtherPlayers) {
    if (isLoggedInRole(other.id) || findOwnPet(other.id)) continue;
    removeRoleById(other.id);
    removeSkill(other.id);
  }
  m_pOtherPlayers.clear();
}

void QNRolePropertyMgr::postNotification() const {
  // By default a listener is marked, not redrawn, so several changes within one frame are seen as
  // one. An override of `needUpdate` must not add or remove listeners, as that could break the
  // loop over the set.
  for (QNListener* listener : listeners_) listener->needUpdate();
}
