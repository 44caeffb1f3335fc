#pragma once

#include <cstdint>
#include <set>
#include <string>

#include "engine/base/Ref.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/QNPbDictListController.h"
#include "module/role/data/QNListener.h"

class QNMessageBox;

// What a day allows only so often; more often with a higher VIP level.
enum VIP_CD_BUY_TYPE : int32_t {
  VIP_BUY_TILI = 1,
  VIP_RESET_TOWER = 2,
  VIP_RESET_HARD_COPY = 3,
  VIP_REFRESH_MYSTERY_SHOP = 4,
  VIP_ENTER_MULTI_COPY = 7,
  VIP_TOWER_AWARD = 8,
};

// The rewards of a VIP level.
enum VIP_REWARD_ENUMTYPE : int32_t {
  VIP_DAILY_1 = 1,
  VIP_DAILY_2 = 2,
  VIP_ONCE_1 = 3,
  VIP_ONCE_2 = 4,
  VIP_ONCE_3 = 5,
};

// What the player's VIP level brings: rewards, and how often a day some actions are allowed. A feature asks here
// before such an action and tells here when it was done; the server's counts replace these whenever they come.
class QNVipData : public engine::Ref {
 public:
  static constexpr int kTopLevel = 10;
  static constexpr const char* kCountsCame = "QNMSG_DAY_COUNTS";  // of what was done today

  QNVipData();

  int getVipLevel() const;

  // --- the day's limits
  // Whether the server has told what was done today. If not, this asks it to: until then nobody knows what the next
  // time costs.
  bool ensureCounts();
  uint32_t getCDbuyCfg(VIP_CD_BUY_TYPE type) const;  // beyond the highest level of the table that one's
  bool getCanBuyTili() const { return isAllowed(VIP_BUY_TILI, tiliBought_); }
  bool getCanResetSkyBattle() const { return isAllowed(VIP_RESET_TOWER, towerResets_); }
  bool getCanResetHinstance() const { return isAllowed(VIP_RESET_HARD_COPY, hardCopyResets_); }
  bool getCanRefreshMysticalShop() const { return isAllowed(VIP_REFRESH_MYSTERY_SHOP, mysteryShopRefreshes_); }
  bool getCanEnterMutiCopy() const { return isAllowed(VIP_ENTER_MULTI_COPY, multiCopyEntries_); }
  bool getCanAwardSkyBattle() const { return isAllowed(VIP_TOWER_AWARD, towerAwards_); }
  uint32_t getMysticalShopRefreshesLeft() const { return getLeft(VIP_REFRESH_MYSTERY_SHOP, mysteryShopRefreshes_); }
  uint32_t getSkyBattleAwardCD() const { return towerAwards_; }  // taken today
  uint32_t getMutiCopyEntriesLeft() const { return getLeft(VIP_ENTER_MULTI_COPY, multiCopyEntries_); }
  uint32_t getBuyTiliCost() const { return 5 * (tiliBought_ + 1); }  // gold for the next purchase
  // Says that the limit is reached; the caller shows it. Names the level that allows more: the next, unless given.
  QNMessageBox* doVipCDBuyFail(int level = -1) const;
  // The same for one action: names the first level that allows more of it.
  QNMessageBox* createLimitBox(VIP_CD_BUY_TYPE type) const;

  // Called when the action has succeeded.
  void updateBuyTiliCD() { ++tiliBought_; }
  void updateResetSkyBattleCD() { ++towerResets_; }
  void updateResetHinstanceCD() { ++hardCopyResets_; }
  void updateRefreshMysticalShopCD() { setRefreshMysticalShopCD(mysteryShopRefreshes_ + 1); }
  void updateEnterMutiCopy() { setEnterMutiCopyCount(multiCopyEntries_ + 1); }
  void updateSkyBattleAwardCD() { setSkyBattleAwardCD(towerAwards_ + 1); }
  void setRefreshMysticalShopCD(uint32_t count);
  void setEnterMutiCopyCount(uint32_t count);
  void setSkyBattleAwardCD(uint32_t count);
  void refushCDNum() const;  // the numbers on the menu icons

  // --- the levels
  uint32_t getMoneyByVipLevel(uint32_t level) const;  // to be recharged
  std::string getDescriptionByVipLevel(uint32_t level) const;
  std::string getVipDescribeByVipLevel(uint32_t level) const;  // a privilege a line
  std::string getRewardName(uint32_t level, VIP_REWARD_ENUMTYPE slot) const;
  uint32_t getRewardID(uint32_t level, VIP_REWARD_ENUMTYPE slot) const;
  uint32_t getRewardCount(uint32_t level, VIP_REWARD_ENUMTYPE slot) const;
  uint32_t getRewardType(uint32_t level, VIP_REWARD_ENUMTYPE slot) const;

  // --- rewards
  bool getVipEveryButtonStatus() const { return dailyRewardWaits_; }
  void setVipEveryButtonStatus(bool waits) { dailyRewardWaits_ = waits; }
  bool getVipOnceButtonStatus() const { return onceRewardLevel_ < getVipLevel(); }
  int getStartVipLevel() const { return startLevel_; }  // when the daily reward was last asked about
  void setStartVipLevel(int level);

  // --- the level that is chosen in the VIP panel
  int getCurrentIndex() const { return currentIndex_; }
  void setCurrentIndex(int index) { currentIndex_ = index; }

  // --- requests
  void reqVipData();  // the three queries
  void qryCDBuy();
  void qryEveryRewardFlg();
  void qryOnceRecvVipLev();
  void reqEveryReward();
  void reqOnceReward();

  void process(const CCSvrMsg& message);

  void addListener(QNListener* listener) { listeners_.insert(listener); }
  void removeListener(QNListener* listener) { listeners_.erase(listener); }
  void postNotification() const;

 private:
  uint32_t getLimit(VIP_CD_BUY_TYPE type, int level) const;
  bool isAllowed(VIP_CD_BUY_TYPE type, uint32_t count) const { return count < getCDbuyCfg(type); }
  uint32_t getLeft(VIP_CD_BUY_TYPE type, uint32_t count) const;
  std::string getText(uint32_t level, const std::string& column) const;
  uint32_t getRewardNumber(uint32_t level, VIP_REWARD_ENUMTYPE slot, const char* what) const;
  void takeCounts(const Quen::Msg::RoleUseCountInfoRsp& counts);

  engine::Ptr<QNPbDictListController> levels_;
  engine::Ptr<QNPbDictListController> limits_;
  bool dailyRewardWaits_ = true;
  int startLevel_ = 0;
  int currentIndex_ = 0;
  bool areCountsKnown_ = false;
  uint32_t tiliBought_ = 0;
  uint32_t towerResets_ = 0;
  uint32_t hardCopyResets_ = 0;
  uint32_t mysteryShopRefreshes_ = 0;
  uint32_t multiCopyEntries_ = 0;
  uint32_t towerAwards_ = 0;
  int onceRewardLevel_ = 0;
  int pendingOnceLevel_ = 0;
  std::set<QNListener*> listeners_;
};
