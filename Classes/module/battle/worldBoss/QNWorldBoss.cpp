/*
 * Runs the world boss's map as a layer over the main scene, driven by the phase that the server
 * reports. `poll` asks for the state and the ranking. The ranking is picked up in `update`, the
 * state arrives through `manageWorldBossInfo`, which passes the phase to `setBossState`. From the
 * phase comes `beaten_`, and on it depend the bosses, obstacles and boxes shown, the names, and
 * which boss is run to or fought. Bosses count from 1 in the tables but from 0 in `boxTaken_` and
 * as a battle's target.
 */
#include "module/battle/worldBoss/QNWorldBoss.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "QNSceneController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "hud/Panels.h"
#include "module/battle/contests/Contests.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/worldBoss/QNBillBoard.h"
#include "module/battle/worldBoss/QNTimerController.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/common/dialogs/QNCommonAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFloatTextList.h"
#include "module/model/QNPbDictListController.h"
#include "module/scene/QNStageObject.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = -128;
constexpr int kOpeningTag = 10002;  // on a box

bool isFight(int phase) {
  return phase == WORLD_BOSS_STATE_FIGHT1 || phase == WORLD_BOSS_STATE_FIGHT2 || phase == WORLD_BOSS_STATE_FIGHT3;
}

// Bosses count from 1.
uint32_t cellOf(uint32_t boss, const char* column) {
  const QNPbDictListController* bosses = QNPbDictListController::getPbdInCache("xml/world_boss.pbd");
  return QNModel::breakIf(!bosses) ? 0 : bosses->getChildUintValueForKey(boss, column);
}

std::string nameOf(uint32_t boss) {
  // Callers may pass 0 before the first boss has fallen, or one past the last after it; both are
  // brought to the nearest boss.
  return QNInstanceMgr::getMonsterNameById(cellOf(std::clamp(boss, 1u, QNWorldBoss::kBosses), "monster_id"));
}

QNStageObject* showObject(uint32_t uniqueId, bool shown) {
  const QNMainScene* scene = QNMainScene::get();
  // The lookup must find hidden objects too, or nothing once hidden could be shown again. The
  // result is null without a scene or such an object.
  QNStageObject* object = scene ? scene->getObjectByIDIgnoreVisible(uniqueId) : nullptr;
  if (object) object->setVisible(shown);
  return object;
}

void showBoxEff(Node* box) { contests::playOpenBoxAni(box, kOpeningTag); }
void destroyBoxEff(Node* box) { contests::stopOpenBoxAni(box, kOpeningTag); }

void reqBoxInfo(uint32_t boxIndex) {
  CltMsg request;
  request.mutable_msgbody()->mutable_bossrewardboxget()->set_boxindex(boxIndex);
  Quen::sendMsg(request, CS_MSG_BOSS_REWARD_BOX_GET);
}

void showEndReward(uint32_t copper) {
  const QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  Node* map = scene->getMainsceneLayer();
  // One list on the map is reused for every reward and made only when it is not there yet.
  auto* texts = map->getChild<QNFloatTextList>(QNMainScene::kFloatTextTag);
  if (!texts) texts = QNParts::add(map, QNFloatTextList::create(), {.z = 9999, .tag = QNMainScene::kFloatTextTag});
  texts->setColor(colors::kGreen);
  texts->setPosition(scene->getPlayerPosition());
  texts->addText(say("copper") + " +" + std::to_string(copper));
  texts->play();
}

}  // namespace

QNWorldBoss* QNWorldBoss::get() { return hud::find<QNWorldBoss>(panelTags::kWorldBoss); }

bool QNWorldBoss::init(float endHours) {
  if (!load("panelkit/huodongditu.json", Fit::Parent, kLayout, 13)) return false;
  // Like the rest of the HUD it hangs from the top of the window.
  const Size window = Director::get().getWindowSize();
  const Size fitted = QNLayout::getDefalutSize() * QNLayout::getRate();
  setContentSize(QNLayout::getDefalutSize());
  setScale(QNLayout::getRate());
  // Centered across and flush with the top: a fitted size of 1200 by 800 in a window of 1600 by
  // 900 lands at 200, 100.
  setPosition((window.width - fitted.width) / 2, window.height - fitted.height);

  setText(kEventName, say("worldBossWord"));
  setButtons({{kLeave, &QNWorldBoss::closeCallBack}});
  QNCountDownLabel* left = QNCountDownLabel::create(endHours, QNCountDownLabel::COUNTDOWN_TIME_OF_DAY);
  if (QNParts::put(getLayout(), left, {.at = {1155, 636}, .z = QNUIEdit::kAddedZ})) left->setColor(colors::kRed);
  // Life is 0 of 0 until the first state arrives.
  if (auto* card = QNParts::add(this, QNBossInfo::create(0, 0, BOSS_OF_WORLD), {.z = 10, .tag = kBossInfo})) {
    card->onHeadTapped = {this, &QNWorldBoss::runToBoss};
  }
  QNParts::put(this, QNBillBoard::create(1, BOSS_OF_WORLD), {.at = {985, 220}, .z = 14, .tag = kBoard});
  addBonusButtons();
  scheduleUpdate();
  return setModal(kPriority, kLeave);  // it only listens: see `onTouchBegan`
}

void QNWorldBoss::onEnter() {
  QNPanel::onEnter();
  notifications::observe(QNWorldBossManager::kBonusChanged, {this, &QNWorldBoss::updateBufInfo});
  showBonus();
  showObjects();
  QNMainScene* scene = QNMainScene::get();
  // The flag is cleared on the first entry, so only later ones move the player back.
  if (!std::exchange(firstEntry_, false) && scene) scene->setPlayerDefalutPosition();  // back from a fight
  // Asked at once, so that the screen need not wait out the first interval.
  poll();
  keepPolling();
}

void QNWorldBoss::onExit() {
  notifications::ignoreAll(this);
  // `onEnter` starts the polls again; the phase and the boxes are kept meanwhile.
  unschedule(&QNWorldBoss::poll);
  QNPanel::onExit();
}

bool QNWorldBoss::onTouchBegan(const Touch& touch) {
  hideBufTips(touch);
  return false;
}

void QNWorldBoss::update(float /*seconds*/) {
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_BOSS_BATTLE_START, CS_MSG_BOSS_HARM_RANK_LIST, CS_MSG_276,
                                              CS_MSG_277, CS_MSG_BOSS_REWARD_BOX_GET, CS_MSG_BOSS_BATTLE_END_REWARD})) {
    // Each part is tested by itself, so one message may carry several.
    const SvrMsgBody& body = message->getBody();
    if (body.has_bossharmranklist()) getChild<QNBillBoard>(kBoard)->updateBillBoard(body.bossharmranklist());
    if (body.has_bossrewardboxget()) showBoxAwards(body.bossrewardboxget());
    if (body.has_bossbattleendreward()) showEndReward(body.bossbattleendreward().money());
  }
}

// --- the phases

void QNWorldBoss::poll() {
  worldBoss().reqWorldBossInfo();
  Quen::JustSendTheMsg(CS_MSG_BOSS_HARM_RANK_LIST);
}

void QNWorldBoss::keepPolling() {
  if (phase_ == WORLD_BOSS_STATE_OVER) return unschedule(&QNWorldBoss::poll);
  // Every second in the first wait, otherwise every two. Called again on each change of phase,
  // since the interval depends on it.
  schedule(&QNWorldBoss::poll, phase_ == WORLD_BOSS_STATE_WAIT1 ? 1 : 2);
}

void QNWorldBoss::manageWorldBossInfo(const BossStateQryRsp& state) {
  // Life that the answer leaves out keeps its last value.
  if (state.has_maxhp()) maxHp_ = state.maxhp();
  if (state.has_currhp()) hp_ = state.currhp();
  // Cleared first, so a short list leaves the other boxes untaken; a longer one is cut at
  // `kBosses`.
  boxTaken_ = {};
  std::copy_n(state.boxstate().begin(), std::min<size_t>(state.boxstate().size(), kBosses), boxTaken_.begin());
  // Comes after the boxes, which a new phase draws, and before the card, which needs the new
  // `beaten_`.
  setBossState(state.bossstate(), state.nextstatetime());
  auto* card = getChild<QNBossInfo>(kBossInfo);
  if (!card) return;
  // After the last boss has fallen the card stays on it.
  const uint32_t boss = std::min(beaten_ + 1, kBosses);
  card->setBossIndex(static_cast<int>(boss), nameOf(boss));
  card->changeBossLifeBar(hp_, maxHp_);
}

// Any phase may follow any other: the player may have been in a battle meanwhile.
void QNWorldBoss::setBossState(int phase, int64_t nextStateTime) {
  // Each poll repeats the phase, and only a change does the work below.
  if (phase == phase_ || phase == WORLD_BOSS_STATE_CLOSED) return;
  // The menu asks for the bonus on the way here, but who has logged in here comes from nowhere.
  if (phase_ == 0 && hub().getReturnSceneId() == 0) worldBoss().reqAttackBuf(QNWorldBossManager::kAsk);
  phase_ = phase;
  // Relies on waits and fights taking turns in the numbering: 0 or 1 past the first wait gives 0
  // beaten, 2 or 3 gives 1, and 6 gives 3.
  beaten_ = static_cast<uint32_t>(phase - WORLD_BOSS_STATE_WAIT1) / 2;
  keepPolling();
  getLayout()->setVisible(phase != WORLD_BOSS_STATE_OVER);
  getChild<QNBillBoard>(kBoard)->updateBossName(nameOf(isFight(phase) ? beaten_ + 1 : beaten_));  // the last one fought
  // A fight gets no countdown.
  if (!isFight(phase)) startCountdown(nextStateTime);
  showObjects();
  if (QNMainScene* scene = QNMainScene::get()) scene->switchVmb(static_cast<int>(beaten_));
}

// Brings the map in line with `beaten_`. With one beaten, the first boss and its obstacle are gone
// and its box stands there unless taken, while the later bosses and their obstacles remain.
void QNWorldBoss::showObjects() const {
  for (uint32_t boss = 1; boss <= kBosses; ++boss) {
    const bool lives = boss > beaten_;
    showObject(cellOf(boss, "npc_id"), lives);
    // The last boss has no obstacle to clear.
    if (boss < kBosses) showObject(cellOf(boss, "obstacles_id"), lives);
    const bool boxWaits = !lives && !boxTaken_[boss - 1];
    QNStageObject* box = showObject(cellOf(boss, "box_id"), boxWaits);
    if (boxWaits) {
      showBoxEff(box);
    } else {
      destroyBoxEff(box);
    }
  }
}

// A countdown that still runs is not replaced.
void QNWorldBoss::startCountdown(int64_t end) {
  if (getChildByTag(kCountdown)) return;
  const auto mode = phase_ == WORLD_BOSS_STATE_OVER ? QNTimerController::kUntilEnd : QNTimerController::kUntilStart;
  QNTimerController* countdown = QNTimerController::create(mode, end, nameOf(beaten_ + 1));
  countdown->timeEndCallback({this, &QNWorldBoss::countdownEnded});
  QNParts::put(this, countdown, {.at = {500, 500}, .z = 100, .tag = kCountdown});
}

// After a pause it is the server that calls the next boss; after the last one the player is taken home.
void QNWorldBoss::countdownEnded() {
  if (phase_ != WORLD_BOSS_STATE_OVER) return;
  // Changed before leaving, so that a second call would return at the check above.
  phase_ = WORLD_BOSS_STATE_CLOSED;
  closeCallBack();
}

// --- what the player does

void QNWorldBoss::runToBoss() {
  QNMainScene* scene = QNMainScene::get();
  // In the first wait there is no boss to run to yet, and after the last phase none is left. In a
  // later wait the run already goes to the next one.
  if (!scene || phase_ <= WORLD_BOSS_STATE_WAIT1 || phase_ == WORLD_BOSS_STATE_OVER) return;
  scene->runToStageObj(cellOf(beaten_ + 1, "npc_id"));
}

void QNWorldBoss::attack(const QNStageObject& boss) {
  if (!isFight(phase_) || !boss.isVisible()) return;
  // Counts from 0: with one boss beaten the target is 1, the second boss. It is set before
  // `fight`, which is given only the copy.
  instances().setTargetIndex(beaten_);
  instances().fight(BATTLE_WORLD_BOSS, QNTextReader::toUInt(boss.typeId));
}

void QNWorldBoss::openBox(const QNStageObject& box) {
  const uint32_t index = QNTextReader::toUInt(box.typeId);
  // The range is checked first, because the index is then used on `boxTaken_`.
  if (QNModel::breakIf(index < 1 || index > kBosses) || boxTaken_[index - 1] || !box.isVisible()) return;
  // Kept because the answer brings the box's index but the map finds objects by their unique id.
  openingBox_ = box.uniqueId;
  reqBoxInfo(index);
}

void QNWorldBoss::showBoxAwards(const BossRewardBoxGetRsp& box) {
  // An answer to no open request is dropped. The exchange below clears the id, so the same answer
  // twice shows its awards once.
  if (openingBox_ == 0) return;
  showObject(std::exchange(openingBox_, 0), false);
  // The index comes from the server and is checked before it is used on the array.
  if (box.boxindex() >= 1 && box.boxindex() <= kBosses)
    boxTaken_[box.boxindex() - 1] = true;  // the last phase has no polls
  std::vector<CltBattleResult> awards;
  for (const Item& item : box.item()) awards.push_back(CltBattleResult::createWithAward(item));
  QNParts::put(this, QNCommonAward::create(AWARD_WORLD_BOSS, say("worldBossAward"), awards),
               {.at = QNParts::middleOf(this) - Vec2{278, 232}, .z = 101});
}

void QNWorldBoss::closeCallBack() {
  // The button is switched off only when the return has begun; otherwise the player can try again.
  if (QNSceneController::returnToTown()) setButtonEnabled(kLeave, false);
}
