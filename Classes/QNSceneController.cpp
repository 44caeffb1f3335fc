#include "QNSceneController.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Actions.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNLoading.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNDictionary.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kMapPriority = -127;
constexpr float kFade = 1;
constexpr float kLoadingTime = 2;
constexpr int kFirstScene = 10;  // stands in where the stage list ends

}  // namespace

// --- changing the scene

void QNSceneController::SelectScene(int sceneId) {
  QNModel::writeToLogFile("SelectScene");
  if (sceneId == 0) return QNModel::writeToLogFile("SelectScene error!!!!!!!!");
  if (!QNModel::breakIf(!hub().getStageListDict())) hub().setNextSceneId(sceneId);
}

// A scene opens with its main task: when the story has come that far. Without a main task the one handed in last
// counts; until the server has told of tasks, all such scenes are closed.
bool QNSceneController::isOpen(const QNDictionary& scene) {
  const uint32_t taskId = scene.getUInt("taskID");
  if (taskId == 0) return true;
  const QNMissionModel* tasks = hub().missionModel.get();
  const QNTextReader* opening = tasks ? tasks->getMissionDictById(taskId) : nullptr;
  if (!opening) return false;
  const uint32_t currentId = tasks->getCurrentMainMissionID();
  const QNTextReader* current = currentId ? tasks->getMissionDictById(currentId) : nullptr;
  const uint32_t reached = current ? current->getUInt("order") : tasks->finishedMainOrder;
  return opening->getUInt("order") <= reached;
}

bool QNSceneController::switchSceneById(int sceneId) {
  const QNDictionary* stages = hub().getStageListDict();
  const QNDictionary* scene = stages ? stages->getDict(std::to_string(sceneId)) : nullptr;
  if (!scene) return false;
  if (!isOpen(*scene)) {
    notice::show("mapNotOpen");
    return false;
  }
  QNLoading* loading = QNLoading::create(QNLoading::kToMap);
  if (!loading) return false;
  if (QNMainScene* old = QNMainScene::get()) old->StopPlayerMove();
  SelectScene(sceneId);
  hub().setStartPosition({});  // where everybody enters
  loading->switchSceneWithLoading();
  loading->autoRunProcess(kLoadingTime);
  return true;
}

// Who has logged in there comes from nowhere. Then, and when the town of before is closed, the first one is the way
// out.
bool QNSceneController::returnToTown() {
  return switchSceneById(hub().getReturnSceneId()) || switchSceneById(getSceneIdByIndex(kFirstCity));
}

// A role that is nowhere, or in a scene that this game doesn't know, begins in the first town. So does one on a team
// copy's map, which has no way out without the room.
void QNSceneController::CreateSceneById(int sceneId) {
  QNModel::writeToLogFile("CreateSceneById");
  const QNDictionary* stages = hub().getStageListDict();
  const bool known = stages && stages->getDict(std::to_string(sceneId)) && !QNMainScene::isTeamCopy(sceneId);
  if (!known) hub().setStartPosition({});
  SelectScene(known ? sceneId : getSceneIdByIndex(kFirstCity));
  replaceNextScene();
}

void QNSceneController::replaceNextScene() { Director::get().fadeToScene(QNMainScene::scene(), kFade); }

// --- the towns' buttons

// The first key of the list is its version.
int QNSceneController::getSceneIdByIndex(int cityTag) {
  const QNDictionary* stages = hub().getStageListDict();
  const int index = cityTag - kFirstCity + 1;
  const std::string key = stages && index > 0 ? stages->keyAtIndex(static_cast<unsigned>(index)) : std::string();
  return key.empty() ? kFirstScene : QNTextReader::toInt(key);
}

int QNSceneController::getIndexBySceneId(int sceneId) {
  for (int tag = kFirstCity; tag <= kLastCity; ++tag) {
    if (getSceneIdByIndex(tag) == sceneId) return tag;
  }
  return 1;
}

// --- the map

bool QNSceneController::init() {
  if (!load("panelkit/shijieditu.json", Fit::Parent, kLayoutTag)) return false;
  QNLayout::autoScaleWindows(getLayout(), this, false);
  setContentSize(Director::get().getWindowSize());
  setButtons({{kFirstCity, kLastCity, &QNSceneController::menuCallBack}, {kCloseButton, &QNSceneController::remove}});
  return setModal(kMapPriority, kCloseButton);
}

void QNSceneController::onEnter() {
  QNPanel::onEnter();
  enterAni();
  // A walk to something in another scene goes on there by itself.
  const int targetScene = QNMainScene::getSceneOf(hub().getTargetStageObj());
  if (targetScene != 0 && targetScene != hub().getNextSceneId()) gotoNextScene(targetScene);
}

// Marks the town where the role is, with its head over it.
void QNSceneController::enterAni() {
  const auto* menu = find<QNMenu>(getIndexBySceneId(hub().getNextSceneId()));
  if (QNModel::breakIf(!menu)) return;
  QNMenuItem* city = menu->getQNMenuItem();
  city->selected();

  const QNRolePropertyMgr* roles = hub().getPropertyInstance();
  const std::string icon = roles ? roles->getRoleHeadIcon(0, hub().getRoleId(), false) : std::string();
  Sprite* head = icon.empty() ? nullptr : Sprite::createWithFrame(icon);
  if (QNModel::breakIf(!head) || city->getChildByTag(kHeadTag)) return;
  const Size size = city->getContentSize();
  head->setScale(0.2f);
  head->setAnchor({0, 0});
  head->setPosition(city->getPosition() + Vec2{size.width * 0.6f - 10, size.height * 0.5f});
  const Ptr<Action> up = actions::moveBy(0.5f, {0, head->getContentSize().height * 0.125f});
  head->runAction(actions::repeatForever(actions::sequence({up.get(), up->reverse()})));
  city->addChild(head, 1000, kHeadTag);
}

void QNSceneController::menuCallBack(int cityTag) {
  QNModel::writeToLogFile("menuCallBack");
  gotoNextScene(getSceneIdByIndex(cityTag));
}

// Nobody walks into a team copy: the way there, and back, is its room. Where the way is closed the role also forgets
// what it was walking to; else the map would lead there again and again.
void QNSceneController::gotoNextScene(int sceneId) {
  if (sceneId == hub().getNextSceneId()) return remove();
  const bool needsRoom = QNMainScene::isTeamCopy(sceneId);
  if (needsRoom) notice::show("mapNotOpen");
  if (needsRoom || !switchSceneById(sceneId)) hub().runToStageObj(0);
}
