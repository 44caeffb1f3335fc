#include "module/role/pets/PetsMgr.h"

#include <algorithm>
#include <cstdio>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/text/Colors.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/ReceivedIds.h"
#include "module/model/TableRow.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace Quen::Msg;
using engine::notifications::post;
using Quen::QNPets;
using Quen::QNPetsConfig;

namespace {

constexpr int highestStar = 5;
constexpr size_t mostPetsForCards = 5;

QNPackageModel* bag() { return hub().packageModel.get(); }

std::string textOf(float value) {
  char text[32];
  std::snprintf(text, sizeof(text), "%g", static_cast<double>(value));
  return text;
}

}  // namespace

// --- requests

void PetsMgr::syncPetList() { Quen::JustSendTheMsg(CS_MSG_SYNC_PET_LIST); }

void PetsMgr::callPets(uint32_t feelingId) {
  QNModel::writeToLogFile("callPets %u", feelingId);
  CltMsg request;
  request.mutable_msgbody()->mutable_callpet()->set_mfeelingid(feelingId);
  Quen::sendMsg(request, CS_MSG_CALL_PET);
}

void PetsMgr::byePets(uint64_t id) {
  pendingBye_ = id;
  CltMsg request;
  request.mutable_msgbody()->mutable_destroypet()->set_mid(id);
  Quen::sendMsg(request, CS_MSG_DESTROY_PET);
}

bool PetsMgr::reqAddCompose(uint32_t index) {
  const QNPetsConfig* pet = at(index);
  if (!pet || !bag()) return false;
  CltMsg request;
  AddPetComposeDegreeRqst& wish = *request.mutable_msgbody()->mutable_addpetcomposedegreerqst();
  wish.set_mid(pet->id);
  wish.set_mconfid(pet->cfgId);
  bag()->resetOptimizeEgg();
  for (const QNPackageModel::Cell& egg : bag()->usePetEgg(getEegCfgId(pet->cfgId))) {
    PropsDetail& props = *wish.add_mcomposeprops();
    props.set_confid(egg->cfgId);
    props.set_instid(egg->uniqueId);
  }
  if (wish.mcomposeprops().empty()) return false;
  selectedPetIndex = index;
  Quen::sendMsg(request, CS_MSG_ADD_PET_COMPOSE_DEGREE);
  return true;
}

// --- what the server says

void PetsMgr::update() {
  for (const auto& message : hub().pbController->globalRecevieList(receivedIds::pets)) processRsp(*message);
}

void PetsMgr::processRsp(const CCSvrMsg& message) {
  QNModel::writeToLogFile("Pet PROCESS ID = %d", message.getMsgId());
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_SYNC_PET_LIST:
      if (body.has_petlist()) takeList(body.petlist());
      break;
    case CS_MSG_CALL_PET:
      if (body.has_callpet() && body.callpet().mresult() == 0) takeRecruit(body.callpet());
      break;
    case CS_MSG_DESTROY_PET: {
      const bool isGone = body.has_destroypet() && body.destroypet().mresult() == 0;
      if (isGone) removePending();
      postNotification();
      if (isGone) post(news::kPetGone);
      break;
    }
    case CS_MSG_ADD_PET_COMPOSE_DEGREE:
      if (body.has_addpetcomposedegreersp()) takeFeeding(body.addpetcomposedegreersp().pet());
      break;
    default:
      break;
  }
  postNotification();
  if (!bag()) return;
  bag()->setPetIdList();  // whoever came can wear equipment, whoever left no longer
  bag()->resetCurrentArryData();
  QNDragBetweenGrideController::renewItemPanels();
}

void PetsMgr::takeList(const SyncPetListRsp& answer) {
  for (const PetInfo& info : answer.pets()) {
    QNModel::writeToLogFile("MSG_QRY_PET_LIST cfg: %u,Id: %s", info.mconfid(), std::to_string(info.mid()).c_str());
    if (isFirstList_ && hub().getPropertyInstance()) roles().ReqSync(info.mid());
    add(info);
  }
  isFirstList_ = false;
  post("PetDataMgr");
}

void PetsMgr::takeRecruit(const CallPetRsp& answer) {
  if (answer.has_m_pet()) {
    add(answer.m_pet());
    post("PetDataMgr");
  } else {
    syncPetList();  // which pet it is stands there
  }
  if (hub().getPropertyInstance()) roles().ReqSkill();
  post(news::kPetRecruited);

  QNNewGuideModel* guide = hub().newGuideModel.get();
  if (!guide || !guide->getPublicBoolParam(0)) return;
  guide->setPublicBoolParam(0, false);
  constexpr uint32_t kLineUpReminder = 119;
  const uint32_t cfgId = answer.m_pet().mconfid();
  QNMainScene* scene = QNMainScene::get();
  if (!scene || static_cast<uint32_t>(guide->getPublicIntParam(0)) != cfgId) return;
  QNGuideLayer::createGuideByType(kLineUpReminder, cfgId, scene, {scene, &QNMenuController::openLineup});
}

void PetsMgr::takeFeeding(const PetInfo& fed) {
  const auto pet = std::ranges::find(pets_, fed.mid(), &QNPetsConfig::id);
  if (pet == pets_.end() || pet->cfgId != fed.mconfid()) return;
  pet->composeDegree = fed.mcomposedegree();
  pet->starLevel = fed.mstartlevel();
  petOptimizePending = true;
  if (hub().getPropertyInstance()) roles().ReqSync(fed.mid());
  post(news::kPetImproved);
  if (bag()) bag()->clearSelectEggArray();
}

void PetsMgr::syncPetInfo(uint64_t id, uint32_t cfgId, uint32_t level) {
  QNModel::writeToLogFile("syncPetInfo PetId: %s cfgId: %u OnLevel: %u", std::to_string(id).c_str(), cfgId, level);
  const auto pet = std::ranges::find(pets_, id, &QNPetsConfig::id);
  if (pet != pets_.end()) pet->level = level;
}

// A pet that is there already is replaced and counts as the newest.
void PetsMgr::add(const PetInfo& info) {
  std::erase_if(pets_, [&info](const QNPetsConfig& pet) { return pet.id == info.mid(); });
  pets_.push_back({.id = info.mid(),
                   .cfgId = info.mconfid(),
                   .level = info.mlevel(),
                   .composeDegree = info.mcomposedegree(),
                   .starLevel = info.mstartlevel()});
}

void PetsMgr::removePending() {
  const uint64_t id = pendingBye_;
  if (std::erase_if(pets_, [id](const QNPetsConfig& pet) { return pet.id == id; }) > 0) {
    post("PetDataMgr");
    if (QNRolePropertyMgr* roles = hub().getPropertyInstance()) {
      roles->removeSkill(id);
      roles->removeRoleById(id);
    }
  }
  post(news::kBattlePower);
}

// --- own pets

std::vector<uint64_t> PetsMgr::getAllPetInstanceId() const {
  std::vector<uint64_t> ids;
  for (const QNPetsConfig& pet : pets_) ids.push_back(pet.id);
  return ids;
}

const QNPetsConfig* PetsMgr::getPetConfigById(uint64_t id) const {
  const auto pet = std::ranges::find(pets_, id, &QNPetsConfig::id);
  return pet == pets_.end() ? nullptr : &*pet;
}

const QNPetsConfig* PetsMgr::findKind(uint32_t cfgId) const {
  const auto pet = std::ranges::find(pets_, cfgId, &QNPetsConfig::cfgId);
  return pet == pets_.end() ? nullptr : &*pet;
}

uint64_t PetsMgr::getPetId(uint32_t index) const { return at(index) ? at(index)->id : 0; }
uint32_t PetsMgr::getPetComposeDegree(uint32_t index) const { return at(index) ? at(index)->composeDegree : 0; }
uint32_t PetsMgr::getPetOptimizeStarLevel(uint32_t index) const { return at(index) ? at(index)->starLevel : 0; }

uint32_t PetsMgr::getPetOptimizeStarLevelById(uint32_t cfgId) const {
  const QNPetsConfig* pet = findKind(cfgId);
  return pet ? pet->starLevel : 0;
}

uint32_t PetsMgr::getStarLevelByCfgId(uint32_t cfgId) const {
  const auto pet = std::find_if(pets_.rbegin(), pets_.rend(), [cfgId](const auto& one) { return one.cfgId == cfgId; });
  return pet == pets_.rend() ? 0 : pet->starLevel;
}

bool PetsMgr::hasRecruit(uint32_t cfgId) const { return findKind(cfgId) != nullptr; }
bool PetsMgr::isPetCfgCalled(uint32_t cfgId) const { return hasRecruit(cfgId) && getPetDataByCfgId(cfgId); }

uint64_t PetsMgr::getPetIdByOcc(uint32_t index, uint32_t cfgId) const {
  const QNPetsConfig* pet = at(index) ? findKind(cfgId) : nullptr;
  return pet ? pet->id : 0;
}

std::vector<const QNPetsConfig*> PetsMgr::getCalledPetConfigArrayByStar(int star) const {
  std::vector<const QNPetsConfig*> group;
  for (const QNPetsConfig& pet : pets_) {
    if (getPetStar(pet.cfgId) == star) group.push_back(&pet);
  }
  std::ranges::stable_sort(group, std::greater(), &QNPetsConfig::cfgId);
  return group;
}

const QNPetsConfig* PetsMgr::getStarPetConfigByIndex(uint32_t index, int star) const {
  for (int one = star == 0 ? highestStar : star; one >= std::max(star, 1); --one) {
    const auto group = getCalledPetConfigArrayByStar(one);
    if (index < group.size()) return group[index];
    index -= static_cast<uint32_t>(group.size());
  }
  return nullptr;
}

std::optional<QNPets> PetsMgr::getPetsById(uint64_t id) const {
  const QNPetsConfig* pet = getPetConfigById(id);
  return pet ? getPetDataByCfgId(pet->cfgId) : std::nullopt;
}

std::vector<QNPets> PetsMgr::getRecruitPets() const {
  std::vector<QNPets> pets;
  for (const QNPetsConfig& pet : pets_) {
    if (auto kind = getPetDataByCfgId(pet.cfgId)) pets.push_back(std::move(*kind));
  }
  return pets;
}

std::string PetsMgr::getPetAnimationById(uint64_t id) const { return getPetAttributeById(id, PET_ANI_ID); }

std::string PetsMgr::getPetAttributeById(uint64_t id, EPETATRRIBUTE attribute) const {
  const QNPetsConfig* pet = getPetConfigById(id);
  return pet ? getPetAttributeById(pet->cfgId, attribute) : std::string();
}

// --- kinds of pets

std::optional<QNPets> PetsMgr::getPetDataByCfgId(uint32_t cfgId) { return tables().getPetsByCfgId(cfgId); }

std::string PetsMgr::getPetName(uint32_t cfgId) {
  const auto kind = getPetDataByCfgId(cfgId);
  return kind ? kind->name : std::string();
}

std::string PetsMgr::getPetDescription(uint32_t cfgId) {
  const auto kind = getPetDataByCfgId(cfgId);
  return kind ? kind->description : std::string();
}

int32_t PetsMgr::getPetStar(uint32_t cfgId) {
  const auto kind = getPetDataByCfgId(cfgId);
  return kind ? kind->star : 0;
}

uint32_t PetsMgr::getEegCfgId(uint32_t cfgId) {
  const QNTextReader* row = tableRow("xml/Pets.pbd", cfgId);
  return row ? row->getUInt("UpgradeID") : 0;
}

std::string PetsMgr::getPetAttributeById(uint32_t cfgId, EPETATRRIBUTE attribute) const {
  const auto kind = getPetDataByCfgId(cfgId);
  if (!kind) return "";
  switch (attribute) {
    case PET_NAME:
      return kind->name;
    case PET_OCCUPATION:
      return std::to_string(kind->occupation);
    case PET_RES_ID:
      return kind->resId;
    case PET_EXP_FACTOR:
      return std::to_string(kind->expFactor);
    case PET_DESCRIPTION:
      return kind->description;
    case PET_ANI_ID:
      return kind->aniId;
    case PET_STAR:
      return std::to_string(kind->star);
    case PET_ATTR_FACTOR:
      return textOf(kind->attrFactor);
    case PET_GROW_LOWER:
      return std::to_string(kind->growLowerFactor);
    case PET_GROW_UPPER:
      return std::to_string(kind->growUpperFactor);
    case PET_FIX_VALUE:
      return std::to_string(kind->fixValue);
    case PET_JUEZHAO_ID:
      return std::to_string(kind->juezhaoId);
    case PET_OFF_Y:
      return textOf(kind->offY);
    case PET_ICON:
      return kind->icon;
    case PET_SKILL_ID:
      return std::to_string(kind->skillId);
    case PET_SKILL_ID_2:
      return std::to_string(kind->skillId2);
    case PET_NPC_ID:
      return std::to_string(kind->npcId);
    case PET_STAR_FACTOR: {
      const uint32_t stars = getPetOptimizeStarLevelById(cfgId);
      return stars < kind->starFactors.size() ? textOf(kind->starFactors[stars]) : std::string();
    }
    default:
      return "";
  }
}

std::vector<QNPets> PetsMgr::getStarPet(int star, ePetCall called) const {
  if (called == PET_CALLED) return getRecruitPets();
  std::vector<QNPets> pets = tables().getStarPetsByLevel(star);
  std::erase_if(pets, [this](const QNPets& pet) { return hasRecruit(pet.cfgId); });
  return pets;
}

std::vector<QNPets> PetsMgr::getAllPets() const {
  std::vector<QNPets> pets = getRecruitPets();
  for (int star = highestStar; star >= 1; --star) {
    for (QNPets& pet : getStarPet(star, PET_NOT_CALLED)) pets.push_back(std::move(pet));
  }
  return pets;
}

std::vector<QNPets> PetsMgr::getPetsByOcc(int occupation) const {
  std::vector<QNPets> pets = getAllPets();
  if (occupation != 0) {
    std::erase_if(pets, [=](const QNPets& pet) { return pet.occupation != static_cast<uint32_t>(occupation); });
  }
  return pets;
}

std::vector<QNPets> PetsMgr::getPetsByStar(uint32_t star) const {
  if (star == 0) return getPetsByOcc(occupationFilter);
  std::vector<QNPets> pets = getRecruitPets();
  for (QNPets& pet : getStarPet(static_cast<int>(star), PET_NOT_CALLED)) pets.push_back(std::move(pet));
  return pets;
}

uint32_t PetsMgr::getCfgId(uint32_t star, uint32_t index) const {
  const std::vector<QNPets> pets = getPetsByStar(star);
  return index < pets.size() ? pets[index].cfgId : 0;
}

// --- recruiting

bool PetsMgr::isCanRecruitPet(uint32_t feelingId) const {
  const QNDictionary* table = QNDictionary::getDictInCache("xml/NPCFeeling.pbd");
  const QNDictionary* row = table ? table->getDict(feelingId) : nullptr;
  if (!row || !bag()) return false;
  for (const char* number : {"1", "2", "3"}) {
    const uint32_t needed = row->getUInt(std::string("ItemNum") + number);
    if (bag()->getItemNums(row->getUInt(std::string("ItemID") + number)) < needed) return false;
  }
  return true;
}

uint32_t PetsMgr::isCanGetPet(uint32_t itemId) const {
  if (itemId == 0 || pets_.size() > mostPetsForCards) return 0;
  const uint32_t cfgId = tables().getNPCIdByItemID(itemId);
  return hasRecruit(cfgId) ? 0 : cfgId;
}

uint32_t PetsMgr::getNPCFeelAttribute(uint32_t feelingId, NPCFEELATTRIBUTE attribute) {
  const auto feeling = tables().getNPCFeelData(feelingId);
  if (!feeling) return 0;
  switch (attribute) {
    case FEEL_ITEM:
      return feeling->itemId1;
    case FEEL_PET_ID:
      return feeling->petId;
    case FEEL_PER_ITEM:
      return feeling->feeling;
    case FEEL_TARGET:
      return feeling->topValue;
    default:
      return 0;
  }
}

std::vector<std::string> PetsMgr::getNpcItemIdArray(uint32_t feelingId) {
  std::vector<std::string> ids;
  const auto feeling = tables().getNPCFeelData(feelingId);
  if (!feeling) return ids;
  for (const uint32_t id : {feeling->itemId1, feeling->itemId2, feeling->itemId3}) {
    if (id != 0) ids.push_back(std::to_string(id));
  }
  return ids;
}

std::string PetsMgr::getItemAttrByPetId(uint32_t feelingId, EItemAttr attribute) {
  const auto feeling = tables().getNPCFeelData(feelingId);
  if (!feeling || !bag()) return "";
  switch (attribute) {
    case ITEM_ATTR_NAME:
      return bag()->getItemNameById(ITEM_TYPE_PROPS, feeling->itemId1);
    case ITEM_ATTR_DESCRIPTION:
      return bag()->getItemDescriptionById(feeling->itemId1, ITEM_TYPE_PROPS);
    case ITEM_ATTR_COUNT: {
      const uint32_t needed = feeling->topValue / std::max(feeling->feeling, 1u);
      return std::to_string(bag()->getItemNums(feeling->itemId1)) + "/" + std::to_string(needed);
    }
    case ITEM_ATTR_ICON:
      return getItemFrameNameByPetId(feelingId);
    default:
      return "";
  }
}

std::string PetsMgr::getItemFrameNameByPetId(uint32_t feelingId) {
  return bag() ? bag()->getItemIconIdDictById(ITEM_TYPE_PROPS, getNPCFeelAttribute(feelingId, FEEL_ITEM)) : "";
}

engine::Color3 PetsMgr::getPetColorByPetCfgId(uint32_t feelingId) {
  if (feelingId == 0 || !bag()) return colors::kCream;
  return bag()->getColorById(ITEM_TYPE_PROPS, getNPCFeelAttribute(feelingId, FEEL_ITEM));
}

void PetsMgr::qryNPCFeelingResult(uint32_t value) {
  QNModel::writeToLogFile("qryNPCFeelingResult %u", value);
  feeling_ = static_cast<int>(value);
  post("QNNPCFEEL");
}

void PetsMgr::increaseFeeling(int delta) {
  qryNPCFeelingResult(static_cast<uint32_t>(feeling_) + static_cast<uint32_t>(delta));
}

// --- listeners

void PetsMgr::addListner(QNListener* listener) {
  if (listener) listeners_.insert(listener);
}

void PetsMgr::postNotification() const {
  for (QNListener* listener : listeners_) listener->needUpdate();
}
