#include "module/model/OwnRequests.h"

#include <algorithm>
#include <functional>
#include <limits>

#include "engine/base/Clock.h"
#include "module/model/QNSocketController.h"

using namespace Quen::Msg;

namespace {

constexpr int kMostRepeats = 5;
constexpr int64_t kAfterRefusal = 5000;  // milliseconds; with every repeat it is twice as long
constexpr int64_t kAfterSilence = 10'000;
constexpr int64_t kNever = std::numeric_limits<int64_t>::max();

constexpr int ids[] = {
    CS_MSG_SERVER_TIME,
    CS_MSG_QRY_ROLE,
    CS_MSG_ROLE_USE_COUNT_INFO,
    CS_MSG_TILI_TIMER,
    CS_MSG_ROLE_ALL_INFO,
    CS_MSG_ROLE_AND_PET_ALL_EQUIP,
    CS_MSG_PVP_INFO,
    CS_MSG_BOSS_STATE_QRY,
    CS_MSG_DAILY_TASK_QRY,
    CS_MSG_SKILL_LIST,
    CS_MSG_SYNC_PET_LIST,
    CS_MSG_FORMATION_QRY,
    CS_MSG_ALL_CELLS_QRY,
    CS_MSG_OFFLINE_MOP_INFO,
    CS_MSG_MAIL_LIST_QRY,
    CS_MSG_QRY_WORSHIP,
    CS_MSG_VIP_EVERY_REWARD_FLAG,
    CS_MSG_VIP_ONCE_RECV_LEV,
    CS_MSG_CARD_ROLL_AWARD_INFO,
    CS_MSG_PLAY_ROLE_ACTIVE_INFO,
    CS_MSG_ONLINE_GIFT_INFO,
    CS_MSG_LOGIN_AWARD_INFO,
    CS_MSG_FARM_INFO_QRY,
    CS_MSG_BEAUTY_SEND_ROLE_INFO,
    CS_MSG_QRY_ALL_GUILD_STATE,
    CS_MSG_CHARGE_ALL_PRODUCT,
    CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS,
    CS_MSG_FAIRY_WEAPON_INFO,
    CS_MSG_ALL_TEAM_MYSTERY,
    CS_MSG_LEVEL_GIFT_QRY,
    CS_MSG_FIRST_PAY_INFO,
};

int64_t whenToAskAgain(int64_t first, int repeats) {
  return repeats < kMostRepeats ? engine::clock::milliseconds() + (first << repeats) : kNever;
}

// A paid order has no answer: silence is consent.
int64_t afterSilence(int msgId, int repeats) {
  return msgId == CS_MSG_CLIENT_NOTIFY_PAY_SUCCESS ? kNever : whenToAskAgain(kAfterSilence, repeats);
}

// Of several requests of one id: the answer says for which role, or which part of the bag, it is.
bool isAbout(const SvrMsgBody& answer, const CltMsgBody& request) {
  if (answer.has_roleqry()) return answer.roleqry().roleid() == request.roleqry().roleid();
  if (answer.has_allcellsqry()) return answer.allcellsqry().packagetype() == request.allcellsqry().packagetype();
  return true;
}

}  // namespace

void OwnRequests::sent(const CltMsg& request) {
  const int msgId = request.msghead().msgid();
  if (std::ranges::find(ids, msgId) == std::end(ids)) return;
  std::erase_if(waiting_, [bytes = request.SerializeAsString()](const Request& one) {
    return one.message.SerializeAsString() == bytes;
  });
  waiting_.push_back({.message = request, .again = afterSilence(msgId, 0)});
}

// Where the answer doesn't say for which it is, it's hardly for one that was refused. What was asked again stays here,
// as done: a server that was silent for a while may still refuse the repeats.
void OwnRequests::answered(const CCSvrMsg& answer) {
  auto settled = waiting_.end();
  for (auto one = waiting_.begin(); one != waiting_.end(); ++one) {
    if (one->message.msghead().msgid() != answer.getMsgId() || one->repeats == kMostRepeats) continue;
    if (!isAbout(answer.getBody(), one->message.msgbody())) continue;
    if (settled == waiting_.end() || (settled->refused && !one->refused)) settled = one;
  }
  if (settled == waiting_.end()) return;
  if (settled->repeats == 0) return void(waiting_.erase(settled));
  settled->repeats = kMostRepeats;
  settled->again = kNever;
}

bool OwnRequests::refused(int msgId) {
  for (auto one = waiting_.rbegin(); one != waiting_.rend(); ++one) {
    if (one->message.msghead().msgid() != msgId || one->refused) continue;
    one->again = whenToAskAgain(kAfterRefusal, one->repeats);
    one->refused = one->again != kNever;
    return one->repeats > 0;
  }
  return false;
}

void OwnRequests::askAgain(QNSocketController& socket) {
  const int64_t now = engine::clock::milliseconds();
  const auto isDue = [now](const Request& one) { return one.again <= now; };
  const auto due = std::ranges::stable_partition(waiting_, std::not_fn(isDue));
  for (Request& one : due) {
    socket.send(one.message);
    one.refused = false;
    one.again = afterSilence(one.message.msghead().msgid(), ++one.repeats);
  }
}
