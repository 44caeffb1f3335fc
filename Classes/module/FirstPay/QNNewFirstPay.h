#pragma once

#include "module/common/panel/QNPanel.h"

struct CltBattleResult;

// The gifts for a role's first recharges: a tab for each tier with what it asks and gives, the time that is left, and
// the buttons to take the gift and to recharge.
class QNNewFirstPay : public QNPanel {
 public:
  enum Tags {
    kLayout = 1000,
    kFirstSlot = 2000,
    kIcon = 2007,  // in a slot
    kCountdown = 2008,
    kClose = 12001,
    kFirstTier = 12002,
    kLastTier = 12004,
    kRecharge = 12005,
    kTake = 12006,
    kFirstCount = 20001,
    kFirstName = 20101,
    kAmount = 20200,
  };

  static QNNewFirstPay* create() { return engine::makeInit<QNNewFirstPay>(); }
  bool init();
  void onEnter() override;

  // From the manager's data, when the server has told something new.
  void updateTime();
  void updateByGiftState();
  void chooseDueTier();  // unless the player has chosen one

 private:
  void clickPaymenu(int tierButton);
  void showTier(int tierButton);
  void showAwards();
  void showAward(engine::Widget* slot, int index, const CltBattleResult* award);

  void take();
  void recharge();
  void offerEnded();

  unsigned selectedTier = 1;  // from 1
  bool hasChosen_ = false;    // the player
};
