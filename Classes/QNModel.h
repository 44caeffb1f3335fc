#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <source_location>
#include <string>
#include <vector>

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"

// Only names here: what a member is stands in its own header, so that a change there doesn't rebuild everybody.
class LineUpMgr;
class PetsMgr;
class QNAchieveTitleData;
class QNAuctionModel;
class QNAudioManager;
class QNBangPaiData;
class QNCenterSvrData;
class QNCfgQryInterface;
class QNChatModel;
class QNDictionary;
class QNDictionaryController;
class QNEscortGirlData;
class QNFirstPayData;
class QNFriendModel;
class QNGuildPKMgr;
class QNHelperMgr;
class QNInstanceMgr;
class QNJiShenData;
class QNLevelGiftData;
class QNMagicWeaponData;
class QNMailMgr;
class QNMarketDialog;
class QNMenuManager;
class QNMissionModel;
class QNNewGuideModel;
class QNOccultSciencesData;
class QNOfflineMopData;
class QNOpenServerData;
class QNPTCache;
class QNPTController;
class QNPackageModel;
class QNPayDataManage;
class QNPayMessage;
class QNPbController;
class QNPbdController;
class QNPlayerAndOnlinePackage;
class QNRoleModel;
class QNRolePropertyMgr;
class QNRoomMgr;
class QNSceneModel;
class QNSocketController;
class QNTextReader;
class QNTime;
class QNTreeData;
class QNVipData;
class QNWorldBossManager;
class QNqishengtanData;
class SvrMsgModel;
namespace engine {
class Node;
}

// The hub of the game. It owns what lives as long as the program (tables, texts, transport) and the managers that
// hold the data of the role that is logged in; everybody finds them here, by the short names of Hub.h.
//
// To add something that lives for the whole run: name its class above, add a member and, where it is private, a
// getter, and make it in `start` (QNModel.cpp). To add a manager of the logged-in role: the same, but instead of
// making it add its row to the table `roleManagers` (QNModel.cpp).
class QNModel : public engine::Ref {
 public:
  // Owns a manager, which may be an engine::Ref or a plain class; unlike engine::Ptr it needs no more than its name.
  template <class T>
  using Manager = std::shared_ptr<T>;

  QNModel();
  ~QNModel() override;

  // Called by QNGlobal once the hub can be found, and while it still can be.
  void start();
  void stop();
  // A table without which the game can't run was missing or unreadable.
  bool areFilesDamaged() const { return filesDamaged_; }

  // --- the game's tables
  // Fills the table caches, a step for each file; runs on the worker thread.
  bool initResThreadLoading();
  void LoadingProcessNext() { ++loadingDone_; }
  int getLoadingDone() const { return loadingDone_; }    // steps made so far; any thread
  int getLoadingCount() const { return loadingCount_; }  // steps in all; 0 before loading begins

  const QNPTController* getRoleDict() const { return roleDict_.get(); }        // attributes by level, job and sex
  const QNPTController* getMonsterDict() const { return monsterDict_.get(); }  // null before the first role entered
  const QNTextReader* getMonsterDictById(uint32_t id) const;
  const QNDictionary* getStageListDict() const { return stageListDict_.get(); }
  const QNDictionary* getStageObjListDict(const std::string& name) const;
  const QNDictionary* getStageDicByKey(int stageId) const;  // the objects of a stage
  QNCfgQryInterface* getCfgQryInterface() const { return cfgQryInterface_.get(); }

  engine::Ptr<QNDictionaryController> dictionaryController;
  engine::Ptr<QNPbdController> pbdController;
  engine::Ptr<QNPTCache> ptCache;
  engine::Ptr<QNRoleModel> roleModel;  // the logged-in role as the login told it, and pictures of roles

  // --- the servers
  engine::Ptr<QNSocketController> socketController;
  engine::Ptr<QNPbController> pbController;
  engine::Ptr<QNTime> timeHolder;
  QNCenterSvrData* getCenterSvrData() const { return centerSvrData_.get(); }
  QNPayDataManage* getPayDataMgr() const { return payDataMgr_.get(); }  // recharge: products and the order
  bool sdkLoginRunning = false;  // the channel's own login is in front of the game
  int64_t serverTimeDiff = 0;    // the server's clock minus the phone's in seconds, as the last login told

  // The town or field, also while another scene covers it; null while there is none.
  void setMainScene(engine::Node* scene);
  engine::Node* getMainScene() const { return mainScene_.get(); }

  const QNDictionary* getCurrSceneDict() const;  // the row of the next scene in the stage list; null: none
  engine::Ptr<QNSceneModel> sceneModel;          // the other players there
  uint32_t getTargetStageObj() const { return targetStageObj_; }
  // The role walks there, also through other scenes; 0 forgets where it was going.
  void runToStageObj(uint32_t uniqueId);

  // --- the role's managers
  bool initSelectedRole();  // false when they exist already
  void deInitSelectedRole();
  QNRolePropertyMgr* getPropertyInstance() const { return propertyMgr_.get(); }  // attributes, experience, skills
  PetsMgr* getPetsMgr() const { return petsMgr_.get(); }
  LineUpMgr* getLineupMgr() const { return lineupMgr_.get(); }            // the formation
  QNInstanceMgr* getQNInstanceMgr() const { return instanceMgr_.get(); }  // copies, battles, the arena
  QNMailMgr* getMailMgr() const { return mailMgr_.get(); }
  QNHelperMgr* getHelperMgr() const { return helperMgr_.get(); }  // daily activities
  QNWorldBossManager* getWolrdBossMgr() const { return worldBossMgr_.get(); }
  QNPlayerAndOnlinePackage* getPlayerAndOnlineMgr() const { return packagesMgr_.get(); }  // gift packages
  QNMenuManager* getMenuManager() const { return menuManager_.get(); }                    // which buttons are open
  QNRoomMgr* getRoomMgr() const { return roomMgr_.get(); }                                // team rooms
  QNGuildPKMgr* getGuildPKMgr() const { return guildPKMgr_.get(); }                       // guild battles
  QNBangPaiData* getBangpaiMgr() const { return bangPaiData_.get(); }                     // the guild
  QNAchieveTitleData* getAchievementData() const { return achievementData_.get(); }
  QNTreeData* getTreeData() const { return treeData_.get(); }        // the farm
  QNJiShenData* getJiShenData() const { return jiShenData_.get(); }  // worship
  QNMagicWeaponData* getWeaponData() const { return weaponData_.get(); }
  QNOccultSciencesData* getOccultSciencesData() const { return occultData_.get(); }
  QNLevelGiftData* getLevelGiftData() const { return levelGiftData_.get(); }
  QNOfflineMopData* getOfflineMopData() const { return offlineMopData_.get(); }
  QNqishengtanData* getQishengtanData() const { return qishengtanData_.get(); }  // the prayer altar
  QNFirstPayData* getFirstPayData() const { return firstPayData_.get(); }
  Manager<QNMissionModel> missionModel;    // tasks
  Manager<QNNewGuideModel> newGuideModel;  // the new player's guide
  Manager<QNPackageModel> packageModel;    // bag, depot and equipment
  Manager<QNChatModel> chatModel;
  Manager<QNFriendModel> friendModel;
  Manager<QNAuctionModel> auctionModel;
  Manager<QNOpenServerData> openServerData;  // a new server's first days
  Manager<QNPayMessage> payMessage;          // asks before something is paid for
  Manager<QNVipData> vipData;                // VIP rewards, and what a day allows
  Manager<QNEscortGirlData> escortGirlData;
  Manager<SvrMsgModel> svrMsgModel;      // answers that panels show again
  Manager<QNMarketDialog> marketDialog;  // leads to the mall when something is short
  bool roleDataReady = false;
  bool firstEntryBatchSent = false;  // the main scene asked for its first data; once for each login of a role

  // --- ids
  void setPlayerId(uint32_t id) { playerId_ = id; }
  uint32_t getPlayerId() const { return playerId_; }
  void setRoleId(uint64_t id) { roleId_ = id; }
  uint64_t getRoleId() const { return roleId_; }
  void setNextSceneId(int id) { nextSceneId_ = id; }
  int getNextSceneId() const { return nextSceneId_; }
  void setStartPosition(engine::Vec2 position) { startPosition_ = position; }
  engine::Vec2 getStartPosition() const { return startPosition_; }  // where the role enters the next scene
  void setReturnSceneId(int id) { returnSceneId_ = id; }
  int getReturnSceneId() const { return returnSceneId_; }  // where a copy or the world boss was entered from
  std::string platformUserId;                              // the player at the platform of the edition; "" for none

  // --- texts (from here on: QNModelServices.cpp)
  // The player's language by key; a missing key gives an empty text.
  const std::string& getString(const char* key) const;
  const std::string& getString(const std::string& key) const { return getString(key.c_str()); }
  const char* getCString(const char* key) const;
  std::string getTextByErrorCode(uint32_t code) const;

  // --- sound and boxes
  QNAudioManager* getAudioMgr() const { return audioManager_.get(); }
  // 0 to 100, as the player set them; kept over runs. Saving one doesn't change what is heard.
  unsigned getMusicVolume() const { return musicVolume_; }
  unsigned getSfxVolume() const { return sfxVolume_; }
  void saveMusicVolume(unsigned volume);
  void saveSfxVolume(unsigned volume);
  // A notice on the parent that closes itself after three seconds; one at a time.
  void messageBox(const std::string& text, engine::Node* parent);
  static engine::Node* getFrontLayer();  // what boxes of no special screen stand on; null while nothing runs
  static constexpr int kTipBoxTag = 90001;
  void exitGameMenu();  // asks whether to leave the game; again: closes the question
  static constexpr int kExitBoxTag = 90003;
  void
  notifyNetIsOffLine();  // whoever posts news::kConnectionLost calls it: the connection is lost, and the game with it
  static constexpr int kOffLineBoxTag = 90005;
  bool exitGame();
  void reqPlayerLogout();
  void reqRoleLogout();

  int64_t lastMenuRelease = 0;  // when a finger last left a button, in milliseconds: two close ones count once

  // --- log. Any thread; a line that the filter in "xml/staticXml/logConfig.xml" lets through.
  [[gnu::format(printf, 1, 2)]] static void writeToLogFile(const char* format, ...);
  static bool isEnableLogByFliter(const char* text);
  static void forgetLogFilter();  // read again with the next line
  // For checks that give up: logs the place when `failed`, and answers it.
  //   if (QNModel::breakIf(!table)) return nullptr;
  static bool breakIf(bool failed, std::source_location where = std::source_location::current());

  // --- small helpers
  static int utf8_strlen(const std::string& text);
  // The first character of the text; a line feed comes back as a carriage return. Answers its length in bytes,
  // 0 when no character begins there. Never steps beyond the end of a text that was cut.
  static int utf8_getNextWord(const char* text, std::string& out);
  static std::string convertToString(int32_t value, int width);  // filled up with "0" from the left
  static std::string convertToString(uint32_t value, int width);
  static std::string convertToString(uint64_t value, int width);
  static std::string toString(uint32_t value);
  static void checkPathComplete(std::string& path);  // ends in a slash afterwards
  static bool createFolder(const std::string& path);
  static bool isFileExist(const std::string& path);
  static int32_t millisecondNow();  // wraps around

 private:
  struct RoleManager;
  static const std::vector<RoleManager>& roleManagers();

  void loadStartTables();
  void loadVolumes();
  void createAllStageDictionary();

  engine::Ptr<QNDictionary> stringDict_;
  engine::Ptr<QNDictionary> errorDict_;
  engine::Ptr<QNDictionary> stageObjListDict_;
  engine::Ptr<QNDictionary> stageListDict_;
  std::vector<engine::Ptr<QNDictionary>> stageDicts_;  // one for each stage after the first
  engine::Ptr<QNPTController> roleDict_;
  engine::Ptr<QNPTController> monsterDict_;
  engine::Ptr<QNCfgQryInterface> cfgQryInterface_;
  engine::Ptr<QNCenterSvrData> centerSvrData_;
  engine::Ptr<QNAudioManager> audioManager_;
  Manager<QNPayDataManage> payDataMgr_;
  Manager<QNRolePropertyMgr> propertyMgr_;
  Manager<PetsMgr> petsMgr_;
  Manager<LineUpMgr> lineupMgr_;
  Manager<QNInstanceMgr> instanceMgr_;
  Manager<QNMailMgr> mailMgr_;
  Manager<QNHelperMgr> helperMgr_;
  Manager<QNWorldBossManager> worldBossMgr_;
  Manager<QNPlayerAndOnlinePackage> packagesMgr_;
  Manager<QNMenuManager> menuManager_;
  Manager<QNRoomMgr> roomMgr_;
  Manager<QNGuildPKMgr> guildPKMgr_;
  Manager<QNBangPaiData> bangPaiData_;
  Manager<QNAchieveTitleData> achievementData_;
  Manager<QNTreeData> treeData_;
  Manager<QNJiShenData> jiShenData_;
  Manager<QNMagicWeaponData> weaponData_;
  Manager<QNOccultSciencesData> occultData_;
  Manager<QNLevelGiftData> levelGiftData_;
  Manager<QNOfflineMopData> offlineMopData_;
  Manager<QNqishengtanData> qishengtanData_;
  Manager<QNFirstPayData> firstPayData_;
  engine::Weak<engine::Node> mainScene_;

  std::atomic<int> loadingDone_ = 0;
  std::atomic<int> loadingCount_ = 0;
  std::atomic<bool> stopping_ = false;
  uint32_t playerId_ = 0;
  uint64_t roleId_ = 0;
  int nextSceneId_ = 0;
  uint32_t targetStageObj_ = 0;
  engine::Vec2 startPosition_;
  int returnSceneId_ = 0;
  unsigned musicVolume_ = 100;
  unsigned sfxVolume_ = 100;
  bool filesDamaged_ = false;
};
