/*
 * Keeps the player's pets in `pets_` and changes them as the server answers. `update` hands each
 * message about pets to `processRsp`, which lets a method for that kind of message change the list
 * and post news, then tells the listeners and renews the bag. `pendingBye_`, `hatching_` and
 * `onHatched_` carry what was asked for over to the answer. The other methods look things up in
 * `pets_`; pointers they return lead into it and hold only until a pet is added or removed.
 */
#include "module/role/pets/PetsMgr.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/model/ReceivedIds.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace Quen::Msg;
using engine::notifications::post;
using Quen::QNPets;
using Quen::QNPetsConfig;

namespace {

constexpr uint32_t kLineUpReminder = 119;

QNPackageModel* bag() { return hub().packageModel.get(); }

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
  // `goodbyePet` goes by this id and not by one from the answer, so one dismissal has to be
  // answered before the next is asked for.
  pendingBye_ = id;
  CltMsg request;
  request.mutable_msgbody()->mutable_destroypet()->set_mid(id);
  Quen::sendMsg(request, CS_MSG_DESTROY_PET);
}

void PetsMgr::hatch(uint32_t cellIndex, uint32_t cfgId, engine::Callback<> onCome) {
  if (!bag()) return;
  // Kept until `welcome` sees a pet of this kind or `takeList` gives up. Both are set before
  // anything is sent, so they are ready for whichever answer comes first.
  hatching_ = cfgId;
  onHatched_ = std::move(onCome);
  bag()->useProps(cellIndex, hub().getRoleId());
  syncPetList();  // the answer to the use doesn't tell of the pet
}

// False means that nothing was sent: no pet at this index, no bag, or no egg of the right kind to
// give.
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
  // Set only when a request really goes out, so a failed try leaves the selection alone.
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
      // The pet is taken out before the listeners are told, and the news follows last, so both
      // find a list without it.
      if (isGone) goodbyePet();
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
  // Runs after every message, even a refused one, so listeners must cope with being told when
  // nothing has changed.
  postNotification();
  if (!bag()) return;
  bag()->setPetIdList();  // whoever came can wear equipment, whoever left no longer
  bag()->resetCurrentArryData();
  QNDragBetweenGrideController::renewItemPanels();
}

// The list that was asked for with the use may have been made before it.
void PetsMgr::takeUse(const CCSvrMsg& /*answer*/) {
  // With nothing hatching, using an item has no effect on the pets and needs no new list.
  if (hatching_ != 0) syncPetList();
}

void PetsMgr::takeList(const SyncPetListRsp& answer) {
  // Pets are added or replaced, but one that is missing from the answer stays; only
  // `removePetConfig` takes pets out for good.
  for (const PetInfo& info : answer.pets()) {
    QNModel::writeToLogFile("MSG_QRY_PET_LIST cfg: %u,Id: %s", info.mconfid(), std::to_string(info.mid()).c_str());
    add(info);
  }
  post("PetDataMgr");
  if (hasRecruit(hatching_)) return welcome(hatching_);
  // While the use is still unanswered the wait goes on, since `takeUse` will ask for another list.
  // Once it is answered and the list has no such pet, there is nothing more to wait for.
  if (!Quen::isPending(CS_MSG_USE_ITEM)) hatching_ = 0;  // refused
}

void PetsMgr::takeRecruit(const CallPetRsp& answer) {
  if (answer.has_m_pet()) {
    add(answer.m_pet());
    post("PetDataMgr");
  } else {
    syncPetList();  // which pet it is stands there
  }
  // Without a pet in the answer the kind reads as 0. The skills are still asked for and the news
  // posted, but no hatching is ended by it.
  welcome(answer.m_pet().mconfid());
}

void PetsMgr::welcome(uint32_t cfgId) {
  if (hub().getPropertyInstance()) roles().ReqSkill();
  post(news::kPetRecruited);
  remindOfLineUp(cfgId);
  if (cfgId == 0 || cfgId != hatching_) return;
  // Reset before the callback, so that code run by it no longer finds the egg waiting, and each
  // hatching calls back once.
  hatching_ = 0;
  onHatched_();
}

// When this is the pet that the guide has led the player to.
void PetsMgr::remindOfLineUp(uint32_t cfgId) {
  QNNewGuideModel* guide = hub().newGuideModel.get();
  if (!guide || !guide->takePublicFlag(QNNewGuideModel::kHatchedPet)) return;
  QNMainScene* scene = QNMainScene::get();
  // The guide's parameter 0 holds the kind it has led the player to; another pet brings no
  // reminder.
  if (!scene || static_cast<uint32_t>(guide->getPublicIntParam(0)) != cfgId) return;
  QNGuideLayer::createGuideByType(kLineUpReminder, cfgId, scene, {scene, &QNMenuController::openLineup});
}

void PetsMgr::takeFeeding(const PetInfo& fed) {
  const auto pet = std::ranges::find(pets_, fed.mid(), &QNPetsConfig::id);
  // Both the pet and its kind must match, or the answer is dropped without any news.
  if (pet == pets_.end() || pet->cfgId != fed.mconfid()) return;
  pet->composeDegree = fed.mcomposedegree();
  pet->starLevel = fed.mstartlevel();
  petOptimizePending = true;
  // Only the degree and the stars are taken from the answer, so the pet's other values are asked
  // for anew.
  if (hub().getPropertyInstance()) roles().ReqSync(fed.mid());
  post(news::kPetImproved);
  if (bag()) bag()->clearSelectEggArray();
}

void PetsMgr::syncPetInfo(uint64_t id, uint32_t cfgId, uint32_t level) {
  QNModel::writeToLogFile("syncPetInfo PetId: %s cfgId: %u OnLevel: %u", std::to_string(id).c_str(), cfgId, level);
  const auto pet = std::ranges::find(pets_, id, &QNPetsConfig::id);
  // An id that isn't in the list is passed over; a level alone doesn't make a pet.
  if (pet != pets_.end()) pet->level = level;
}

// A pet that is there already is replaced and counts as the newest. The values of one that is new have to be asked for.
void PetsMgr::add(const PetInfo& info) {
  const bool isKnown = std::erase_if(pets_, [&info](const QNPetsConfig& pet) { return pet.id == info.mid(); }) > 0;
  if (!isKnown && hub().getPropertyInstance()) roles().ReqSync(info.mid());
  pets_.push_back({.id = info.mid(),
                   .cfgId = info.mconfid(),
                   .level = info.mlevel(),
                   .composeDegree = info.mcomposedegree(),
                   .starLevel = info.mstartlevel()});
}

void PetsMgr::goodbyePet() {
  // Skills and role are dropped, and the line-up asked for again, only if the pet was really in
  // the list.
  if (removePetConfig(pendingBye_) && hub().getPropertyInstance()) {
    roles().removeSkill(pendingBye_);
    roles().removeRoleById(pendingBye_);
    lineUp().FormationQry();  // it may have stood there
  }
  post(news::kBattlePower);
}

bool PetsMgr::removePetConfig(uint64_t id) {
  if (std::erase_if(pets_, [id](const QNPetsConfig& pet) { return pet.id == id; }) == 0) return false;
  post("PetDataMgr");
  return true;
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

// In these three 0 also stands for an index without a pet, so it can't be told from a real degree
// or star level of 0.
uint64_t PetsMgr::getPetId(uint32_t index) const { return at(index) ? at(index)->id : 0; }
uint32_t PetsMgr::getPetComposeDegree(uint32_t index) const { return at(index) ? at(index)->composeDegree : 0; }
uint32_t PetsMgr::getPetOptimizeStarLevel(uint32_t index) const { return at(index) ? at(index)->starLevel : 0; }

uint32_t PetsMgr::getPetOptimizeStarLevelById(uint32_t cfgId) const {
  const QNPetsConfig* pet = findKind(cfgId);
  return pet ? pet->starLevel : 0;
}

uint32_t PetsMgr::getStarLevelByCfgId(uint32_t cfgId) const {
  // Searches from the back and so finds the newest pet of the kind, where
  // `getPetOptimizeStarLevelById` finds the oldest. With two of one kind the answers can differ.
  const auto pet = std::find_if(pets_.rbegin(), pets_.rend(), [cfgId](const auto& one) { return one.cfgId == cfgId; });
  return pet == pets_.rend() ? 0 : pet->starLevel;
}

bool PetsMgr::hasRecruit(uint32_t cfgId) const { return findKind(cfgId) != nullptr; }
// Besides an own pet this asks for a row in the table, so a pet of an unknown kind doesn't count.
bool PetsMgr::isPetCfgCalled(uint32_t cfgId) const { return hasRecruit(cfgId) && getPetDataByCfgId(cfgId); }

// `index` only has to belong to some pet; the id returned is that of the first pet of kind
// `cfgId`, wherever it stands.
uint64_t PetsMgr::getPetIdByOcc(uint32_t index, uint32_t cfgId) const {
  const QNPetsConfig* pet = at(index) ? findKind(cfgId) : nullptr;
  return pet ? pet->id : 0;
}

std::vector<const QNPetsConfig*> PetsMgr::getCalledPetConfigArrayByStar(int star) const {
  std::vector<const QNPetsConfig*> group;
  for (const QNPetsConfig& pet : pets_) {
    if (getPetStar(pet.cfgId) == star) group.push_back(&pet);
  }
  // Highest kind id first. The sort is stable, so pets of the same kind keep their order from
  // `pets_`.
  std::ranges::stable_sort(group, std::greater(), &QNPetsConfig::cfgId);
  return group;
}

// With star 0 the index runs on through the groups from the highest star down to 1. If the first
// group has 2 pets and the next has 3, index 3 becomes 1 after the first and gives the second pet
// of the next. With another star the loop looks at that group alone.
const QNPetsConfig* PetsMgr::getStarPetConfigByIndex(uint32_t index, int star) const {
  for (int one = star == 0 ? kHighestStar : star; one >= std::max(star, 1); --one) {
    const auto group = getCalledPetConfigArrayByStar(one);
    if (index < group.size()) return group[index];
    // Can't fall below 0, as the index is at least the group's size here.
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
    // A pet whose kind has no row is left out, so a position here can differ from the one in
    // `pets_`.
    if (auto kind = getPetDataByCfgId(pet.cfgId)) pets.push_back(std::move(*kind));
  }
  return pets;
}

std::string PetsMgr::getPetAnimationById(uint64_t id) const { return getPetAttributeById(id, PET_ANI_ID); }

std::string PetsMgr::getPetAttributeById(uint64_t id, EPETATRRIBUTE attribute) const {
  const QNPetsConfig* pet = getPetConfigById(id);
  return pet ? getPetAttributeById(pet->cfgId, attribute) : std::string();
}

// --- listeners

void PetsMgr::addListner(QNListener* listener) {
  // Null is kept out here because `postNotification` calls each pointer untested. The pointers
  // aren't owned, so a listener must be taken out before it is destroyed.
  if (listener) listeners_.insert(listener);
}

void PetsMgr::postNotification() const {
  // `needUpdate` runs in the middle of this loop and must not add or remove listeners.
  for (QNListener* listener : listeners_) listener->needUpdate();
}
