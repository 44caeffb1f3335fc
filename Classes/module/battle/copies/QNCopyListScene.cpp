/*
 * Shows a chapter's copies on a map as a scene over the town and opens the panels for a copy and
 * for a sweep's result on top of it. The instance manager must have chosen the chapter before the
 * scene is made. While the scene runs, update fetches the server's messages each frame and hands
 * them to the managers, whose news comes back through notifications and redraws items, boards and
 * results. The elite list shares the map, but has no task board and lights its copies once the
 * server has told which are open.
 */
#include "module/battle/copies/QNCopyListScene.h"

#include "Hub.h"
#include "News.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/copies/QNCopyInfo.h"
#include "module/battle/copies/QNCopyItem.h"
#include "module/battle/copies/QNCopyMop.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/mission/QNDailyBoard.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNMissionModel.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/vip/QNVipData.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kTitle = 11001;
constexpr int kResetHint = 20001;
constexpr uint32_t kCopyToSweep = 11090191;
constexpr GuidePointer kAtNewestElite{90251, 50000};
constexpr GuidePointer kAtFirstElite{251, 50000};
constexpr GuidePointer kAtCopyToSweep{322, 50000};

bool isEliteList() { return instances().getChapterId() == QNInstanceMgr::kEliteList; }

}  // namespace

// --- building

Scene* QNCopyListScene::scene() {
  // The list is made first, so a chapter that can't be shown gives null and not an empty scene.
  QNCopyListScene* list = makeInit<QNCopyListScene>();
  if (!list) return nullptr;
  Scene* scene = Scene::create();
  scene->addChild(list);
  return scene;
}

bool QNCopyListScene::init() {
  const std::string name = instances().getCopyListDescription();
  if (QNModel::breakIf(name.empty()) || !load("panelkit/copyScene.json", Fit::Scene, kBar, 3)) return false;
  // The map comes before whatever is placed with placeInWindow, which reckons with this node's
  // scale and position.
  if (!addBackground()) return false;
  // The layout's origin is at its bottom, so its height is taken off to hang it from the top edge.
  getLayout()->setPositionY(placeInWindow(QNFROM_LEFT, QNFROM_TOP, {}).y - getLayout()->getContentSize().height);
  setText(kTitle, name);
  setButtons({{kBack, &QNCopyListScene::popListScene}, {kReset, &QNCopyListScene::resetEliteCopies}},
             QNCopyItem::kPriority);
  setKeysEnabled(true);

  // This must run before createCopyItems: each item decides in its init whether it is the copy
  // that the task wants.
  if (!isEliteList()) followTask();
  createCopyItems();
  if (!isEliteList()) {
    pointAtCopies();
    instances().keepHightNumEnterCopyScene();
  }
  if (guides().takePublicFlag(QNNewGuideModel::kOfflineSweep)) openCopyInfo(QNInstanceMgr::getMaxCopyId(), true);
  scheduleUpdate();
  return hasWayOut(kBack);
}

// The map is stretched over the whole window, and what stands on it goes along.
Vec2 QNCopyListScene::placeInWindow(QNRelativeType horizontal, QNRelativeType vertical, Size distance) {
  // A shift of this node is taken out in its own units: at x -60 and scale 1.5, 40 is added.
  return QNLayout::getWindowPosByRelativeDistance(horizontal, vertical, distance, this, true, false) -
         Vec2{getPosition().x / getScaleX(), 0};
}

bool QNCopyListScene::addBackground() {
  const std::string picture = instances().getCopyListBackgroundImage();
  if (QNModel::breakIf(picture.empty())) return false;
  Sprite* map = QNParts::picture(this, "gameUI/copy/" + picture, {toNode({0, 0}), QNParts::kCorner, 2, kBackground});
  QNLayout::autoScaleWindows(map, this, false);
  return true;
}

// Tracing the task anew tells which copy it wants now.
void QNCopyListScene::followTask() {
  // Cleared first, so that the copy of an earlier task doesn't stay wanted when the task traced
  // now leads to none.
  tasks().setCurrentInstanceId(0);
  tasks().dailyInstanceId = 0;
  const uint32_t task = tasks().isTracingDaily ? tasks().getCurrentDailyMission() : tasks().getCurrentMainMissionID();
  if (task != 0) tasks().getTraceId(task);
  if (Node* board = addBoard(this, 4, kTaskBoard, kDailyBoard)) {
    board->setPosition(placeInWindow(QNFROM_LEFT, QNFROM_TOP, {520, 120}));
  }
}

Node* QNCopyListScene::addBoard(Node* parent, int z, int taskTag, int dailyTag) {
  const bool isDaily = tasks().isTracingDaily;
  // The two boards are different classes, so one is cast to Node to give the choice a common type.
  Node* board = isDaily ? static_cast<Node*>(QNDailyBoard::create(false)) : QNMissionBoard::create(false);
  if (!QNParts::put(parent, board, {.z = z, .tag = isDaily ? dailyTag : taskTag})) return nullptr;
  updateBoards(parent);
  return board;
}

void QNCopyListScene::updateBoards(const Node* parent) {
  // Looks at direct children only; a board inside the copy's panel needs a call of its own with
  // that panel as parent.
  for (const Ptr<Node>& child : parent->getChildren()) {
    if (auto* board = dynamic_cast<QNMissionBoard*>(child.get())) board->updateBoard(0);
    if (auto* board = dynamic_cast<QNDailyBoard*>(child.get())) board->updateBoard();
  }
}

void QNCopyListScene::createCopyItems() {
  uint32_t index = 0;
  for (const uint32_t copyId : instances().getInstanceIDs()) {
    const auto copy = QNInstanceMgr::getComCopyById(copyId);
    // A copy that isn't in the table ends the loop, so those after it aren't shown either.
    if (QNModel::breakIf(!copy)) break;
    // Tags run from 10 upwards. QNCopyItem refuses an index of 21 or more, so the last possible
    // one is 30, well below the tags of the map and the panels.
    const int tag = kFirstCopy + static_cast<int>(index);
    const Size distance{static_cast<float>(copy->posX), static_cast<float>(copy->posY)};
    QNParts::put(this, QNCopyItem::create(copyId, index++),
                 {placeInWindow(QNFROM_LEFT, QNFROM_BOTTOM, distance), QNParts::kCorner, 10, tag});
  }
}

void QNCopyListScene::pointAtCopies() {
  Node* first = getChildByTag(kFirstCopy);
  Node* lastOpen = nullptr;
  // The first copy stands in when the one to sweep isn't on this map.
  Node* toSweep = first;
  for (const Ptr<Node>& child : getChildren()) {
    auto* item = dynamic_cast<QNCopyItem*>(child.get());
    // Each open item replaces the one before, so the last among the children remains.
    if (item && item->isOpen()) lastOpen = item;
    if (item && item->getCopyId() == kCopyToSweep) toSweep = item;
  }
  if (!lastOpen) return;  // until the server tells which elite copies are open
  kAtNewestElite.showIfBegun(this, lastOpen);
  kAtFirstElite.showIfBegun(this, first);
  kAtCopyToSweep.showIfBegun(this, toSweep);
}

void QNCopyListScene::showEliteCopies() {
  const bool mayReset = vip().getCanResetHinstance();
  // The distances are counted from the right and bottom edges of the window.
  for (const auto& [tag, distance] : {std::pair(kResetHint, Size{61, 25}), std::pair(kReset, Size{122, 30})}) {
    Widget* widget = getWidget(tag);
    if (!widget) continue;
    widget->setVisible(mayReset);
    // The widgets live in the layout, which was moved to the top edge, so its position is taken
    // off again.
    widget->setPosition(placeInWindow(QNFROM_RIGHT, QNFROM_BOTTOM, distance) - getLayout()->getPosition());
  }
  for (const Ptr<Node>& child : getChildren()) {
    if (auto* item = dynamic_cast<QNCopyItem*>(child.get())) item->showState();
  }
}

void QNCopyListScene::eliteCopiesTold() {
  // The notifications arrive on a chapter's map too, where there is nothing to redo.
  if (!isEliteList()) return;
  showEliteCopies();
  pointAtCopies();
}

// --- while it is shown

void QNCopyListScene::onEnter() {
  QNPanel::onEnter();
  notifications::observe(news::kSweepResult, {this, &QNCopyListScene::showMopResult});
  notifications::observe(news::kEliteCopies, {this, &QNCopyListScene::eliteCopiesTold});
  notifications::observe(QNVipData::kCountsCame, {this, &QNCopyListScene::eliteCopiesTold});
  // Who comes right after a fight has left the town before it played.
  QNMainScene* town = QNMainScene::get();
  // The town can be missing, and music that plays already isn't started over.
  if (town && !hub().getAudioMgr()->isMusicPlaying()) town->playMusic();
  if (!isEliteList()) return;
  // The town may have taken the server's answer in its last frame, and then no other comes: show what is known.
  showEliteCopies();
  scheduleOnce(&QNCopyListScene::pointAtCopies, 1);
}

void QNCopyListScene::onExit() {
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

void QNCopyListScene::onBackKey() { hub().exitGameMenu(); }

void QNCopyListScene::update(float /*seconds*/) {
  receiveAnswers();
  // Comes after receiveAnswers, so a sweep's answer is handled before the news of the same frame.
  receiveNews();
  // A box about gold or the VIP level has opened the recharge panel, which stands in the town.
  const Node* town = hub().getMainScene();
  if (town && town->getChildByTag(panelTags::kRecharge)) popListScene();
}

void QNCopyListScene::receiveAnswers() {
  static constexpr int kAnswers[] = {CS_MSG_START_MOP, CS_MSG_MOP_SYNC, CS_MSG_CAN_MOP_BAT_LIST,
                                     CS_MSG_HIGH_COPY_RESET};
  for (const auto& message : hub().pbController->globalRecevieList(kAnswers)) instances().processRsp(*message);
  for (const auto& message : hub().pbController->recevieList(kAnswers)) {
    instances().processRsp(*message);
    // A refusal comes as the common message, which doesn't name the request it belongs to; hence
    // the look at what is still pending.
    auto* info = message->getMsgId() == CS_MSG_COMM_SVR_MSG ? getChild<QNCopyInfo>(kInfo) : nullptr;
    // Its sweep was refused. Not so while that is pending: the game also asks for stamina by itself.
    if (info && !Quen::isPending(CS_MSG_START_MOP)) info->setActive(true);
  }
}

void QNCopyListScene::receiveNews() {
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_QRY_ROLE, CS_MSG_UNIT_ATTR_UPDATE, CS_MSG_ROLE_ALL_INFO,
                                              CS_MSG_BUY_TILI, CS_MSG_ROLE_USE_COUNT_INFO})) {
    // Each message is offered to both managers.
    roles().process(*message);
    vip().process(*message);
  }
  // On the elite list the pushes aren't fetched from here at all, because the first test stops the
  // second; there is no board to update.
  if (!isEliteList() && tasks().receivePushes()) updateMissionStatus();
}

void QNCopyListScene::updateMissionStatus() {
  updateBoards(this);
  if (const Node* info = getChildByTag(kInfo)) updateBoards(info);
}

// --- what the player does

void QNCopyListScene::copyTapped(uint32_t copyId, bool sweep) {
  // While an offline sweep runs, a tap doesn't open the copy but asks whether to stop the sweep.
  if (!sweeps().isSweeping()) return openCopyInfo(copyId, sweep);
  // A notice that is already open makes this null, so more taps don't pile up boxes.
  QNMessageBox* box = getChildByTag(kSweepNotice) ? nullptr : QNParts::tipsBox(this, say("mopTips"), kSweepNotice);
  if (!box) return;
  box->setYesNoCallback({this, &QNCopyListScene::stopOfflineMop}, {});
  // The tag's number serves as the z too, far above the panels at 20 and 30.
  box->setZ(kSweepNotice);
}

void QNCopyListScene::stopOfflineMop() {
  sweeps().reqEndOfflineMop();
  popListScene();
}

void QNCopyListScene::openCopyInfo(uint32_t copyId, bool sweep) {
  // The pointers go before the early return, so a tap clears them even when a panel is open
  // already.
  for (const GuidePointer& pointer : {kAtFirstElite, kAtNewestElite, kAtCopyToSweep}) pointer.hide(this);
  if (getChildByTag(kInfo)) return;
  // Winning the copy isn't enough: the sweep must also have been unlocked by progress in the main
  // tasks.
  const bool maySweep = sweep && QNMenuManager::checkIfNeedOpenFunc(tasks().finishedMainOrder, featureSteps::kSweep);
  QNCopyInfo* info = QNCopyInfo::create(copyId, maySweep);
  if (!info) return;
  // The layers are stacked by z: copies at 10, this shade at 16, the panel at 20, then the shade
  // of a sweep's result at 26 and the result at 30.
  QNLayout::createBackGround(this, kBehindInfo, 16, 150);
  info->showOn(this, kInfo, 20);
}

void QNCopyListScene::showMopResult(Ref* message) {
  // The panel wakes before the message is looked at, so an answer without records doesn't leave it
  // asleep.
  if (auto* info = getChild<QNCopyInfo>(kInfo)) info->setActive(true);
  const auto* records = dynamic_cast<CCSvrMsg*>(message);
  // The cast gives null for a message of another class, and the test of the pointer has to precede
  // getBody. A result that is still open isn't covered by a second.
  if (getChildByTag(kSweepResult) || !records || !records->getBody().has_moprecordinfo()) return;
  QNCopyMop* result = QNCopyMop::create(records);
  if (!result) return;
  QNLayout::createBackGround(this, kBehindSweepResult, 26, 150);
  result->showOn(this, kSweepResult, 30);
}

void QNCopyListScene::resetEliteCopies() {
  if (Quen::isPending(CS_MSG_HIGH_COPY_RESET)) return;
  instances().resetHighInstance();
  popListScene();
}

void QNCopyListScene::popListScene() {
  // The button, the recharge panel and the end of a sweep can all ask to leave. A second pop would
  // take the town's scene off as well, so only the first call counts.
  if (!std::exchange(leaving_, true)) Director::get().popScene();
}
