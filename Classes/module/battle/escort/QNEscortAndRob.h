#pragma once

#include <cstdint>
#include <random>
#include <vector>

#include "module/battle/escort/QNGirlInfo.h"
#include "module/common/panel/QNPanel.h"

// Whose girl a child of the road is.
struct QNGirlTagAndRoleID {
  uint64_t ownerId = 0;
  int tag = 0;
};

// The road on which all escorted girls are under way, with the time that the role's own still needs. A tap on a girl
// robs her in a battle; gold robs one without a battle, or brings the own one home at once.
class QNEscortAndRob : public QNPanel {
 public:
  enum Tags {
    kBackground = 400,
    kSpeedUp = 401,
    kGoldRob = 402,
    kTimeWords = 404,
    kCountdown = 405,
    kHint = 406,
    kQuestion = 805,
    kTitle = 11001,
    kClose = 12001,
  };
  static constexpr size_t kMostGirls = 80;  // the own one shows beyond them, too

  // `ownGirl`: 0 for who only comes to rob. Null when her time is over.
  static QNEscortAndRob* create(int ownGirl) { return engine::makeInit<QNEscortAndRob>(ownGirl); }
  bool init(int ownGirl);
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

  QNGirlInfo* findGirlFromArray(uint64_t ownerId) const;  // null when she isn't there, or is leaving

  // What the server has told the manager.
  void robNotify(bool won);
  void showSpeedUp();

 private:
  void addButtons();
  void addCountdown(int64_t seconds);
  void escortOver();
  void showEscortEnd();

  void removeMissing(const Quen::Msg::AllBeautyInfoRsp& all);
  void addNewGirl(const QNGirlInfo::Escort& escort);
  void changeGirl(const Quen::Msg::BeautyInfoChangeNotify& change);
  void hurryHome(uint64_t ownerId);
  void removeFromArray(uint64_t ownerId);

  void robCallBack(uint64_t ownerId);
  void robGirlReq(uint64_t ownerId);
  void askToSpeedUp();
  void goldEscort();
  void askToRobForGold();
  uint32_t getRobPrice(const QNGirlInfo& victim) const;
  void goldRob(uint64_t ownerId, uint32_t price);
  QNGirlInfo* drawVictim();

  std::vector<QNGirlTagAndRoleID> girls_;
  int girlsAdded_ = 0;
  int ownGirl_ = 0;  // while she is on the road
  bool spedUp_ = false;
  bool isBack_ = false;  // from a battle, and not yet told who is still there
  std::minstd_rand dice_;
};
