#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"

namespace Quen {
struct QNPets;
struct QNPetsConfig;
}  // namespace Quen

// Below the list of pets, for one that is owned: its eggs and stars, how far the next star is, and what that star will
// add to its attributes.
class QNXianyuanRecruitPetInfoLayer : public engine::Layer {
 public:
  enum Tags {
    kFirstStar = 1000,
    kEggFrame = 1005,
    kEggIcon = 1006,
    kEggText = 1007,
    kComposeBar = 2000,
    kFirstBar = 2001,  // this and the last two: one for each attribute
    kComposeText = 3000,
    kFirstValue = 4000,
    kFirstIncrement = 4010,
  };
  static constexpr uint32_t kStars = 5;

  static QNXianyuanRecruitPetInfoLayer* create() { return engine::makeInit<QNXianyuanRecruitPetInfoLayer>(); }
  bool init();
  void updateInfo(int index);  // among the own pets; beyond them it shows nobody

 private:
  bool addBar(const char* fill, const char* nextFill, const char* frame, engine::Vec2 position, int tag);
  void fillBar(int tag, int now, int next);
  uint64_t showEggs(uint32_t cfgId);
  void showStars(uint32_t stars);
  void showCompose(const Quen::QNPetsConfig* pet, const Quen::QNPets* kind, bool hasEgg);
  void showAttributes(const Quen::QNPetsConfig* pet, const Quen::QNPets* kind);
};

// Below the list of pets, on the pages of the jobs: who the pet is, and what it asks for joining.
class QNXianyuanNoRecruitPetInfoLayer : public engine::Layer {
 public:
  enum Tags { kFirstItem = 2000, kFirstItemText = 3000, kName = 3003, kFirstLine = 3004 };

  static QNXianyuanNoRecruitPetInfoLayer* create() { return engine::makeInit<QNXianyuanNoRecruitPetInfoLayer>(); }
  bool init();
  void updateInfo(uint32_t feelingId);  // 0: nobody

 private:
  void addItem(int place, uint32_t itemId, uint32_t needed);
};
