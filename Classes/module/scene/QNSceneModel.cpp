/*
 * Keeps a record of each other player by id and turns server messages into calls on the main scene
 * that make, move or fade out figures. News counts only after reqPlayersInfo has set asked_; a
 * status message then goes through addPlayerInfo for each player it lists, while an update may
 * add, move or dismiss a single one. Both kinds skip the own player, so players_ never holds that
 * id. The records and the figures are separate: the map here is the model's, the figures belong to
 * the scene and are looked up by id when needed.
 */
#include "module/scene/QNSceneModel.h"

#include <algorithm>

#include <iterator>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/scene/QNStageObjectPlayer.h"

using namespace Quen::Msg;

namespace {

bool isOneself(uint32_t playerId) { return playerId == hub().getPlayerId(); }

// A coordinate of 5000000 becomes 1000000, which still fits an int when the z order is worked out
// from it.
engine::Vec2 toPoint(const Position& position) {
  constexpr float kFarthest = 1e6;  // beyond every map, and still a z order
  return {std::min(static_cast<float>(position.x()), kFarthest), std::min(static_cast<float>(position.y()), kFarthest)};
}

// The casts give each value the type that its format names: a double for %f, an int for %d.
void logPlayer(const char* what, uint32_t playerId, int index, const OneInfo& info) {
  QNModel::writeToLogFile("%s player_id = %d index = [%d] Info", what, static_cast<int>(playerId), index);
  QNModel::writeToLogFile("postion.x = %f,postion.y =%f", static_cast<double>(info.position().x()),
                          static_cast<double>(info.position().y()));
  QNModel::writeToLogFile("occupation =%d,sex = %d", static_cast<int>(info.occupation()), static_cast<int>(info.sex()));
  QNModel::writeToLogFile("status = %d,level =%d", static_cast<int>(info.status()), static_cast<int>(info.level()));
}

}  // namespace

// The first name met outlives this; only forgetRole drops it, so that addPlayerInfo can pick a new
// one.
void QNSceneModel::clear() {
  players_.clear();
  asked_ = false;
}

void QNSceneModel::forgetRole() {
  clear();
  otherPlayerName_.clear();
}

void QNSceneModel::reqPlayersInfo() {
  // Set before the query goes out, so that the answer can't be dropped by processMsg. With no main
  // scene the instance query is sent.
  asked_ = true;
  const QNMainScene* scene = QNMainScene::get();
  const bool normal = scene && scene->checkIfNormalScene();
  Quen::JustSendTheMsg(normal ? CS_MSG_PLAYERS_INFO_QRY : CS_MSG_INSTANCE_PLAYERS_INFO_QRY);
}

void QNSceneModel::processMsg(const CCSvrMsg& message) {
  // The handlers below use QNMainScene::get() without a check of their own and rely on this one.
  if (!QNMainScene::get() || !asked_) return;  // until then the server speaks of the scene before
  if (message.getMsgId() == CS_MSG_SYNC_SCENE_UPDATE) takeUpdates(message.getBody());
  if (message.getMsgId() == CS_MSG_SYNC_SCENE_STATUS) takeStatus(message.getBody());
}

void QNSceneModel::takeUpdates(const SvrMsgBody& body) {
  if (!body.has_sceneupdate()) {
    return QNModel::writeToLogFile("MSG_SYNC_SCENE_UPDATE NO MESSAGE BODY!!!!!!!!!!!!!!!!!!");
  }
  const auto& updates = body.sceneupdate().updates();
  QNModel::writeToLogFile("QNSceneModel::processMsg MSG_SYNC_SCENE_UPDATE size = %d----------", updates.size());
  for (int i = 0; i < updates.size(); ++i) {
    const OnePlayerUpdate& update = updates[i];
    if (isOneself(update.playerid())) continue;
    if (update.has_info()) logPlayer("MSG_SYNC_SCENE_UPDATE", update.playerid(), i, update.info());
    if (update.has_status()) QNModel::writeToLogFile("update status = %d", static_cast<int>(update.status()));
    if (update.has_leave()) QNModel::writeToLogFile("update leave = %d", static_cast<int>(update.leave()));
    processOnePlayerUpdate(update);
  }
}

void QNSceneModel::takeStatus(const SvrMsgBody& body) {
  QNModel::writeToLogFile("QNSceneModel::processMsg MSG_SYNC_SCENE_STATUS----------");
  if (!body.has_scenestatus()) {
    return QNModel::writeToLogFile("MSG_SYNC_SCENE_STATUS NO MESSAGE BODY!!!!!!!!!!!!!!!!!!");
  }
  const auto& infos = body.scenestatus().infos();
  // Only an empty list sends players away; any other list adds or refreshes those it names and
  // leaves the rest alone.
  if (infos.empty()) return removeAll();
  for (int i = 0; i < infos.size(); ++i) {
    if (isOneself(infos[i].playerid())) continue;
    logPlayer("MSG_SYNC_SCENE_STATUS", infos[i].playerid(), i, infos[i].info());
    addPlayerInfo(infos[i].playerid(), infos[i].info());
  }
}

// The last one first.
void QNSceneModel::removeAll() {
  const QNMainScene& scene = *QNMainScene::get();
  while (!players_.empty()) {
    // The id is copied, since the entry it is read from goes with the erase while the id is still
    // needed to find the figure.
    const uint32_t playerId = players_.rbegin()->first;
    players_.erase(playerId);
    if (QNStageObjectPlayer* figure = scene.getPlayerPlayerObjByid(playerId)) figure->leaveScene();
  }
}

void QNSceneModel::addPlayerInfo(uint32_t playerId, const OneInfo& info) {
  // This must come before players_[playerId], which makes an entry, so that the map would no
  // longer be empty.
  if (players_.empty() && otherPlayerName_.empty()) otherPlayerName_ = info.name();
  QNOnePlayerInfo& player = players_[playerId];
  player.playerId = playerId;
  player.info = info;
  QNMainScene::get()->getPlayerPlayerObject(player);
}

void QNSceneModel::processOnePlayerUpdate(const OnePlayerUpdate& update) {
  // Any value but 0 lets the player leave after a move, while exactly 1 also counts without one
  // and keeps the info from being taken in. With leave = 2, info and a walk, a newcomer is
  // recorded, appears at the start point, walks to the target and fades out there.
  const bool leaves = update.leave() != 0;
  if (update.has_info() && update.leave() != 1) addPlayerInfo(update.playerid(), update.info());
  const auto found = players_.find(update.playerid());
  if (found == players_.end()) return;

  QNMainScene& scene = *QNMainScene::get();
  QNOnePlayerInfo& player = found->second;
  // One who is here stays where the walk has led; the record only knows where the player was at first.
  QNStageObjectPlayer* figure = scene.getPlayerPlayerObjByid(update.playerid());
  if (!figure) {
    if (leaves && !update.has_move()) return;  // gone already
    // A new figure is made from the record, so the start of the walk has to be in it first; the
    // target replaces it further down.
    if (update.has_move()) *player.info.mutable_position() = update.move().startpos();
    figure = scene.getPlayerPlayerObject(player);
  }
  if (!figure) return QNModel::writeToLogFile("processOnePlayerUpdate can't get playerObj");

  if (!update.has_move()) {
    if (update.leave() != 1) return;
    figure->leaveScene();
    return QNModel::writeToLogFile("2 .update.leave() = %u", update.leave());
  }
  *player.info.mutable_position() = update.move().tarpos();
  const engine::Vec2 target = toPoint(update.move().tarpos());
  if (update.move().movetype() == MOVE_TYPE_JUMP) {
    // A jump has no walk that could end, so somebody who leaves fades out at once instead of on
    // arrival.
    scene.setPlayerToOriginPos(figure, target);
    if (leaves) figure->leaveScene();
    return;
  }
  // Set before the walk starts, because arriving reads it. It is assigned either way, so a new
  // walk without leaving also cancels an earlier farewell.
  figure->leaveAfterArrival = leaves;
  scene.otherPlayerRunto(figure, target);
}

// --- asking

const QNOnePlayerInfo* QNSceneModel::getOnePlayerInfoByPlayerId(uint32_t playerId) const {
  const auto found = players_.find(playerId);
  return found == players_.end() ? nullptr : &found->second;
}

uint32_t QNSceneModel::getPlayIDFromPlayArry(size_t index) const {
  // With the ids 7, 12 and 30, index 1 gives 12 and index 3 gives 0. A map has no direct access by
  // index, so this steps through the entries from the beginning.
  return index < players_.size() ? std::next(players_.begin(), static_cast<std::ptrdiff_t>(index))->first : 0;
}

bool QNSceneModel::hasNamed(const std::string& name) const {
  return std::ranges::any_of(players_, [&name](const auto& entry) { return entry.second.info.name() == name; });
}

const std::string& QNSceneModel::getOtherPlayerName() const {
  QNModel::writeToLogFile("const char* QNSceneModel::getOtherPlayerName() rtn = %s", otherPlayerName_.c_str());
  return otherPlayerName_;
}
