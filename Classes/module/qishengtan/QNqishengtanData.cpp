/*
 * Sends the altar's requests, keeps the dealt cards and the number of free prayers, and passes
 * each answer on to the panel if it is open. The panel reads its data back from here, so
 * processRsp stores them before calling it.
 */
#include "module/qishengtan/QNqishengtanData.h"

#include "Hub.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/qishengtan/QNqishengtan.h"

using namespace Quen::Msg;

void QNqishengtanData::reqchaxun() { Quen::JustSendTheMsg(CS_MSG_CARD_ROLL_AWARD_INFO); }

void QNqishengtanData::reqPray() { Quen::JustSendTheMsg(CS_MSG_CARD_ROLL_INFO); }

void QNqishengtanData::reqPick(uint32_t index) {
  CltMsg request;
  request.mutable_msgbody()->mutable_cardrollselectawardrqst()->set_awardidx(index);
  Quen::sendMsg(request, CS_MSG_CARD_ROLL_SELECT_AWARD);
}

void QNqishengtanData::processRsp(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  const SvrMsgBody& body = message.getBody();
  const auto altar = [] { return hud::find<QNqishengtan>(panelTags::kAltar); };
  if (id == CS_MSG_CARD_ROLL_INFO && body.has_cardinfo()) {
    storeCards(body.cardinfo().items());
    // The count is lowered here and later overwritten by the one in the next
    // CS_MSG_CARD_ROLL_AWARD_INFO answer. It is unsigned, so without the check 0 would wrap to
    // 4294967295.
    if (freePrayers_ > 0) --freePrayers_;
    showFreePrayers();
    if (QNqishengtan* panel = altar()) panel->upDateUIafterCareRoll();
  } else if (id == CS_MSG_CARD_ROLL_SELECT_AWARD && body.has_cardrollselectawardrsp()) {
    if (QNqishengtan* panel = altar()) panel->showResult(body.cardrollselectawardrsp().selectresult());
  } else if (id == CS_MSG_CARD_ROLL_AWARD_INFO && body.has_cardrollawardinforsp()) {
    storeCards(body.cardrollawardinforsp().items());
    freePrayers_ = body.cardrollawardinforsp().rollcount();
    showFreePrayers();
    if (QNqishengtan* panel = altar()) panel->upDateData();
  }
}

void QNqishengtanData::storeCards(const google::protobuf::RepeatedPtrField<MyAwardItem>& cards) {
  cards_.clear();
  for (const MyAwardItem& card : cards) {
    // The panel has kCards places, so of five cards sent the last two are dropped.
    if (cards_.size() == kCards) break;
    QNModel::writeToLogFile("itemcfgid = %u,type = %d,count = %d", card.itemcfgid(), card.type(), card.count());
    cards_.push_back(card);
  }
}

void QNqishengtanData::showFreePrayers() const {
  QNLayout::setOnMenuIconNum(featureSteps::kAltar, static_cast<int>(freePrayers_));
}
