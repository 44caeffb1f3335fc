// The instance manager: the card that is turned after a battle, and the names and pictures of awards.

#include "Hub.h"
#include "QNPbController.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/QNAward.h"
#include "module/model/ItemType.h"
#include "module/model/QNAwardTable.h"
#include "module/model/QNCfgQryInterface.h"

using namespace Quen::Msg;

namespace {

// Yueli has none: battles don't show it as an award.
QNAward::Look lookOfCurrency(int32_t type) {
  // Items get an empty look as well, because their look depends on an id that isn't known here.
  return isItem(type) || type == ITEM_TYPE_YUELI ? QNAward::Look{} : QNAward::getLook(type, 0);
}

uint32_t readCard(uint32_t rollId, EBattleRollData what, size_t index) {
  const auto roll = tables().getBattleRollData(rollId);
  // An unknown roll reads as 0, for the type as well as for the id.
  return roll ? roll->getAttrbute(what, index) : 0;
}

std::string frameOf(int32_t type, uint32_t id) {
  // An item's picture hangs on its id, a currency's on its type alone.
  return isItem(type) ? QNAward::getLook(type, id).icon : QNInstanceMgr::getFrameNameByType(type);
}

}  // namespace

void QNInstanceMgr::ReqflipCard() { Quen::JustSendTheMsg(CS_MSG_BATTLE_ROLL); }

void QNInstanceMgr::takeCard(const BattleRollResult& result) {
  // An answer without items clears the card, so that the one from an earlier battle can't be shown
  // again.
  setCardResult(result.has_items() ? std::optional(CltBattleResult::create(result.items())) : std::nullopt);
  // Set even when the card is empty: it tells that the answer is there, not that something was
  // won.
  cardGot_ = true;
}

std::string QNInstanceMgr::getAwardName() const {
  if (!card_) return "";
  // Picks between the two name methods, each of which answers for its own kind only.
  return isItem(card_->type) ? getAwardString(*card_) : getAwardNameByType(card_->type);
}

std::string QNInstanceMgr::getAwardFramName() const { return frameOf(getAwardType(), getAwardId()); }

uint32_t QNInstanceMgr::getItemId(uint32_t rollId, size_t index) {
  return readCard(rollId, EBattleRollData::ID, index);
}

uint32_t QNInstanceMgr::getItemType(uint32_t rollId, size_t index) {
  return readCard(rollId, EBattleRollData::Type, index);
}

std::string QNInstanceMgr::getItemFrameName(uint32_t rollId, size_t index) {
  // Type and id are read with the same index, as they describe the same card.
  return frameOf(static_cast<int32_t>(getItemType(rollId, index)), getItemId(rollId, index));
}

std::string QNInstanceMgr::getFrameNameByType(int32_t type) { return lookOfCurrency(type).icon; }

std::string QNInstanceMgr::getAwardNameByType(int32_t type) {
  // Only gold's name differs from its look; its picture still comes from lookOfCurrency.
  return type == ITEM_TYPE_GOLD ? say("pay_gold") : lookOfCurrency(type).name;
}

std::string QNInstanceMgr::getAwardString(const CltBattleResult& award) {
  // A currency gives an empty text here; getAwardNameByType has its name.
  return isItem(award.type) ? QNAward::getLook(award.type, award.id).name : "";
}

std::vector<CltBattleResult> QNInstanceMgr::getItemsByAwardId(uint32_t listId) {
  return QNAwardTable::allOfList(listId);
}

std::vector<CltBattleResult> QNInstanceMgr::getItemsByAwardBaseId(uint32_t baseId) {
  return QNAwardTable::ofBundle(baseId);
}

void QNInstanceMgr::dropItemAdd(std::vector<QNItemData>& items, const std::vector<QNItemData>& more) {
  // The first list is the one that is changed; the second is only read.
  QNAwardTable::merge(items, more);
}
