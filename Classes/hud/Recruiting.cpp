/*
 * Leads the player from a pet's card to the pet and on to the formation. At low levels a guide box
 * offers the first card; its "yes" walks the role to the character that belongs to the pet. The
 * card is then hatched, either with a callback that opens the success box or for the guide without
 * one. The steps run at different times and share the guide's pet record, its public numbers and
 * the last recruited id, so each of them looks up the card or pet again.
 */
#include <utility>

#include "Hub.h"
#include "QNMenuController.h"
#include "QNMessageBox.h"
#include "hud/Prompts.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/pets/PetsMgr.h"

namespace {

constexpr uint32_t kFirstPet = 111;
constexpr uint32_t kFirstPetCard = 250111;
constexpr uint32_t kRecruitBox = 18;
constexpr uint32_t kBeforeLineUpStep = 905;
constexpr size_t kMostPetsByCard = 4;

QNPackageModel::Row findCard(uint32_t itemId) { return items().getItemDictById(Quen::Msg::ITEM_TYPE_PROPS, itemId); }

}  // namespace

void QNMenuController::checkIfNeedGuideToRecruitPet(uint32_t level) {
  // Levels 5 to 9, and only while the role has no pet at all.
  if (level < 5 || level > 9 || !pets().getAllPetConfig().empty()) return;
  if (!items().getItemDataByIdAndType(kFirstPetCard, PACKAGE_BAG)) return;
  const uint32_t pet = pets().isCanGetPet(kFirstPetCard);
  // The pet's id is 0 when the card gives none. It is stored only once a box is up, so a guide
  // that declines leaves the record as it was.
  if (!pet || !hud::askForGuideBox(*this, kRecruitBox, &QNMenuController::gotoCallPet, kFirstPetCard)) return;
  guides().petGuide.petId = pet;
}

void QNMenuController::gotoCallPet() {
  QNNewGuideModel::PetGuide& guide = guides().petGuide;
  if (guide.petId == 0) return;
  // Once set, the flag stays: a later first pet doesn't clear it. Any pet but 111 sets it.
  guide.leadsToLineUp = guide.leadsToLineUp || guide.petId != kFirstPet;
  const uint32_t npcId = QNTextReader::toUInt(pets().getPetAttributeById(guide.petId, PET_NPC_ID));
  if (npcId != 0) hub().runToStageObj(npcId);
}

void QNMenuController::getPetAndLineUp() {
  const uint32_t cardId = guides().petGuide.itemId;
  const GridItemData* cell = items().getItemDataByIdAndType(cardId, PACKAGE_BAG);
  const QNPackageModel::Row card = cell ? findCard(cardId) : nullptr;
  if (!card) return;
  // The pet and its name are read out now, so the callback needs neither the card's cell nor its
  // row when the answer comes.
  const auto onCome = [this, pet = card->getUInt("pet_use"), name = card->getString("name")] {
    guides().setGetpetLineUp(true);
    openSeePetMessageBox(pet, name, {this, &QNMenuController::seePetCallBack});
  };
  pets().hatch(static_cast<uint32_t>(cell->cellIndex), card->getUInt("pet_use"), {this, onCome});
}

// The reminder has left the card's id in the guide's public numbers. The card may lie elsewhere by now, or be used up.
void QNMenuController::reqCallPet() {
  const auto cardId = static_cast<uint32_t>(guides().getPublicIntParam(0));
  const GridItemData* cell = items().getItemDataByIdAndType(cardId, PACKAGE_BAG);
  const QNPackageModel::Row card = cell ? findCard(cardId) : nullptr;
  if (!card) return;
  const uint32_t pet = card->getUInt("pet_use");
  // Four pets are the limit here: with three, hatching goes on; with four, the player gets a
  // notice and nothing is sent.
  if (pets().getAllPetConfig().size() >= kMostPetsByCard) return notice::show("recruitNum", this);
  if (pets().hasRecruit(pet)) return notice::show("haveRecruited", this);
  guides().setPublicBoolParam(true, QNNewGuideModel::kHatchedPet);
  // This overwrites number 0, which held the card's id, with the pet's. The card must therefore be
  // read before, and a second call would find no card id there.
  guides().setPublicIntParam(static_cast<int32_t>(pet), 0);
  pets().hatch(static_cast<uint32_t>(cell->cellIndex), pet);
}

void QNMenuController::openSeePetMessageBox(uint32_t petId, const std::string& name, engine::Callback<> onOk) {
  // Remembered before the box is made, because seePetCallBack has no argument and finds the pet
  // through it.
  pets().lastRecruitCfgId = petId;
  QNMessageBox* box = QNParts::tipsBox(this, say("recruitSucced") + name + "!");
  if (!box) return;
  box->setOkCallback(std::move(onOk));
  box->setOkButtonText(say("seePetAtt"));
}

// To the formation while it has room for the new pet, or a guide wants it there; else to the pet itself.
void QNMenuController::seePetCallBack() {
  const size_t standing = lineUp().getRolesOnFormation().size();
  // With nobody in the formation the guide takes over from its step before the line-up, and open
  // panels stay open.
  if (standing == 0) {
    guides().setOneStepNextBegin(kBeforeLineUpStep);
    return newGuideForGame();
  }
  closeAllLayerOnMainScene();
  const bool hasRoom = standing < ownRole::number(ROLE_FORMATION_UNITS);
  // The flag is read and cleared in one go, so it leads here once. With room left, the test stops
  // before it and the flag is kept.
  if (hasRoom || std::exchange(guides().petGuide.leadsToLineUp, false) || guides().getGetPetLineUp())
    return openLineup();
  // The book of pets has a page for each job.
  const auto pet = PetsMgr::getPetDataByCfgId(pets().lastRecruitCfgId);
  // Jobs count from 1 and pages from 0: job 3 opens page 2.
  if (pet) enterPetList(static_cast<uint32_t>(pet->occupation - 1));
}
