#pragma once

#include <cstdint>
#include <deque>

#include "module/common/panel/QNPanel.h"
#include "pb/battle.pb.h"

class CCSvrMsg;
namespace Quen {
class QNRadioMenu;
}

// The rank lists: by level (of all, or of one job), by battle power and in the arena. The player may worship the best
// for a small reward, and takes the award of the own rank.
class QNRankList : public QNPanel {
 public:
  enum Tabs { kLevelTab = 222, kPowerTab = 223, kArenaTab = 224 };
  enum Children {
    kBoard = 99,
    kAwardCaption = 445,
    kFirstAward = 446,
    kSecondAward = 447,
    kNotRanked = 449,
    kOwnMenu = 451,
    kJobs = 999,
    kTabs = 1000,
    kHeader = 4444,
  };
  enum OwnButtons { kMyRank = 444, kTakeAward = 448, kGetStronger = 450 };  // in `kOwnMenu`

  static constexpr const char* kArenaAwardTaken = "QNMSG_ARENA_AWARD";  // posted by the main scene

  static QNRankList* create() { return engine::makeInit<QNRankList>(); }
  ~QNRankList() override;
  bool init();
  void update(float seconds) override;

 private:
  struct Worship {
    Quen::Msg::Rank_Type type;
    uint64_t uid;
    bool answered = false;
  };

  bool addOwnArea();
  bool addTabs();
  void switchTypeCallback(engine::Node* tab);
  void switchJobCallback(engine::Node* job);
  void showType(Quen::Msg::Rank_Type type);
  static void reqRankListByType(Quen::Msg::Rank_Type type);
  void processMsg(CCSvrMsg& message);
  void showBoard();
  void updateUI();

  void showMyRow();
  void getStronger();
  void getAward();
  void showAwardTaken();
  void worshipCallback(uint64_t uid);
  void reqWorship(uint64_t uid, Quen::Msg::Rank_Type type);
  void takeWorship(const Quen::Msg::RankWorshipRsp& answer);
  void updateWorship();

  Quen::QNRadioMenu* jobs_ = nullptr;  // children
  QNMenu* ownMenu_ = nullptr;
  std::deque<Worship> worships_;  // that don't show yet, oldest first
};
