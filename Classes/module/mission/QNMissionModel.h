#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/Ref.h"
#include "module/common/panel/Patience.h"
#include "module/model/CCSvrMsg.h"
#include "module/model/TableRow.h"

class QNDictionary;

enum QN_MIS_STATUS {
  MISSION_UNKNOWN = 0,  // in none of the lists
  MISSION_ACCEPTED = 1,
  MISSION_DONE = 2,  // to be handed in
  MISSION_ACCEPTABLE = 3,
};
enum QN_MIS_TYPE { MISSION_ANY = 0, MISSION_MAIN = 1, MISSION_BRANCH = 2, MISSION_DAILY = 3 };
enum QN_MIS_TARGET {
  TARGET_TALK = 1,
  TARGET_COPY = 2,
  TARGET_COLLECT = 3,
  TARGET_BEAT = 4,
  TARGET_FIGHT_NPC = 6,
  TARGET_LEVEL = 7,
  TARGET_STRENGTHEN = 8,
};

// A task that the role has or may take.
struct QNMissionData {
  uint32_t taskId = 0;
  std::string name;
  int32_t taskType = 0;
  int32_t targetType = 0;
  int32_t targetParam1 = 0;
  uint32_t progress = 0;
  QN_MIS_STATUS status = MISSION_ACCEPTABLE;

  bool isMain() const { return taskType == MISSION_MAIN; }
  bool leadsIntoCopy() const {
    return targetType == TARGET_COPY || targetType == TARGET_COLLECT || targetType == TARGET_BEAT;
  }
};

// The tasks of the role as the server last told them: those it has, those it may take, and today's. Requests change
// nothing here; the server answers with new lists. The main task also opens the game: handing one in begins its guide
// and moves the order up to which the menus show their buttons.
//
// A task that is given out is good until the next message.
class QNMissionModel : public engine::Ref {
 public:
  // --- requests
  void acceptMission(uint32_t taskId);
  void commitMission(uint32_t taskId);  // hands it in
  void abortMission(uint32_t taskId);
  void reqMissionList();  // the daily tasks
  // The role has asked to take it, hand it in or give it up, and the lists still tell what was before.
  bool isChanging(uint32_t taskId) const;

  bool missionMsgProcess(const CCSvrMsg& message);  // true: what boards and NPCs show has changed
  bool receivePushes();                             // for scenes over the town: the same with all that wait
  void takeMissingListsAsEmpty();                   // the server need not tell a list that has nothing in it

  // --- the lists
  QN_MIS_STATUS getMissionStatusById(uint32_t taskId) const;
  const QNMissionData* getMissionDataByMissionId(uint32_t taskId) const;
  uint32_t getMissionListCount(bool accepted, int taskType) const;
  const QNMissionData* getMissionDataByIndex(uint32_t index, bool accepted) const;
  const QNMissionData* getMissionDataByIndexAndType(uint32_t index, bool accepted, int taskType) const;
  uint32_t getCurrentMainMissionID() const;  // 0: none, like the following
  uint32_t getCurrentDailyMission() const;

  // --- what the table says of a task
  const QNTextReader* getMissionDictById(uint32_t taskId) const;
  bool isMainMission(uint32_t taskId) const;
  bool isAcceptAtThis(uint32_t npcId, uint32_t taskId) const;
  bool isCommitAtThis(uint32_t npcId, uint32_t taskId, QN_MIS_STATUS status) const;
  static uint32_t getMissionLevel(uint32_t taskId) { return taskId % 100000 / 100; }
  // By the task's state:
  std::string getMissionWords(uint32_t taskId) const;    // what the NPC says
  uint32_t getTalkID(uint32_t taskId) const;             // the story told then; 0: none
  uint32_t getTraceId(uint32_t taskId);                  // the stage object to walk to; remembers the copy behind it
  std::string getMisContentByID(uint32_t taskId) const;  // what there is to do

  std::string getNpcNameOf(const QNMissionData& task) const;  // who is to be seen next; "" when that isn't known

  struct AwardItem {
    int type = 0;  // equipment or props
    uint32_t id = 0;
    uint32_t count = 0;
    std::string icon;  // a frame's name
  };
  std::vector<AwardItem> getAwardItems(uint32_t taskId) const;  // at most four; equipment only for the role's job
  std::string withDailyCount(const std::string& name) const;    // "name(3/10)"

  static uint32_t getSceneOf(uint32_t npcId) { return npcId / 100000; }
  static const QNDictionary* getKindOfNpc(uint32_t npcId, uint32_t sceneId);  // its row of the object list, or null
  const QNDictionary* getNpcDicList() const;                                  // the kinds of NPC
  std::string getNpcIcon(uint32_t npcKind) const;                             // "" when it has none

  // --- where the walk to the main task's target leads
  uint32_t getCurrentInstanceId() const { return currentInstanceId_; }
  void setCurrentInstanceId(uint32_t copyId) { currentInstanceId_ = copyId; }

  uint32_t finishedMainOrder = 0;  // how far the story is: the order of the main task handed in last
  uint32_t dailyCount = 0;         // daily tasks done today
  uint32_t dailyInstanceId = 0;    // the copy that the walk to the daily task's target leads to
  bool isTracingDaily = false;     // walking for the daily task, so not for the main task

 private:
  using List = std::vector<QNMissionData>;

  const List& listOf(bool accepted) const { return accepted ? acceptedList_ : acceptableList_; }
  template <class Body>
  void ask(Quen::Msg::CltMsg& request, Body& body, int msgId, uint32_t taskId);
  void processAnswer(uint32_t taskId);
  void processAcceptedMission(const Quen::Msg::AcceptedTask& info);
  void processAcceptableMission(uint32_t taskId);
  void processAcceptedMissionStatusUpdate(const Quen::Msg::AcceptedTask& info);
  void processCommitMission(uint32_t taskId);
  void openMenusAtLogin(uint32_t finishedOrder);
  void openMenusByLevel();
  static bool isGuidedFromAccepting(uint32_t taskId);
  void advanceStory(uint32_t taskId);

  List acceptedList_;  // the main task first, branch tasks that are done last
  List acceptableList_;
  List dailyList_;
  uint32_t currentInstanceId_ = 0;
  bool isAcceptedKnown_ = false;  // the server has told this list since the login, or it counts as empty
  bool isAcceptableKnown_ = false;
  bool isOrderGuessed_ = false;  // no main task has told yet how far the story is
  bool isWelcomed_ = false;      // a new role, since the login

  // The last request about a task.
  PendingRequest request_;
  uint32_t changingTask_ = 0;
  QN_MIS_STATUS statusBefore_ = MISSION_UNKNOWN;
};
