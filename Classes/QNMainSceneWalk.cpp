#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/ui/Skeleton.h"
#include "hud/Panels.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/worldBoss/QNWorldBoss.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/dialogs/QNStatusTips.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/mission/QNNPCMissionController.h"
#include "module/model/QNTextReader.h"
#include "module/model/QNVmb.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectNpc.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "module/team/copy/QNMutiCopy.h"

// Walking on the map of the main scene, and what happens on arrival.

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kTouchPriority = 101;
constexpr int64_t kDragInterval = 200;  // milliseconds, like the next
constexpr float kTremble = 20;          // points
constexpr int64_t kQuickTap = 1000;     // taps that follow each other faster are told to the server as one
constexpr float kQuickTapDelay = 1;
constexpr uint8_t kClickOpacity = 180;
constexpr uint32_t kFirstObject = 1000000;
constexpr uint32_t kLastObject = 9999999;

void write(Position& position, Vec2 point) {
  position.set_x(static_cast<uint32_t>(std::max(point.x, 0.0f)));
  position.set_y(static_cast<uint32_t>(std::max(point.y, 0.0f)));
}

// In front of its feet, inside what takes its taps; at its feet where that is blocked, as at the edge of a bridge.
Vec2 findPlaceAt(const QNStageObject& object, const QNVmb* ground) {
  const Size size = object.getContentSize();
  const Vec2 anchor = object.getAnchor();
  const Vec2 place =
      object.getPosition() + Vec2{size.width * (0.5f - anchor.x), -std::min(anchor.y, 0.2f) * size.height};
  return ground && ground->isBlocked(place) ? object.getPosition() : place;
}

}  // namespace

// --- touches

void QNMainScene::registerWithTouchDispatcher() {
  Director::get().getTouchDispatcher().add(this, kTouchPriority, true);
}

// Free ground is run over for as long as the finger is held. Somebody who was tapped slowly is still meant when the map
// has moved under the finger.
bool QNMainScene::onTouchBegan(const Touch& touch) {
  delArmatureAni();
  if (touchLocked) return false;
  lastDrag_ = clock::milliseconds();
  fingers_[touch.id] = {touch.location};
  const Vec2 point = mapLayer_->toNode(touch.location);
  processTouchBegan(point);
  const bool isFree = !target_ && walkMap_ && !walkMap_->isBlocked(point);
  steering_ = isFree ? touch.id : kNoFinger;
  return true;
}

// A thumb that rests on the map trembles, and would pull the role back from where another finger has sent it. One that
// the role follows chooses nobody whom the map brings under it.
void QNMainScene::onTouchMoved(const Touch& touch) {
  Finger& finger = fingers_[touch.id];
  const bool isTrembling = (touch.location - finger.place).length() <= kTremble;
  if (touch.id != steering_ && isTrembling) return;
  steering_ = touch.id;
  finger.isDragged |= !isTrembling;
  if (finger.isDragged) finger.place = touch.location;
  const int64_t waited = clock::milliseconds() - lastDrag_;
  if (touchLocked || waited < kDragInterval) return;
  QNModel::writeToLogFile("processTouchBegan:touchTime = %u", static_cast<unsigned>(waited));
  lastDrag_ = clock::milliseconds();
  const Vec2 point = mapLayer_->toNode(touch.location);
  finger.isDragged ? processTouchBegan(point) : walkTo(point);
}

// Whoever is hit may stand before a house, where the tapped ground is blocked.
void QNMainScene::processTouchBegan(Vec2 point) {
  QNStageObject* object = findTouched(point);
  const bool isBlocked = walkMap_ && walkMap_->isBlocked(point);
  walkTo(object && isBlocked ? findPlaceAt(*object, walkMap_.get()) : point);
  if (!object) return;
  stageObjectCallback(object);
  targetChosen = true;
}

// On blocked ground it only forgets what the player was walking to.
void QNMainScene::walkTo(Vec2 point) {
  QNStageObjectPlayer* player = getPlayer();
  if (!player) return;
  resetPlayerTouchEvent();
  if (!walkMap_ || walkMap_->isBlocked(point)) return;
  hideWalkingTip();
  hub().runToStageObj(0);
  player->path = walkMap_->getPathPoints(player->getPosition(), point);
  if (player->path.empty()) return;

  const Move move{player->getPosition(), player->path.back()};
  playClickEffect(move.target);
  const int64_t now = clock::milliseconds();
  const std::optional<int64_t> before = std::exchange(lastTap_, now);
  if (!before || now - *before > kQuickTap) {
    pendingMove_.reset();
    playermoveToReq(move.start, move.target, MOVE_TYPE_WALK);
  } else {
    pendingMove_ = move;
    scheduleOnce(&QNMainScene::sendPosDt, kQuickTapDelay);
  }
  player->moveByArrPathPoint();
}

void QNMainScene::playClickEffect(Vec2 point) {
  QNCommonObject* mark = QNCommonObject::create("stageClick", "gameUI/stage");
  if (QNModel::breakIf(!mark)) return;
  mark->setOpacity(kClickOpacity);
  mark->setPosition(point);
  addChildToStage(mark);
  mark->playDefaultAni(true);
}

// --- telling the server

void QNMainScene::sendPosDt() {
  if (const std::optional<Move> move = std::exchange(pendingMove_, {}))
    playermoveToReq(move->start, move->target, MOVE_TYPE_WALK);
}

void QNMainScene::playermoveToReq(Vec2 start, Vec2 target, EMoveType type) {
  CltMsg request;
  MoveToRqst& move = *request.mutable_msgbody()->mutable_moveto();
  write(*move.mutable_startpos(), start);
  write(*move.mutable_tarpos(), target);
  move.set_movetype(type);
  const bool inCopy = isTeamCopy(hub().getNextSceneId());
  Quen::sendMsg(request, inCopy ? CS_MSG_INSTANCE_MOVE_TO : CS_MSG_MOVE_TO);
}

// --- walking by itself

void QNMainScene::runToStageObj(uint32_t uniqueId) {
  QNModel::writeToLogFile("runToStageObj = %u", uniqueId);
  if (uniqueId == 0) return QNModel::writeToLogFile("uniqueId ID = %u", uniqueId);
  if (uniqueId < kFirstObject || uniqueId > kLastObject) {
    return QNModel::writeToLogFile("ERROR uniqueId ID!!!!!!!!!!!! = %u", uniqueId);
  }
  const bool isHere = getSceneOf(uniqueId) == sceneId_ || sceneId_ == kWorldBossScene;
  QNStageObject* object = isHere ? getObjectByID(uniqueId) : nullptr;
  if (isHere && !object) QNModel::writeToLogFile("runToStageObj Error!! No stageObj %u = uniqueId", uniqueId);
  if (object) {
    walkTo(findPlaceAt(*object, walkMap_.get()));
    stageObjectCallback(object);
    if (targetChosen) steering_ = kNoFinger;  // a button was tapped: a thumb that rests on the map stays out
  }
  // The tip goes on arrival, so a walk that didn't begin must not show it.
  const QNStageObjectPlayer* player = getPlayer();
  if (!isHere || (player && player->isWalking())) showWalkingTip();
  QNModel::writeToLogFile("runToStageObj end");
}

void QNMainScene::showWalkingTip() {
  if (Node* tip = getChildByTag(kWalkingTipTag)) return tip->setVisible(true);
  QNStatusTips* tip = QNStatusTips::create("findway1", {0, 0}, false);
  if (!tip) return;
  tip->setTag(kWalkingTipTag);
  tip->setPositionY(QNLayout::getDefalutSize().height * QNLayout::getRate() * 0.65f);
}

void QNMainScene::hideWalkingTip() {
  if (Node* tip = getChildByTag(kWalkingTipTag)) tip->setVisible(false);
}

void QNMainScene::StopPlayerMove() {
  steering_ = kNoFinger;
  QNStageObjectPlayer* player = getPlayer();
  if (!player) return;
  if (player->isWalking()) player->PlayStandAni();  // or it would run on the spot
  player->stopAllActions();
  player->path.clear();
  player->setClickCallback({});
  mapLayer_->stopAllActions();
  hideWalkingTip();
}

void QNMainScene::setPlayerDefalutPosition() {
  QNStageObjectPlayer* player = getPlayer();
  if (!player) return;
  playermoveToReq(player->getPosition(), startPoint_, MOVE_TYPE_JUMP);
  setPlayerToOriginPos(player, startPoint_);
  player->setBglayerPosition(startPoint_);
}

Vec2 QNMainScene::getPlayerPosition() const {
  const QNStageObjectPlayer* player = getPlayer();
  if (!player) return {};
  const Size size = player->getContentSize();
  return player->getPosition() + Vec2{-0.25f * size.width, 0.5f * size.height};
}

// --- arriving

void QNMainScene::resetPlayerTouchEvent() {
  if (QNStageObjectPlayer* player = getPlayer()) player->setClickCallback({});
  target_.reset();
}

void QNMainScene::stageObjectCallback(QNStageObject* object) {
  hub().runToStageObj(0);
  if (QNStageObjectPlayer* player = getPlayer()) player->setClickCallback({this, &QNMainScene::processEventCallback});
  target_ = object;
  targetChosen = QNMenu::isActing();  // else a task leads on by itself
}

void QNMainScene::processEventCallback() {
  const Ptr<QNStageObject> target = std::exchange(target_, {}).lock();
  if (!target) return;  // it went away meanwhile
  for (const Ptr<Node>& child : getChildren()) {
    if (!hud::isWindow(*child)) continue;
    return QNModel::writeToLogFile("processEventCallback getOpenedViewerTag()  = %d", child->getTag());
  }
  if (targetChosen) hud::forgetAwaited();
  switch (target->type) {
    case STAGE_OTHER_PLAYER: {
      const uint32_t playerId = static_cast<QNStageObjectPlayer*>(target.get())->playerId;
      if (const QNOnePlayerInfo* player = hub().sceneModel->getOnePlayerInfoByPlayerId(playerId)) {
        openPlayerInfo(player->info.name(), player->info.sex(), player->info.occupation(), player->info.level());
      }
      break;
    }
    case STAGE_TEAM_MONSTER:
      if (auto* copy = getChild<QNMutiCopy>(panelTags::kTeamCopy)) copy->attack(*target);
      break;
    case STAGE_NPC:
      if (QNNPCMissionController* window = guideRunning ? nullptr : QNNPCMissionController::open()) {
        window->setDialog(dynamic_cast<QNStageObjectNpc*>(target.get()));
      }
      break;
    case STAGE_BOSS:
      if (QNWorldBoss* event = QNWorldBoss::get()) event->attack(*target);
      break;
    case STAGE_BOX:
      if (QNWorldBoss* event = QNWorldBoss::get()) event->openBox(*target);
      break;
    case STAGE_COPY_ENTRANCE:
      return arriveAtCopies(QNTextReader::toUInt(target->typeId));
    default:
      break;
  }
}

void QNMainScene::arriveAtCopies(uint32_t chapter) {
  constexpr uint32_t kFewFreeCells = 5;
  if (!items().bagIsFull(kFewFreeCells)) return intoInstance(chapter);
  QNMessageBox* box = QNMessageBox::create(say("message tips"), say("bag full"));
  if (!box) return intoInstance(chapter);
  box->setYesNoCallback({this, [this, chapter] { intoInstance(chapter); }}, {});
  box->showOn(this);
}

void QNMainScene::intoInstance(uint32_t chapter) {
  guides().setLastInstanceId(QNInstanceMgr::getMaxCopyId());
  enterCopyList(chapter);
}

// --- the effect that a feature may leave on the screen of a first entry

void QNMainScene::delArmatureAni() {
  if (!std::exchange(introEffect_, false)) return;
  Node* effect = getChildByTag(kIntroEffectTag);
  if (!effect) return;
  constexpr float seconds = 1.5f;
  effect->runAction(
      actions::together({actions::scaleTo(seconds, 0), actions::rotateTo(seconds, 1350), actions::fadeIn(seconds)}));
  scheduleOnce(&QNMainScene::removeArmature, seconds);
}

void QNMainScene::removeArmature() { removeChildByTag(kIntroEffectTag); }
