#pragma once

#include <cstdint>

#include "engine/draw/ProgressBar.h"
#include "module/common/panel/QNPanel.h"

// The favour board of a pet: the player gives it what it likes until its favour is full, and then recruits it.
// Nothing in this edition opens the board, and its server counts no favour.
class QNFeelBoard : public QNPanel {
 public:
  enum Tags {
    kRecruitedMark = 15,
    kBagCount = 20,
    kFavourText = 21,
    kFavourBar = 22,
    kGive = 30,
    kRecruit = 31,
    kNoItemBox = 5000,
    kClose = 12001,
  };

  static QNFeelBoard* create() { return engine::makeInit<QNFeelBoard>(); }
  bool init();  // for the pet of `PetsMgr::boardFeelingId`; false for one that the tables lack
  void update(float seconds) override;
  void cleanup() override;
  void close() override;

 private:
  void showPet();
  void showGift();
  bool addBar();
  void refresh();
  void welcomePet();

  void menuCallback(engine::Node* item);
  void give();
  void followGuide(int pointerTag);
  void seePetAttribute();

  uint32_t feelingId_ = 0;
  uint32_t petId_ = 0;   // its kind
  uint32_t itemId_ = 0;  // that it likes best
  bool updated_ = true;
  bool petsChanged_ = false;
};
