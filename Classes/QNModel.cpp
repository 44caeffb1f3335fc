/*
 * Starts and stops the game's hub, loads its tables, and makes and frees the managers of the
 * logged-in role. Two lifetimes meet here: what start makes is meant for the whole run, while the
 * managers come with initSelectedRole and go with deInitSelectedRole, both driven by one table of
 * rows. The start tables are read at once in start; a longer list is read step by step on the
 * worker thread, which shares only atomic counters and a stop flag with those who watch it. stop
 * runs after start and ends the worker before it takes the role's data away. The scene functions
 * at the end rest on nextSceneId_, where 0 stands for no scene.
 */
#include "QNModel.h"

#include <algorithm>
#include <concepts>
#include <memory>

#include "News.h"
#include "QNGlobal.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/scene/Node.h"
#include "engine/services/Files.h"
#include "module/AchievementTitle/QNAchieveTitleData.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/Farm/QNTreeData.h"
#include "module/FirstPay/QNFirstPayData.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/shops/auction/QNAuctionModel.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/PTControl/QNPTController.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/battle/worldBoss/QNWorldBossManager.h"
#include "module/chat/QNChatModel.h"
#include "module/chat/mail/QNMailMgr.h"
#include "module/common/hud/QNMenuManager.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/time/QNTime.h"
#include "module/friend/QNFriendModel.h"
#include "module/gameHelper/QNHelperMgr.h"
#include "module/gameHelper/packages/QNPlayerAndOnlinePackage.h"
#include "module/jishen/QNJiShenData.h"
#include "module/login/QNCenterSvrData.h"
#include "module/magicWeapon/QNMagicWeaponData.h"
#include "module/mission/QNMissionModel.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNSocketController.h"
#include "module/model/QNThreadPool.h"
#include "module/model/SvrMsgModel.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/occult/QNOccultSciencesData.h"
#include "module/openServerSale/QNLevelGiftData.h"
#include "module/openServerSale/QNOpenSercerData.h"
#include "module/payCharge/QNPayDataManage.h"
#include "module/qishengtan/QNqishengtanData.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"
#include "module/role/vip/QNVipData.h"
#include "module/scene/QNSceneModel.h"
#include "module/team/QNRoomMgr.h"
#include "module/team/guildBattle/QNGuildPKMgr.h"
#include "module/viewer/QNMarketDialog.h"
#include "module/viewer/QNPayMessage.h"

namespace {

// Fills an empty slot with a new manager. T needs a constructor without arguments and must be a
// complete type here, which is why this file includes the managers' headers.
template <class T>
void makeManager(QNModel::Manager<T>& slot) {
  // A manager that exists is kept with its data; only resetting the slot makes room for a new one.
  if (slot) return;
  if constexpr (std::derived_from<T, engine::Ref>) {
    // A counted object must not be deleted directly. The deleter gives up the slot's reference
    // with release, so whoever else retains the manager can go on using it.
    slot.reset(new T, [](T* manager) { manager->release(); });
  } else {
    slot = std::make_shared<T>();
  }
}

}  // namespace

// A manager of the logged-in role: how to make it, how to free it, and its place among those that are freed.
struct QNModel::RoleManager {
  // Plain function pointers are enough, since the hub is handed in with each call and a row keeps
  // no state of its own.
  void (*create)(QNModel& model);
  void (*free)(QNModel& model);
  int released;

  // The member is a template argument and not a parameter, so the lambdas below have nothing to
  // capture. A lambda with a capture wouldn't convert to the function pointers of the row.
  template <auto member>
  static RoleManager of(int released) {
    // Freeing empties the hub's slot. Somebody who still holds a copy of the shared pointer keeps
    // the manager alive beyond this.
    return {[](QNModel& model) { makeManager(model.*member); }, [](QNModel& model) { (model.*member).reset(); },
            released};
  }
};

// In the order in which they are made, each with its place in the order in which they are freed.
// Its messages reach a manager by a row in MessageDelivery.cpp.
const std::vector<QNModel::RoleManager>& QNModel::roleManagers() {
  // The places run from 1 to 33, each used once. For example, propertyMgr_ is made first but freed
  // fourteenth, and packageModel is made seventh but freed first. A new row needs a number of its
  // own: the sort in deInitSelectedRole gives equal numbers no fixed order.
  static const std::vector<RoleManager> managers = {
      // clang-format off
      RoleManager::of<&QNModel::propertyMgr_>(14),
      RoleManager::of<&QNModel::petsMgr_>(15),
      RoleManager::of<&QNModel::missionModel>(22),
      RoleManager::of<&QNModel::newGuideModel>(21),
      RoleManager::of<&QNModel::lineupMgr_>(13),
      RoleManager::of<&QNModel::instanceMgr_>(12),
      RoleManager::of<&QNModel::packageModel>(1),
      RoleManager::of<&QNModel::chatModel>(2),
      RoleManager::of<&QNModel::friendModel>(3),
      RoleManager::of<&QNModel::auctionModel>(4),
      RoleManager::of<&QNModel::openServerData>(25),
      RoleManager::of<&QNModel::mailMgr_>(5),
      RoleManager::of<&QNModel::helperMgr_>(6),
      RoleManager::of<&QNModel::worldBossMgr_>(7),
      RoleManager::of<&QNModel::packagesMgr_>(8),
      RoleManager::of<&QNModel::menuManager_>(9),
      RoleManager::of<&QNModel::roomMgr_>(10),
      RoleManager::of<&QNModel::guildPKMgr_>(11),
      RoleManager::of<&QNModel::payMessage>(16),
      RoleManager::of<&QNModel::vipData>(17),
      RoleManager::of<&QNModel::escortGirlData>(18),
      RoleManager::of<&QNModel::svrMsgModel>(19),
      RoleManager::of<&QNModel::marketDialog>(24),
      RoleManager::of<&QNModel::bangPaiData_>(20),
      RoleManager::of<&QNModel::achievementData_>(23),
      RoleManager::of<&QNModel::treeData_>(26),
      RoleManager::of<&QNModel::jiShenData_>(27),
      RoleManager::of<&QNModel::weaponData_>(28),
      RoleManager::of<&QNModel::occultData_>(29),
      RoleManager::of<&QNModel::levelGiftData_>(30),
      RoleManager::of<&QNModel::offlineMopData_>(31),
      RoleManager::of<&QNModel::qishengtanData_>(32),
      RoleManager::of<&QNModel::firstPayData_>(33),
      // clang-format on
  };
  return managers;
}

// --- life

QNModel::QNModel() = default;
// Stands here and not in the header because releasing the engine::Ptr members needs their complete
// classes, and the header only names them.
QNModel::~QNModel() = default;

void QNModel::start() {
  QNGlobal::setAppRootPath(engine::files::getWritablePath());
  writeToLogFile("getAppRootPath = %s", QNGlobal::appRootPath().c_str());
  writeToLogFile("QNModel::QNModel(void)!!!!!!!!!!!!!!!!!!!!!!!!!!!!!!START");
  g_threadPool.Init(1);

  loadStartTables();
  dictionaryController = engine::Ptr<QNDictionaryController>::adopt(new QNDictionaryController);
  pbdController = engine::Ptr<QNPbdController>::adopt(new QNPbdController);
  ptCache = engine::Ptr<QNPTCache>::adopt(new QNPTCache);
  roleModel = engine::Ptr<QNRoleModel>::adopt(new QNRoleModel);
  cfgQryInterface_ = engine::Ptr<QNCfgQryInterface>::adopt(new QNCfgQryInterface);
  socketController = engine::Ptr<QNSocketController>::adopt(new QNSocketController);
  pbController = engine::Ptr<QNPbController>::adopt(new QNPbController);
  timeHolder = engine::Ptr<QNTime>::adopt(new QNTime);
  sceneModel = engine::Ptr<QNSceneModel>::adopt(new QNSceneModel);
  centerSvrData_ = engine::Ptr<QNCenterSvrData>::adopt(new QNCenterSvrData);
  audioManager_ = engine::Ptr<QNAudioManager>::adopt(new QNAudioManager);
  // Held like a role's manager but without a row in roleManagers, so it outlives a logout.
  makeManager(payDataMgr_);
  loadVolumes();
  // The callback points at this hub, so stop has to take it back with the same message name.
  engine::notifications::observe(news::kConnectionLost,
                                 engine::Callback<engine::Ref*>(this, &QNModel::notifyNetIsOffLine));
  writeToLogFile("enter here for qnmodel custruct end!!!!!!!!");
}

// Needs a start before it, as the socket controller is used without a check. The observer goes
// first: a lost connection reported during the shutdown no longer reaches notifyNetIsOffLine.
void QNModel::stop() {
  writeToLogFile("QNModel::~QNModel(void)!!!!!!!!!!!!!!!!!!!!!!!!!!!!!! END");
  engine::notifications::ignore(news::kConnectionLost, this);
  // First the threads, while all that they use is there. The worker may be filling the tables.
  stopping_ = true;
  // With stopping_ set before this, initResThreadLoading ends after the table it is reading
  // instead of going through the whole list.
  g_threadPool.Release();
  socketController->disconnect();
  // Does nothing when no role is logged in, so stop needn't ask.
  deInitSelectedRole();
  forgetLogFilter();
}

void QNModel::loadStartTables() {
  errorDict_ = QNDictionary::createWithPbd("xml/errorList.pbd");
  stringDict_ = QNDictionary::createWithContentsOfFile("xml/staticXml/Strings-cn.xml");
  stageObjListDict_ = QNDictionary::createWithPbd("xml/stageObjectList.pbd");
  roleDict_ = QNPTController::create("xml/role_attr_config.cfg");
  stageListDict_ = QNDictionary::createWithPbd("xml/stageList.pbd");
  // A missing table is logged and remembered, but start goes on. Those who read these tables must
  // therefore expect null, as the getters below do.
  filesDamaged_ = breakIf(!errorDict_ || !stringDict_ || !stageObjListDict_ || !roleDict_ || !stageListDict_);
  createAllStageDictionary();
}

// --- tables

bool QNModel::initResThreadLoading() {
  using Loader = bool (*)(const std::string& path);
  struct Step {
    const char* file;
    Loader load;
  };
  constexpr Loader pbd = QNPbDictListController::loadPbdInResThread;
  constexpr Loader cfg = QNPTController::loadPtInResThread;
  constexpr Loader dictionary = QNDictionary::loadPbdInResThread;
  // The ending of a name doesn't decide its loader: two of the .pbd files go through QNDictionary
  // instead of QNPbDictListController. A new row has to name the loader whose cache its readers
  // ask.
  static constexpr Step steps[] = {
      {"xml/gem_color_random.pbd", pbd},
      {"xml/heaventower.pbd", pbd},
      {"xml/ActiveSkill.cfg", cfg},
      {"xml/AwardBase.cfg", cfg},
      {"xml/CommCopy.cfg", cfg},
      {"xml/equip_attr_config.cfg", cfg},
      {"xml/equip_improve_attr_config.cfg", cfg},
      {"xml/task_attr_config.cfg", cfg},
      {"xml/CopyScene.cfg", cfg},
      {"xml/Monster.cfg", cfg},
      {"xml/gem_attr_config.cfg", cfg},
      {"xml/AwardList.cfg", cfg},
      {"xml/Pets.pbd", pbd},
      {"xml/world_boss.pbd", pbd},
      {"xml/talk.pbd", pbd},
      {"xml/SlotMcProb.pbd", pbd},
      {"xml/SlotMcAward.pbd", pbd},
      {"xml/active_config.pbd", pbd},
      {"xml/active_award.pbd", pbd},
      {"xml/online_award.pbd", pbd},
      {"xml/dailyloading_config.pbd", pbd},
      {"xml/Wanna_stronger.pbd", pbd},
      {"xml/QNGuide.pbd", pbd},
      {"xml/formation_attr_config.pbd", pbd},
      {"xml/newPlayer_Guide_level_lim.pbd", pbd},
      {"xml/Beauty.pbd", pbd},
      {"xml/BeautyEffect.pbd", pbd},
      {"xml/role_attr_name.pbd", pbd},
      {"xml/CopyList_manyp.pbd", pbd},
      {"xml/ranklist_awards.pbd", pbd},
      {"xml/Copy_manyp_boss.pbd", pbd},
      {"xml/Train.pbd", pbd},
      {"xml/CopyList.pbd", pbd},
      {"xml/BattleRoll.pbd", pbd},
      {"xml/objEventNpcList.pbd", dictionary},
      {"xml/NPCFeeling.pbd", dictionary},
      {"xml/GlobalParam.pbd", pbd},
      {"xml/RoleSkill.pbd", pbd},
      {"xml/funcOpen_time.pbd", pbd},
      {"xml/vip_config.pbd", pbd},
  };

  // Reset before the total is set, so a reader who takes the new total first never pairs it with
  // steps of an earlier run.
  loadingDone_ = 0;
  loadingCount_ = static_cast<int>(std::size(steps));
  std::string failed;
  for (const Step& step : steps) {
    if (stopping_) break;  // nobody waits for the rest
    // A table that fails doesn't hold up the others and still counts as a step, so with 40 rows
    // the progress reaches 40 unless the loop is stopped.
    if (!step.load(step.file)) failed += std::string(" ") + step.file;
    LoadingProcessNext();
  }
  // Each name brings its own leading space, hence none after the colon.
  if (!failed.empty()) writeToLogFile("tables that could not be loaded:%s", failed.c_str());
  return true;
}

// Null as long as no role has entered, because initSelectedRole fetches the table. The reader
// belongs to the table, so callers don't free it.
const QNTextReader* QNModel::getMonsterDictById(uint32_t id) const {
  return monsterDict_ ? monsterDict_->objectForKey(id) : nullptr;
}

const QNDictionary* QNModel::getStageObjListDict(const std::string& name) const {
  return stageObjListDict_ ? stageObjListDict_->getDict(name) : nullptr;
}

void QNModel::createAllStageDictionary() {
  // Entry 0 of the list is skipped, so entry i lands in stageDicts_[i - 1]: a list of 5 gives 4
  // dictionaries, at 0 to 3. Without a stage list the loop doesn't run.
  for (unsigned i = 1; stageListDict_ && i < stageListDict_->count(); ++i) {
    const QNDictionary* stage = stageListDict_->objectAtIndex(i);
    // The last three characters are exchanged for "pbd": "town.xml" becomes "xml/town.pbd". The
    // min keeps the subtraction from wrapping around when a name is shorter than three.
    const std::string file = stage ? stage->getString("ObjListFileName") : std::string();
    // A stage without its file keeps its place, so that the others keep theirs.
    const std::string path = "xml/" + file.substr(0, file.size() - std::min<size_t>(file.size(), 3)) + "pbd";
    stageDicts_.push_back(file.empty() ? nullptr : QNDictionary::createWithPbd(path));
  }
}

// Looks through the stages in list order and answers the first whose key matches. Null means
// either an unknown stage or one without a dictionary; the skipped entry 0 is never found.
const QNDictionary* QNModel::getStageDicByKey(int stageId) const {
  for (unsigned i = 1; i <= stageDicts_.size(); ++i) {
    // Undoes the shift of createAllStageDictionary: the key at i belongs to stageDicts_[i - 1].
    // The list needs no check, since stageDicts_ has entries only if it was there.
    if (QNTextReader::toInt(stageListDict_->keyAtIndex(i)) == stageId) return stageDicts_[i - 1].get();
  }
  return nullptr;
}

// Held weakly, so the hub doesn't keep a scene alive.
void QNModel::setMainScene(engine::Node* scene) { mainScene_ = scene; }

const QNDictionary* QNModel::getCurrSceneDict() const {
  return stageListDict_ && nextSceneId_ != 0 ? stageListDict_->getDict(static_cast<uint32_t>(nextSceneId_)) : nullptr;
}

void QNModel::runToStageObj(uint32_t uniqueId) {
  // Noted before anything can return, so the target is kept for getTargetStageObj even when no
  // main scene stands or the object is in another one.
  targetStageObj_ = uniqueId;
  QNMainScene* scene = QNMainScene::get();
  if (uniqueId == 0 || !scene) return;
  if (QNMainScene::getSceneOf(uniqueId) == nextSceneId_) return scene->runToStageObj(uniqueId);
  scene->enterMap();  // it leads on to the object's scene
}

// --- the role's managers

bool QNModel::initSelectedRole() {
  if (roleDataReady) return false;
  // Fetched here and not in start, because the worker fills the cache later. It stays over
  // logouts; if it was null, the next role tries again.
  if (!monsterDict_) monsterDict_ = ptCache->get("xml/Monster.cfg");
  // Set before the managers are made, so their constructors already see a role that is ready.
  roleDataReady = true;
  firstEntryBatchSent = false;
  // Goes by the rows from top to bottom. A constructor that asks the hub for a manager of a later
  // row gets null, so a row must stand below those it needs at once.
  for (const RoleManager& manager : roleManagers()) manager.create(*this);
  return true;
}

void QNModel::deInitSelectedRole() {
  writeToLogFile("deInitSelectedRole line=:%u", static_cast<unsigned>(__LINE__));
  if (!roleDataReady) return;
  // Lowered before the freeing, so destructors that ask see no role, and a second call returns
  // above.
  roleDataReady = false;
  // Sorted as a copy, because the shared table has to keep the order of making for the next login.
  std::vector<RoleManager> managers = roleManagers();
  std::sort(managers.begin(), managers.end(),
            [](const RoleManager& a, const RoleManager& b) { return a.released < b.released; });
  for (const RoleManager& manager : managers) manager.free(*this);
  pbController->clearGlobalRecvList();  // messages for these managers
  sceneModel->forgetRole();
  // Back to the values for no scene, so the next role doesn't inherit a place or a walk. The
  // player's and role's ids and the start position are left as they are.
  setMainScene(nullptr);
  nextSceneId_ = 0;
  returnSceneId_ = 0;
  targetStageObj_ = 0;
  writeToLogFile("deInitSelectedRole line=:%u", static_cast<unsigned>(__LINE__));
}
