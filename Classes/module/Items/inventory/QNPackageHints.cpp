// What new items are good for. The bag finds that out; whether the player is told, and how, is up to the guide.
#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "hud/Panels.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

using namespace Quen::Msg;

namespace {

enum Reminder : uint32_t {
  kPutOn = 100,
  kSmelt = 102,
  kMergeGems = 103,
  kSetGem = 104,
  kRaiseLineUp = 106,
  kHatch = 108,
  kUpgrade = 109,
  kUpgradeJade = 112,
  kRaisePet = 113,
  kCallPet = 120,
};
enum GuideBox { kLineUpBox = 3, kUpgradeBox = 15, kPetCardBox = 18, kNewPetBox = 19, kFeedPetBox = 20 };
enum Item : uint32_t { kCallingStone = 110000, kFirstRareEgg = 270001, kJade = 300105, kLineUpScroll = 1000011 };

constexpr uint32_t kImproveGuide = 301;

// From when on a hint is given.
constexpr int kRare = 3;                 // a quality of equipment
constexpr int kRareEgg = 4;              // commoner ones are food for pets
constexpr uint32_t kBeginnerLevels = 5;  // they get no hints at pets or at packages to come
constexpr uint32_t kOutgrownBy = 10;     // levels between a piece and its master
constexpr uint64_t kStonesToCall = 200;
constexpr uint64_t kEggsForStar = 20;
constexpr size_t kCrowdedBag = 60;                       // occupied cells
constexpr size_t kPetsForBox = 5, kPetsForReminder = 3;  // at most, for a hint at one more

using Action = void (QNMenuController::*)();

bool isWanted(Reminder reminder) { return guides().checkKeepGuideIsNeedbegain(reminder); }
uint32_t levelOf(uint64_t masterId) { return roles().getU32RoleAtributeById(masterId, ROLE_LEVEL); }

// True when the reminder is shown. Callers leave their numbers or keep their offer only then.
bool remind(Reminder reminder, uint32_t cfgId, Action onYes, Action onClose = nullptr) {
  QNMainScene* scene = QNMainScene::get();
  return QNGuideLayer::createGuideByType(reminder, cfgId, scene, {scene, onYes}, {onClose ? scene : nullptr, onClose});
}

// The flag is for the screen that opens when the player agrees.
bool remind(Reminder reminder, uint32_t cfgId, QNNewGuideModel::PublicFlag flag, Action onYes) {
  QNMainScene* scene = QNMainScene::get();
  const auto go = [=] {
    guides().setPublicBoolParam(true, flag);
    (scene->*onYes)();
  };
  return QNGuideLayer::createGuideByType(reminder, cfgId, scene, {scene, go});
}

bool showBox(GuideBox type, uint32_t cfgId, Action onYes) {
  return QNNewGuideLayer::createMessageBoxByGuideType(type, cfgId, {QNMainScene::get(), onYes}) != nullptr;
}

// Leaves numbers with the guide for the screen to which a reminder leads: only once it is shown, since another one may
// stand there with its own.
void leaveNumbers(std::initializer_list<int32_t> numbers) {
  // The order of the numbers matters to the reader: the first goes to parameter 0, the next to 1,
  // so the four from hintAtGem fill 0 to 3.
  int32_t index = 0;
  for (const int32_t number : numbers) guides().setPublicIntParam(number, index++);
}

// Than a piece in the same slot.
bool isBetter(const GridItemData& piece, const GridItemData& worn) {
  // Equal scores do not count as better, and a missing row on either side gives false.
  const QNPackageModel::Row row = items().getItemDictById(ITEM_TYPE_EQUIP, piece.cfgId);
  const QNPackageModel::Row wornRow = items().getItemDictById(ITEM_TYPE_EQUIP, worn.cfgId);
  return row && wornRow && wornRow->getUInt("GearScore") < row->getUInt("GearScore");
}

void hintAtPetCard(uint32_t cfgId) {
  // Players of levels 1 to 5 get pet 0 here, which means no box.
  const uint32_t pet = ownRole::number(ROLE_LEVEL) > kBeginnerLevels ? pets().isCanGetPet(cfgId) : 0;
  if (pet != 0 && showBox(kPetCardBox, cfgId, &QNMenuController::gotoCallPet)) guides().petGuide.petId = pet;
}

}  // namespace

// False also while there is no line-up manager, so that nobody is passed over then.
bool QNPackageModel::isBenched(uint64_t masterId) const {
  const LineUpMgr* lineUp = hub().getLineupMgr();
  return lineUp && std::ranges::count(lineUp->getRoleOffFormation(), masterId, &Quen::QNRoleFormation::id) > 0;
}

// --- better equipment

void QNPackageModel::GuideEquipCanPut() {
  // One offer at a time: while one is open, further pieces wait in newEquips_.
  if (canPut_.cellIndex >= 0) return;
  if (ownRole::number(ROLE_LEVEL) == 0) return;  // not told yet: the next change of the bag finds who can wear them
  if (hud::isOpen(panelTags::kBag)) return newEquips_.clear();  // the player sees them there
  // Each round takes a piece off the list, either one that nobody can use or the one that is
  // offered, so the loop ends even if no reminder can be shown.
  while (!newEquips_.empty()) {
    // All masters are searched for an empty slot before anyone is asked to swap. A bare slot of
    // the third master thus goes before an improvement for the first.
    int32_t master = findWearer(*newEquips_.front(), true);
    if (master < 0) master = findWearer(*newEquips_.front(), false);
    if (master < 0) {
      newEquips_.erase(newEquips_.begin());
      continue;
    }
    const uint64_t masterId = masterIds_[static_cast<size_t>(master)];
    // The first new piece decides the master and the slot. What is offered is the best of its
    // like, and the others stay in the list for a later call.
    const Cell best = findBestLike(newEquips_.front(), masterId);
    const bool improveAfter = getEquipQualityById(best->cfgId) >= kRare && best->improveLevel == 0;
    // The offer holds ids and numbers instead of the cell, whose contents may change before the
    // player answers.
    canPut_ = {best->cellIndex, best->uniqueId, masterId, master, slotTypeOf(best->cfgId), improveAfter};
    std::erase(newEquips_, best);
    if (remind(kPutOn, best->cfgId, &QNMenuController::reqEquipPutOn, &QNMenuController::timeCheckHasEquipCanPutUP)) {
      return;
    }
    clearCanPutInfo();  // nobody would ever answer it
  }
}

// Gives the index in masterIds_ of the first master that fits, or -1. Without intoEmptySlot the
// piece has to beat the one that is worn.
int32_t QNPackageModel::findWearer(const GridItemData& piece, bool intoEmptySlot) const {
  for (size_t i = 0; i < masterIds_.size(); ++i) {
    const uint64_t id = masterIds_[i];
    const GridItemData* worn = getItemByMasterIDAndEquipType(id, slotTypeOf(piece.cfgId));
    if (!worn || !canWear(piece, getJobOf(id), levelOf(id))) continue;
    if (intoEmptySlot ? worn->cfgId == 0 : isBetter(piece, *worn)) return static_cast<int32_t>(i);
  }
  return -1;
}

// The best of the new pieces for the same slot and job that the master can wear.
QNPackageModel::Cell QNPackageModel::findBestLike(Cell piece, uint64_t masterId) const {
  const auto worthOf = [this](const Cell& one) {
    // The score decides and the improve level breaks ties: score 120 at level 0 beats score 100 at
    // level 9, but loses to 120 at level 1.
    return std::pair(getItemDictById(ITEM_TYPE_EQUIP, one->cfgId)->getUInt("GearScore"), one->improveLevel);
  };
  for (const Cell& other : newEquips_) {
    const bool fits =
        slotTypeOf(other->cfgId) == slotTypeOf(piece->cfgId) && canWear(*other, getJobOf(masterId), levelOf(masterId));
    // On a full tie the earlier piece is kept.
    if (fits && worthOf(other) > worthOf(piece)) piece = other;
  }
  return piece;
}

// Since the offer the piece may have gone, or the player has put on a better one.
void QNPackageModel::putOnFirstEquip() {
  // Taken out first, so that each early return below leaves canPut_ free for the next offer.
  const CanPutInfo offer = std::exchange(canPut_, {});
  // Searched by unique id, because the piece may have moved to another cell since the offer.
  const GridItemData* piece = findByUniqueId(offer.uniqueId, PACKAGE_BAG);
  const GridItemData* worn = getItemByMasterIDAndEquipType(offer.masterId, offer.slotType);
  if (!piece || !worn || (worn->cfgId != 0 && !isBetter(*piece, *worn))) return;
  itemUse::putOn(PickedItem(static_cast<uint32_t>(piece->cellIndex), PACKAGE_BAG), offer.masterId, [this, offer] {
    // Reached once the request is sent, which may be after the question about gems.
    // offerRefusedEquip uses this id to bring the piece back if it is still in the bag.
    puttingOn_ = offer.uniqueId;
    QNMainScene* scene = QNMainScene::get();
    if (!scene || !offer.improveAfter || !itemUse::isFeatureOpen(kImproveGuide)) return;
    canPut_ = offer;  // for the page that strengthens it
    scene->reqImproveEquips();
  });
}

void QNPackageModel::offerRefusedEquip() {
  // Clearing the id makes a refusal count once. With 0 there is no piece to offer again.
  const uint64_t uniqueId = std::exchange(puttingOn_, 0);
  const GridItemData* piece = uniqueId ? findByUniqueId(uniqueId, PACKAGE_BAG) : nullptr;
  if (!piece) return;
  // The list needs the bag's shared cell and not the bare pointer, so it is fetched from bag_ by
  // its index.
  newEquips_.push_back(bag_[static_cast<size_t>(piece->cellIndex)]);
  GuideEquipCanPut();
}

// --- new props

void QNPackageModel::hintAtGains(const Cells& gained) {
  if (!QNMainScene::get()) return;
  bool hasScroll = false;
  for (const Cell& cell : gained) {
    if (cell->kind != ITEM_TYPE_PROPS) continue;
    // Ends the hints for single items, but those below about plenty and the line-up still follow.
    if (!hintAtProps(*cell)) break;
    if (cell->cfgId != kLineUpScroll) continue;
    remind(kRaiseLineUp, kLineUpScroll, &QNMenuController::openLineup);
    hasScroll = true;
  }
  hintAtPlenty();
  // Stands after the loop so that several scrolls in one message bring up one box.
  if (hasScroll && guides().checkIfNeedGuideUpgradeLine()) {
    showBox(kLineUpBox, kLineUpScroll, &QNMenuController::openLineup);
  }
}

// False: the other items of the same message get no hints.
bool QNPackageModel::hintAtProps(const GridItemData& gained) {
  const Row row = getItemDictById(ITEM_TYPE_PROPS, gained.cfgId);
  if (!row) return true;
  // Runs before the sorting by type, because props of whatever type may be what an upgrade was
  // waiting for.
  GuideEquipCanUpgrade(gained);
  switch (gained.propsType) {
    case PROPS_PET_CARD:
      hintAtPetCard(gained.cfgId);
      return true;
    case PROPS_MATERIAL:
      hintAtMaterial(gained);
      return true;
    case PROPS_GIFT:
      // A package for level 5 or lower passes without a hint, one for level 6 is shown.
      if (row->getUInt("role_level_limit") <= kBeginnerLevels) return true;
      QNPlayerAndOnlinePackage::showPlayerAward(gained.cfgId, AWARD_NOT_YET);
      return true;
    case PROPS_PET_EGG:
      return hintAtEgg(gained);
    case PROPS_GEM:
      hintAtGem(gained);
      return true;
    default:
      return true;
  }
}

void QNPackageModel::hintAtPlenty() {
  if (getItemNumById(kCallingStone) >= kStonesToCall) remind(kCallPet, kCallingStone, &QNMenuController::openCallPet);
  // The 61st occupied cell is the first to bring this up.
  if (occupied_.size() > kCrowdedBag && isWanted(kSmelt)) remind(kSmelt, 0, &QNMenuController::enterSmelt);
}

// --- materials

void QNPackageModel::GuideEquipCanUpgrade(const GridItemData& gained) {
  // Stops at the first piece that is due, even if its reminder cannot be shown. Otherwise it
  // leaves the slot and then the master's index for the upgrade screen.
  for (size_t i = 0; i < masterIds_.size(); ++i) {
    for (const Cell& piece : wornBy_.at(masterIds_[i])) {
      if (!isDueForUpgrade(*piece, levelOf(masterIds_[i]))) continue;
      if (!remind(kUpgrade, gained.cfgId, QNNewGuideModel::kPieceToUpgrade, &QNMenuController::enterEquipsUpgrade)) {
        return;
      }
      return leaveNumbers({piece->cellIndex, static_cast<int32_t>(i)});
    }
  }
}

bool QNPackageModel::isDueForUpgrade(const ItemInCell& piece, uint32_t masterLevel) const {
  // The improve level has to match exactly. At another level the row stays null and the piece is
  // not due.
  const Row row = piece.improveLevel == kLevelForUpgrade ? getItemDictById(ITEM_TYPE_EQUIP, piece.cfgId) : nullptr;
  // A piece for level 20 is due from master level 31 on. The sum is made in 64 bits so that a
  // large equip_level cannot wrap round. The materials come last, after the cheaper tests.
  return row && row->getInt("quality") >= kRare && masterLevel > uint64_t{row->getUInt("equip_level")} + kOutgrownBy &&
         hasUpgradeMaterials(piece.cfgId);
}

void QNPackageModel::hintAtMaterial(const GridItemData& material) {
  int32_t master = 0, ordinal = 0;
  if (getCanUpgradeEquip(material.cfgId, master, ordinal) &&
      showBox(kUpgradeBox, material.cfgId, &QNMenuController::enterEquipsUpgrade)) {
    // Set only when the box is shown, so that a hint that did not appear leaves the guide's
    // earlier choice alone.
    guides().setUpgradeMaster(master);
    guides().setEquipUpgradeIndex(ordinal);
  }
  if (material.cfgId == kJade) remind(kUpgradeJade, kJade, &QNMenuController::roleBoard);
}

// Finds the first worn piece for which the bag has all materials and which needs this one. master
// and ordinal are written only on success, so callers must not read them after null.
GridItemData* QNPackageModel::getCanUpgradeEquip(uint32_t materialCfgId, int32_t& master, int32_t& ordinal) const {
  const auto isInBag = [this](const ItemCost& one) { return getItemNums(one.cfgId) >= one.count; };
  for (size_t i = 0; i < masterIds_.size(); ++i) {
    if (isBenched(masterIds_[i])) continue;
    int32_t occupied = 0;
    for (const Cell& piece : wornBy_.at(masterIds_[i])) {
      if (piece->cfgId == 0 || piece->uniqueId == 0) continue;
      const std::vector<ItemCost> materials = getUpgradeMaterials(piece->cfgId);
      // A piece without any materials passes all_of, but the count is then 0, so it is not chosen.
      if (std::ranges::all_of(materials, isInBag) && std::ranges::count(materials, materialCfgId, &ItemCost::cfgId)) {
        master = static_cast<int32_t>(i);
        ordinal = occupied;
        return piece.get();
      }
      // The ordinal counts occupied slots and is not the slot number: with the first slot empty, a
      // piece in the third slot behind one in the second gets 1.
      ++occupied;
    }
  }
  return nullptr;
}

// --- eggs

bool QNPackageModel::hintAtEgg(const GridItemData& egg) {
  // Not tested for null, because hintAtProps has already found this row before it calls here.
  const Row row = getItemDictById(ITEM_TYPE_PROPS, egg.cfgId);
  if (eggs_.empty()) eggs_.push_back(bag_[static_cast<size_t>(egg.cellIndex)]);
  if (row->getInt("quality") < kRareEgg) {
    showBox(kFeedPetBox, egg.cfgId, &QNMenuController::enterPetOptimize);
  } else if (const uint32_t pet = row->getUInt("pet_use")) {
    // With six pets or more this ends the hints for the rest of the message, and also skips the
    // reminders below.
    if (pets().getAllPetConfig().size() > kPetsForBox) return false;
    if (!pets().hasRecruit(pet) && showBox(kNewPetBox, egg.cfgId, &QNMenuController::getPetAndLineUp)) {
      // Noted only after the box has come up, for the step that the player agrees to there.
      guides().petGuide.itemId = egg.cfgId;
    }
  }
  keepGuidePetUpStar(egg);
  return true;
}

void QNPackageModel::keepGuidePetUpStar(const GridItemData& egg) {
  const std::vector<Quen::QNPetsConfig>& own = pets().getAllPetConfig();
  // With fewer than 20 of these eggs the loop does not start, but the hint at hatching below can
  // still follow.
  for (size_t i = 0; i < own.size() && getItemNumById(egg.cfgId) >= kEggsForStar; ++i) {
    if (PetsMgr::getEegCfgId(own[i].cfgId) != egg.cfgId) continue;
    if (!remind(kRaisePet, egg.cfgId, QNNewGuideModel::kPetToRaise, &QNMenuController::openPetupStarForKeepGuide))
      break;
    // The number is the pet's place in the list of own pets, not its config id.
    leaveNumbers({static_cast<int32_t>(i)});
  }
  // The row is looked up only for eggs from kFirstRareEgg on and while the hatching reminder is
  // wanted. For others it stays null, and the next line returns.
  const Row row =
      egg.cfgId >= kFirstRareEgg && isWanted(kHatch) ? getItemDictById(ITEM_TYPE_PROPS, egg.cfgId) : nullptr;
  // Up to three pets still allow the reminder, the fourth ends it, and so does having this pet
  // already.
  if (!row || own.size() > kPetsForReminder || pets().hasRecruit(row->getUInt("pet_use"))) return;
  if (remind(kHatch, egg.cfgId, &QNMenuController::reqCallPet)) leaveNumbers({static_cast<int32_t>(egg.cfgId)});
}

// --- gems

void QNPackageModel::hintAtGem(const GridItemData& gem) {
  int32_t master = 0, slot = 0, socket = 0;
  // Two gems of a kind are for merging first. Setting one is tried when there is a single gem or
  // the merging reminder is not wanted, but not when that reminder merely failed to show.
  if (getItemNumById(gem.cfgId) > 1 && isWanted(kMergeGems)) {
    if (remind(kMergeGems, gem.cfgId, &QNMenuController::enterGemCompose)) leaveNumbers({gem.cellIndex});
  } else if (isWanted(kSetGem) && GemCanInsert(gem.cfgId, master, slot, socket)) {
    if (remind(kSetGem, gem.cfgId, &QNMenuController::openRoleBoardForKeepGemInsert)) {
      leaveNumbers({master, slot, socket, gem.cellIndex});
    }
  }
}

// Finds the first free socket of the gem's colour on what the masters in the line-up wear. The
// three numbers are written only when it returns true.
bool QNPackageModel::GemCanInsert(uint32_t gemCfgId, int32_t& master, int32_t& slot, int32_t& socket) const {
  const uint32_t color = getGemColorOfItem(gemCfgId);
  // Colour 0 skips the search, as it would otherwise match sockets whose colour is 0 too.
  for (size_t i = 0; color != 0 && i < masterIds_.size(); ++i) {
    if (isBenched(masterIds_[i])) continue;
    for (const Cell& piece : wornBy_.at(masterIds_[i])) {
      if (piece->uniqueId == 0 || piece->improveLevel < kLevelForGems) continue;
      const std::array<uint32_t, 3> colors = getSocketColors(piece->cfgId);
      for (size_t n = 0; n < colors.size(); ++n) {
        // A socket is free while its props id is 0.
        if (colors[n] != color || piece->gemPropsIds[n] != 0) continue;
        master = static_cast<int32_t>(i);
        slot = piece->cellIndex;
        socket = static_cast<int32_t>(n);
        return true;
      }
    }
  }
  return false;
}

void QNPackageModel::forGemInsterGuide() {
  const uint64_t role = hub().getRoleId();
  // Goes on only for the player's own role, and only if getEquipGemNum gives 0 for the shoes that
  // it wears.
  if (currentMasterId_ != role || getEquipGemNum(worn_[slotIndexOf(EQUIP_SHOES)]->cfgId) != 0) return;
  for (const Cell& cell : bag_) {
    if (!canWear(*cell, getJobOf(role), levelOf(role))) continue;
    if (slotTypeOf(cell->cfgId) != EQUIP_SHOES || getEquipGemNum(cell->cfgId) == 0) continue;
    // Puts on the first shoes that fit and ends there. This goes past itemUse::putOn, so no
    // question about gems comes up.
    return useProps(static_cast<uint32_t>(cell->cellIndex), role);
  }
}

// --- gift packages

void QNPackageModel::findLibao() {
  // While the package panel is open, another gift would get in its way.
  if (hud::isOpen(panelTags::kPlayerPackage)) return;
  for (const Cell& cell : bag_) {
    const Row row = cell->propsType == PROPS_GIFT ? getItemDictById(ITEM_TYPE_PROPS, cell->cfgId) : nullptr;
    const uint32_t level = row ? row->getUInt("role_level_limit") : 0;
    // Opens at most one gift in a call, the first in the bag that qualifies. At level 9 a package
    // for level 2 opens and one for level 10 is passed over. Cells that are no gifts have level 0
    // here and fail the test.
    if ((level == 2 || level == 10) && ownRole::number(ROLE_LEVEL) >= level) return itemUse::openGift(*cell);
  }
}
