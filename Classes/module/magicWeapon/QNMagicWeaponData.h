#pragma once

#include <cstdint>

#include "engine/base/Ref.h"

class CCSvrMsg;
class QNPbDictListController;
class QNTextReader;

enum RefineType : uint32_t { REFINE_COMMON = 0, REFINE_GOLD = 1 };

// The role's magic weapon, which grows by refining. Its id is its stage × 100 + its star, from 1 to 10.
class QNMagicWeaponData : public engine::Ref {
 public:
  static constexpr const char* kChanged = "QNMSG_MAGIC_WEAPON";
  static constexpr int kStars = 10;

  QNMagicWeaponData();
  ~QNMagicWeaponData() override;

  void reqMagicWeaponData();
  void reqRefineWeapon(RefineType type);
  void processRsp(const CCSvrMsg& message);

  int getWeaponId() const { return weaponId_; }
  uint32_t getExp() const { return exp_; }
  int getGoldRefines() const { return goldRefines_; }  // left for today
  void setGoldRegine(int count);                       // also on its button in the menus

  const QNTextReader* findRow(int weaponId) const;  // of "xml/Hallows.pbd"; null when there is no such weapon
  static int stageOf(int weaponId) { return weaponId / 100; }
  static int starOf(int weaponId) { return weaponId % 100; }
  static int firstOfStage(int stage) { return stage * 100 + 1; }
  static int nextOf(int weaponId) {
    return starOf(weaponId) == kStars ? firstOfStage(stageOf(weaponId) + 1) : weaponId + 1;
  }

 private:
  engine::Ptr<QNPbDictListController> table_;
  int weaponId_ = 0;
  uint32_t exp_ = 0;
  int goldRefines_ = 0;
};
