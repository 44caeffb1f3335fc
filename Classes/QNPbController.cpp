#include "QNPbController.h"

#include <algorithm>
#include <string>

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Node.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/common/buttons/QNMenuItem.h"
#include "module/model/QNSocketController.h"
#include "module/model/ReceivedIds.h"
#include "module/team/QNRoomMgr.h"

using namespace Quen::Msg;

namespace {

constexpr int kSessionEnded = 3;  // a result of the common message

// The game asks for these by itself, again and again, and no tap does.
constexpr int repeated[] = {CS_MSG_SYNC_TILI,       CS_MSG_BOSS_STATE_QRY, CS_MSG_BOSS_HARM_RANK_LIST,
                            CS_MSG_QURY_MULTI_INFO, CS_MSG_MULTI_PAYMENT,  CS_MSG_BATTLE_CHG_SCENE};

// What costs something: a second tap would pay again, or use up one more of the day's fights or entries. And what would
// make a second role, or lose the place in the queue.
constexpr int precious[] = {CS_MSG_BUY_TILI,
                            CS_MSG_TOWER_RESET,
                            CS_MSG_TOWER_AWARD,
                            CS_MSG_HIGH_COPY_RESET,
                            CS_MSG_PVP_COUNT,
                            CS_MSG_PVP_START,
                            CS_MSG_BOSS_ADD_ATTACK,
                            CS_MSG_RANK_WORSHIP,
                            CS_MSG_CALL_PET,
                            CS_MSG_DESTROY_PET,
                            CS_MSG_ADD_PET_COMPOSE_DEGREE,
                            CS_MSG_FORMATION_UPGRADE,
                            CS_MSG_TRAIN,
                            CS_MSG_WASH,
                            CS_MSG_ACTIVATE_CELLS,
                            CS_MSG_UPGRADE_EQUIP,
                            CS_MSG_IMPROVE_EQUIP,
                            CS_MSG_UNLOAD_GEM,
                            CS_MSG_MYSTERY_ITEM_LIST_QRY,
                            CS_MSG_START_MOP,
                            CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE,
                            CS_MSG_GUILD_CREATE,
                            CS_MSG_GUILD_BEAUTY_BUY,
                            CS_MSG_GUILD_BEAUTY_INTERACT,
                            CS_MSG_WORSHIP,
                            CS_MSG_CARD_ROLL_INFO,
                            CS_MSG_UPGRADE_TREE,
                            CS_MSG_BEAUTY_SEND_START,
                            CS_MSG_BEAUTY_SEND_ROB,
                            CS_MSG_BEAUTY_SEND_GOLD_ROB,
                            CS_MSG_BEAUTY_SEND_GOLD_SPEED,
                            CS_MSG_MALL_BUY_LIMIT_ITEM,
                            CS_MSG_BEGIN_ROOM_ACTION,
                            CS_MSG_BUY_MULTI_BUFF,
                            CS_MSG_WORSHIP_FAIRY_WEAPON,
                            CS_MSG_UP_TEAM_MYSTERY,
                            CS_MSG_ROLE_CREATE,
                            CS_MSG_QRY_ROLE,
                            CS_MSG_ROLE_LOGIN};

bool contains(std::span<const int> ids, int id) { return std::ranges::find(ids, id) != ids.end(); }

bool isMovement(int id) { return id >= CS_MSG_MOVE_TO && id <= CS_MSG_INSTANCE_MOVE_TO; }
bool isChatLine(int id) { return id >= CS_MSG_CHANNEL_CHAT_MSG && id <= CS_MSG_PRIVATE_CHAT_MSG; }

// What a player begins or buys for his team is told to all of it, under another id; so is what refining has brought.
int requestOf(const CCSvrMsg& answer) {
  switch (answer.getMsgId()) {
    case CS_MSG_COMM_SVR_MSG:
      return static_cast<int>(answer.message().msghead().msgact());
    case CS_MSG_NOTICE_CHANGE_SCENE:
    case CS_MSG_RET_ALL_GUILD_INFO:
      return CS_MSG_BEGIN_ROOM_ACTION;
    case CS_MSG_MULTI_COPY_BUFF_INFO:
      return CS_MSG_BUY_MULTI_BUFF;
    case CS_MSG_4003:
      return CS_MSG_WORSHIP_FAIRY_WEAPON;
    default:
      return answer.getMsgId();
  }
}

bool isMainSceneOnStage() {
  const engine::Node* scene = hub().getMainScene();
  return scene && scene->isOnStage();
}

// Of other refusals a box tells.
bool isForTheLogAlone(int request, int result) {
  return contains(repeated, request) || Leaving::isOver(request) ||
         (request == CS_MSG_BEAUTY_SEND_FINISH && QNEscortGirlData::isStillUnderWay(result));
}

// `wasToldOf`: the game has asked again by itself.
void handleCommonMessage(const CCSvrMsg& message, bool wasToldOf) {
  const int result = message.getBody().commmsg().result();
  QNModel::writeToLogFile("CS_MSG_COMM_SVR_MSG: actid = %u , error code = 0x%x ,ERROR!!!!!!!!!!!",
                          static_cast<uint32_t>(message.message().msghead().msgact()), static_cast<unsigned>(result));
  engine::Node* layer = QNModel::getFrontLayer();
  if (!layer) return;
  if (result == kSessionEnded) {
    engine::notifications::post(news::kConnectionLost);
  } else if (!wasToldOf && !isForTheLogAlone(static_cast<int>(message.message().msghead().msgact()), result)) {
    hub().messageBox(hub().getTextByErrorCode(result), layer);
  }
}

}  // namespace

QNPbController::QNPbController() {
  for (const int id : receivedIds::panels) addGlobalRecvMsgFilter(id);
  for (const std::span<const int> ids :
       {std::span<const int>(receivedIds::mainScene), std::span<const int>(receivedIds::managers),
        std::span<const int>(receivedIds::pets)}) {
    for (const int id : ids) filter_[id] = SIZE_MAX;
  }
  filter_[CS_MSG_FRIEND_NOTIFY] = kKeptForAScreen;  // other players cause them, also during a long battle
  filter_[CS_MSG_SEND_ROOM_FRID_INVITE] = 1;        // one box shows; the newest is the likeliest to be still good
}

bool QNPbController::send(CltMsg& message) {
  message.mutable_msghead();
  QNModel::writeToLogFile("QNPbController::send Msg Id: %d", message.msghead().msgid());
  QNSocketController& socket = *hub().socketController;
  connectedAtSend_ = socket.isConnected();
  if (connectedAtSend_ && socket.send(message)) {
    const int id = message.msghead().msgid();
    pending_[id].sent(isSlow_ || contains(precious, id) ? patience::kLongSeconds : patience::kSeconds);
    if (hub().roleDataReady) ownRequests_.sent(message);
    return true;
  }
  lossUntold_ = true;
  if (socket.isConnected() || !socket.hasMoreToGive()) reportLostConnection();
  return false;
}

bool QNPbController::isPending(int msgId) const {
  const auto request = pending_.find(msgId);
  return request != pending_.end() && request->second.isPending();
}

// Of what is asked again and again, nobody can tell how long it took: the answer is mostly to an earlier request.
void QNPbController::notePace(const CCSvrMsg& answer) {
  const auto request = pending_.find(requestOf(answer));
  if (request != pending_.end() && !contains(repeated, request->first)) isSlow_ = request->second.isLate();
}

// Only when the answer is handed out: until then the managers know the old price.
void QNPbController::endPending(const CCSvrMsg& answer) { pending_.erase(requestOf(answer)); }

// Somebody has asked in vain, or waits for an answer that won't come. It counts however long they have waited, since a
// dead line is noticed late. As some requests never get an answer, those who ask for nothing mostly hear of it too; so
// what the server has said last is left for them to read.
bool QNPbController::isLossDue() const {
  const QNSocketController& socket = *hub().socketController;
  if (lossUntold_) return !socket.hasMoreToGive();
  if (pending_.empty() || !socket.isLost()) return false;
  const engine::Node* layer = QNModel::getFrontLayer();
  return !layer || !layer->getChildByTag(QNModel::kTipBoxTag);
}

void QNPbController::reportLostConnection() {
  lossUntold_ = false;
  if (!hub().socketController->isConnected()) pending_.clear();  // told once, and whoever rests may go on
  if (hub().getMainScene()) engine::notifications::post(news::kConnectionLost);
}

QNPbController::Messages QNPbController::recevieList(std::span<const int> ids) {
  if (isLossDue()) reportLostConnection();

  QNSocketController& socket = *hub().socketController;
  const Messages received = socket.takeReceived();
  Messages named;
  for (const auto& message : received) {
    ownRequests_.answered(*message);
    notePace(*message);
    const int id = message->getMsgId();
    if (contains(ids, id) || (id == CS_MSG_COMM_SVR_MSG && !ids.empty())) {
      endPending(*message);
      named.push_back(message);
    } else {
      addMsgToGlobalRecvList(message);
    }
  }
  // Announced only now that every message has its place, since an observer may poll again. Messages kept for a
  // manager are announced too, so that a button that waits for one is freed at once.
  for (const auto& message : received) announce(*message);
  ownRequests_.askAgain(socket);  // only now: after a pause of the phone the answers may have waited
  return named;
}

void QNPbController::announce(const CCSvrMsg& message) {
  const int id = message.getMsgId();
  if (id == CS_MSG_COMM_SVR_MSG) {
    const int request = static_cast<int>(message.message().msghead().msgact());
    handleCommonMessage(message, ownRequests_.refused(request));
    engine::notifications::post(news::kRefused + std::to_string(request));
  } else if (id == CS_MSG_IMPROVE_EQUIP || id == CS_MSG_UPGRADE_GEM_LEVEL_FROM_PACKAGE ||
             id == CS_MSG_MRW_LOGIN_VERIFY) {
    engine::notifications::post(QNMenuItem::kNotification + std::to_string(id));
  } else if (id == CS_MSG_NOTICE_CHANGE_SCENE && hub().getRoomMgr()) {
    rooms().copyBegins();
  }
}

QNPbController::Messages QNPbController::globalRecevieList(std::span<const int> ids) {
  std::vector<Queue::value_type> found;
  for (auto queue = kept_.begin(); queue != kept_.end();) {
    if (contains(ids, queue->first)) {
      std::ranges::move(queue->second, std::back_inserter(found));
      queue = kept_.erase(queue);
    } else {
      ++queue;
    }
  }
  std::ranges::sort(found, {}, &Queue::value_type::first);
  Messages named;
  for (auto& [place, message] : found) {
    endPending(*message);
    named.push_back(std::move(message));
  }
  return named;
}

QNPbController::Messages QNPbController::mainSceneRecevieList() {
  Messages messages = globalRecevieList(receivedIds::mainScene);
  if (!departed_.empty()) messages.push_back(takeDepartures());
  std::ranges::move(recevieList(receivedIds::mainScene), std::back_inserter(messages));
  return messages;
}

void QNPbController::addGlobalRecvMsgFilter(int id) { filter_.try_emplace(id, kKeptForAScreen); }

void QNPbController::addMsgToGlobalRecvList(engine::Ptr<CCSvrMsg> message) {
  const int id = message->getMsgId();
  if (!filter_.contains(id)) return QNModel::writeToLogFile("message %d: nobody waits for it", id);
  if (isMovement(id) && !isMainSceneOnStage()) return noteDepartures(*message);
  Queue& queue = kept_[id];
  queue.emplace_back(keptSoFar_++, std::move(message));
  if (queue.size() > filter_.at(id)) queue.pop_front();
  if (isChatLine(id)) dropOldestChatLine();
}

// The limit counts the lines of all channels together.
void QNPbController::dropOldestChatLine() {
  size_t lines = 0;
  auto oldest = kept_.end();
  for (auto queue = kept_.begin(); queue != kept_.end(); ++queue) {
    if (!isChatLine(queue->first)) continue;
    lines += queue->second.size();
    if (oldest == kept_.end() || queue->second.front().first < oldest->second.front().first) oldest = queue;
  }
  if (lines <= kKeptChatLines) return;
  oldest->second.pop_front();
  if (oldest->second.empty()) kept_.erase(oldest);
}

// A covered scene asks for the players anew when it comes back, but nobody tells it then who has left.
void QNPbController::noteDepartures(const CCSvrMsg& message) {
  for (const OnePlayerUpdate& update : message.getBody().sceneupdate().updates()) {
    if (update.leave() == 1) departed_.push_back(update.playerid());
  }
}

engine::Ptr<CCSvrMsg> QNPbController::takeDepartures() {
  auto message = engine::Ptr<CCSvrMsg>::adopt(new CCSvrMsg);
  message->message().mutable_msghead()->set_msgid(CS_MSG_SYNC_SCENE_UPDATE);
  for (const uint32_t playerId : std::exchange(departed_, {})) {
    OnePlayerUpdate& update = *message->message().mutable_msgbody()->mutable_sceneupdate()->add_updates();
    update.set_playerid(playerId);
    update.set_leave(1);
  }
  return message;
}

void QNPbController::clearGlobalRecvList() {
  kept_.clear();
  departed_.clear();
  pending_.clear();
  ownRequests_.forget();
  lossUntold_ = false;
}

bool Quen::sendMsg(CltMsg& message, int msgId, uint32_t uin) {
  CltMsgHead& head = *message.mutable_msghead();
  head.set_uin(uin);
  head.set_msgid(msgId);
  head.set_msgact(msgId);
  return message.IsInitialized() && hub().pbController->send(message);
}

void Quen::sendMsg(CltMsg& message, int msgId) { sendMsg(message, msgId, hub().getPlayerId()); }

void Quen::JustSendTheMsg(int msgId) {
  CltMsg message;
  sendMsg(message, msgId);
}

bool Quen::isPending(int msgId) { return hub().pbController->isPending(msgId); }
