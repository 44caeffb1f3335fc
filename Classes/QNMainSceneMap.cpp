/*
 * Builds the map layer of the scene from its stage list row and keeps what stands on it: the role,
 * objects, NPCs, decorations and other players' figures. The ground and the start point are read
 * first, since placing any figure depends on them, and NPCs must stand before tasks are handed out
 * to them. Lookups by id and by tap walk the layer's children, so the layer itself is the register
 * of things, while other players are also indexed by player id. The layer owns the figures; the
 * scene holds them weakly and has to cope with one that is gone.
 */
#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Log.h"
#include "engine/scene/Director.h"
#include "engine/ui/Skeleton.h"
#include "engine/ui/TileMap.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFloatTextList.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNVmb.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectNpc.h"
#include "module/scene/QNStageObjectPlayer.h"

// The map of the main scene: tiles, ground, and all that stands there.

using namespace engine;

namespace {

constexpr int kMapLayerZ = 100;
constexpr int kFloatTextZ = 9999;
constexpr int kDailyTask = 3;  // a "task_type"

Ptr<QNVmb> loadGround(const std::string& name) { return name.empty() ? Ptr<QNVmb>() : QNVmb::create("stage/" + name); }

}  // namespace

// --- building it

void QNMainScene::buildMap() {
  mapLayer_ = Layer::create();
  addChild(mapLayer_, kMapLayerZ, kMapLayerTag);
  // The default layout height fills the window's height, so map points differ from screen points;
  // touches go through the layer's toNode before they are compared with anything here.
  mapLayer_->setScale(Director::get().getWindowSize().height / QNLayout::getDefalutSize().height);
  if (sceneId_ == kWorldBossScene) {
    QNFloatTextList* texts = QNFloatTextList::create();
    texts->setColor(colors::kGreen);
    texts->setAnchor({0, 0});
    mapLayer_->addChild(texts, kFloatTextZ, kFloatTextTag);
  }
  // Without a row the layer stays empty and getPlayer() gives null, which the walking code checks
  // for. The functions called below use row_ without a check of their own.
  if (!row_) return;

  // The content size has to be set before anything is added through addChildToStage, which works
  // out the drawing order from the layer's height.
  if (TileMap* tiles = TileMap::create("stage/" + row_->getString("bgImageFileName"))) {
    tiles->setSmooth(true);
    mapLayer_->addChild(tiles, 0, kTileMapTag);
    mapLayer_->setContentSize(tiles->getContentSize());
  }
  // An empty file name leaves the ground null. For walkMap_ this means that the player's own role
  // can't be sent anywhere, while other players are put straight at their targets.
  walkMap_ = loadGround(row_->getString("TouchAreaFile"));
  coverMap_ = loadGround(row_->getString("coverAreaFile"));
  startPoint_ = {row_->getFloat("playerStartX"), row_->getFloat("playerStartY")};
  musicName_ = row_->getString("music");

  log("QNMainScene::initStageObj() begin");
  initPlayer();
  initStageObj();
  log("QNMainScene::InitAllNpcMissionList() begin");
  InitAllNpcMissionList();
}

void QNMainScene::initPlayer() {
  const QNRoleModel& role = *hub().roleModel;
  QNStageObjectPlayer* player = QNStageObjectPlayer::create(role.getPicName(), mapLayer_);
  if (QNModel::breakIf(!player)) return;
  // A weak reference: the layer owns the figure from addChild on, and getPlayer() gives null once
  // it is destroyed.
  player_ = player;
  mapLayer_->addChild(player);
  player->setAnchorPointByOffset(0, role.getCurrRoleOffY());
  player->setNameOffY(role.getCurrRoleNameOffY());
  player->setName(role.getRoleData().rolename());
  updatePlayerTitle();

  // A saved position of exactly 0,0 counts as none. The start point also replaces a place that is
  // walled in, from where the role could not walk away, and it is always used in the world boss
  // scene.
  const Vec2 saved = hub().getStartPosition();
  const bool stranded = walkMap_ && walkMap_->isWalledIn(saved);
  player->setPosition(saved == Vec2{} || stranded || sceneId_ == kWorldBossScene ? startPoint_ : saved);
  player->setBglayerPosition(player->getPosition());
  // The role was added without a drawing order, so it is sorted in only now that its position is
  // known.
  player->setZOrderInScene();
}

// The first row is the list's version.
void QNMainScene::initStageObj() {
  QNModel::writeToLogFile("mainscene strStageListPath = %s", ("xml/" + row_->getString("ObjListFileName")).c_str());
  const QNDictionary* list = hub().getStageDicByKey(sceneId_);
  if (QNModel::breakIf(!list)) return;
  for (unsigned i = 1; i < list->count(); ++i) {
    const QNDictionary* row = list->objectAtIndex(i);
    if (QNModel::breakIf(!row)) continue;
    // The key is the object's unique id. Tags count from 0 because the version row is skipped: row
    // 1 gets tag 0, row 2 gets tag 1.
    addStageObject(QNTextReader::toUInt(list->keyAtIndex(i)), *row, static_cast<int>(i) - 1);
  }
}

// Two tables meet here: the row says where the thing stands and names its kind, and the kind's
// entry says how it looks and what it does. An unknown kind or a picture that can't be made skips
// this one object, and the rest of the list still loads.
void QNMainScene::addStageObject(uint32_t uniqueId, const QNDictionary& row, int tag) {
  const std::string kind = row.getString("stageObjId");
  const Vec2 position{row.getFloat("posx"), row.getFloat("posy")};
  const QNDictionary* looks = hub().getStageObjListDict(kind);
  if (QNModel::breakIf(!looks)) return;
  const std::string picture = looks->getString("picid");
  const int type = looks->getInt("objType");
  // A decoration is no QNStageObject, so neither taps nor searches by id ever find it.
  if (type == STAGE_DECORATION) return addDecoration(picture, position);

  QNStageObject* object = nullptr;
  if (type != STAGE_NPC) {
    object = QNStageObject::create(picture);
  } else if (QNStageObjectNpc* npc = QNStageObjectNpc::create(picture)) {
    npc->setNameOffY(looks->getFloat("roleNameOffY"));
    npc->shopId = looks->getUInt("shopId");
    npc->storageId = looks->getUInt("storageId");
    object = npc;
  }
  if (QNModel::breakIf(!object)) return;

  object->setId(kind);
  object->uniqueId = uniqueId;
  object->type = type;
  object->typeId = looks->getString("objIdByType");
  const std::string name = looks->getString("name");
  // A name of "0" in the table means no name, like an empty one.
  if (!name.empty() && name != "0") object->setName(name);
  object->setAnchorPointByOffset(looks->getFloat("AnchorPointX"), looks->getFloat("AnchorPointY"));
  // The position must be set before addChildToStage, which reads it.
  object->setPosition(position);
  object->setTag(tag);
  addChildToStage(object);
}

void QNMainScene::addDecoration(const std::string& picId, Vec2 position) {
  const std::string path = "PanelkitAni/" + picId;
  // For the picture "tree" this loads tree0.png, tree0.plist and tree.ExportJson; the skeleton is
  // then created by the bare name, so loading has to come first.
  Skeleton::load(path + "0.png", path + "0.plist", path + ".ExportJson");
  Skeleton* decoration = Skeleton::create(picId);
  if (!decoration) return;
  decoration->play(0, Skeleton::Loop::Forever);
  decoration->setPosition(position);
  addChildToStage(decoration);
}

void QNMainScene::addChildToStage(Node* node) {
  // On a map 640 high, a node at y 200 gets order 440 and one at y 100 gets 540, in front. The
  // order is fixed at this moment; a node that moves later must be sorted again, as
  // updateAllPlayerZOrder does.
  mapLayer_->addChild(node, static_cast<int>(mapLayer_->getContentSize().height - node->getPosition().y));
}

// --- the ground

void QNMainScene::switchVmb(int variant) {
  // Only the walkable ground changes; the cover map and the tiles stay. If the file can't be
  // loaded, the old ground is gone all the same and the role can't walk.
  const std::string name = row_ ? row_->getString("TouchAreaFile") : std::string();
  walkMap_ = loadGround(variant == 0 ? name : getFilePath(name, "_" + std::to_string(variant)));
  QNModel::breakIf(!walkMap_);
}

std::string QNMainScene::getFilePath(const std::string& name, const std::string& insert) {
  // Splits at the first dot. A name without one gets the insert at its end, since the failed
  // search is cut down to the name's length: "town" becomes "town_2".
  const size_t dot = std::min(name.find('.'), name.size());
  return name.substr(0, dot) + insert + name.substr(dot);
}

void QNMainScene::switchSceneReq(int sceneId) {
  // Ids from 200 to 500 are never asked for by this request. Negative ids become 0, as the cast
  // would turn them into huge numbers.
  if (isTeamCopy(sceneId)) return;
  Quen::Msg::CltMsg request;
  request.mutable_msgbody()->mutable_switchscene()->set_sceneid(static_cast<uint32_t>(std::max(sceneId, 0)));
  Quen::sendMsg(request, Quen::Msg::CS_MSG_SWITCH_SCENE);
}

// --- what stands there

template <class Accept>
QNStageObject* QNMainScene::findObject(Accept accept) const {
  for (const Ptr<Node>& child : mapLayer_->getChildren()) {
    // Tiles, decorations and click marks are children too; the cast passes over them.
    auto* object = dynamic_cast<QNStageObject*>(child.get());
    if (object && accept(*object)) return object;
  }
  return nullptr;
}

QNStageObject* QNMainScene::getObjectByID(uint32_t uniqueId) const {
  return findObject([uniqueId](const QNStageObject& object) {
    // Id 0 never matches, so an object without an id can't be found by accident.
    return object.isVisible() && object.uniqueId == uniqueId && uniqueId != 0;
  });
}

QNStageObject* QNMainScene::getObjectByIDIgnoreVisible(uint32_t uniqueId) const {
  return findObject([uniqueId](const QNStageObject& object) { return object.uniqueId == uniqueId && uniqueId != 0; });
}

// Of those that cover each other the one in front, which is drawn last; things come before players.
QNStageObject* QNMainScene::findTouched(Vec2 point) const {
  QNStageObject* thing = nullptr;
  QNStageObject* player = nullptr;
  for (const Ptr<Node>& child : mapLayer_->getChildren()) {
    auto* object = dynamic_cast<QNStageObject*>(child.get());
    if (!object || !object->isVisible() || !object->GetTouchRect().contains(point)) continue;
    // A range test, so it depends on the order of the enum's values. There is no early exit,
    // because a later child lies in front.
    if (object->type >= STAGE_COPY_ENTRANCE && object->type <= STAGE_TEAM_MONSTER) thing = object;
    if (object->type == STAGE_OTHER_PLAYER) player = object;
  }
  return thing ? thing : player;
}

// Tells every NPC which tasks are taken and handed in there. The daily ones need nobody.
void QNMainScene::InitAllNpcMissionList() {
  const QNPTController* tasks = QNPTController::getPtInCache("xml/task_attr_config.cfg");
  if (QNModel::breakIf(!tasks)) return;
  const auto addTask = [this](const std::string& task, uint32_t npcId, const char* error) {
    // Id 1200007 belongs to scene 12. NPCs of other scenes are left out before the search, or each
    // would be logged as an error.
    if (npcId == 0 || getSceneOf(npcId) != sceneId_) return;
    if (auto* npc = dynamic_cast<QNStageObjectNpc*>(getObjectByID(npcId))) {
      npc->addMIds(QNTextReader::toUInt(task));
    } else {
      QNModel::writeToLogFile("taskid = %s,%s%u is error!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!", task.c_str(), error,
                              npcId);
    }
  };
  for (unsigned i = 0; i < tasks->count(); ++i) {
    const QNTextReader* task = tasks->objectAtIndex(i);
    if (task->getInt("task_type") == kDailyTask) continue;
    addTask(tasks->keyAtIndex(i), task->getUInt("id_npc_to_accept_task"), "id_npc_to_accept_task = ");
    addTask(tasks->keyAtIndex(i), task->getUInt("id_npc_to_commit_task"), "id_npc_to_commit_task =");
  }
}

void QNMainScene::updateNpcMissionStatus() {
  for (const Ptr<Node>& child : mapLayer_->getChildren()) {
    if (auto* npc = dynamic_cast<QNStageObjectNpc*>(child.get())) npc->updateNpcMisStatus();
  }
}

void QNMainScene::updatePlayerTitle() {
  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  QNStageObjectPlayer* player = getPlayer();
  if (player && roles) player->addTitleByIdArray(roles->getTitleIdArry(hub().getRoleId()), false);
}

// --- other players

QNStageObjectPlayer* QNMainScene::getPlayerPlayerObjByid(uint32_t playerId) const {
  // A figure that has been taken off the map but is still alive counts as absent, so
  // getPlayerPlayerObject makes a new one and overwrites the entry.
  const auto found = others_.find(playerId);
  QNStageObjectPlayer* figure = found == others_.end() ? nullptr : found->second.get();
  return figure && figure->getParent() ? figure : nullptr;
}

QNStageObjectPlayer* QNMainScene::getPlayerPlayerObject(QNOnePlayerInfo& player) {
  const Quen::Msg::OneInfo& info = player.info;
  const std::vector<uint32_t> titles(info.honor().begin(), info.honor().end());
  if (QNStageObjectPlayer* figure = getPlayerPlayerObjByid(player.playerId)) {
    // Has to be read before the next two lines wipe out both signs of leaving.
    const bool wasLeaving = figure->leaveAfterArrival || figure->getActionByTag(QNStageObjectPlayer::kLeaveAction);
    figure->stopActionByTag(QNStageObjectPlayer::kLeaveAction);
    figure->leaveAfterArrival = false;
    if (wasLeaving || !figure->isWalking()) {  // a walking figure is ahead of its record
      figure->stopWalking();
      figure->PlayStandAni();
      figure->setPosition(getPlaceOf(player));
    }
    figure->addTitleByIdArray(titles, true);
    figure->setVisible(true);
    figure->setOpacity(255);
    QNModel::writeToLogFile("CheckError playid = %d setOpacity 255", static_cast<int>(player.playerId));
    return figure;
  }

  const QNRoleModel& looks = *hub().roleModel;
  const bool male = info.sex() == 1;
  const std::string picture = looks.getRolePicId(info.occupation(), male, info.level());
  if (picture.empty()) {
    QNModel::writeToLogFile("getPlayerPlayerObject no pic");
    return nullptr;
  }
  QNStageObjectPlayer* figure = QNStageObjectPlayer::create(picture, mapLayer_);
  if (!figure) return nullptr;
  // The number is used up only once a figure exists, and isn't given again after that player
  // leaves.
  const int tag = kFirstPlayerTag + othersMade_++;
  QNModel::writeToLogFile("getPlayerPlayerObject id = %u creating tag = [ %d ] picName = %s", player.playerId, tag,
                          picture.c_str());
  others_[player.playerId] = figure;
  figure->type = STAGE_OTHER_PLAYER;
  figure->playerId = player.playerId;
  figure->setAnchorPointByOffset(0, looks.getOffY(info.occupation(), male, info.level()));
  figure->setPosition(getPlaceOf(player));
  figure->setNameOffY(looks.getNameOffY(info.occupation(), male, info.level()));
  figure->setName(info.name());
  figure->addTitleByIdArray(titles, true);
  figure->setTag(tag);
  addChildToStage(figure);
  figure->enterScene();
  QNModel::writeToLogFile("CheckError playid = %d setOpacity 0", static_cast<int>(player.playerId));
  return figure;
}

// A player whose place is unknown or blocked stands at the scene's entrance.
Vec2 QNMainScene::getPlaceOf(const QNOnePlayerInfo& player) const {
  // A position that the server didn't send reads as 0,0 and so counts as unknown.
  const Quen::Msg::Position& position = player.info.position();
  const Vec2 place{static_cast<float>(position.x()), static_cast<float>(position.y())};
  return place == Vec2{} || (walkMap_ && walkMap_->isBlocked(place)) ? startPoint_ : place;
}

void QNMainScene::otherPlayerRunto(QNStageObjectPlayer* figure, Vec2 target) {
  // Without a ground there is no path to search: the figure jumps to the target and gets an empty
  // path.
  if (!walkMap_) figure->setPosition(target);
  figure->path = walkMap_ ? walkMap_->getPathPoints(figure->getPosition(), target) : std::vector<Vec2>();
  figure->moveByArrPathPoint();
}

void QNMainScene::setPlayerToOriginPos(QNStageObjectPlayer* figure, Vec2 position) {
  // Stopped first, so that a walk under way doesn't carry the figure on from its new place. The
  // player's own role is put back this way too.
  figure->stopWalking();
  figure->PlayStandAni();
  figure->setPosition(position);
}

void QNMainScene::updateAllPlayerZOrder() {
  // Entries of destroyed figures go first; the loop below relies on it and uses each pointer
  // unchecked.
  std::erase_if(others_, [](const auto& one) { return !one.second; });
  for (const auto& [playerId, figure] : others_) figure.get()->setZOrderInScene();
}

void QNMainScene::playPlayerLevup() {
  if (QNStageObjectPlayer* player = getPlayer()) player->playLevupAni();
}
