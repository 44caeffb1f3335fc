#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

class QNTextReader;
class QNWeaponPicture;

// The magic weapon's panel: its picture, stars and experience, what it gives now and with the next star, and the two
// ways to refine it. The player may look at the earlier stages and at the next one.
class QNMagicWeapon : public QNPanel {
 public:
  enum Buttons { kClose = 12001, kCommonRefine = 12002, kGoldRefine = 12003, kPrevious = 13001, kNext = 13002 };
  enum Texts {
    kName = 11002,
    kDescription = 20291,
    kExp = 20305,
    kGoldRefines = 20307,
    kStage = 20309,
    kFirstValue = 20321,
    kFirstNextValue = 20329,
  };
  static constexpr int kPopup = 1;

  static QNMagicWeapon* create() { return engine::makeInit<QNMagicWeapon>(); }
  bool init();
  void onEnter() override;
  void onExit() override;

 private:
  void updateWeaponInfo();
  void showValues(int firstTag, const QNTextReader& row);
  void showWeaponExp(uint32_t current, uint32_t needed);
  void showWeaponStar(int stars);
  void showUpAndDown(int button);
  void showStage(int stage);
  void refine(int button);

  QNWeaponPicture* picture_ = nullptr;  // a child
  int shownStage_ = 0;
  bool refineOpened_ = false;  // the role's attributes may have changed
};
