#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Geometry.h"
#include "module/battle/arena/PVPData.h"
#include "module/battle/mop/QNOneRecord.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/QNCopyData.h"

class QNListener;
struct QN_SKILL_TYPES;

enum EBattleType : uint32_t {
  BATTLE_COPY = 1,
  BATTLE_DIALOG = 2,  // with an NPC, for a task
  BATTLE_PVP = 3,     // in the arena, or to rob an escort
  BATTLE_TOWER = 4,
  BATTLE_WORLD_BOSS = 5,
  BATTLE_MULTI_COPY = 6,
};
enum ECopyListAttr : int32_t { COPY_LIST_PREVIOUS, COPY_LIST_NEXT, COPY_LIST_TEXT, COPY_LIST_BACKGROUND };
enum EComCopyAttr : int32_t {
  COPY_NAME,
  COPY_PRE_ID,
  COPY_LEVEL,
  COPY_TASK_ID,
  COPY_EXP,
  COPY_BACKGROUND,
  COPY_IMAGE,
  COPY_TILI,
  COPY_POS_X,
  COPY_POS_Y,
};
enum EMOPTYPE : uint32_t { MOP_NORMAL, MOP_ELITE };

// Where an own unit stood when the battle began; the result panel lets its experience rise from there.
struct BattleUnitLevelInfo {
  uint64_t UnitId = 0;
  uint32_t Exp = 0;
  uint32_t Level = 0;
};

// Battles and all that leads to them: which one is fought and what the server has pushed for it, the chapters and their
// copies, sweeping, and the arena's standing. What the tables or the server don't know reads as "", 0 or empty.
class QNInstanceMgr {
 public:
  static constexpr uint32_t kGuidedCopy = 1006001;  // teaches the big skill
  static constexpr uint32_t kArenaCopy = 99010010;
  static constexpr uint32_t kRobberyCopy = 99010011;
  static constexpr uint32_t kEliteList = 101;
  static constexpr uint32_t kNormalCopyType = 1;
  static constexpr uint32_t kEliteCopyType = 2;

  void processRsp(CCSvrMsg& message);

  // --- starting and leaving a battle (QNInstanceMgr.cpp)
  void setSkyBattleIndex(int floor) { towerFloor_ = floor; }
  void setTargetIndex(uint32_t index) { targetIndex_ = index; }  // which world boss, or the boss of a team's copy
  void fight(EBattleType type, uint32_t copyId);                 // the next three in one
  void setBattleType(EBattleType type) { battleType_ = type; }
  void EnterCopyScene(uint32_t copyId);  // asks the server, as the type wants it; the copy gives the background
  void switchToBattleScene();
  EBattleType getBattleType() const { return battleType_; }
  void reqStartBattle();  // asks for the line-up of the next scene
  static void createBattleScene();
  void FinshOneCopy();  // this scene of the copy is over
  void nextBattle() { ++battleIndex_; }
  void exitInstance();
  void backToTown();  // the same, and whatever lies over the town goes
  void resetInstance();

  // --- what the server has pushed for it
  void receiveBattlePushes();                                // whoever waits for them calls it once a frame
  void receiveLineUp();                                      // the same, for the line-up alone
  bool isWaitingForSync() const { return waitingForSync_; }  // no line-up yet, or the result has come
  bool isRefused() const { return refused_; }                // no line-up will come; the reason is on the screen
  bool willAskAgain() const { return askAgainAt_ != 0; }     // for the line-up, which was refused
  void syncBattleObject() const;                             // posts news::kBattleLineUp with the line-up
  bool hasWon() const;                                       // by the result that has come
  void sendBattleResult() const;                             // posts news::kBattleResult with the result

  // --- the copy that is fought, and its units
  uint32_t getCurrentCopyId() const { return currentCopyId_; }
  uint32_t getBattleIndex() const { return battleIndex_; }  // which of its scenes
  uint32_t getSceneIdByBattleIndex(uint32_t index) const;
  std::string getBattleBackGround() const;
  void addBattleUnit(const BattleUnitLevelInfo& unit);
  BattleUnitLevelInfo getUnitLevelInfoById(uint64_t unitId) const;
  static void getSkillEffectById(uint32_t skillId, QN_SKILL_TYPES* effect);
  static bool isChieftain(uint32_t monsterId) { return monsterId % 10 == 5; }
  static std::string getMonsterNameById(uint32_t monsterId);
  static std::string getMonsterLevelById(uint32_t monsterId);
  static std::string getMonsterOffsetY(uint32_t monsterId);
  static std::string getPetNameById(uint32_t cfgId);
  static std::string getPetOffsetY(uint32_t cfgId);

  // --- what it has brought
  int32_t getAwardExp() const { return award_.exp; }
  int32_t getAwardCopper() const { return award_.copper; }
  int32_t getYueLi() const { return award_.yueli; }
  void setAwardExp(int32_t exp) { award_.exp = exp; }
  void setAwardCopper(int32_t copper) { award_.copper = copper; }
  void setYueLi(int32_t yueli) { award_.yueli = yueli; }

  // --- chapters and copies (QNInstanceCopies.cpp)
  void EnterCopyList(uint32_t chapterId);  // chooses what the copy list shows
  uint32_t getChapterId() const { return chapterId_; }
  std::vector<uint32_t> getInstanceIDs() const { return chapter_ ? chapter_->copyIds : std::vector<uint32_t>(); }
  std::string getCopyListBackgroundImage() const { return chapter_ ? chapter_->bgImage : ""; }
  std::string getCopyListDescription() const { return chapter_ ? chapter_->text : ""; }
  static uint32_t getMaxCopyId();  // the furthest that the role has won
  static uint32_t getCopyTypeByCopyId(uint32_t copyId);
  static std::optional<Quen::ComCopyData> getComCopyById(uint32_t copyId);
  static std::string getComCopyAttr(uint32_t copyId, EComCopyAttr attribute);
  static std::vector<uint32_t> getCopyDrops(uint32_t copyId);                  // items
  static std::map<uint32_t, uint32_t> getMonsterIdsByCopyId(uint32_t copyId);  // how many of each

  // --- elite copies: each can be won once, until they are reset
  void syncHInstance(uint32_t chapterId);
  void resetHighInstance();
  const std::set<uint32_t>& getOpenCopyIds() const { return openCopies_; }
  void keepHightNumEnterCopyScene() { seenOpenCopies_ = openCopies_.size(); }

  // --- sweeping at once (QNInstanceMop.cpp)
  static bool canMop(uint32_t copyId, uint32_t times = 1);  // there is stamina for it
  void quickMop(uint32_t copyId, int32_t times);            // the answer is posted as news::kSweepResult

  // --- the arena and robbery (QNInstanceArena.cpp)
  void syncPVP();
  void startPVP(uint64_t targetRoleId);               // `isBattleCanStart` tells when the server has agreed
  void expectRobbery() { robberyReplaced_ = false; }  // `isRobCanStart`, the same
  void gotRankAward();
  void getPVPCount();  // buys one more challenge
  const std::optional<PVPData>& getPVPData() const { return arena_; }
  const std::vector<PVPRankOneInfo>& getRivals() const { return rivals_; }
  const PVPRankOneInfo* findRival(uint64_t roleId) const;
  const std::vector<PVPChallengeOne>& getPVPRecords() const { return arenaLog_; }
  int32_t getPvpHasBuyCount() const { return arena_ ? arena_->boughtToday : 0; }
  bool hasArenaNews() const { return arenaChanged_; }
  bool isBattleAgreed() const { return challengeAgreed_; }  // and about to begin
  bool isRobberyAgreed() const { return robberyAgreed_; }   // and fought on the road
  // Each of these forgets what it has told.
  bool isPVPUpdateNeeded() { return std::exchange(arenaChanged_, false); }
  bool isBattleCanStart() { return std::exchange(challengeAgreed_, false); }
  bool isRobCanStart() { return std::exchange(robberyAgreed_, false); }
  std::vector<std::string> getAwardCString() { return std::exchange(awardTexts_, {}); }  // the parts of one sentence

  // --- names and pictures of awards (QNInstanceAwards.cpp)
  static std::string getFrameNameByType(int32_t type);  // of a currency; `EItemType`
  static std::string getAwardNameByType(int32_t type);
  static std::string getAwardString(const CltBattleResult& award);  // an item's name
  static std::string getAwardCount(const CltBattleResult& award) { return std::to_string(award.count); }

  // ==== The rest serves screens that this edition doesn't have. ====

  // --- more of the battle and its copy
  bool isDialogBattle() const { return battleType_ == BATTLE_DIALOG; }
  std::vector<std::string> getRoleId() const;     // of the own units
  std::vector<uint32_t> getRestInstance() const;  // all its scenes
  uint32_t getRestInstanceCount() const { return static_cast<uint32_t>(scenes_.size()); }
  engine::Vec2 getPercentPosBySceneId(uint32_t sceneId) const;
  uint32_t getPreMissionId() const { return copy_ ? copy_->taskId : 0; }
  std::string getCopyDescription() const { return copy_ ? copy_->text : ""; }
  std::string getCopyBackgroundImage() const { return copy_ ? copy_->bgImage : ""; }
  uint32_t getBattleRollId() const { return copy_ ? copy_->dropId : 0; }
  static std::string getCopyListAttr(uint32_t chapterId, ECopyListAttr attribute);
  static std::string getMonsterFrameName(uint32_t sceneId);  // of its first monster
  void setBtnEnable(bool enabled) { btnEnabled_ = enabled; }
  bool getBtnEnable() const { return btnEnabled_; }
  // Neither the tables nor the server tell these.
  static uint32_t getLimitLevel() { return 0; }
  static uint32_t getCopyExp() { return 0; }
  static int32_t getStatsExp() { return 0; }
  static int32_t getStatsMoney() { return 0; }
  static int32_t getStatsYueLi() { return 0; }
  static bool isOnMission() { return false; }
  static bool isBattleEnd() { return false; }

  // --- sweeps that take their time while the player waits
  static constexpr int32_t kSecondsOfSweep = 180;
  void NormalMop(uint32_t copyId, int32_t times);
  void MopHighInstance(uint32_t chapterId);
  void syncMop();
  void endMop();
  void mopping() { mopping_ = true; }
  void finishMop();
  uint32_t MoppingCopyId() const { return moppingCopyId_; }
  uint32_t getMopCount() const { return mopCount_; }  // done
  static uint32_t getRestMopCount();                  // that the stamina allows
  int32_t getMopRestSec() const { return mopSeconds_; }
  void initCountDown(int32_t seconds) { mopSeconds_ = seconds; }
  void countDown();  // by a second
  void adjustTime();
  std::vector<QNOneRecord> getMopRecords(EMOPTYPE type) const;
  void clearMopRecs(EMOPTYPE type);
  void addMopRecs(EMOPTYPE type, const Quen::Msg::MopRecords& records);
  void addListener(QNListener* listener);  // hears of new records, from its `onEnter` to its `onExit`
  void removeListener(QNListener* listener) { listeners_.erase(listener); }
  void notification() const;

  // --- the arena's three older awards, and its records as texts
  void gotPVPAward(int32_t kind);
  uint32_t getRivalCount() const { return static_cast<uint32_t>(rivals_.size()); }
  uint32_t getPVPMsgCount() const { return static_cast<uint32_t>(arenaLog_.size()); }
  std::string getPVPInfoAtrtibute(EPVPInfoType type) const;
  std::string getRivalAtribute(uint64_t roleId, ERankOneInfoAttribute attribute) const;
  std::string getPVPRivaAttribute(ERankOneInfoAttribute attribute, uint32_t index) const;
  std::string getPVPMsgAttribute(PVPMsgAttribute attribute, uint32_t index) const;

  // --- the card that is turned after a battle, and the tables of awards
  void ReqflipCard();
  void setCardResult(std::optional<CltBattleResult> card) { card_ = card; }
  bool isAwardGot() { return std::exchange(cardGot_, false); }
  uint32_t getAwardId() const { return card_ ? card_->id : 0; }
  int32_t getAwardType() const { return card_ ? card_->type : 0; }
  int32_t getAwardCount() const { return card_ ? card_->count : 0; }
  std::string getAwardName() const;
  std::string getAwardFramName() const;
  static uint32_t getItemId(uint32_t rollId, size_t index);
  static uint32_t getItemType(uint32_t rollId, size_t index);
  static std::string getItemFrameName(uint32_t rollId, size_t index);
  using QNItemData = CltBattleResult;
  static std::vector<QNItemData> getItemsByAwardId(uint32_t listId);
  static std::vector<QNItemData> getItemsByAwardBaseId(uint32_t baseId);
  static void dropItemAdd(std::vector<QNItemData>& items, const std::vector<QNItemData>& more);

 private:
  struct Gains {
    int32_t exp = 0;
    int32_t copper = 0;
    int32_t yueli = 0;
  };

  void sendStart(uint32_t copyId) const;
  void receiveKeptLineUp();
  void takeRefusal(const CCSvrMsg& message);
  void askAgainForLineUp();
  void forgetRefusals();
  void processBattle(CCSvrMsg& message);
  void processCopies(const CCSvrMsg& message);
  void processMop(CCSvrMsg& message);
  void processArena(const CCSvrMsg& message);
  void takeOpenCopies(const Quen::Msg::CanMopBatListRsp& list);
  void takeArena(const Quen::Msg::ChallengeInfo& info);
  void takeArenaAwards(const Quen::Msg::PvpAwards& awards);
  void takeCard(const Quen::Msg::BattleRollResult& result);

  EBattleType battleType_ = BATTLE_COPY;
  uint32_t currentCopyId_ = 0;
  std::optional<Quen::ComCopyData> copy_;
  std::vector<Quen::ScenePosData> scenes_;  // of the last copy that the table knew, like its id
  uint32_t battleIndex_ = 0;                // among them
  uint32_t targetIndex_ = 0;
  int32_t towerFloor_ = 0;
  engine::Ptr<CCSvrMsg> lineUp_;
  engine::Ptr<CCSvrMsg> result_;
  bool waitingForSync_ = true;
  bool refused_ = false;
  int lineUpRefusals_ = 0;  // in this fight
  int64_t askAgainAt_ = 0;  // in milliseconds; 0: not at all
  std::vector<BattleUnitLevelInfo> unitLevels_;
  Gains award_;
  bool btnEnabled_ = false;

  uint32_t chapterId_ = 0;
  std::optional<Quen::QNCopyListData> chapter_;
  std::set<uint32_t> openCopies_;
  std::optional<size_t> seenOpenCopies_;  // more than these are news to the player

  bool mopping_ = false;
  uint32_t moppingCopyId_ = 0;
  uint32_t mopCount_ = 0;
  int32_t mopSeconds_ = 0;
  std::array<std::vector<QNOneRecord>, 2> mopRecords_;  // by type
  std::set<QNListener*> listeners_;

  std::optional<PVPData> arena_;
  std::vector<PVPRankOneInfo> rivals_;
  std::vector<PVPChallengeOne> arenaLog_;
  std::vector<std::string> awardTexts_;
  bool arenaChanged_ = false;
  bool challengeAgreed_ = false;
  bool robberyReplaced_ = false;  // by another fight, while the server was asked
  bool robberyAgreed_ = false;

  std::optional<CltBattleResult> card_;
  bool cardGot_ = false;
};
