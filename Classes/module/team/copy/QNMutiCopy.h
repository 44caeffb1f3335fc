#pragma once

#include <array>
#include <cstdint>

#include "module/common/panel/QNPanel.h"
#include "module/team/copy/TeamCopies.h"
#include "pb/room.pb.h"

class QNStageObject;

// What lies over the map of a team's copy: the bosses' life, the time left, who has done how much damage, and the two
// ways to buy more attack. It asks for the state every second until the copy has ended.
class QNMutiCopy : public QNPanel {
 public:
  enum Tags {
    kFirstBoss = 100,  // four cards
    kLayout = 104,
    kDamageBoard = 106,
    kAward = 108,
    kCopperBuff = 200,
    kGoldBuff = 201,
    kBonus = 202,  // a menu and its item
    kLeave = 12001,
  };

  static QNMutiCopy* create(uint32_t copyId, double hours) { return engine::makeInit<QNMutiCopy>(copyId, hours); }
  bool init(uint32_t copyId, double hours);
  void onEnter() override;
  bool onTouchBegan(const engine::Touch& touch) override;

  void attack(const QNStageObject& boss) const;
  void updateMutiCopyInfo(const Quen::Msg::QuryMultiInfoRsp& info);
  void updateBufInfo(const Quen::Msg::MultiCopyBuffInfo& info);
  void showMutiCopyResult(const Quen::Msg::MultiCopyPayment& payment);

 private:
  void addBosses();
  void addClock(double hours);
  void addBuffs();
  engine::Node* getBonusItem() const;
  void showBonusTip();
  void poll();
  void settle();
  void askForAward();
  void leave();

  std::array<TeamCopy::Boss, TeamCopy::kBosses> bosses_;
  Quen::Msg::MultiCopyBuffInfo buffs_;
  bool ended_ = false;
  bool settled_ = false;  // the award has been shown
};
