/*
 * Answers what the role's VIP level allows, what was used of it today and which rewards wait.
 * Limits, prices and reward texts come from two tables, the counts and reward flags from server
 * replies that `process` sorts by message id. A reply with counts goes through `takeCounts`, whose
 * setters store the numbers and put what is left on the main menu's icons; afterwards the
 * listeners are told. Until the first such reply the counts aren't known, so callers should go
 * through `ensureCounts`.
 */
#include "module/role/vip/QNVipData.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/role/data/OwnRole.h"

using namespace Quen::Msg;

namespace {

constexpr uint32_t kFirstLimitRow = 100100;  // plus the action

// How the columns of a reward are called.
struct RewardColumns {
  const char* name;
  const char* kind;  // begins the columns of its item
  const char* number;
};

// The slot minus one is the index, so the enum's five slots must be numbered from 1 in the order
// of this table. Other values give null, which the reward getters turn into an empty text or 0.
const RewardColumns* columnsOf(VIP_REWARD_ENUMTYPE slot) {
  static constexpr RewardColumns columns[] = {
      {"evedayrewards1_type", "Daily", "1"}, {"evedayrewards2_type", "Daily", "2"}, {"oncereward1_type", "Onece", "1"},
      {"oncereward2_type", "Onece", "2"},    {"oncereward3_type", "Onece", "3"},
  };
  return slot >= VIP_DAILY_1 && slot <= VIP_ONCE_3 ? &columns[slot - 1] : nullptr;
}

}  // namespace

QNVipData::QNVipData()
    : levels_(QNPbDictListController::createWithPdbAndHash("xml/vip_config.pbd")),
      limits_(QNPbDictListController::createWithPdbAndHash("xml/VIP_cdbuy.pbd")) {
  // A table that failed to load doesn't stop the game: `getLimit` and `getText` check again and
  // give 0 or an empty text.
  QNModel::breakIf(!levels_ || !limits_);
}

int QNVipData::getVipLevel() const { return static_cast<int>(ownRole::number(ROLE_VIP_LEVEL)); }

// --- the day's limits

bool QNVipData::ensureCounts() {
  // Asks the server at most once at a time, so this can be called repeatedly. While it returns
  // false, wait for `kCountsCame` and try again.
  if (!areCountsKnown_ && !Quen::isPending(CS_MSG_ROLE_USE_COUNT_INFO)) qryCDBuy();
  return areCountsKnown_;
}

// The action picks the row and the level the column: an action numbered 2 at level 5 reads row
// 100102, column "VIP5".
uint32_t QNVipData::getLimit(VIP_CD_BUY_TYPE type, int level) const {
  if (QNModel::breakIf(!limits_)) return 0;
  return limits_->getChildUintValueForKey(kFirstLimitRow + static_cast<uint32_t>(type), "VIP" + std::to_string(level));
}

// The server may know more levels than the table, and a patched table more than this game.
uint32_t QNVipData::getCDbuyCfg(VIP_CD_BUY_TYPE type) const {
  // Above `kTopLevel` the search climbs while the next level has a limit above 0. If `kTopLevel`
  // were 10, with an own level of 13 and columns filled up to "VIP12", it would stop at 12 and use
  // that limit.
  const int own = getVipLevel();
  int known = std::min(own, kTopLevel);
  while (known < own && getLimit(type, known + 1) > 0) ++known;
  return getLimit(type, known);
}

QNMessageBox* QNVipData::doVipCDBuyFail(int level) const {
  const int current = getVipLevel();
  // A level of -1 stands for the next one above the role's own. At the top this gives `kTopLevel`
  // + 1, which leads to the box that has nothing to sell.
  const int target = level == -1 ? std::min(current, kTopLevel) + 1 : level;
  if (target > kTopLevel) {
    QNMessageBox* box = QNMessageBox::create(say("tips"), say("vipCannotDoAnagin"));
    if (!box) return nullptr;
    box->setOkCallback({});
    box->setOkButtonText(say("confirm"));
    return box;
  }
  QNMessageBox* box =
      QNMessageBox::create(say("tips"), say("vip_fail_tip1") + std::to_string(current) + say("vip_fail_tip2") +
                                            std::to_string(target) + say("vip_fail_tip3"));
  if (!box) return nullptr;
  // The empty callback goes with "cancel" and the second with "buy_vip", so the two calls must
  // keep the same order.
  box->setYesNoCallback({}, {QNMainScene::get(), &QNMainScene::openPayCharge});
  box->setYesNoButtonText(say("cancel"), say("buy_vip"));
  return box;
}

QNMessageBox* QNVipData::createLimitBox(VIP_CD_BUY_TYPE type) const {
  // Looks for the lowest higher level that really raises this limit. With an own level of 2 and
  // limits of 1, 1, 1 and 3 at levels 2 to 5, it names level 5. If none does, the loop ends at
  // `kTopLevel` + 1 and the box offers no purchase.
  int level = std::clamp(getVipLevel(), 0, kTopLevel) + 1;
  while (level <= kTopLevel && getLimit(type, level) <= getCDbuyCfg(type)) ++level;
  return doVipCDBuyFail(level);
}

// Takes the number already used, while the icon shows the number left, so the two move in opposite
// directions.
void QNVipData::setRefreshMysticalShopCD(uint32_t count) {
  mysteryShopRefreshes_ = count;
  QNLayout::setOnMenuIconNum(featureSteps::kMysteryShop, static_cast<int>(getLeft(VIP_REFRESH_MYSTERY_SHOP, count)));
}

void QNVipData::setEnterMutiCopyCount(uint32_t count) {
  multiCopyEntries_ = count;
  QNLayout::setOnMenuIconNum(featureSteps::kTeamCopy, static_cast<int>(getLeft(VIP_ENTER_MULTI_COPY, count)));
}

void QNVipData::setSkyBattleAwardCD(uint32_t count) {
  towerAwards_ = count;
  QNLayout::setOnMenuIconNum(featureSteps::kTower, static_cast<int>(getLeft(VIP_TOWER_AWARD, count)));
}

uint32_t QNVipData::getLeft(VIP_CD_BUY_TYPE type, uint32_t count) const {
  const uint32_t limit = getCDbuyCfg(type);
  // The comparison keeps the unsigned subtraction from wrapping: 5 used of 3 gives 0 instead of
  // 4294967294.
  return count < limit ? limit - count : 0;
}

// Works out the icons' numbers again from the stored counts, for when the limits have changed but
// the counts haven't, as after a rise in VIP level.
void QNVipData::refushCDNum() const {
  QNLayout::setOnMenuIconNum(featureSteps::kMysteryShop, static_cast<int>(getMysticalShopRefreshesLeft()));
  QNLayout::setOnMenuIconNum(featureSteps::kTeamCopy, static_cast<int>(getMutiCopyEntriesLeft()));
  QNLayout::setOnMenuIconNum(featureSteps::kTower, static_cast<int>(getLeft(VIP_TOWER_AWARD, towerAwards_)));
}

// --- the levels

std::string QNVipData::getText(uint32_t level, const std::string& column) const {
  return QNModel::breakIf(!levels_) ? "" : levels_->getChildCCStringValueForKey(level, column);
}

uint32_t QNVipData::getMoneyByVipLevel(uint32_t level) const { return QNTextReader::toUInt(getText(level, "money")); }

std::string QNVipData::getDescriptionByVipLevel(uint32_t level) const { return getText(level, "description"); }

std::string QNVipData::getVipDescribeByVipLevel(uint32_t level) const {
  std::string text = getText(level, "vip_describe");
  // The table writes a line break as '#'.
  std::ranges::replace(text, '#', '\n');
  return text;
}

// --- rewards

std::string QNVipData::getRewardName(uint32_t level, VIP_REWARD_ENUMTYPE slot) const {
  const RewardColumns* columns = columnsOf(slot);
  return columns ? getText(level, columns->name) : "";
}

uint32_t QNVipData::getRewardNumber(uint32_t level, VIP_REWARD_ENUMTYPE slot, const char* what) const {
  const RewardColumns* columns = columnsOf(slot);
  // The column's name is put together from three parts: the third one-time reward with "ID" reads
  // "OneceID3". The spelling has to match the table's.
  return columns ? QNTextReader::toUInt(getText(level, std::string(columns->kind) + what + columns->number)) : 0;
}

uint32_t QNVipData::getRewardID(uint32_t level, VIP_REWARD_ENUMTYPE slot) const {
  return getRewardNumber(level, slot, "ID");
}

uint32_t QNVipData::getRewardCount(uint32_t level, VIP_REWARD_ENUMTYPE slot) const {
  return getRewardNumber(level, slot, "Count");
}

uint32_t QNVipData::getRewardType(uint32_t level, VIP_REWARD_ENUMTYPE slot) const {
  return getRewardNumber(level, slot, "Type");
}

void QNVipData::setStartVipLevel(int level) {
  // A level outside 0 to `kTopLevel` is ignored and the previous start level stays.
  if (level >= 0 && level <= kTopLevel) startLevel_ = level;
}

// --- talk with the server

void QNVipData::reqVipData() {
  // The three answers arrive separately through `process`, so listeners may be told while the
  // others are still on their way.
  qryCDBuy();
  qryEveryRewardFlg();
  qryOnceRecvVipLev();
}

void QNVipData::qryCDBuy() { Quen::JustSendTheMsg(CS_MSG_ROLE_USE_COUNT_INFO); }
void QNVipData::qryEveryRewardFlg() { Quen::JustSendTheMsg(CS_MSG_VIP_EVERY_REWARD_FLAG); }
void QNVipData::qryOnceRecvVipLev() { Quen::JustSendTheMsg(CS_MSG_VIP_ONCE_RECV_LEV); }

void QNVipData::reqEveryReward() {
  // A second tap before the answer doesn't send a second claim.
  if (!Quen::isPending(CS_MSG_VIP_EVERY_REWARD)) Quen::JustSendTheMsg(CS_MSG_VIP_EVERY_REWARD);
}

void QNVipData::reqOnceReward() {
  if (Quen::isPending(CS_MSG_VIP_ONCE_REWARD)) return;
  // `process` takes the claimed level from here and not from the reply. It is noted at sending
  // because the role's level may rise before the answer comes.
  pendingOnceLevel_ = getVipLevel();
  Quen::JustSendTheMsg(CS_MSG_VIP_ONCE_REWARD);
}

void QNVipData::process(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // Cases that end in `break` tell the listeners, those that `return` don't, because they changed
  // nothing that listeners could show.
  switch (message.getMsgId()) {
    case CS_MSG_ROLE_USE_COUNT_INFO:
      takeCounts(body.roleusecountinfo());  // none: nothing was done today
      break;
    case CS_MSG_COMM_SVR_MSG:  // a refused refresh of the mystery shop has been counted already
      if (message.message().msghead().msgact() == CS_MSG_MYSTERY_ITEM_LIST_QRY) qryCDBuy();
      return;
    case CS_MSG_TOWER_RESET:
      QNModel::writeToLogFile("CS_MSG_TOWER_RESET ok");
      updateResetSkyBattleCD();
      break;
    case CS_MSG_TOWER_AWARD:
      updateSkyBattleAwardCD();
      break;
    case CS_MSG_VIP_EVERY_REWARD:
      dailyRewardWaits_ = false;
      break;
    case CS_MSG_VIP_EVERY_REWARD_FLAG:
      if (!body.has_vipdailyitem()) return;
      // The flag says that today's reward has been taken, hence the negation. A reply without it
      // leaves the old state alone.
      dailyRewardWaits_ = !body.vipdailyitem();
      setStartVipLevel(getVipLevel());
      break;
    case CS_MSG_VIP_ONCE_REWARD:
      onceRewardLevel_ = pendingOnceLevel_;
      break;
    case CS_MSG_VIP_ONCE_RECV_LEV:
      if (!body.has_viponeceitem()) return;
      onceRewardLevel_ = static_cast<int>(body.viponeceitem());
      break;
    default:
      return;
  }
  postNotification();
}

void QNVipData::takeCounts(const RoleUseCountInfoRsp& counts) {
  // Set before the notification at the end, so that an observer who calls `ensureCounts` gets
  // true.
  areCountsKnown_ = true;
  // The message's counts are signed. Without the clamp a -1 would become 4294967295 and use up the
  // whole limit.
  const auto used = [](int32_t count) { return static_cast<uint32_t>(std::max(0, count)); };
  tiliBought_ = used(counts.tilicount());
  towerResets_ = used(counts.towerresetcount());
  hardCopyResets_ = used(counts.highcopyresetcount());
  setRefreshMysticalShopCD(used(counts.mysteryfreshencount()));
  setEnterMutiCopyCount(used(counts.curmulticount()));
  setSkyBattleAwardCD(used(counts.curtowerawardcount()));
  // Posted after the fields are filled, for observers by name; the listeners hear of the same
  // reply from `process` later.
  engine::notifications::post(kCountsCame);
}

void QNVipData::postNotification() const {
  for (QNListener* listener : listeners_) listener->needUpdate();
}
