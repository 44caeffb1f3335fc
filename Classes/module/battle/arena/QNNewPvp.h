#pragma once

#include <cstdint>
#include <set>

#include "module/common/panel/QNPanel.h"
#include "module/common/panel/UnderFinger.h"

struct PVPData;

// The arena: the role's rank, five rivals to challenge for theirs, the last fights, and the awards for the day, for the
// rank, for wins in a row and for all wins. Once a second it looks whether the instance manager has news.
class QNNewPvp : public QNPanel {
 public:
  enum Tags {
    kLayout = 1000,
    kBuy = 12001,
    kBox = 12002,
    kAllWinsAward = 12003,
    kStreakAward = 12004,
    kClose = 12005,
    kRankAward = 12006,
    kFirstRival = 12100,
    kRankAwardWait = 20005,
    kFirstRivalRank = 20013,  // the others' count down from it
    kFirstRivalName = 20100,
    kFirstRivalLevel = 20200,
    kRank = 20300,
    kAllWins,
    kStreak,
    kGold,
    kCopper,
    kChallengesLeft,
    kAllWinsProgress = 20400,
    kStreakProgress,
    kNotice = 20499,
    kSpareLabel,
    kWaiting = 10013,
    kHead = 50000,  // on a rival's button
    kCountdown = 50001,
    kFirstLogLine = 80000,
  };
  static constexpr int kRivals = 5;

  static QNNewPvp* create() { return engine::makeInit<QNNewPvp>(); }
  bool init();
  void onEnter() override;
  void update(float seconds) override;

 private:
  // Awards in steps, each for so many wins.
  struct Track;
  static const Track kStreakTrack, kAllWinsTrack;

  void lookForNews();
  void updateInfo(const PVPData& arena);
  void showRivals();
  void showTrack(const Track& track, const PVPData& arena);
  void showBox(int32_t state);
  void setGetAwardVisible(bool visible);
  void updateBottomLabel();
  void showReceivedAwards();

  bool isSettled(int button);
  void challengeBtnCallBack(int button);
  void checkAddChalenge();
  void takeBox();
  void takeStep(int button);
  void takeRankAward();
  void leave();

  bool rivalsAreOld_ = false;
  UnderFinger rivals_;
  std::set<int> changing_;  // buttons that rest until the next standing; the first rival stands for all
};
