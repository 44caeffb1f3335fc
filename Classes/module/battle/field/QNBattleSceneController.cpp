/*
 * Runs a battle as a scene, from the line-up through the rounds sent by the server to the result
 * and the way back to town. Arriving rounds are queued in `rounds_`, and update() takes one out
 * when `phase_` is Asking, so they are played one after another. A round goes to its attacker,
 * whose animation hands control back through playRoundEnd(); that asks for the next round or
 * finishes the scene. The phase thus circles through Ready, Asking and Playing until it is Over.
 * `leaving_` is set once the scene is on its way out and stops late callbacks from acting.
 */
#include "module/battle/field/QNBattleSceneController.h"

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/battle/field/QNBattleObject.h"
#include "module/battle/field/QNBattleUnitInfo.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/result/QNBattleResult.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/mission/QNMissionModel.h"
#include "module/mission/QNTaskTalk.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/TableRow.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr float kTick = 0.6f;          // seconds between two looks for the line-up
constexpr float kLineUpPatience = 30;  // seconds until the player is told that none comes
constexpr float kRoundPatience = 20;   // the same for a round
constexpr float kAskAgain = 5;         // after a refusal
constexpr uint32_t kBigSkillTalk = 1000;
constexpr uint32_t kGuidedCopyWonTalk = 1001;
constexpr GuidePointer kBigSkillPointer{103, QNBattleSceneController::kGuide};
constexpr float kBarRight = 1260;
constexpr int kBarZ = 1000;
constexpr int kTalkZ = 3000;
// Below the result and the banner but above the bar and a talk, so that just the panel stays
// bright.
constexpr int kDarkZ = 9998;
constexpr int kResultZ = 9999;  // and of the button that leaves
constexpr int kBannerZ = 10000;

// From the list of copies or at an NPC. Other battles may be of no copy; the manager still names the last one then.
bool isGuidedCopy() {
  const EBattleType type = instances().getBattleType();
  const bool isOfCopy = type == BATTLE_COPY || type == BATTLE_DIALOG;
  return isOfCopy && instances().getCurrentCopyId() == QNInstanceMgr::kGuidedCopy;
}

void reqExitBattle() { Quen::JustSendTheMsg(CS_MSG_BATTLE_EXIT); }

// A picture button by its lower left corner; menu and item have the tag.
QNMenu* makeButton(const char* picture, int tag, Callback<Node*> onTap) {
  // May return null, and each caller has its own answer: no leave button at all, or going on at
  // once where the arrow was to be tapped.
  QNMenu* menu = QNMenu::createWithMenuItem(picture, "", "", std::move(onTap));
  if (QNModel::breakIf(!menu)) return nullptr;
  menu->setAnchor({0, 0});
  menu->setTag(tag);
  menu->getQNMenuItem()->setTag(tag);
  return menu;
}

}  // namespace

// --- life

QNBattleSceneController::QNBattleSceneController() = default;
QNBattleSceneController::~QNBattleSceneController() = default;

Scene* QNBattleSceneController::scene() {
  Scene* scene = Scene::create();
  scene->addChild(makeInit<QNBattleSceneController>());
  return scene;
}

// Whatever is missing, the scene runs: it always finds its way back to the town.
bool QNBattleSceneController::init() {
  QNLayout::newSceneAutoScale(this);
  setKeysEnabled(true);
  states_ = QNPbDictListController::createWithPdbAndHash("xml/State.pbd");
  layout_ = QNPbDictListController::createWithPdbAndHash("xml/battleFieldLayout.pbd");
  addBackground();
  addLeaveButton();
  // The battle before may have ended the task whose story this one tells.
  if (instances().getBattleIndex() == 0) tasks().receivePushes();
  // No callback is needed yet: enterEffectEndCallBack() looks for a talk that is still open and
  // hangs the start of the rounds on it.
  showTalk(getTalkId(Moment::Before), {});
  addCorners();
  scheduleUpdate();
  return true;
}

void QNBattleSceneController::addLeaveButton() {
  const EBattleType type = instances().getBattleType();
  // These battles get no button; their way out is the result or the box of notifyBattleEnd().
  if (type == BATTLE_WORLD_BOSS || type == BATTLE_MULTI_COPY) return;
  QNMenu* leave = makeButton("panelkit/public/likai_da.png", kLeave, {this, &QNBattleSceneController::askToLeave});
  if (!leave) return;
  const Size size = leave->getContentSize();
  // The anchor is the lower left corner, so taking off the full size puts the button flush into
  // the upper right one: width 1136 and a button of 90 give x 1046.
  leave->setPosition(getContentSize().width - size.width, getContentSize().height - size.height);
  addChild(leave, kResultZ);
}

void QNBattleSceneController::onEnter() {
  Layer::onEnter();
  notifications::observe(news::kBattleLineUp, {this, &QNBattleSceneController::initBattleUnit});
  notifications::observe(news::kBattleRound, {this, &QNBattleSceneController::takeRound});
  notifications::observe(news::kBattleResult, {this, &QNBattleSceneController::endBattleWithResult});
  notifications::observe(news::kBattleTimeOut, {this, &QNBattleSceneController::notifyBattleEnd});
  // Refusals are told apart by the number of the refused message, which is part of the name; this
  // one concerns the request for a round.
  notifications::observe(news::kRefused + std::to_string(CS_MSG_UNIT_BATTLE_START),
                         {this, &QNBattleSceneController::roundRefused});
  schedule(&QNBattleSceneController::onTimer, kTick);
  scheduleOnce(&QNBattleSceneController::notifyBattleEnd, kLineUpPatience);
  hub().getAudioMgr()->playMusic("soundAndriod/music/qnMusicBattle.mp3", true);
}

void QNBattleSceneController::onExit() {
  if (const QNModel* model = QNGlobal::model()) model->getAudioMgr()->stopMusic(true);
  // Must be set before the children go: a talk that ends with the scene would otherwise call its
  // follow-up, such as beginRounds(), on a scene being left.
  leaving_ = true;
  notifications::ignoreAll(this);
  Layer::onExit();
}

void QNBattleSceneController::onBackKey() {
  QNModel::writeToLogFile("virtual void keyBackClicked()");
  hub().exitGameMenu();
}

void QNBattleSceneController::update(float /*seconds*/) {
  if (leaving_) return;
  instances().receiveBattlePushes();
  // Changes to the role can arrive during a battle as well and are handed on from here, whatever
  // the phase.
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_UNIT_ATTR_UPDATE, CS_MSG_QRY_ROLE, CS_MSG_ROLE_ALL_INFO})) {
    roles().process(*message);
  }
  // Comes back every frame until the player has closed the tip, as leaveOnceRead() does nothing
  // while it is open.
  if (phase_ == Phase::Entering && instances().isRefused()) return leaveOnceRead();

  // Once the units stand, only the result makes the manager wait for a line-up again.
  const bool hasResult = instances().isWaitingForSync();
  // Waiting rounds go before the result: if both are there, the rounds are played out first and
  // finishScene() follows in a later frame.
  if (phase_ == Phase::Asking && !rounds_.empty()) {
    // The pointer is moved out before the pop and keeps the message alive while playRound() reads
    // from it.
    const Ptr<CCSvrMsg> round = std::move(rounds_.front());
    rounds_.pop_front();
    playRound(round->getBody().battleround());
  } else if (phase_ == Phase::Asking && hasResult) {
    finishScene();  // the server has ended it without a last round
  } else if (hasResult && getChildByTag(kArrow)) {
    // The result came after the arrow was put up. Running the end again now finds it and goes on
    // to the story or the result instead of the next scene.
    removeChildByTag(kArrow);
    onBattleEndTimer();
  }
}

// --- the line-up

void QNBattleSceneController::onTimer() {
  // A repeated request gets the full patience again, not what is left of the first.
  if (instances().willAskAgain()) scheduleOnce(&QNBattleSceneController::notifyBattleEnd, kLineUpPatience);
  // Nothing has come yet; the next look follows after `kTick`.
  if (instances().isWaitingForSync()) return;
  stopWaiting();
  // The line-up may come after the player was told that there is none; the box would then offer to
  // leave a battle that is starting.
  removeChildByTag(kTimeOutBox);
  instances().syncBattleObject();
}

void QNBattleSceneController::stopWaiting() {
  unschedule(&QNBattleSceneController::onTimer);
  unschedule(&QNBattleSceneController::notifyBattleEnd);
}

void QNBattleSceneController::leaveOnceRead() {
  stopWaiting();
  if (!getChildByTag(QNModel::kTipBoxTag)) endBattle();
}

void QNBattleSceneController::initBattleUnit(Ref* message) {
  const auto* push = dynamic_cast<CCSvrMsg*>(message);
  if (QNModel::breakIf(!push)) return;
  const BattleSynsInfo& lineUp = push->getBody().battlesyns();
  // The line-up may come again until the first round is played. The bar tells the first one, and
  // later ones rebuild the field without a second entrance or a second start.
  const bool isFirst = !getBar();
  clearField();
  const QNBattleObject* last = placeOwnUnits(lineUp);
  placeFoes(lineUp);
  if (QNBattleUnitInfo* bar = QNBattleUnitInfo::create(lineUp)) {
    // Keeps the right edge fixed whatever the width: a bar of 900 starts at 360.
    bar->setPosition(kBarRight - bar->getContentSize().width, 10);
    addChild(bar, kBarZ, kBar);
  }
  // Without an own unit, or if the entrance can't be played, nobody would call back, so the rounds
  // are started directly.
  if (isFirst && (!last || !roleEnterSceneEffect(last, true))) enterEffectEndCallBack();
}

void QNBattleSceneController::enterEffectEndCallBack() {
  removeChildByTag(kBlink);
  if (!callAfterTalk({this, &QNBattleSceneController::beginRounds})) beginRounds();
}

QNBattleUnitInfo* QNBattleSceneController::getBar() const { return getChild<QNBattleUnitInfo>(kBar); }

// --- the rounds

void QNBattleSceneController::beginRounds() {
  phase_ = Phase::Ready;
  reqNextRoundBattle();
}

void QNBattleSceneController::reqNextRoundBattle() {
  // Several paths lead here: the end of a round, a talk, a tap in the guided copy. The phase lets
  // one of them through, so each round is asked for once.
  if (phase_ != Phase::Ready || leaving_) return;
  phase_ = Phase::Asking;
  CltMsg request;
  // Emptied from the back, so units queued as 7, 9 are sent as 9, 7. Each head is reset as its
  // order goes out.
  for (; !bigSkillQueue_.empty(); bigSkillQueue_.pop_back()) {
    if (QNBattleUnitInfo* bar = getBar()) bar->resetUnitState(bigSkillQueue_.back());
    request.mutable_msgbody()->mutable_unitbattlestartrqst()->add_unitid(bigSkillQueue_.back());
  }
  // The body comes into being with the first order, so its presence tells whether there was any.
  hasOrdered_ = request.has_msgbody();
  Quen::sendMsg(request, CS_MSG_UNIT_BATTLE_START);
  scheduleOnce(&QNBattleSceneController::notifyBattleEnd, kRoundPatience);
}

// It may have been for the big skills; otherwise the server is busy.
void QNBattleSceneController::roundRefused() {
  if (phase_ != Phase::Asking) return;
  // The exchange makes this a single retry: the first refusal drops the orders and asks again at
  // once, a second one waits `kAskAgain` seconds.
  if (std::exchange(hasOrdered_, false)) return askWithoutOrders();
  scheduleOnce(&QNBattleSceneController::askWithoutOrders, kAskAgain);
}

// No more once the player has been told to leave: each refusal shows a box.
void QNBattleSceneController::askWithoutOrders() {
  // The phase stays Asking, and the patience started with the first request runs on, so retries
  // don't put off the time-out box.
  if (phase_ == Phase::Asking && !getChildByTag(kTimeOutBox)) Quen::JustSendTheMsg(CS_MSG_UNIT_BATTLE_START);
}

void QNBattleSceneController::takeRound(Ref* message) {
  auto* round = dynamic_cast<CCSvrMsg*>(message);
  // Before this battle's line-up is there, a round can't belong to it.
  const bool isOfFightBefore = phase_ == Phase::Entering && instances().isWaitingForSync();
  if (!round || isOfFightBefore || phase_ == Phase::Over) return;
  // Queued and not played at once, since another round may still be on the field.
  rounds_.emplace_back(round);
  removeChildByTag(kTimeOutBox);
}

void QNBattleSceneController::playRound(const PushBattleRound& round) {
  phase_ = Phase::Playing;
  notifications::ignore(news::kBattleLineUp, this);  // the field stands from now on
  unschedule(&QNBattleSceneController::notifyBattleEnd);
  unschedule(&QNBattleSceneController::askWithoutOrders);
  showRage(round);
  // Kept for playRoundEnd(), which runs when the animation is over and no longer has the message.
  sceneEnd_ = round.sceneend() == 1;
  if (sceneEnd_) QNModel::writeToLogFile("round %d ends the scene", round.bout());
  if (round.targets().empty()) return playRoundEnd();
  QNBattleObject* attacker = getBattleUnitById(round.uid());
  if (!attacker) {
    QNModel::writeToLogFile("this round uid = %llu", static_cast<unsigned long long>(round.uid()));
    return playRoundEnd();
  }

  QN_SKILL_TYPES skill;
  QNInstanceMgr::getSkillEffectById(round.skillid(), &skill);
  // The look-up leaves the id at 0 for a skill it doesn't have, while a round without a skill
  // carries 0 itself and stays as it is.
  const bool isUnknown = round.skillid() != 0 && skill.skillId == 0;
  if (isUnknown) skill = {.skillId = round.skillid(), .isAttack = true};  // played as a plain blow
  if (isBigSkill(round.skillid())) playBackGroundFade(true);
  std::vector<QNBattleObject*> targets;
  for (const BoutTarget& part : round.targets()) {
    QNBattleObject* target = getBattleUnitById(part.uid());
    if (!target) continue;
    // Before playAttack(), which reads the attacker's own part if the attacker is among the
    // targets.
    target->setBoutTarget(part, skill);
    // A unit named twice must be in the list once, or it would be hit twice.
    if (std::ranges::count(targets, target) == 0) targets.push_back(target);
  }
  attacker->playAttack(skill, targets);
}

void QNBattleSceneController::showRage(const PushBattleRound& round) {
  QNBattleUnitInfo* bar = getBar();
  if (!bar) return;
  for (const BattleUnitAngerInfo& rage : round.battleunitangerinfo()) {
    bar->updateUnitNuqi(rage.uid(), rage.angervalue());
    // isReady() alone isn't enough: the guide belongs to one copy. The flag waits for the end of
    // the round, as a talk now would cover the fight.
    if (bar->isReady(rage.uid()) && checkIfNeedBigSkillGuide(rage.angervalue())) guidePending_ = true;
  }
}

void QNBattleSceneController::playRoundEnd() {
  playBackGroundFade(false);  // also after a big skill that never hit
  // Before the phase becomes Ready, so that no round is asked for after the last one.
  if (sceneEnd_) return finishScene();
  phase_ = Phase::Ready;
  // After the guide's words it is the player's tap that asks for the round.
  if (!showTalk(getTalkId(Moment::During), {this, &QNBattleSceneController::createBigSkillGuide})) reqNextRoundBattle();
}

void QNBattleSceneController::setBigSkillQueue(uint64_t unitId) {
  if (unitId == 0) return;
  bigSkillQueue_.push_back(unitId);
  // Elsewhere the order waits for the next regular request. In the guided copy the battle stands
  // still until this tap, so it has to ask for the round itself.
  if (!isGuidedCopy()) return;
  destroyBigSkillGuide();
  reqNextRoundBattle();
}

void QNBattleSceneController::dropOwnUnit(uint64_t unitId) {
  std::erase(bigSkillQueue_, unitId);
  if (QNBattleUnitInfo* bar = getBar()) bar->putOut(unitId);
}

// --- story and guide

uint32_t QNBattleSceneController::getTalkId(Moment moment) {
  // Reading the flag clears it, so one charge of rage brings the talk once.
  if (moment == Moment::During) return std::exchange(guidePending_, false) ? kBigSkillTalk : 0;
  if (moment == Moment::After && isGuidedCopy()) return kGuidedCopyWonTalk;

  const QNTextReader* row =
      tableRow("xml/CopyScene.cfg", instances().getSceneIdByBattleIndex(instances().getBattleIndex()));
  const std::string column = moment == Moment::Before ? "before_talk" : "after_talk";
  const uint32_t task = row ? row->getUInt(column + "_task_id") : 0;
  // The story belongs to a task and is told while that is the current main mission and accepted,
  // not when the copy is played again later. A task other than 0 also proves that `row` isn't null
  // for the next line.
  const bool isDue =
      task != 0 && task == tasks().getCurrentMainMissionID() && tasks().getMissionStatusById(task) == MISSION_ACCEPTED;
  return isDue ? row->getUInt(column + "_id") : 0;
}

// False means that nothing was shown and `onEnd` will not be called; the caller then has to go on
// by itself.
bool QNBattleSceneController::showTalk(uint32_t talkId, Callback<> onEnd) {
  QNTaskTalk* talk = talkId ? QNTaskTalk::create() : nullptr;
  if (!talk) return false;
  talk->initDate(talkId);
  talk->setPositionY(getWindowBox().minY());
  addChild(talk, kTalkZ, kTalk);
  return callAfterTalk(std::move(onEnd));
}

// A talk also ends when the whole scene goes; nothing follows then.
bool QNBattleSceneController::callAfterTalk(Callback<> onEnd) {
  auto* talk = getChild<QNTaskTalk>(kTalk);
  if (!talk) return false;
  // Sets the talk's end callback anew, which is how the start of the rounds gets onto the opening
  // talk made with an empty one.
  talk->setEndCallback({this, [this, onEnd] {
                          if (!leaving_) onEnd();
                        }});
  return true;
}

bool QNBattleSceneController::checkIfNeedBigSkillGuide(uint32_t rage) const {
  return isGuidedCopy() && rage >= QNBattleUnit::getRageLimit();
}

// The teacher points at the role's head, or at a pet's when only that is lit. Without a lit head there is no tap to
// wait for.
void QNBattleSceneController::createBigSkillGuide() {
  if (getChildByTag(kGuide)) return;
  const QNBattleUnitInfo* bar = getBar();
  QNBattleUnit* target = nullptr;
  // A missing bar gives an empty list, and so no target.
  for (QNBattleUnit* head : bar ? bar->getHeads() : std::vector<QNBattleUnit*>()) {
    // The first lit head is taken, and the role's own replaces it wherever it stands: of pet, role
    // it is the role, of two pets the first.
    if (head->getState() == QNBattleUnit::State::Ready && (!target || head->getUnitId() == hub().getRoleId()))
      target = head;
  }
  if (!target) return reqNextRoundBattle();
  kBigSkillPointer.show(this, target);
}

void QNBattleSceneController::destroyBigSkillGuide() { kBigSkillPointer.hide(this); }

// --- the end

void QNBattleSceneController::finishScene() {
  // From here on takeRound() drops what arrives and update() starts no further round.
  phase_ = Phase::Over;
  unschedule(&QNBattleSceneController::notifyBattleEnd);
  removeChildByTag(kTimeOutBox);  // a story may follow before the result
  guidePending_ = false;
  scheduleOnce(&QNBattleSceneController::onBattleEndTimer, 0.5f);
}

void QNBattleSceneController::onBattleEndTimer() {
  if (QNBattleUnitInfo* bar = getBar()) bar->clearAllBattleUnitInfo();
  // No result means that this scene is cleared but the battle goes on in another. With one, the
  // closing story is told after a win only.
  if (!instances().isWaitingForSync()) return addArrow();
  const uint32_t talkId = instances().hasWon() ? getTalkId(Moment::After) : 0;
  if (!showTalk(talkId, {this, &QNBattleSceneController::notifyShowBattleResult})) notifyShowBattleResult();
}

void QNBattleSceneController::addArrow() {
  QNMenu* arrow = makeButton("panelkit/public/likai.png", kArrow, {this, &QNBattleSceneController::goToNextScene});
  if (!arrow) return goToNextScene();
  const Rect window = getWindowBox();
  arrow->setPosition(window.maxX() - 180, window.minY() + 300);
  // The two moves cancel out, so the arrow swings by 20 without wandering off.
  arrow->runAction(
      actions::repeatForever(actions::sequence({actions::moveBy(0.5f, {20, 0}), actions::moveBy(0.5f, {-20, 0})})));
  addChild(arrow, kBarZ);
}

// The copy moves on first: the new scene takes its background and its story from there.
void QNBattleSceneController::goToNextScene() {
  // Stops a second tap, which would move the copy on twice, and keeps update() from acting on the
  // next scene's messages.
  if (std::exchange(leaving_, true)) return;
  instances().FinshOneCopy();
  Scene* next = scene();
  instances().reqStartBattle();
  Director::get().replaceScene(next);
}

void QNBattleSceneController::notifyShowBattleResult() { instances().sendBattleResult(); }

void QNBattleSceneController::endBattleWithResult(Ref* message) {
  const auto* push = dynamic_cast<CCSvrMsg*>(message);
  if (QNModel::breakIf(!push) || leaving_) return;
  // The result has its own way out; a question left open could end the battle over it.
  removeChildByTag(kLeave);
  removeChildByTag(kLeaveBox);
  // Read before the type is set back to BATTLE_COPY below, since the choice of panel still depends
  // on it.
  const EBattleType type = instances().getBattleType();
  if (type != BATTLE_COPY && type != BATTLE_PVP) reqExitBattle();

  const PushBattleResult& result = push->getBody().battleresult();
  const bool won = result.winparty() == BATTLE_PARTY_1;
  if (won) instances().FinshOneCopy();
  instances().setBattleType(BATTLE_COPY);
  if (won && (type == BATTLE_COPY || type == BATTLE_TOWER)) return showAwards(result);
  if (!won && type == BATTLE_WORLD_BOSS) return endBattle();  // nobody expects to beat it alone
  showBanner(won);
}

void QNBattleSceneController::showAwards(const PushBattleResult& result) {
  // The totals are handed over before the panel is created; the items go to it directly.
  instances().setAwardExp(result.exp());
  instances().setAwardCopper(result.money());
  instances().setYueLi(result.yueli());
  std::vector<CltBattleResult> awards;
  for (const SingleAwardItem& item : result.awarditems()) awards.push_back(CltBattleResult::create(item));
  showResult(QNBattleResult::create(awards), kResultZ, kResult);
}

void QNBattleSceneController::showBanner(bool won) {
  QNBattleResultWinOrFail* banner = QNBattleResultWinOrFail::create(won);
  if (banner) {
    // After a win the banner leads back to town, after a defeat it first opens the town's page on
    // growing stronger.
    banner->setBattleWinCallBack(
        {this, won ? &QNBattleSceneController::endBattle : &QNBattleSceneController::toStronger});
  }
  showResult(banner, kBannerZ, kNoTag);
}

void QNBattleSceneController::showResult(Node* panel, int z, int tag) {
  // Without a panel there would be nothing to tap, so the battle is left at once. This also
  // catches a banner that couldn't be made.
  if (!panel) return endBattle();
  QNLayout::createBackGround(this, kDark, kDarkZ, 200);
  addChild(panel, z, tag);
  QNLayout::setMidByAnchorPoint(panel);
}

// --- leaving

void QNBattleSceneController::askToLeave() {
  if (getChildByTag(kLeaveBox)) return;
  // If the question can't be shown, the wish to leave is granted without it.
  if (!QNParts::questionBox(this, say("isExitBattleScene"), {this, &QNBattleSceneController::endBattle}, kLeaveBox))
    endBattle();
}

// Serves both waits, for the line-up and for a round. The box doesn't stop anything: if the
// awaited message still comes, the box is removed and the battle goes on.
void QNBattleSceneController::notifyBattleEnd() {
  if (getChildByTag(kTimeOutBox)) return;
  QNMessageBox* box = QNParts::tipsBox(this, say("battleTimeOut"), kTimeOutBox);
  if (!box) return endBattle();
  box->setOkCallback({this, &QNBattleSceneController::endBattle});
  box->setCloseCallBack({this, &QNBattleSceneController::endBattle});  // some battles have no other way out
}

void QNBattleSceneController::toStronger() {
  // The town may not exist; the battle is left all the same.
  if (QNMainScene* town = QNMainScene::get()) {
    town->closeAllLayerOnMainScene();
    town->enterWantStrong();
  }
  endBattle();
}

void QNBattleSceneController::endBattle() {
  // Buttons, boxes and failures all end here, and more than one may fire. The exchange lets the
  // first through and makes the rest do nothing.
  if (!std::exchange(leaving_, true)) instances().backToTown();
}
