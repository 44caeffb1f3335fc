#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/Callback.h"
#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"
#include "module/role/data/QNListener.h"
#include "module/role/pets/QNPets.h"

enum EPETATRRIBUTE {
  PET_NAME = 1,
  PET_OCCUPATION = 2,
  PET_RES_ID = 3,
  PET_EXP_FACTOR = 4,
  PET_DESCRIPTION = 5,
  PET_ANI_ID = 6,
  PET_STAR = 7,
  PET_ATTR_FACTOR = 8,
  PET_GROW_LOWER = 9,
  PET_GROW_UPPER = 10,
  PET_FIX_VALUE = 11,
  PET_JUEZHAO_ID = 15,
  PET_OFF_Y = 16,
  PET_ICON = 17,
  PET_SKILL_ID = 18,
  PET_SKILL_ID_2 = 19,
  PET_NPC_ID = 20,
  PET_STAR_FACTOR = 21,  // with the stars that the own pet of this kind has gained
};
enum NPCFEELATTRIBUTE { FEEL_ITEM = 0, FEEL_PET_ID = 1, FEEL_PER_ITEM = 2, FEEL_TARGET = 3 };
enum EItemAttr { ITEM_ATTR_NAME = 0, ITEM_ATTR_DESCRIPTION = 1, ITEM_ATTR_COUNT = 2, ITEM_ATTR_ICON = 3 };
enum ePetCall { PET_NOT_CALLED = 0, PET_CALLED = 1 };

namespace Quen {

// A pet of the role's own.
struct QNPetsConfig {
  uint64_t id = 0;
  uint32_t cfgId = 0;
  uint32_t level = 0;
  uint32_t composeDegree = 0;  // on the way to the next star
  uint32_t starLevel = 0;      // stars gained, 0 to 5
};

}  // namespace Quen

// The pets of the role: companions that fight beside it, wear equipment and gain stars when they are fed. It also
// answers what the tables say of every kind of pet, owned or not. An index counts the own pets in the order they came;
// display lists have the own pets first. What isn't known reads as "", 0 or null.
//
// PetsMgr.cpp has the own pets and the talk with the server, PetKinds.cpp what comes from the tables.
class PetsMgr : public engine::Ref {
 public:
  static constexpr int kHighestStar = 5;

  // --- requests
  void syncPetList();
  void callPets(uint32_t feelingId);  // recruits the pet of this row of "xml/NPCFeeling.pbd"
  void byePets(uint64_t id);          // dismisses it
  // Uses an egg or a card of the bag, which brings this pet if the server agrees; calls back when it has come.
  void hatch(uint32_t cellIndex, uint32_t cfgId, engine::Callback<> onCome = {});
  bool reqAddCompose(uint32_t index);  // feeds an own pet one of its eggs; false when the bag has none

  void update();                         // takes its messages, once a frame
  void takeUse(const CCSvrMsg& answer);  // an item has been used, perhaps an egg
  void processRsp(const CCSvrMsg& message);
  void syncPetInfo(uint64_t id, uint32_t cfgId, uint32_t level);  // an own pet has this level now

  // --- own pets
  const std::vector<Quen::QNPetsConfig>& getAllPetConfig() const { return pets_; }
  std::vector<uint64_t> getAllPetInstanceId() const;
  const Quen::QNPetsConfig* getPetConfigById(uint64_t id) const;  // null when it is no own pet
  uint64_t getPetId(uint32_t index) const;
  uint32_t getPetComposeDegree(uint32_t index) const;
  uint32_t getPetOptimizeStarLevel(uint32_t index) const;
  uint32_t getPetOptimizeStarLevelById(uint32_t cfgId) const;  // of the first pet of this kind
  uint32_t getStarLevelByCfgId(uint32_t cfgId) const;          // of the last one
  bool hasRecruit(uint32_t cfgId) const;
  bool isPetCfgCalled(uint32_t cfgId) const;                     // the same, but only for a kind that the table has
  uint64_t getPetIdByOcc(uint32_t index, uint32_t cfgId) const;  // of this kind; 0 for an index beyond the end
  std::vector<const Quen::QNPetsConfig*> getCalledPetConfigArrayByStar(int star) const;  // highest config id first
  const Quen::QNPetsConfig* getStarPetConfigByIndex(uint32_t index, int star) const;     // star 0: from five down
  std::optional<Quen::QNPets> getPetsById(uint64_t id) const;
  std::vector<Quen::QNPets> getRecruitPets() const;
  std::string getPetAnimationById(uint64_t id) const;
  std::string getPetAttributeById(uint64_t id, EPETATRRIBUTE attribute) const;

  // --- kinds of pets
  static std::optional<Quen::QNPets> getPetDataByCfgId(uint32_t cfgId);
  static std::string getPetName(uint32_t cfgId);
  static std::string getPetDescription(uint32_t cfgId);
  static int32_t getPetStar(uint32_t cfgId);
  static bool isGreate(uint32_t cfgId) { return getPetStar(cfgId) == kHighestStar; }
  static uint32_t getEegCfgId(uint32_t cfgId);  // the egg that it is fed with
  std::string getPetAttributeById(uint32_t cfgId, EPETATRRIBUTE attribute) const;
  std::vector<Quen::QNPets> getStarPet(int star, ePetCall called) const;  // own ones whatever their star
  std::vector<Quen::QNPets> getAllPets() const;
  std::vector<Quen::QNPets> getPetsByOcc(int occupation) const;  // 0: all
  std::vector<Quen::QNPets> getPetsByStar(uint32_t star) const;  // own ones and the others of this star; 0: all
  uint32_t getCfgId(uint32_t star, uint32_t index) const;        // in that list
  uint32_t getCfgIdByOcc(uint32_t index) const { return getCfgId(0, index); }
  int occupationFilter = 0;  // of the list for star 0; 0: none

  // --- recruiting. A pet's feeling id is its config id.
  bool isCanRecruitPet(uint32_t feelingId) const;  // the bag has what it wants
  uint32_t isCanGetPet(uint32_t itemId) const;     // the pet that this card would bring; 0 when it would bring none
  static uint32_t getNPCFeelAttribute(uint32_t feelingId, NPCFEELATTRIBUTE attribute);
  static uint32_t getPetCfgIdByNPCFeelId(uint32_t feelingId) { return getNPCFeelAttribute(feelingId, FEEL_PET_ID); }
  static uint32_t getTargetEnlistValue(uint32_t feelingId) { return getNPCFeelAttribute(feelingId, FEEL_TARGET); }
  static std::vector<std::string> getNpcItemIdArray(uint32_t feelingId);
  static std::string getItemAttrByPetId(uint32_t feelingId, EItemAttr attribute);  // of the first item it wants
  static std::string getItemFrameNameByPetId(uint32_t feelingId);
  static engine::Color3 getPetColorByPetCfgId(uint32_t feelingId);
  void qryNPCFeelingResult(uint32_t value);
  void increaseFeeling(int delta);
  int getFeeling() const { return feeling_; }
  uint32_t boardFeelingId = 0;    // whom the favour board shows
  uint32_t lastRecruitCfgId = 0;  // shown in the box that asks what to do with the new pet

  // --- those who want to hear of changes, from their `onEnter` to their `onExit`
  void addListner(QNListener* listener);
  void removeListenr(QNListener* listener) { listeners_.erase(listener); }
  void postNotification() const;

  bool petOptimizePending = false;  // a pet has gained a star, and its new attributes are awaited
  uint32_t selectedPetIndex = 0;    // that pet

 private:
  void takeList(const Quen::Msg::SyncPetListRsp& answer);
  void takeRecruit(const Quen::Msg::CallPetRsp& answer);
  void welcome(uint32_t cfgId);
  static void remindOfLineUp(uint32_t cfgId);
  void takeFeeding(const Quen::Msg::PetInfo& fed);
  void add(const Quen::Msg::PetInfo& info);
  void goodbyePet();  // the one that `byePets` named last
  bool removePetConfig(uint64_t id);
  const Quen::QNPetsConfig* at(uint32_t index) const { return index < pets_.size() ? &pets_[index] : nullptr; }
  const Quen::QNPetsConfig* findKind(uint32_t cfgId) const;  // the first one

  std::vector<Quen::QNPetsConfig> pets_;  // in the order they came
  uint64_t pendingBye_ = 0;               // the server's answer doesn't name the pet
  uint32_t hatching_ = 0;                 // the kind that is awaited
  engine::Callback<> onHatched_;
  int feeling_ = 0;
  std::set<QNListener*> listeners_;
};
