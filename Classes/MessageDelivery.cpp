/*
 * Goes through the controller's two lists of received messages and hands each message to the
 * managers, without needing a scene to do so. Each list has its own table of `Receiver` rows, and
 * `offer` runs a message down that table from top to bottom, so the order of the rows is the order
 * in which the managers see it. A row answers whether something changed; where it also names a
 * function of the main scene, that function then runs, provided there is a scene. Three rows go
 * through a function of their own here, which also renews the task boards or the item panels; the
 * others call the manager directly.
 */
#include "MessageDelivery.h"

#include <functional>
#include <string>
#include <type_traits>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/AchievementTitle/QNAchieveTitleData.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/Farm/QNTreeData.h"
#include "module/FirstPay/QNFirstPayData.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/auction/QNAuctionModel.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/chat/QNChatModel.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/time/QNTime.h"
#include "module/friend/QNFriendModel.h"
#include "module/gameHelper/QNHelperMgr.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/jishen/QNJiShenData.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/mission/QNDailyBoard.h"
#include "module/mission/QNMissionBoard.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/ReceivedIds.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/openServerSale/QNOpenSercerData.h"
#include "module/payCharge/QNPayDataManage.h"
#include "module/qishengtan/QNqishengtanData.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/ranks/QNRankList.h"
#include "module/role/vip/QNVipData.h"
#include "module/scene/QNSceneModel.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"

using namespace Quen::Msg;

namespace {

// Who is offered a message.
struct Receiver {
  bool (*offer)(QNModel& model, CCSvrMsg& message);  // true: what others show of it has changed
  int onlyId = 0;                                    // 0: every message
  void (QNMainScene::*renew)() = nullptr;            // what the main scene does then

  // `manager` is the hub's member or getter, `process` the manager's function.
  template <auto manager, auto process>
  static constexpr Receiver of(int onlyId = 0) {
    // `manager` and `process` are template arguments, so the lambda captures nothing and converts
    // to a plain function pointer. That is what lets the tables be `constexpr`.
    return {[](QNModel& model, CCSvrMsg& message) {
              // `auto&&` fits both kinds of `manager`: it binds to the hub's own member without
              // copying it, and it holds the pointer that a getter returns.
              auto&& owner = std::invoke(manager, model);
              // A manager that doesn't exist is passed over and counts as unchanged, so the row's
              // scene function doesn't run either.
              if (!owner) return false;
              // A manager's function that returns nothing can't tell whether it changed anything,
              // so its row reports false. Adding `then` to such a row would have no effect,
              // because `offer` renews only after true.
              if constexpr (std::is_void_v<decltype(std::invoke(process, *owner, message))>) {
                std::invoke(process, *owner, message);
                return false;
              } else {
                return std::invoke(process, *owner, message);
              }
            },
            onlyId};
  }
  // Returns a copy of the row with the scene function filled in; the row it is called on stays as
  // it was. This lets a row be completed inside the constant table.
  constexpr Receiver then(void (QNMainScene::*call)()) const { return {offer, onlyId, call}; }
};

// The boards are renewed for some messages only. The two lists of tasks come together, in either order. The accepted
// ones renew the board only when they bring another main task: a second time would end the walk to a new task's copy.
bool offerToTasks(QNModel& model, CCSvrMsg& message) {
  if (!model.missionModel) return false;
  // Must be read before the message is processed, since that may replace the main task. Afterwards
  // there would be nothing left to compare with.
  const uint32_t before = model.missionModel->getCurrentMainMissionID();
  const bool changed = model.missionModel->missionMsgProcess(message);
  const int id = message.getMsgId();
  const bool isOther = before != model.missionModel->getCurrentMainMissionID();
  // Example: the accepted list arrives while the main task is 12. If it is still 12 afterwards,
  // `isOther` is false and the board is left alone; if it has become 13, the board is renewed.
  // With another message id, `changed` alone is enough.
  if (changed && (isOther || id != CS_MSG_ACCEPTED_TASK_LIST_UPDATE)) {
    QNMissionBoard::StaticAutoFindWay(QNMissionBoard::kAtOnce);
  }
  // Depends on the id only, not on `changed`: the daily board is renewed even when the model
  // reports no change.
  if (id == CS_MSG_TASK_STATUS_UPDATE || id == CS_MSG_DAILY_TASK_QRY) QNDailyBoard::updateHudBoard();
  return changed;
}

// Taking, handing in or giving up a task changes no list; the new lists come before or after the answer. The board is
// renewed only once they are there, or it would lead back to the NPC. After taking a task the lists renew it
// themselves. A daily task is in neither list, and after it the board may walk on at once.
bool offerAnswerToTasks(QNModel& model, CCSvrMsg& message) {
  // This row is offered messages of every id, so a false from the model ends it here for those
  // that aren't about tasks, before the body is read.
  if (!model.missionModel || !model.missionModel->missionMsgProcess(message)) return false;
  if (message.getMsgId() == CS_MSG_TASK_ACCEPT) return true;
  const uint32_t taskId = message.getBody().taskcommit().taskid();
  const QNMissionData* listed = model.missionModel->getMissionDataByMissionId(taskId);
  // The task counts as old while the lists still show it as it was before the answer. Example:
  // task 7 is handed in and is still listed as a running main task, so the board waits for the new
  // list. If 7 is gone from the lists, or is acceptable again after being given up, the lists are
  // already new and the board is renewed here.
  const bool isOld = listed && listed->taskType != MISSION_DAILY && listed->status != MISSION_ACCEPTABLE;
  if (!isOld) QNMissionBoard::StaticAutoFindWay(QNMissionBoard::kAtOnce);
  return true;
}

// The panels are renewed only after the bag has taken the message in, so they are drawn from its
// new contents. A missing bag counts as unchanged.
bool offerToBag(QNModel& model, CCSvrMsg& message) {
  const bool changed = model.packageModel && model.packageModel->packageMsgProcess(message);
  if (changed) QNDragBetweenGrideController::renewItemPanels();
  return changed;
}

// Rows without an id are offered every message that gets past the switch in `deliverToScene`. A
// `CS_MSG_COMM_SVR_MSG` also reaches the last three rows, in the order escort, VIP, bag. The bag's
// row calls the model directly, so it doesn't renew the item panels as `offerToBag` does.
constexpr Receiver forScene[] = {
    Receiver::of<&QNModel::newGuideModel, &QNNewGuideModel::processRsp>(CS_MSG_LOGIN_AWARD_INFO),
    Receiver{offerAnswerToTasks}.then(&QNMainScene::updateNpcMissionStatus),
    Receiver::of<&QNModel::getLineupMgr, &LineUpMgr::processRsp>(),
    Receiver::of<&QNModel::getQNInstanceMgr, &QNInstanceMgr::processRsp>(),
    Receiver::of<&QNModel::getMailMgr, &QNMailMgr::proccessRsp>(),
    Receiver::of<&QNModel::getPlayerAndOnlineMgr, &QNPlayerAndOnlinePackage::proccessRsp>(),
    Receiver::of<&QNModel::getRoomMgr, &QNRoomMgr::proccessRsp>(),
    Receiver::of<&QNModel::getGuildPKMgr, &QNGuildPKMgr::proccessRsp>(),
    Receiver::of<&QNModel::sceneModel, &QNSceneModel::processMsg>(),
    Receiver::of<&QNModel::getPropertyInstance, &QNRolePropertyMgr::process>(),
    Receiver::of<&QNModel::timeHolder, &QNTime::processMsg>(),
    Receiver::of<&QNModel::getWeaponData, &QNMagicWeaponData::processRsp>(),
    Receiver::of<&QNModel::getOccultSciencesData, &QNOccultSciencesData::processRsp>(),
    Receiver::of<&QNModel::getLevelGiftData, &QNLevelGiftData::processRsp>(),
    Receiver::of<&QNModel::auctionModel, &QNAuctionModel::processAuctionMsg>(),
    Receiver::of<&QNModel::escortGirlData, &QNEscortGirlData::processRsp>(CS_MSG_COMM_SVR_MSG),
    Receiver::of<&QNModel::vipData, &QNVipData::process>(CS_MSG_COMM_SVR_MSG),
    Receiver::of<&QNModel::packageModel, &QNPackageModel::packageMsgProcess>(CS_MSG_COMM_SVR_MSG),
};

// Several managers stand in both tables, since either list may carry something for them. The pets'
// row for `CS_MSG_USE_ITEM` stands before the bag's, so the pets see the use of an item before the
// bag has processed it; moving the row would turn that round. The tasks come after the bag and can
// count on its new contents.
constexpr Receiver forManagers[] = {
    Receiver::of<&QNModel::getTreeData, &QNTreeData::processRsp>(),
    Receiver::of<&QNModel::getPropertyInstance, &QNRolePropertyMgr::process>(),
    Receiver::of<&QNModel::newGuideModel, &QNNewGuideModel::processRsp>(),
    Receiver::of<&QNModel::getQNInstanceMgr, &QNInstanceMgr::processRsp>(),
    Receiver::of<&QNModel::vipData, &QNVipData::process>(),
    Receiver::of<&QNModel::openServerData, &QNOpenServerData::process>(),
    Receiver::of<&QNModel::escortGirlData, &QNEscortGirlData::processRsp>(),
    Receiver::of<&QNModel::getHelperMgr, &QNHelperMgr::proccesMsg>(),
    Receiver::of<&QNModel::getWolrdBossMgr, &QNWorldBossManager::processRsp>(),
    Receiver::of<&QNModel::getBangpaiMgr, &QNBangPaiData::processRsp>(),
    Receiver::of<&QNModel::getAchievementData, &QNAchieveTitleData::processRsp>(),
    Receiver::of<&QNModel::getJiShenData, &QNJiShenData::processRsp>(),
    Receiver::of<&QNModel::getOfflineMopData, &QNOfflineMopData::processRsp>(),
    Receiver::of<&QNModel::getQishengtanData, &QNqishengtanData::processRsp>(),
    Receiver::of<&QNModel::getFirstPayData, &QNFirstPayData::processRsp>(),
    Receiver::of<&QNModel::getPayDataMgr, &QNPayDataManage::process>(),
    Receiver::of<&QNModel::getPetsMgr, &PetsMgr::takeUse>(CS_MSG_USE_ITEM),
    Receiver{offerToBag},
    Receiver{offerToTasks}.then(&QNMainScene::updateNpcMissionStatus),
    Receiver::of<&QNModel::friendModel, &QNFriendModel::friendMsgProcess>(),
    Receiver::of<&QNModel::chatModel, &QNChatModel::chatMsgProcess>(),
    Receiver::of<&QNModel::auctionModel, &QNAuctionModel::processAuctionMsg>(CS_MSG_BID_PRICE_PASS),
};

// Doesn't stop at the first receiver that reports a change: one message may concern several
// managers, and the later rows still get it. The length of the table is deduced from the array, so
// a new row needs no other edit.
template <size_t count>
void offer(const Receiver (&receivers)[count], QNModel& model, CCSvrMsg& message) {
  for (const Receiver& receiver : receivers) {
    if (receiver.onlyId != 0 && receiver.onlyId != message.getMsgId()) continue;
    const bool changed = receiver.offer(model, message);
    // The scene is looked up only when a row has something to renew, and after the manager has
    // taken the message in, so the scene function reads the new data. Without a scene the data is
    // still stored and only the renewal is dropped.
    QNMainScene* scene = changed && receiver.renew ? QNMainScene::get() : nullptr;
    if (scene) (scene->*receiver.renew)();
  }
}

// With 100 gold the text is the success phrase, then "100", the word for gold and "!!". A failed
// charge shows its phrase alone, without an amount.
void showCharge(const TaiwanMyCardChargeNotify& charge) {
  const std::string text =
      charge.issuccess() ? say("payMycardSuccess") + std::to_string(charge.uigoldnum()) + say("PVP_Award_GOLD") + "!!"
                         : say("payMycardFailed");
  notice::showText(text);
}

}  // namespace

void messageDelivery::deliver(QNModel& model) {
  for (const auto& message : model.pbController->mainSceneRecevieList()) deliverToScene(model, *message);
  // Runs between the two lists, once a frame even when no message came: the pets see what the
  // scene's messages changed, but not yet what this frame's managers' messages bring.
  if (PetsMgr* pets = model.getPetsMgr()) pets->update();
  for (const auto& message : model.pbController->globalRecevieList(receivedIds::managers)) {
    deliverToManagers(model, *message);
  }
  // Comes after both lists, so it is called once a frame, however many friend messages arrived.
  if (model.friendModel) model.friendModel->askToAddBack();
}

void messageDelivery::deliverToScene(QNModel& model, CCSvrMsg& message) {
  // A case that returns keeps the message from the table altogether; a case that breaks does its
  // own work first and then offers the message like any other.
  switch (message.getMsgId()) {
    case CS_MSG_ROLE_REMOVE:
    case CS_MSG_ROLE_LOGOUT:
      // Without a main scene there is nothing to log out, and the message is dropped.
      if (QNMainScene* scene = QNMainScene::get()) scene->logOut();
      return;
    case CS_MSG_PLAYER_LOGOUT:
      // Zero stands for nobody logged in. Both ids are cleared together, so that neither outlives
      // the other.
      model.setPlayerId(0);
      model.setRoleId(0);
      return;
    case CS_MSG_PVP_RANK_AWARD:
      // Posted before the table is run, so observers hear of the award before the managers below
      // have processed this message.
      engine::notifications::post(QNRankList::kArenaAwardTaken);
      break;
    case CS_MSG_TAIWAN_MYCARD_CHARGE:
      showCharge(message.getBody().taiwanmycardchargenotify());
      break;
    default:
      break;
  }
  offer(forScene, model, message);
}

void messageDelivery::deliverToManagers(QNModel& model, CCSvrMsg& message) {
  // Written before the message is offered, so the log already names it if one of the managers
  // fails on it. Messages of the scene's list aren't logged here.
  QNModel::writeToLogFile("**********MESSAGE************ :%d", message.getMsgId());
  offer(forManagers, model, message);
}
