/*
 * Runs the main scene: it asks the server for the role's data, builds the map and drives the work
 * of each frame. `init` sends the first requests, registers the scene with the hub and builds the
 * map; `onEnter` then starts the clocks and schedules what must wait a little. From there `update`
 * advances three clocks of different lengths and ends by delivering the received messages. The
 * requests stand in constant tables that `ask` sends from top to bottom. What must happen once for
 * each login is remembered in the hub, because the scene is made anew while the hub stays.
 */
#include "QNMainScene.h"

#include <functional>
#include <utility>

#include "Hub.h"
#include "MessageDelivery.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Scene.h"
#include "engine/services/Files.h"
#include "module/Farm/QNTreeData.h"
#include "module/FirstPay/QNFirstPayData.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/mall/QNMarketLayer.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/time/QNLoopCallFunction.h"
#include "module/common/time/QNTime.h"
#include "module/gameHelper/QNHelperMgr.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/jishen/QNJiShenData.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/mission/QNDailyBoard.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNVmb.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/payCharge/QNPayDataManage.h"
#include "module/qishengtan/QNqishengtanData.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/vip/QNVipData.h"
#include "module/scene/QNSceneModel.h"
#include "module/scene/QNStageObjectPlayer.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"

namespace {

// These are seconds, compared with the clocks that `update` adds up or passed to the scheduler.
constexpr double kHalfHour = 1800;
constexpr double kHousekeeping = 0.1;
constexpr double kDailyLoop = 0.2;
constexpr float kBeforeFirstEntry = 0.2f;
constexpr float kAfterEntering = 1;
constexpr float kTiliInterval = 60;

// Asks a manager for its data. `manager` is the hub's member or getter, `ask` the manager's function; where there is
// no such manager, nothing is asked.
struct Request {
  void (*send)(QNModel& model);

  // Both functions are template arguments, so the lambda captures nothing and a row is just one
  // function pointer. `ask` must be callable without arguments; whatever it returns is ignored.
  template <auto manager, auto ask>
  static constexpr Request of() {
    return {[](QNModel& model) {
      auto&& owner = std::invoke(manager, model);
      if (owner) std::invoke(ask, *owner);
    }};
  }
};

// What the scene asks for by itself. The server sees the requests in this order.

// With every new scene, before anything is built.
constexpr Request sceneRequests[] = {
    Request::of<&QNModel::packageModel, &QNPackageModel::reqAllEquipInfo>(),
    Request::of<&QNModel::getPetsMgr, &PetsMgr::syncPetList>(),
    Request::of<&QNModel::getOccultSciencesData, &QNOccultSciencesData::reqOccultSciencesData>(),
    Request::of<&QNModel::getPropertyInstance, &QNRolePropertyMgr::ReqAllInfo>(),
    Request::of<&QNModel::getPropertyInstance, &QNRolePropertyMgr::ReqSkill>(),
};

// Once for each login of a role.
constexpr Request firstEntryRequests[] = {
    Request::of<&QNModel::getJiShenData, &QNJiShenData::reqJiShenCount>(),
    Request::of<&QNModel::vipData, &QNVipData::reqVipData>(),
    Request::of<&QNModel::escortGirlData, &QNEscortGirlData::syncMyGirl>(),
    Request::of<&QNModel::getHelperMgr, &QNHelperMgr::expectFirstReport>(),
    Request::of<&QNModel::getPayDataMgr, &QNPayDataManage::reqSkuListFromServer>(),
    Request::of<&QNModel::getWeaponData, &QNMagicWeaponData::reqMagicWeaponData>(),
    Request::of<&QNModel::getMailMgr, &QNMailMgr::reqMailInfo>(),
    Request::of<&QNModel::getLevelGiftData, &QNLevelGiftData::reqQryLevelGift>(),
    Request::of<&QNModel::getOfflineMopData, &QNOfflineMopData::reqLoginOfflineMopResult>(),
    Request::of<&QNModel::missionModel, &QNMissionModel::reqMissionList>(),
    Request::of<&QNModel::getHelperMgr, &QNHelperMgr::reqHelperInfo>(),
    Request::of<&QNModel::getTreeData, &QNTreeData::reqAllTreeInfo>(),
    Request::of<&QNModel::getQishengtanData, &QNqishengtanData::reqchaxun>(),
    Request::of<&QNModel::getQNInstanceMgr, &QNInstanceMgr::syncPVP>(),
    Request::of<&QNModel::getFirstPayData, &QNFirstPayData::reqFistPayData>(),
    Request::of<&QNModel::newGuideModel, &QNNewGuideModel::sendInitMsg>(),
};

// A second after each entry, once the server knows where the role is.
constexpr Request entryRequests[] = {
    Request::of<&QNModel::timeHolder, &QNTime::reqServerTime>(),
    Request::of<&QNModel::getWolrdBossMgr, &QNWorldBossManager::reqWorldBossInfo>(),
    Request::of<&QNModel::getGuildPKMgr, &QNGuildPKMgr::reqActivityAndGuildState>(),
    Request::of<&QNModel::getLineupMgr, &LineUpMgr::FormationQry>(),
};

// What each day counts anew, which no server promises to tell unasked.
constexpr Request dailyRequests[] = {
    Request::of<&QNModel::newGuideModel, &QNNewGuideModel::sendInitMsg>(),
    Request::of<&QNModel::getPropertyInstance, &QNRolePropertyMgr::reqTiliTimer>(),
    Request::of<&QNModel::getJiShenData, &QNJiShenData::reqJiShenCount>(),
    Request::of<&QNModel::getWeaponData, &QNMagicWeaponData::reqMagicWeaponData>(),
    Request::of<&QNModel::missionModel, &QNMissionModel::reqMissionList>(),
    Request::of<&QNModel::getHelperMgr, &QNHelperMgr::reqHelperInfo>(),
    Request::of<&QNModel::getQishengtanData, &QNqishengtanData::reqchaxun>(),
    Request::of<&QNModel::getQNInstanceMgr, &QNInstanceMgr::syncPVP>(),
    Request::of<&QNModel::getPlayerAndOnlineMgr, &QNPlayerAndOnlinePackage::reqOnlinePkgInfo>(),
};

// Needs a hub, which `hub()` dereferences unchecked. A manager that is missing costs only its own
// row, and the rows after it are still sent.
template <size_t count>
void ask(const Request (&requests)[count]) {
  for (const Request& request : requests) request.send(hub());
}

}  // namespace

QNMainScene::QNMainScene() = default;

QNMainScene::~QNMainScene() { QNModel::writeToLogFile("QNMainScene::~QNMainScene()"); }

QNMainScene* QNMainScene::create() { return engine::makeInit<QNMainScene>(); }

engine::Scene* QNMainScene::scene() {
  engine::Scene* scene = engine::Scene::create();
  // If `init` fails there is no layer, and the caller gets an empty scene instead of null.
  if (QNMainScene* layer = create()) scene->addChild(layer);
  return scene;
}

// Null without a hub, without a main scene, or when the hub's main scene is of another class.
// Callers that may run outside the town must check the result.
QNMainScene* QNMainScene::get() {
  const QNModel* model = QNGlobal::model();
  return model ? dynamic_cast<QNMainScene*>(model->getMainScene()) : nullptr;
}

// Whatever is missing of the map, the scene runs: its frame brings all messages, and the world map leads on.
bool QNMainScene::init() {
  QNModel::writeToLogFile("bool QNMainScene::init()");
  initMsgReq();
  setKeysEnabled(true);
  row_ = hub().getCurrSceneDict();
  QNModel::breakIf(!row_);
  // Without a row the name stays as it was and `init` goes on; later uses of `row_` have to check
  // it too.
  if (row_) sceneName = row_->getString("Text");
  // Done before the base class and the map are set up, so code called from there already finds
  // this scene through `get()`.
  hub().setMainScene(this);
  // Kept for `onEnterTimer`, which reports this id to the server a second after entering, whatever
  // the hub's next scene is by then.
  sceneId_ = hub().getNextSceneId();
  if (!QNMenuController::init()) return false;
  buildMap();
  hub().sceneModel->clear();
  if (hub().packageModel) items().clearCanPutInfo();  // the offer went with the last scene
  schedule(&QNMainScene::syncTili, kTiliInterval);
  scheduleUpdate();
  if (QNRoomMgr* rooms = hub().getRoomMgr()) rooms->showAgain();
  return true;
}

// Normal scenes have ids below `kWorldBossScene`; that id itself and those above it are not
// normal. The hub's value is read at each call, not the `sceneId_` kept by `init`.
bool QNMainScene::checkIfNormalScene() const { return hub().getNextSceneId() < kWorldBossScene; }

// Zero when the scene has no row in the table.
int QNMainScene::getHighInstanceListId() const { return row_ ? row_->getInt("copylist") : 0; }

void QNMainScene::onBackKey() {
  QNModel::writeToLogFile("virtual void keyBackClicked()");
  hub().exitGameMenu();
}

// --- requests

void QNMainScene::initMsgReq() {
  ask(sceneRequests);
  scheduleOnce(&QNMainScene::reqNewGuildTimer, kBeforeFirstEntry);
  schedule({hub().missionModel.get(), &QNMissionModel::takeMissingListsAsEmpty}, 0, 0, patience::kSeconds);
}

// While the menu manager still reports a first login, this puts itself off by another 0.2 seconds,
// as often as needed. After that the batch goes out once: the flag is in the hub, so a later scene
// of the same login finds it set and sends nothing. `introEffect_` is therefore set only in the
// scene that sent the batch.
void QNMainScene::reqNewGuildTimer() {
  const QNMenuManager* menus = hub().getMenuManager();
  if (menus && menus->getIsFirstLogin()) return scheduleOnce(&QNMainScene::reqNewGuildTimer, kBeforeFirstEntry);
  if (hub().firstEntryBatchSent) return;
  hub().firstEntryBatchSent = true;
  introEffect_ = true;
  ask(firstEntryRequests);
}

// Several of these requests are also in the batch of the first entry. That batch isn't sent again
// during a login, so a new day needs this table of its own.
void QNMainScene::reqDailyCounts() {
  ask(dailyRequests);
  QNMarketLayer::renewPrices();
}

void QNMainScene::onEnterTimer() {
  QNModel::writeToLogFile("onEnterTimer");
  // Must come first: the server has to know the new scene before it is asked for the players there
  // and for what `entryRequests` holds.
  switchSceneReq(sceneId_);
  hub().sceneModel->reqPlayersInfo();
  runToStageObj(hub().getTargetStageObj());
  ask(entryRequests);
  viewGetTiliBtn();
  // The icons of the two offers are shown anew at each entry. Either manager may be missing, and
  // then its icon is simply left out.
  if (const QNFirstPayData* offer = hub().getFirstPayData()) offer->showIcon();
  if (const QNLevelGiftData* gifts = hub().getLevelGiftData()) gifts->showIcon();
  openZhaoCai();
  playMusic();
}

// Scheduled 1.5 seconds after entering, half a second behind `onEnterTimer`, so the walk begins
// only after the scene change has been reported.
void QNMainScene::firstEnterMissonTime() { QNMissionBoard::StaticAutoFindWay(0.01f); }

// Runs every 60 seconds for as long as the scene is scheduled, and does nothing while there is no
// role manager.
void QNMainScene::syncTili() {
  if (QNRolePropertyMgr* roles = hub().getPropertyInstance()) roles->SyncTili();
}

void QNMainScene::playMusic() {
  QNModel::writeToLogFile("Scene Music :%s", musicName_.c_str());
  // A scene without a track name starts nothing and leaves the audio manager as it is.
  if (musicName_.empty()) return;
  hub().getAudioMgr()->playMusic(engine::files::fullPath("soundAndriod/music/" + musicName_), true);
}

// --- coming and going

void QNMainScene::onEnter() {
  QNModel::writeToLogFile("QNMainScene::onEnter()1");
  QNMenuController::onEnter();
  // Paired with the `ignore` in `onExit`. A scene that is entered again registers again, so the
  // two must stay balanced.
  engine::notifications::observe(news::kAttributes, {this, &QNMainScene::updatePlayerTitle});
  // The half-hour clock is not among these: it keeps its time when the same scene is left and
  // entered again.
  housekeepingClock_ = 0;
  dailyClock_ = 0;
  lastDrag_ = 0;
  if (QNStageObjectPlayer* player = getPlayer()) {
    player->forgetPose();  // so that the standing picture is put on again
    player->PlayAniByPose(POSE_DOWN);
  }
  setTouchEnabled(true);
  updateNpcMissionStatus();
  if (QNMissionBoard* board = QNMissionBoard::ofHud()) {
    // `std::exchange` reads the flag and clears it in one step, so the board waits for the player
    // at this scene's first entry only. The guided walk below is scheduled at every entry,
    // provided the HUD has a board.
    if (std::exchange(firstEnter_, false)) board->waitForPlayer();
    scheduleOnce(&QNMainScene::firstEnterMissonTime, 1.5f);
    board->updateBoard(2);
  }
  QNDailyBoard::updateHudBoard();
  scheduleOnce(&QNMainScene::onEnterTimer, kAfterEntering);
  const uint32_t level = ownRole::number(ROLE_LEVEL);
  // Looked up at exactly these two levels, on every entry into a normal scene: a role of level 2
  // or 10 gets the search, one of level 3 doesn't.
  if (checkIfNormalScene() && (level == 2 || level == 10)) items().findLibao();
  QNModel::writeToLogFile("QNMainScene::onEnter()2");
}

void QNMainScene::onExit() {
  // Without this the notification would go on calling a scene that is no longer shown and may
  // already be gone.
  engine::notifications::ignore(news::kAttributes, this);
  StopPlayerMove();
  QNMenuController::onExit();
}

// --- the frame

void QNMainScene::update(float seconds) {
  QNMenuController::update(seconds);
  removeUnusedGreyLayer();

  // The frame that reaches 1800 seconds does the work and starts again from zero; its own seconds
  // aren't added.
  if (halfHourClock_ >= kHalfHour) {
    halfHourPassed();
    halfHourClock_ = 0;
  } else {
    halfHourClock_ += seconds;
  }
  // Tested before this frame's time is added. With frames of 0.04 seconds the clock reads 0.12
  // after three of them, so the fourth resets it and runs `keepOrder`, and from then on every
  // third frame does.
  if (static_cast<double>(housekeepingClock_) > kHousekeeping) {
    housekeepingClock_ = 0;
    keepOrder();
  }
  housekeepingClock_ += seconds;
  if (static_cast<double>(dailyClock_) > kDailyLoop) {
    dailyClock_ = 0;
    // Same pattern as above with 0.2 seconds. The clock is reset before the call, and time beyond
    // the limit is dropped, not carried over.
    QNLoopCallFunction::RunLoop();
  }
  dailyClock_ += seconds;

  // Comes last, so the steps above work with the data of the frame before. One of the messages may
  // log the scene out from inside this call, and nothing in this function touches the scene
  // afterwards.
  messageDelivery::deliver(hub());
}

void QNMainScene::removeUnusedGreyLayer() {
  // The flag is tested first, which spares most frames the search through the children. The
  // recharge panel needs a test of its own because its tag, 20025, lies outside the range of the
  // feature panels.
  if (!greyLayerShown || !getChildByTag(QNLayout::kGreyLayerTag) || getChildByTag(panelTags::kRecharge)) return;
  for (const engine::Ptr<Node>& child : getChildren()) {
    // A single panel in this range is enough to keep the layer. The last panel, 20094, still
    // counts; the story at 20100 and the sweep notice at 60000 don't.
    if (child->getTag() >= kFirstGreyPanelTag && child->getTag() <= panelTags::kLastPanel) return;
  }
  removeChildByTag(QNLayout::kGreyLayerTag);
  greyLayerShown = false;
}

void QNMainScene::halfHourPassed() {
  engine::notifications::post(news::kHalfHour);
  // The notification goes out every half hour, the rest runs only the first time. The flag is
  // cleared before the manager is checked, so a missing manager uses up that one time as well.
  if (!std::exchange(firstHalfHour_, false)) return;
  if (!hub().getQNInstanceMgr()) return;
  instances().syncPVP();
  guides().setPublicBoolParam(true, QNNewGuideModel::kArenaRank);  // the answer may remind of one that has moved
}

void QNMainScene::keepOrder() {
  // Open panels are dealt with first, since this and the ordering of the other players don't
  // depend on the own player, who may not be there yet.
  closeBagWhenHaveOtherViewer();
  updateAllPlayerZOrder();
  QNStageObjectPlayer* player = getPlayer();
  if (!player) return;
  player->setZOrderInScene();
  // Without a cover map the player's covered state is left unchanged.
  if (coverMap_) player->setPlayerConvered(coverMap_->isCovered(player->getPosition()));
}
