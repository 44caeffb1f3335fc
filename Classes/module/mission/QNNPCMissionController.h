#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"
#include "module/mission/QNMissionModel.h"

class QNStageObjectNpc;

// The window in which an NPC speaks. When a task is to be taken or handed in here, it shows the task's awards and one
// button that does the next thing. A tap beside it closes it.
class QNNPCMissionController : public QNPanel {
 public:
  enum Tags { kFirstSlot = 7, kWorking = 11, kAccept, kHandIn, kItemIcon = 5000, kAction = 12001, kName = 20001 };

  static QNNPCMissionController* create() { return engine::makeInit<QNNPCMissionController>(); }
  static QNNPCMissionController* open();  // on the main scene, in place of an open one; null during a dialogue
  bool init();
  void setDialog(QNStageObjectNpc* npc);
  void setDailyInfo();

  bool onTouchBegan(const engine::Touch& touch) override;
  void onExit() override;

 private:
  bool hasRoomBeside() const;
  bool showNpc(uint32_t npcId);
  void showTask(uint32_t taskId, const std::string& words);
  void updateAward(uint32_t taskId);
  void changeMissionStatus(QN_MIS_STATUS status);
  void processMissionCallback();
  void goOnWith(const QNMissionData& task);

  engine::Label* npcWords_ = nullptr;  // a child
  uint32_t shownTaskId_ = 0;
};
