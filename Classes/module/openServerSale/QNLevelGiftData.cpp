/*
 * Joins the gift table with what the server tells: taken_ holds the gifts the role has, left_ the
 * copies that remain. Answers enter through processRsp, which first changes this state and then
 * refreshes the number on the menu, the icon and the window if it is open. The window and the
 * count both read the state through getGifts, which builds its list anew at each call.
 */
#include "module/openServerSale/QNLevelGiftData.h"

#include <algorithm>

#include "News.h"
#include "QNMainScene.h"
#include "QNModel.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/time/QNTime.h"
#include "module/model/GlobalParam.h"
#include "module/model/QNPbDictListController.h"
#include "module/openServerSale/QNLevelGift.h"
#include "module/role/data/OwnRole.h"

using namespace Quen::Msg;

namespace {

constexpr int64_t kDay = 86400;

}  // namespace

QNLevelGiftData::QNLevelGiftData() : table_(QNPbDictListController::createWithPdbAndHash("xml/level_gift.pbd")) {
  // Each gift from index 1 on gets an entry, even before an answer. Later code only looks entries
  // up, so an id that the table lacks never gets one. getGifts skips index 0 too.
  for (unsigned i = 1; table_ && i < table_->count(); ++i) left_[QNTextReader::toUInt(table_->keyAtIndex(i))] = 0;
}

QNLevelGiftData::~QNLevelGiftData() = default;

// --- the server

void QNLevelGiftData::reqQryLevelGift() { Quen::JustSendTheMsg(CS_MSG_LEVEL_GIFT_QRY); }

void QNLevelGiftData::reqGetLevelGift(uint32_t giftId) {
  if (Quen::isPending(CS_MSG_LEVEL_GIFT_GET)) return;
  CltMsg request;
  request.mutable_msgbody()->mutable_levelgiftinfo()->set_itemconfid(giftId);
  Quen::sendMsg(request, CS_MSG_LEVEL_GIFT_GET);
  // Asks for the whole state again right behind the claim, so that the counts come fresh from the
  // server.
  reqQryLevelGift();
}

void QNLevelGiftData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  if (message.getMsgId() == CS_MSG_LEVEL_GIFT_QRY && body.has_levelgiftrsp()) {
    store(body.levelgiftrsp());
  } else if (message.getMsgId() == CS_MSG_LEVEL_GIFT_GET && body.has_levelgiftinfo()) {
    taken_.insert(body.levelgiftinfo().itemconfid());
    const auto left = left_.find(body.levelgiftinfo().itemconfid());
    // The count is unsigned: taking 1 from 0 would make it 4294967295.
    if (left != left_.end() && left->second > 0) --left->second;
  } else {
    return;
  }
  countOnceTheRoleIsKnown();
  showIcon();
  if (auto* window = hud::find<QNLevelGift>(panelTags::kLevelGift)) window->updateView();
}

void QNLevelGiftData::store(const LevelGiftRsp& answer) {
  openServerTime_ = answer.opensvrtime();
  for (const LevelGiftInfo& gift : answer.levelgiftinfo()) taken_.insert(gift.itemconfid());
  for (const LevelGiftItem& gift : answer.levelgiftitem()) {
    if (const auto left = left_.find(gift.itemconfid()); left != left_.end()) left->second = gift.itemnum();
  }
}

// After a login the gifts may be handed out before the role's record, without which there is no level to count by.
void QNLevelGiftData::countOnceTheRoleIsKnown() {
  // Drops the earlier observer before a new one is added, so repeated answers leave at most one.
  // It also ends the waiting once the level is known.
  engine::notifications::ignoreAll(this);
  if (ownRole::number(ROLE_LEVEL) > 0) return setAwardNumOnMainScene();
  engine::notifications::observe(news::kAttributes, {this, &QNLevelGiftData::countOnceTheRoleIsKnown});
}

// --- the gifts

std::vector<LevelGiftTableCell> QNLevelGiftData::getGifts() const {
  const uint32_t job = ownRole::number(ROLE_JOB);  // 0 until the role is known
  const bool isOver = isTimeOver();
  std::vector<LevelGiftTableCell> gifts;
  for (unsigned i = 1; table_ && i < table_->count(); ++i) {
    const QNPbdRow* row = table_->objectAtIndex(i);
    if (!row) continue;
    const uint32_t id = QNTextReader::toUInt(table_->keyAtIndex(i));
    // Job 2 reads the column awardID2; with no job yet the list is 0.
    const LevelGiftTableCell gift{.id = id,
                                  .minLevel = row->getUInt("minLevel"),
                                  .awardList = job ? row->getUInt("awardID" + std::to_string(job)) : 0,
                                  .initCount = row->getInt("initCount"),
                                  .left = getGiftLeftNum(id),
                                  .taken = isAwardByBaseId(id)};
    if (!gift.isLimited() || !isOver) gifts.push_back(gift);
  }
  return gifts;
}

bool QNLevelGiftData::canTake(const LevelGiftTableCell& gift) {
  return ownRole::number(ROLE_LEVEL) >= gift.minLevel && !gift.taken;
}

int64_t QNLevelGiftData::getEndTime() const {
  // Whole division drops the time of day of the opening. Opened at second 1000000 with 7 days:
  // 1000000 / 86400 = 11, and (11 + 7) * 86400 = 1555200. Before the first answer the opening is
  // 0, so with such a number the time is long over and getGifts leaves the limited gifts out.
  return (openServerTime_ / kDay + globalParam::signedNumber("LevelGiftActiveTime")) * kDay;
}

bool QNLevelGiftData::isTimeOver() const { return getEndTime() < QNTime::getServerTime(); }

bool QNLevelGiftData::isAwardByBaseId(uint32_t giftId) const { return taken_.contains(giftId); }

uint32_t QNLevelGiftData::getGiftLeftNum(uint32_t giftId) const {
  const auto left = left_.find(giftId);
  return left == left_.end() ? UINT32_MAX : left->second;
}

// True for an empty list as well, such as when the table couldn't be loaded.
bool QNLevelGiftData::isAwardAllGift() const { return std::ranges::all_of(getGifts(), &LevelGiftTableCell::taken); }

void QNLevelGiftData::showIcon() const {
  QNMainScene* scene = QNMainScene::get();
  if (scene && openServerTime_ != 0) scene->changeLevelGiftIcon();
}

void QNLevelGiftData::setAwardNumOnMainScene() const {
  const auto count = std::ranges::count_if(getGifts(), canTake);
  QNLayout::setOnMenuIconNum(featureSteps::kLevelGift, static_cast<int>(count));
}
