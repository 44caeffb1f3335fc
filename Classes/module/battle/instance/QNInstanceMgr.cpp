/*
 * Takes a fight from the request that starts it to the exit. `fight` notes the type, sends the
 * start request and changes the scene; from then on the receive methods fetch the waiting messages
 * and pass them to `processRsp`. The flag `waitingForSync_` joins the parts: it is true until a
 * line-up arrives and again once a result has come or a scene is over. It decides whether a
 * line-up is kept or posted at once, and whether a refusal ends the fight. A refused line-up is
 * asked for again after a pause, a few times at most.
 */
#include "module/battle/instance/QNInstanceMgr.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/role/pets/PetsMgr.h"
#include "module/team/QNRoomMgr.h"

using namespace Quen::Msg;
using engine::notifications::post;

namespace {

constexpr float kLoadingSeconds = 1.3f;
constexpr float kFadeSeconds = 1;
constexpr int kMostRepeats = 3;          // of the request for a line-up, in one fight
constexpr int64_t kAfterRefusal = 3000;  // milliseconds until the next

bool bringsToField(uint32_t request) {
  constexpr uint32_t kRequests[] = {CS_MSG_BATTLE_START, CS_MSG_TOWER_BATTLE_START, CS_MSG_BOSS_BATTLE_START,
                                    CS_MSG_START_MULTI_BATTLE, CS_MSG_BATTLE_CHG_SCENE};
  return std::ranges::count(kRequests, request) > 0;
}

}  // namespace

// Every message is offered to all four parts. `processBattle` and `processMop` pick theirs by id
// and leave the others alone.
void QNInstanceMgr::processRsp(CCSvrMsg& message) {
  processBattle(message);
  processCopies(message);
  processMop(message);
  processArena(message);
}

// --- starting and leaving

void QNInstanceMgr::fight(EBattleType type, uint32_t copyId) {
  // The type comes first, because both `sendStart` and `switchToBattleScene` choose their way by
  // it.
  setBattleType(type);
  EnterCopyScene(copyId);
  switchToBattleScene();
}

void QNInstanceMgr::EnterCopyScene(uint32_t copyId) {
  forgetRefusals();
  // The server may have agreed to a robbery while another scene covered the town.
  for (const auto& message : hub().pbController->globalRecevieList({CS_MSG_BEAUTY_SEND_ROB})) processRsp(*message);
  challengeAgreed_ = robberyAgreed_ = false;  // the server forgets a fight that no panel began
  // A robbery whose answer is still due is overtaken by this fight. The mark stays through further
  // fights until `expectRobbery` takes it back.
  robberyReplaced_ |= Quen::isPending(CS_MSG_BEAUTY_SEND_ROB);
  copy_ = getComCopyById(copyId);
  // An id that the table lacks empties `copy_`, yet the request still goes out and the scenes of
  // the copy before remain.
  if (copy_) {
    scenes_ = copy_->scenes;
    currentCopyId_ = copy_->id;
  }
  sendStart(copyId);
}

// Only the default case uses `copyId`. Tower, world boss and team fights read the floor or the
// target, so those must be set before the fight is entered.
void QNInstanceMgr::sendStart(uint32_t copyId) const {
  CltMsg request;
  CltMsgBody& body = *request.mutable_msgbody();
  switch (battleType_) {
    case BATTLE_PVP:
      return;  // the challenge or the robbery has started it
    case BATTLE_TOWER:
      body.set_towerfloor(static_cast<uint32_t>(towerFloor_));
      return Quen::sendMsg(request, CS_MSG_TOWER_BATTLE_START);
    case BATTLE_WORLD_BOSS:
      // Our index counts from 0 and the message from 1: the first boss, index 0, is sent as 1. The
      // team's boss below goes out unchanged.
      body.mutable_bossbattlestart()->set_bossindex(targetIndex_ + 1);
      return Quen::sendMsg(request, CS_MSG_BOSS_BATTLE_START);
    case BATTLE_MULTI_COPY:
      body.mutable_startmultibattlerqst()->set_bossid(targetIndex_);
      body.mutable_startmultibattlerqst()->set_roomid(rooms().getRoomId());
      return Quen::sendMsg(request, CS_MSG_START_MULTI_BATTLE);
    default:
      body.mutable_battleid()->set_battleid(static_cast<int32_t>(copyId));
      return Quen::sendMsg(request, CS_MSG_BATTLE_START);
  }
}

void QNInstanceMgr::switchToBattleScene() {
  // These fights are pushed over the scene that is there, which stays beneath and is found again
  // on leaving. They also ask for the line-up right here, while a copy goes through the loading
  // screen first.
  if (battleType_ != BATTLE_COPY) {
    engine::Scene* scene = QNBattleSceneController::scene();
    reqStartBattle();
    return engine::Director::get().pushScene(scene);
  }
  QNLoading* loading = QNLoading::create(QNLoading::kToBattle);
  if (QNModel::breakIf(!loading)) return;
  loading->setBg("gameUI/battleField/battleloadingBg.jpg", "gameUI/battleField/first.jpg",
                 "gameUI/battleField/second.jpg", "gameUI/battleField/third.jpg");
  loading->switchSceneWithLoading();
  loading->autoRunProcess(kLoadingSeconds);
}

void QNInstanceMgr::reqStartBattle() {
  hub().pbController->globalRecevieList({CS_MSG_BATTLE_SYNS});  // one that still waits is of a battle that was left
  CltMsg request;
  request.mutable_msgbody()->set_battlechgscene(1);
  Quen::sendMsg(request, CS_MSG_BATTLE_CHG_SCENE);
}

void QNInstanceMgr::createBattleScene() {
  engine::Director::get().fadeToScene(QNBattleSceneController::scene(), kFadeSeconds);
}

// Waiting again means that the next line-up is kept until `syncBattleObject` is called. The index
// may run one past the end: with 3 scenes it goes 0, 1, 2, 3 and stops, and at 3 the scene id
// reads as 0 and the background as "".
void QNInstanceMgr::FinshOneCopy() {
  waitingForSync_ = true;
  if (battleType_ == BATTLE_COPY && battleIndex_ < scenes_.size()) nextBattle();
}

// The units' records go only here, not in `resetInstance`, so a mere reset keeps the levels from
// which the result panel counts.
void QNInstanceMgr::exitInstance() {
  resetInstance();
  unitLevels_.clear();
  Quen::JustSendTheMsg(CS_MSG_BATTLE_EXIT);
}

void QNInstanceMgr::backToTown() {
  setBattleType(BATTLE_COPY);
  exitInstance();
  engine::Director::get().popToRootScene();
}

void QNInstanceMgr::resetInstance() {
  battleIndex_ = 0;
  cardGot_ = false;
  // The old `lineUp_` is still held, but while this is true `syncBattleObject` won't post it.
  waitingForSync_ = true;
  award_ = {};
  forgetRefusals();
}

void QNInstanceMgr::forgetRefusals() {
  refused_ = false;
  lineUpRefusals_ = 0;
  askAgainAt_ = 0;
}

// --- the pushes

// A line-up that came in the town's last frame has been put aside by it.
void QNInstanceMgr::receiveKeptLineUp() {
  for (const auto& message : hub().pbController->globalRecevieList({CS_MSG_BATTLE_SYNS})) processRsp(*message);
}

void QNInstanceMgr::receiveLineUp() {
  receiveKeptLineUp();
  // The kept line-up may have just ended the wait. Then nothing more is fetched, and its arrival
  // has already cancelled any repeat.
  if (!waitingForSync_) return;
  for (const auto& message : hub().pbController->recevieList({CS_MSG_BATTLE_SYNS})) processRsp(*message);
  askAgainForLineUp();
}

void QNInstanceMgr::receiveBattlePushes() {
  receiveKeptLineUp();
  for (const auto& message : hub().pbController->recevieList(
           {CS_MSG_BATTLE_SYNS, CS_MSG_BATTLE_ROUND, CS_MSG_BATTLE_RESULT, CS_MSG_UNIT_BATTLE_TIMEOUT})) {
    processRsp(*message);
  }
  askAgainForLineUp();
}

// The fight has been paid for, and no tap would ask for its line-up again. One that has come all the same was of a
// fight that was left.
void QNInstanceMgr::takeRefusal(const CCSvrMsg& message) {
  const uint32_t request = message.message().msghead().msgact();
  const bool isOfLineUp = request == CS_MSG_BATTLE_CHG_SCENE;
  // Once a fight runs, a refused start no longer matters, but a refused line-up still counts,
  // since the next scene may depend on it.
  if (refused_ || !bringsToField(request) || !(waitingForSync_ || isOfLineUp)) return;
  if (isOfLineUp) {
    // Refusals 1 to 3 each plan a repeat: one at 10000 ms is asked again from 13000 ms on. The
    // fourth goes past this block and gives up.
    if (++lineUpRefusals_ <= kMostRepeats) {
      askAgainAt_ = engine::clock::milliseconds() + kAfterRefusal;
      return;
    }
    if (!waitingForSync_) return;  // the rounds' own refusals are told
    hub().messageBox(hub().getTextByErrorCode(message.getBody().commmsg().result()), QNModel::getFrontLayer());
  }
  // A refused start request gets here at its first refusal, as only the line-up is repeated.
  refused_ = true;
  askAgainAt_ = 0;
}

void QNInstanceMgr::askAgainForLineUp() {
  // The first test is needed because 0 means "no repeat" and, taken as a time, would be long past:
  // a request would go out every frame.
  if (!willAskAgain() || engine::clock::milliseconds() < askAgainAt_) return;
  // Cleared before sending, so that one refusal leads to one request.
  askAgainAt_ = 0;
  reqStartBattle();
}

void QNInstanceMgr::processBattle(CCSvrMsg& message) {
  switch (message.getMsgId()) {
    case CS_MSG_BATTLE_SYNS:
      askAgainAt_ = 0;
      lineUp_ = &message;
      // Otherwise `hasWon` would go on answering for the scene before.
      result_ = nullptr;
      // Whoever was waiting fetches the line-up through `syncBattleObject`; if nobody was, it is
      // posted at once. The exchange has to lower the flag first, since that method posts nothing
      // while it is up.
      if (!std::exchange(waitingForSync_, false)) syncBattleObject();  // the one before was of a fight that was left
      return;
    case CS_MSG_BATTLE_RESULT:
      if (!message.getBody().has_battleresult()) return;
      // A result that comes before the line-up leaves the planned repeat in place; one that ends a
      // running fight cancels it.
      if (!waitingForSync_) askAgainAt_ = 0;
      waitingForSync_ = true;
      result_ = &message;
      return;
    case CS_MSG_BATTLE_ROUND:
      if (!waitingForSync_) askAgainAt_ = 0;  // the fight goes on, so its line-up is here
      return post(news::kBattleRound, &message);
    case CS_MSG_UNIT_BATTLE_TIMEOUT:
      return post(news::kBattleTimeOut);
    case CS_MSG_BATTLE_ROLL:
      return takeCard(message.getBody().battlerollrsp());
    case CS_MSG_COMM_SVR_MSG:
      return takeRefusal(message);
    default:
      return;
  }
}

void QNInstanceMgr::syncBattleObject() const {
  if (lineUp_ && !waitingForSync_) post(news::kBattleLineUp, lineUp_.get());
}

// Without a result this is false, so false alone doesn't mean that the fight was lost.
bool QNInstanceMgr::hasWon() const { return result_ && result_->getBody().battleresult().winparty() == BATTLE_PARTY_1; }

void QNInstanceMgr::sendBattleResult() const {
  if (result_) post(news::kBattleResult, result_.get());
}

// --- the copy and its units

std::vector<uint32_t> QNInstanceMgr::getRestInstance() const {
  std::vector<uint32_t> ids;
  for (const Quen::ScenePosData& scene : scenes_) ids.push_back(scene.sceneId);
  return ids;
}

// Returns 0 past the last scene, and `getBattleBackGround` takes that as "no scene" without asking
// the table.
uint32_t QNInstanceMgr::getSceneIdByBattleIndex(uint32_t index) const {
  return index < scenes_.size() ? scenes_[index].sceneId : 0;
}

engine::Vec2 QNInstanceMgr::getPercentPosBySceneId(uint32_t sceneId) const {
  const auto scene = std::ranges::find(scenes_, sceneId, &Quen::ScenePosData::sceneId);
  return scene == scenes_.end() ? engine::Vec2{} : engine::Vec2{scene->x, scene->y};
}

std::string QNInstanceMgr::getBattleBackGround() const {
  const uint32_t sceneId = getSceneIdByBattleIndex(battleIndex_);
  const auto scene = sceneId ? tables().getCopySceneDataById(sceneId) : std::nullopt;
  return scene ? scene->bgImage : "";
}

// A unit's record is that of the copy's first scene.
void QNInstanceMgr::addBattleUnit(const BattleUnitLevelInfo& unit) {
  // An unknown unit reads as a record with id 0, which is how a first meeting is told from a later
  // one.
  if (getUnitLevelInfoById(unit.UnitId).UnitId == 0) unitLevels_.push_back(unit);
}

std::vector<std::string> QNInstanceMgr::getRoleId() const {
  std::vector<std::string> ids;
  for (const BattleUnitLevelInfo& unit : unitLevels_) ids.push_back(std::to_string(unit.UnitId));
  return ids;
}

BattleUnitLevelInfo QNInstanceMgr::getUnitLevelInfoById(uint64_t unitId) const {
  const auto unit = std::ranges::find(unitLevels_, unitId, &BattleUnitLevelInfo::UnitId);
  return unit == unitLevels_.end() ? BattleUnitLevelInfo{} : *unit;
}

void QNInstanceMgr::getSkillEffectById(uint32_t skillId, QN_SKILL_TYPES* effect) {
  // Skill 0 gives an empty effect without a look at the table, so the caller's struct never keeps
  // the values of an earlier skill.
  if (effect) *effect = skillId ? tables().getSkillEffectById(skillId) : QN_SKILL_TYPES{};
}

std::string QNInstanceMgr::getMonsterNameById(uint32_t monsterId) {
  const auto monster = tables().getMonsterDataById(monsterId);
  return monster ? monster->name : "";
}

std::string QNInstanceMgr::getMonsterLevelById(uint32_t monsterId) {
  const auto monster = tables().getMonsterDataById(monsterId);
  return monster ? monster->level : "";
}

std::string QNInstanceMgr::getMonsterOffsetY(uint32_t monsterId) {
  const auto monster = tables().getMonsterDataById(monsterId);
  return monster ? std::to_string(monster->offY) : "";
}

std::string QNInstanceMgr::getPetNameById(uint32_t cfgId) { return pets().getPetAttributeById(cfgId, PET_NAME); }

std::string QNInstanceMgr::getPetOffsetY(uint32_t cfgId) { return pets().getPetAttributeById(cfgId, PET_OFF_Y); }
