#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace Quen {

// What a kind of pet is, as the table "xml/Pets.pbd" says. Owned pets name their kind by its config id.
struct PetData {
  uint32_t cfgId = 0;
  uint32_t occupation = 0;  // 1 to 4
  std::string resId;
  uint32_t expFactor = 0;
  std::string name;
  std::string description;
  std::string aniId;
  std::string icon;  // picture file
  int32_t star = 0;  // 1 to 5
  int32_t growLowerFactor = 0;
  int32_t growUpperFactor = 0;
  float attrFactor = 0;
  float offY = 0;  // of its name on the map
  int32_t fixValue = 0;
  uint32_t juezhaoId = 0;  // the ultimate skill
  uint32_t skillId = 0;
  uint32_t skillId2 = 0;
  uint32_t npcId = 0;                    // where it stands on the town map
  std::array<float, 6> starFactors{};    // by stars gained; the first is attrFactor
  std::array<uint32_t, 5> starPoints{};  // what the next star needs
};

// A kind of pet and what follows from it.
struct QNPets : PetData {
  uint32_t getJuezhaoId() const { return juezhaoId; }
  std::string getJuezhaoName() const;
  std::string getSkillName() const;
};

// How a pet's favour is won, as the table "xml/NPCFeeling.pbd" says.
struct NPCFeelData {
  uint32_t feelingId = 0;  // the pet's config id
  uint32_t petId = 0;
  uint32_t itemId1 = 0;
  uint32_t itemId2 = 0;
  uint32_t itemId3 = 0;
  uint32_t feeling = 0;   // for each item
  uint32_t topValue = 0;  // needed in all
};

}  // namespace Quen
