#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

// What waits in a copy, what it drops and what it costs. From here it is fought or, once it is won, swept; and stamina
// is bought when that runs short.
class QNCopyInfo : public QNPanel {
 public:
  enum Buttons {
    kClose = 12001,
    kBuyStamina = 12002,
    kFight = 12003,
    kSweepFive = 12004,
    kSweepOnce = 12005,
    kSweepOffline = 12024,
  };
  static constexpr int kStamina = 20004;

  static QNCopyInfo* create(uint32_t copyId, bool sweep) { return engine::makeInit<QNCopyInfo>(copyId, sweep); }
  bool init(uint32_t copyId, bool sweep);
  void onEnter() override;
  void onExit() override;
  void dismiss();  // closes, with the shade behind it

  // It rests from a tap that starts something until the answer, so that nothing is sent twice. It can always be closed.
  void setActive(bool active) { active_ = active; }

 private:
  enum BoxKind : uint32_t { kStaminaOffer = 0, kStaminaShort = 1 };

  void showMonsters();
  void showDrops();
  void showStamina();

  void menuCallBack(int tag);
  bool checkIfNeedBuyTiLi(uint32_t times) const;
  void fight();
  void reqMop(uint32_t times);
  void giveUpSweep() { active_ = true; }
  void sweepOffline();
  void openMessageBox(BoxKind kind);
  void offerStamina();
  void reqBuyTiLi();

  uint32_t copyId_ = 0;
  bool active_ = true;
};
