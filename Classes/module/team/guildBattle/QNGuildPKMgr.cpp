/*
 * Keeps the state of the guild battle and turns the server's messages into changes of it.
 * proccessRsp() handles what concerns the guilds and the phase, and hands the rest to
 * processFight(), which deals with the two line-ups. Each change is stored in battle_ first and
 * then passed to the board or the list if that panel is open, since the panels read from here when
 * they are built. Requests change next to nothing themselves: the state follows from the answers.
 * leave() is the common way out and resets everything.
 */
#include "module/team/guildBattle/QNGuildPKMgr.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/role/data/OwnRole.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/guildBattle/QNGuildPK.h"
#include "module/team/guildBattle/QNGuildPKList.h"

using namespace Quen::Msg;

namespace {

QNGuildPK* board() { return hud::find<QNGuildPK>(panelTags::kGuildBattle); }
QNGuildPKList* list() { return hud::find<QNGuildPKList>(panelTags::kGuildBattleList); }

// Only the server's word changes it: who has left a battle may sign up again.
void showButton(bool canSignUp) {
  hudButtons().setButtonStatus(buttonTags::kGuildBattle, canSignUp ? BUTTON_OPEN : BUTTON_LOCKED);
  if (QNMainScene* scene = QNMainScene::get()) scene->openGuildPK();
}

// Hands each fighter of a line-up to `take`, with its index among the ten.
template <class Take>
void forEachFighter(const GuildDetailInfo& lineUp, bool ours, Take take) {
  // A longer line-up is cut at five, otherwise our sixth fighter would land on the first place of
  // the other side. Their third fighter has i = 2 and gets index 7.
  const size_t count = std::min<size_t>(lineUp.membarray().size(), QNGuildPKMgr::kSide);
  for (size_t i = 0; i < count; ++i) take(ours ? i : QNGuildPKMgr::kSide + i, lineUp.membarray(static_cast<int>(i)));
}

}  // namespace

// --- the guilds

const QNGuildPKMgr::Guild& QNGuildPKMgr::getGuildPKInfoByIndex(size_t slot) const {
  return slot < kGuilds ? battle_.guilds[slot] : Guild::default_instance();
}

size_t QNGuildPKMgr::getGuildIndexByRoomId(uint64_t roomId) const {
  // Empty slots carry room 0, so a search for 0 would find one of them and pass it off as a guild.
  if (roomId == 0) return kGuilds;
  // Without a match the search stops at the end of the array, whose distance from the start is 8,
  // which is kGuilds.
  return static_cast<size_t>(std::ranges::find(battle_.guilds, roomId, &Guild::roomid) - battle_.guilds.begin());
}

uint64_t QNGuildPKMgr::getRoomIDByGuildName(const std::string& name) const {
  const auto guild = std::ranges::find(battle_.guilds, name, &Guild::guildname);
  return guild == battle_.guilds.end() ? 0 : guild->roomid();
}

// Rooms of another type may bear the same number, and so may one into which the player is only invited.
size_t QNGuildPKMgr::getOwnSlot() const {
  const bool isMember = rooms().getRoomType() == ROOM_TYPE_GUILD_PK && rooms().getOwnSlot() < QNRoomMgr::kSlots;
  return isMember ? getGuildIndexByRoomId(rooms().getRoomId()) : kGuilds;
}

bool QNGuildPKMgr::checkIfMyGuildIsReadyStatus() const {
  // The first test also guards the array access, because getOwnSlot() gives kGuilds when the
  // player has no guild here.
  return getOwnSlot() < kGuilds && battle_.guilds[getOwnSlot()].guildstate() == GUILD_GROUP_STATE_READY;
}

void QNGuildPKMgr::addOneGuildInfo(size_t slot, const Guild& guild) {
  if (slot < kGuilds) battle_.guilds[slot] = guild;
}

// --- the fight

const QNGuildPKMgr::Fighter& QNGuildPKMgr::getFighter(size_t index) const {
  return index < kFighters ? battle_.fighters[index] : Fighter::default_instance();
}

size_t QNGuildPKMgr::getGuildMemberIndexByName(const std::string& name) const {
  // Places without a fighter have an empty name and would match.
  if (name.empty()) return kFighters;
  return static_cast<size_t>(std::ranges::find(battle_.fighters, name, &Fighter::strmembname) -
                             battle_.fighters.begin());
}

const QNGuildPKMgr::Fighter& QNGuildPKMgr::getMyselfPKInfo() const {
  const size_t index = getGuildMemberIndexByName(ownRole::name());
  // A match among 5 to 9 is an opponent and counts as none. kFighters is out of range on purpose:
  // getFighter() answers it with the empty fighter.
  return getFighter(index < kSide ? index : kFighters);
}

const QNGuildPKMgr::Fighter& QNGuildPKMgr::getEnemyPKInfo() const {
  const uint32_t number = getMyselfPKInfo().nbattleid();
  // Number 0 means that nothing is drawn yet, and would fit every opponent in the same position.
  // With number 3, the first of the fighters 5 to 9 that also has 3 is the opponent.
  for (size_t i = kSide; number != 0 && i < kFighters; ++i) {
    if (battle_.fighters[i].nbattleid() == number) return battle_.fighters[i];
  }
  return Fighter::default_instance();
}

// Line-ups are told apart by the guild's name, which is looked up through the player's room. This
// therefore needs the guilds' list and the room to be in place.
bool QNGuildPKMgr::isOurs(const LineUp& lineUp) const {
  return lineUp.strguildname() == getGuildPKInfoByIndex(getOwnSlot()).guildname();
}

// --- requests

void QNGuildPKMgr::reqActivityAndGuildState() const { Quen::JustSendTheMsg(CS_MSG_QRY_ALL_GUILD_STATE); }

void QNGuildPKMgr::reqLeaveGuildPK() {
  if (rooms().getRoomId() == 0) return leave();  // it has ended, and the server would only refuse
  CltMsg request;
  LeaveGuildBattleRqst& leaving = *request.mutable_msgbody()->mutable_leaveguildbattlerqst();
  leaving.set_roomtype(static_cast<eRoomType>(rooms().getRoomType()));
  leaving.set_roomid(rooms().getRoomId());
  // Set before the request goes out, because the notice that the guild is gone may come before the
  // answer. removeGuild() then knows that the player wanted it and shows no message.
  battle_.hasAskedToLeave = true;
  leaving_.ask(CS_MSG_LEAVE_GUILD_BATTLE, request, board(), [this] { leave(); });
}

void QNGuildPKMgr::reqFighting(size_t slot) const {
  CltMsg request;
  StartGuildBattleRqst& challenge = *request.mutable_msgbody()->mutable_startguildbattlerqst();
  challenge.set_selfroomid(rooms().getRoomId());
  challenge.set_enemyroomid(getGuildPKInfoByIndex(slot).roomid());
  Quen::sendMsg(request, CS_MSG_START_GUILD_BATTLE);
}

void QNGuildPKMgr::reqGuildMemberState() const {
  CltMsg request;
  QryAllGuildMembRqst& query = *request.mutable_msgbody()->mutable_qryallguildmembrqst();
  query.set_selfroomid(rooms().getRoomId());
  // The opponent's room isn't kept with the fight, so it is looked up by name among the guilds; an
  // unknown name gives 0.
  query.set_enemyroomid(getRoomIDByGuildName(battle_.theirName));
  Quen::sendMsg(request, CS_MSG_QRY_ALL_GUILD_MEMB);
}

// --- news of the battle

void QNGuildPKMgr::proccessRsp(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // Without an open board the states are skipped altogether, not even stored.
  const auto takeStates = [this](const auto& states) {
    for (const GuildStateAry& one : states) {
      if (board()) changeGuildState(one.roomid(), one.astate());
    }
  };
  switch (message.getMsgId()) {
    case CS_MSG_RET_ALL_GUILD_INFO:
      return takeGuilds(body.retallguildinfo());
    case CS_MSG_NOTICE_ADD_GUILD:
      return addGuild(body.noticeaddguild().guildinfo());
    case CS_MSG_LEAVE_GUILD_BATTLE:
      // Only the answer for the player's own role counts, and only if leaving_ doesn't claim it as
      // a late one.
      if (body.leaveguildbattlersp().roleid() == hub().getRoleId() && !leaving_.takeLateAnswer()) leave();
      return;
    case CS_MSG_NOTICE_LEAVE_GUILD_BATTLE:
      return removeGuild(body.noticeleaveguildbattle().roomid());
    case CS_MSG_UPDATE_GUILD_GROUP_STATE:
      return takeStates(body.updateguildgroupstate().guildstate());
    case CS_MSG_QRY_ALL_GUILD_STATE:
      // Without this part the message would read as default values, and these would pass for a new
      // phase.
      if (!body.has_qryallguildstatersp()) return;
      changePhase(body.qryallguildstatersp().actionstate(), body.qryallguildstatersp().countdown());
      return takeStates(body.qryallguildstatersp().guildstate());
    case CS_MSG_UPDATE_GUILD_ACTION_STATE:
      if (!body.has_updateguildactionstate()) return;
      return changePhase(body.updateguildactionstate().astate(), body.updateguildactionstate().countdown());
    default:
      return processFight(message);
  }
}

void QNGuildPKMgr::takeGuilds(const RetAllGuildInfo& all) {
  if (all.actionstate() != GUILD_ACTION_STATE_SIGN_UP) return;
  battle_.phase = all.actionstate();
  // The message holds the whole list, so no guild of an earlier one may stay. Entries after the
  // eighth are ignored by addOneGuildInfo().
  battle_.guilds = {};
  size_t slot = 0;
  for (const Guild& guild : all.guildarray()) addOneGuildInfo(slot++, guild);
  // Comes last, so that the guilds are stored when the scene is told to enter the battle.
  if (QNMainScene* scene = QNMainScene::get()) scene->enterGuildPK(battle_.phase, all.countdown());
}

void QNGuildPKMgr::addGuild(const Guild& guild) {
  if (battle_.phase != GUILD_ACTION_STATE_SIGN_UP) return;
  // Room 0 would leave the slot marked as empty, and a room that is listed already would take up a
  // second one.
  if (guild.roomid() == 0 || getGuildIndexByRoomId(guild.roomid()) < kGuilds) return;
  const auto free = std::ranges::find(battle_.guilds, 0u, &Guild::roomid);
  // The first empty slot is taken. When all eight are in use, the search gives 8 and
  // addOneGuildInfo() ignores the guild.
  addOneGuildInfo(static_cast<size_t>(free - battle_.guilds.begin()), guild);
  if (board()) board()->updateGuildInfo();
}

// Once the battle has begun, the guild's flag stays on the board, marked as out. Before that, the battle is over for
// all members of the guild, whose room may have closed already. They are told, but not who has asked for it.
void QNGuildPKMgr::removeGuild(uint64_t roomId) {
  if (battle_.phase != GUILD_ACTION_STATE_SIGN_UP) return changeGuildState(roomId, GUILD_GROUP_STATE_OUT);
  const size_t slot = getGuildIndexByRoomId(roomId);
  if (slot == kGuilds) return;
  if (slot == getOwnSlot() || (board() && rooms().getRoomId() == 0)) {
    // Has to be read before leave(), which resets the whole battle and this mark with it.
    const bool isOwnWish = battle_.hasAskedToLeave;
    leave();
    if (!isOwnWish) notice::show("yourGuildNotReady");
    return;
  }
  // The other guilds keep their slots; the gap is filled by the next guild that signs up.
  removeOneGuildInfo(slot);
  if (board()) board()->updateGuildInfo();
}

void QNGuildPKMgr::changeGuildState(uint64_t roomId, eGuildGroupState state) {
  const size_t slot = getGuildIndexByRoomId(roomId);
  // An unknown room has no slot to write to, and a state that is already known needn't reach the
  // board again.
  if (slot == kGuilds || battle_.guilds[slot].guildstate() == state) return;
  battle_.guilds[slot].set_guildstate(state);
  if (board()) board()->updateGuildState(slot, state);
}

void QNGuildPKMgr::changePhase(eGuildActionState phase, uint32_t seconds) {
  // The button follows every message, even one that repeats the phase. The board hears only of a
  // real change, so a repeated phase doesn't bring it a new countdown.
  showButton(phase == GUILD_ACTION_STATE_SIGN_UP);
  if (phase == battle_.phase) return;
  battle_.phase = phase;
  if (board()) board()->changeState(phase, seconds);
}

// The server may answer when the player is in a team's room already.
void QNGuildPKMgr::leave() {
  // This also sets the phase back to closed, after which addGuild() ignores newcomers until a new
  // list arrives. Each later step checks whether there is something to close, so a second call
  // does no harm.
  clearGuildPKInfo();
  if (rooms().getRoomType() == ROOM_TYPE_GUILD_PK) rooms().closeRoom();
  if (board()) board()->remove();
  if (list()) list()->remove();
}

// --- news of the fight

void QNGuildPKMgr::processFight(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  QNMainScene* scene = QNMainScene::get();
  switch (message.getMsgId()) {
    case CS_MSG_START_GUILD_BATTLE:
      if (!body.has_startguildbattlersp()) return;
      // The fighters must be stored before the list is opened, because the cards are made from
      // them.
      setGuildMemberPKInfo(body.startguildbattlersp().firstinfo(), body.startguildbattlersp().secondinfo());
      if (scene) scene->enterGuildPKList();
      return;
    case CS_MSG_QRY_ALL_GUILD_MEMB:
      return updateGuildMemberState(body.qryallguildmembrsp().firstinfo(), body.qryallguildmembrsp().secondinfo());
    case CS_MSG_UPDATE_GUILD_MEMB_STATE:
      for (const Fighter& news : body.updateguildmembstate().membinfo()) {
        // A name in neither line-up gives kFighters, which changeFighterState() ignores.
        changeFighterState(getGuildMemberIndexByName(news.strmembname()), news.membstate());
      }
      return;
    case CS_MSG_GET_ROUND_BATTLE:
      if (!board()) return;
      // An open tip goes before the fight's scene comes; if it is the winner tip, the list closes
      // with it.
      if (list()) list()->closePKTips();
      return scene->enterGuildPKScene();
    case CS_MSG_NOTICE_GUILD_WIN:
      if (list()) list()->openPKTips(QNGuildPKList::kWinnerTip, body.noticeguildwin().strguildname());
      return;
    default:
      return;
  }
}

void QNGuildPKMgr::setGuildMemberPKInfo(const LineUp& first, const LineUp& second) {
  // Asked once, for the first line-up only. The second gets the opposite side, so the two can
  // never overwrite each other.
  const bool oursFirst = isOurs(first);
  battle_.ourName = (oursFirst ? first : second).strguildname();
  battle_.theirName = (oursFirst ? second : first).strguildname();
  // Line-ups may be shorter than five, and fighters of the last fight would otherwise remain in
  // the free places.
  battle_.fighters = {};
  const auto take = [this](size_t index, const Fighter& fighter) { battle_.fighters[index] = fighter; };
  forEachFighter(first, oursFirst, take);
  forEachFighter(second, !oursFirst, take);
}

// The fighters are matched by their places in the line-up, not by their names.
void QNGuildPKMgr::updateGuildMemberState(const LineUp& first, const LineUp& second) {
  const auto take = [this](size_t index, const Fighter& fighter) { changeFighterState(index, fighter.membstate()); };
  forEachFighter(first, isOurs(first), take);
  forEachFighter(second, !isOurs(first), take);
}

void QNGuildPKMgr::changeFighterState(size_t index, eGuildMembState state) {
  if (index >= kFighters) return;
  battle_.fighters[index].set_membstate(state);
  if (list()) list()->updateGuildMemberState(index, state);
}
