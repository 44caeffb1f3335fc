/*
 * Keeps the level id of each science as the server reports it. Both the full list and a single
 * upgrade go through take(), and kChanged is posted afterwards so that observers read the new ids.
 */
#include "module/occult/QNOccultSciencesData.h"

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace Quen::Msg;

void QNOccultSciencesData::reqOccultSciencesData() { Quen::JustSendTheMsg(CS_MSG_ALL_TEAM_MYSTERY); }

void QNOccultSciencesData::reqUpgradeOccult(uint32_t slot) {
  if (slot >= kSlots) return;
  CltMsg request;
  request.mutable_msgbody()->mutable_upteammysteryqry()->set_index(slot);
  Quen::sendMsg(request, CS_MSG_UP_TEAM_MYSTERY);
}

void QNOccultSciencesData::processRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  switch (message.getMsgId()) {
    case CS_MSG_ALL_TEAM_MYSTERY:
    case CS_MSG_5003:
      for (const TeamMysteryInfo& science : body.allteammysteryrsp().mysteryinfo()) {
        // An id of 0 is passed over, so the slot keeps what it held, at first kNotLearnt.
        if (science.mysteryid() != 0) take(science);
      }
      break;
    case CS_MSG_UP_TEAM_MYSTERY:
      // An answer without a usable slot ends here, with no refresh and no post.
      if (!body.has_upteammysteryrsp() || QNModel::breakIf(!take(body.upteammysteryrsp().mysteryinfo()))) return;
      roles().ReqAllInfo();  // the science adds to the attributes
      break;
    default:
      return;
  }
  engine::notifications::post(kChanged);
}

// The hundred thousands of a book's id name its slot; 11 to 13 stand for the slots from 4 on.
uint32_t QNOccultSciencesData::getSlotOfBook(uint32_t cfgId) {
  // An id of 1200034 gives 12 and so slot 5; 300034 gives 3 and stays 3.
  const uint32_t group = cfgId / 100000;
  return group >= 11 && group <= 13 ? group - 7 : group;
}

bool QNOccultSciencesData::take(const TeamMysteryInfo& science) {
  if (science.index() >= kSlots) return false;
  slots_[science.index()] = static_cast<int32_t>(science.mysteryid());
  return true;
}
