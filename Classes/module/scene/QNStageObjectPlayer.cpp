/*
 * Walks a figure along its path: moveByArrPathPoint starts it, moveTo goes to one point and then
 * calls checkPathList for the next, until the empty path leads to arrive. For the own player the
 * map layer gets a matching move of its own, which acts as the camera. Walk, camera, entering and
 * leaving run under separate tags, so one can be stopped without touching the others. The path
 * must be filled before the walk is started.
 */
#include "module/scene/QNStageObjectPlayer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "module/model/QNPbDictListController.h"

using namespace engine;

namespace {

constexpr float kFade = 0.6f;
constexpr uint8_t kCoveredOpacity = 150;

PLAYER_POSE poseTowards(Vec2 way) {
  // The longer direction decides and a tie goes sideways: (3, -5) gives walking down, (4, 4)
  // walking right. No distance at all counts as right.
  if (std::abs(way.y) <= std::abs(way.x)) return way.x >= 0 ? POSE_WALK_RIGHT : POSE_WALK_LEFT;
  return way.y <= 0 ? POSE_WALK_DOWN : POSE_WALK_UP;
}

void replaceAction(Node* node, Action* action, int tag) {
  // Stopping the old action first keeps two walks, or two fades of one kind, from pulling at the
  // same node.
  node->stopActionByTag(tag);
  node->runAction(action, tag);
}

}  // namespace

QNStageObjectPlayer* QNStageObjectPlayer::create(const std::string& picture, Node* mapLayer) {
  auto* player = make<QNStageObjectPlayer>();
  // Set before initFrames, which already adds the shadow by type. A figure for another player
  // needs its type changed afterwards, or it would move the camera.
  player->type = STAGE_PLAYER;
  player->mapLayer_ = mapLayer;
  if (!player->initFrames("role/", picture)) {
    QNModel::writeToLogFile("QNStageObjectPlayer::create LoagImageFailed!");
    return nullptr;
  }
  player->setAnchor({0.5f, 0});
  return player;
}

void QNStageObjectPlayer::setAnchorPointByOffset(float /*x*/, float y) {
  setAnchor({getAnchor().x, y / getContentSize().height});
  addShadow();
}

// --- walking

void QNStageObjectPlayer::moveByArrPathPoint() {
  // The old walk ends without arriving, so its callback doesn't run at this point. The path and
  // the callback are left as they are.
  stopWalking();
  checkPathList();
}

void QNStageObjectPlayer::stopWalking() {
  stopActionByTag(kWalkAction);
  if (isOwn()) mapLayer_->stopActionByTag(kCameraAction);
}

void QNStageObjectPlayer::checkPathList() {
  if (path.empty()) return arrive();
  // Copied before the erase, which shifts the later points forward.
  const Vec2 next = path.front();
  path.erase(path.begin());
  moveTo(next);
}

void QNStageObjectPlayer::moveTo(Vec2 target) {
  const Vec2 way = target - getPosition();
  // A way of (300, 400) is 500 points long and takes about 2.08 seconds.
  const float seconds = way.length() / kSpeed;
  PlayAniByPose(poseTowards(way));
  replaceAction(
      this,
      actions::sequence({actions::moveTo(seconds, target), actions::call(this, &QNStageObjectPlayer::checkPathList)}),
      kWalkAction);
  // The same duration for layer and figure keeps the two in step.
  if (isOwn()) replaceAction(mapLayer_, actions::moveTo(seconds, getBglayerMoveToPos(target)), kCameraAction);
}

void QNStageObjectPlayer::arrive() {
  PlayStandAni();
  // The flag is cleared as it is read, so it counts for one arrival only. The figure fades before
  // it is removed, so the lines below can still use it.
  if (std::exchange(leaveAfterArrival, false)) leaveScene();
  if (!isOwn()) return;
  if (QNMainScene* scene = QNMainScene::get()) scene->hideWalkingTip();
  // Cleared before the call, which may begin the next walk.
  if (const Callback<> onArrival = std::exchange(onArrival_, {})) onArrival();
}

// --- the camera. The layer pivots on its middle.

void QNStageObjectPlayer::setBglayerPosition(Vec2 point) {
  // A camera move still running would pull the layer away from the place set here.
  mapLayer_->stopActionByTag(kCameraAction);
  mapLayer_->setPosition(getBglayerMoveToPos(point));
}

Vec2 QNStageObjectPlayer::getBglayerMoveToPos(Vec2 point) const {
  const Node* tiles = mapLayer_->getChildByTag(QNMainScene::kTileMapTag);
  const Size map = (tiles ? tiles : mapLayer_)->getContentSize();
  const Size window = Director::get().getWindowSize();
  // One direction: where the layer must be so that the point is in the middle, or as near as the map's end allows.
  const auto place = [](float at, float mapLength, float scale, float windowLength, float feet) {
    // Scaling about the middle moves the layer's near edge by shift, which is taken off again; at
    // scale 1 it is 0. With a map of 2000, a window of 800 and no feet, point 1000 gives -600 and
    // so lands in the middle at 400. Point 100 is held at 0 and point 1900 at -1200, so that
    // nothing beyond the map shows.
    const float shift = (1 - scale) * mapLength / 2;
    const float low = scale * at - windowLength / 2;
    float position = -low - feet - shift;
    if (low < -feet) position = -shift;
    if (low + windowLength > scale * mapLength - feet) position = windowLength - scale * mapLength - shift;
    return position;
  };
  return {place(point.x, map.width, mapLayer_->getScaleX(), window.width, 0),
          place(point.y, map.height, mapLayer_->getScaleY(), window.height, getOffset().y)};
}

// --- looks

void QNStageObjectPlayer::setZOrderInScene() {
  // Lower on the map means nearer: on a layer 2000 high, y = 300 gives 1700 and is drawn over y =
  // 500 with 1500.
  setZ(static_cast<int>(mapLayer_->getContentSize().height - getPosition().y));
}

void QNStageObjectPlayer::setPlayerConvered(bool covered) {
  const uint8_t opacity = covered ? kCoveredOpacity : 255;
  setOpacity(opacity);
  // Titles are set one by one because setOpacity passes the value on only to the body.
  for (int i = 0; i < kTitles; ++i) {
    if (Node* title = getChildByTag(kTitleTag + i)) title->setOpacity(opacity);
  }
}

void QNStageObjectPlayer::enterScene() {
  // Otherwise a farewell under way would still remove the figure at its end.
  stopActionByTag(kLeaveAction);
  setVisible(true);
  setOpacity(0);
  replaceAction(this, actions::fadeIn(kFade), kEnterAction);
}

void QNStageObjectPlayer::leaveScene() {
  // A fade-in still running would work against the fade-out. Once that is over, the figure takes
  // itself off its parent.
  stopActionByTag(kEnterAction);
  replaceAction(this, actions::sequence({actions::fadeOut(kFade), actions::removeSelf()}), kLeaveAction);
}

void QNStageObjectPlayer::addTitleByIdArray(const std::vector<uint32_t>& ids, bool otherPlayer) {
  // The old titles go first, so an empty list simply clears them.
  for (int i = 0; i < kTitles; ++i) removeChildByTag(kTitleTag + i);
  if (ids.empty()) return;
  constexpr const char* table = "xml/achievement_task.pbd";
  QNPbdController& tables = *hub().pbdController;
  if (QNModel::breakIf(!tables.add(table))) return;

  const Node* name = getChildByTag(kNameTag);
  // With a height of 160, a name offset of 20 and a name 30 high, the base is 155 for another
  // player and 115 for the own one.
  titleBaseY_ = static_cast<int>(getContentSize().height - nameOffY_ + (name ? name->getContentSize().height / 2 : 0) -
                                 (otherPlayer ? 0 : 40));
  const size_t count = std::min(ids.size(), static_cast<size_t>(kTitles));
  for (size_t i = 0; i < count; ++i) {
    const QNPbdRow* row = tables.get(table)->getDict(ids[i]);
    const std::string picture = row ? row->getString("pic") : std::string();
    Sprite* title = picture.empty() ? nullptr : Sprite::create("languageRes/AchieveTitle/" + picture);
    // Stopping here leaves no gap in the tags, at which setTitlePosition would end anyway.
    if (QNModel::breakIf(!title)) break;
    title->setAnchor({0.5f, 0});
    addChild(title, 0, kTitleTag + static_cast<int>(i));
  }
  setTitlePosition();
}
