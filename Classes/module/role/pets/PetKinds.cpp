// What `PetsMgr` answers from the tables: the kinds of pets, and what each of them asks for joining.

#include <algorithm>

#include "Hub.h"
#include "engine/base/Notifications.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/TableRow.h"
#include "module/role/pets/PetsMgr.h"

using engine::notifications::post;
using Quen::QNPets;
using Quen::Msg::ITEM_TYPE_PROPS;

namespace {

constexpr size_t kMostPetsForCards = 5;  // with more, a pet's card in the bag brings no hint

}  // namespace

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

// `reqAddCompose` uses this id to pick the eggs it feeds to a pet. 0 means the kind has no row.
uint32_t PetsMgr::getEegCfgId(uint32_t cfgId) {
  const QNTextReader* row = tableRow("xml/Pets.pbd", cfgId);
  return row ? row->getUInt("UpgradeID") : 0;
}

// Everything comes as text, and an empty one stands for an unknown kind or attribute. All but the
// star factor depend on the tables alone.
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
      return QNFormat::toString(kind->attrFactor);
    case PET_GROW_LOWER:
      return std::to_string(kind->growLowerFactor);
    case PET_GROW_UPPER:
      return std::to_string(kind->growUpperFactor);
    case PET_FIX_VALUE:
      return std::to_string(kind->fixValue);
    case PET_JUEZHAO_ID:
      return std::to_string(kind->juezhaoId);
    case PET_OFF_Y:
      return QNFormat::toString(kind->offY);
    case PET_ICON:
      return kind->icon;
    case PET_SKILL_ID:
      return std::to_string(kind->skillId);
    case PET_SKILL_ID_2:
      return std::to_string(kind->skillId2);
    case PET_NPC_ID:
      return std::to_string(kind->npcId);
    case PET_STAR_FACTOR: {
      // Goes by the stars of the player's first pet of this kind. Without such a pet the level is
      // 0 and the first factor is given; a level beyond the list gives an empty text instead of
      // reading past its end.
      const uint32_t stars = getPetOptimizeStarLevelById(cfgId);
      return stars < kind->starFactors.size() ? QNFormat::toString(kind->starFactors[stars]) : std::string();
    }
    default:
      return "";
  }
}

std::vector<QNPets> PetsMgr::getStarPet(int star, ePetCall called) const {
  // For called pets `star` plays no part: all of the player's pets are returned.
  if (called == PET_CALLED) return getRecruitPets();
  std::vector<QNPets> pets = tables().getStarPetsByLevel(star);
  // One own pet takes its whole kind out of the list, whatever its stars or level.
  std::erase_if(pets, [this](const QNPets& pet) { return hasRecruit(pet.cfgId); });
  return pets;
}

// The player's own pets come first, in the order of `pets_`, then the kinds not called yet from
// the highest star down to 1. Two own pets of one kind give two entries.
std::vector<QNPets> PetsMgr::getAllPets() const {
  std::vector<QNPets> pets = getRecruitPets();
  for (int star = kHighestStar; star >= 1; --star) {
    for (QNPets& pet : getStarPet(star, PET_NOT_CALLED)) pets.push_back(std::move(pet));
  }
  return pets;
}

std::vector<QNPets> PetsMgr::getPetsByOcc(int occupation) const {
  std::vector<QNPets> pets = getAllPets();
  // Occupation 0 stands for all of them.
  if (occupation != 0) {
    std::erase_if(pets, [=](const QNPets& pet) { return pet.occupation != static_cast<uint32_t>(occupation); });
  }
  return pets;
}

// With star 0 the list is narrowed by `occupationFilter`. With another star that filter isn't
// used, and all own pets, whatever their star, stand before the uncalled kinds of that star.
std::vector<QNPets> PetsMgr::getPetsByStar(uint32_t star) const {
  if (star == 0) return getPetsByOcc(occupationFilter);
  std::vector<QNPets> pets = getRecruitPets();
  for (QNPets& pet : getStarPet(static_cast<int>(star), PET_NOT_CALLED)) pets.push_back(std::move(pet));
  return pets;
}

// `index` counts in the very list that `getPetsByStar` gives for the same star. With 3 own pets
// that have table rows, 0 to 2 are those and 3 is the first kind not called yet. Recruiting or
// losing a pet shifts the places, so an old index may mean another kind.
uint32_t PetsMgr::getCfgId(uint32_t star, uint32_t index) const {
  const std::vector<QNPets> pets = getPetsByStar(star);
  return index < pets.size() ? pets[index].cfgId : 0;
}

// --- recruiting

bool PetsMgr::isCanRecruitPet(uint32_t feelingId) const {
  const QNDictionary* table = QNDictionary::getDictInCache("xml/NPCFeeling.pbd");
  const QNDictionary* row = table ? table->getDict(feelingId) : nullptr;
  if (!row || !hub().packageModel) return false;
  // All three items must be there in the needed number. A needed number of 0 is met by any count,
  // so an unused place in the row doesn't stand in the way.
  for (const char* number : {"1", "2", "3"}) {
    const uint32_t needed = row->getUInt(std::string("ItemNum") + number);
    if (items().getItemNumById(row->getUInt(std::string("ItemID") + number)) < needed) return false;
  }
  return true;
}

// Gives the kind of pet an item can bring, or 0 for no hint. The player's pets are counted before
// the table is asked: with 5 there is still a hint, with 6 none.
uint32_t PetsMgr::isCanGetPet(uint32_t itemId) const {
  if (itemId == 0 || pets_.size() > kMostPetsForCards) return 0;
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
    // Empty places are skipped, so a position in the result doesn't tell the place in the row: 7,
    // 0 and 9 become "7" and "9".
    if (id != 0) ids.push_back(std::to_string(id));
  }
  return ids;
}

std::string PetsMgr::getItemAttrByPetId(uint32_t feelingId, EItemAttr attribute) {
  const auto feeling = tables().getNPCFeelData(feelingId);
  if (!feeling || !hub().packageModel) return "";
  switch (attribute) {
    case ITEM_ATTR_NAME:
      return items().getItemNameById(ITEM_TYPE_PROPS, feeling->itemId1);
    case ITEM_ATTR_DESCRIPTION:
      return items().getItemDescriptionById(feeling->itemId1, ITEM_TYPE_PROPS);
    case ITEM_ATTR_COUNT: {
      // The number of items that reach the target: a target of 100 at 20 for each item makes 5,
      // and with 3 in the bag the text is "3/5". A feeling of 0 counts as 1, since dividing by it
      // would crash.
      const uint32_t needed = feeling->topValue / std::max(feeling->feeling, 1u);
      return std::to_string(items().getItemNumById(feeling->itemId1)) + "/" + std::to_string(needed);
    }
    case ITEM_ATTR_ICON:
      return getItemFrameNameByPetId(feelingId);
    default:
      return "";
  }
}

std::string PetsMgr::getItemFrameNameByPetId(uint32_t feelingId) {
  return hub().packageModel ? items().getItemIconIdDictById(ITEM_TYPE_PROPS, getNPCFeelAttribute(feelingId, FEEL_ITEM))
                            : "";
}

// The id is that of a feeling row, and the colour is that of the row's first item. Cream is the
// answer for id 0 or while there is no bag.
engine::Color3 PetsMgr::getPetColorByPetCfgId(uint32_t feelingId) {
  if (feelingId == 0 || !hub().packageModel) return colors::kCream;
  return items().getColorById(ITEM_TYPE_PROPS, getNPCFeelAttribute(feelingId, FEEL_ITEM));
}

void PetsMgr::qryNPCFeelingResult(uint32_t value) {
  QNModel::writeToLogFile("qryNPCFeelingResult %u", value);
  // Stored before the news goes out, so that whoever reacts to it can read the new value.
  feeling_ = static_cast<int>(value);
  post("QNNPCFEEL");
}

void PetsMgr::increaseFeeling(int delta) {
  // Added as unsigned numbers, which wrap instead of overflowing, so a negative delta works too:
  // 50 and -20 make 30. The result takes the same way as a value from the server and is announced
  // like one.
  qryNPCFeelingResult(static_cast<uint32_t>(feeling_) + static_cast<uint32_t>(delta));
}
