#pragma once

#include "module/mission/QNTaskBoard.h"

// The main task on the HUD. A tap walks to where it leads; for a young role the board begins that walk by itself after
// each change, unless a dialogue or a guide is on the screen.
class QNMissionBoard : public QNTaskBoard {
 public:
  enum { kGuide = 10003, kEffect };
  static constexpr float kAtOnce = 0.02f;  // a delay

  static QNMissionBoard* create(bool isHud) { return engine::makeInit<QNMissionBoard>(isHud); }
  static QNMissionBoard* ofHud();  // null while there is none
  bool init(bool isHud);

  void updateBoard(float delay);  // of the walk that may follow
  void stopNextAuto(bool stop);   // stopping also forgets where the role was going
  void waitForPlayer() { stopNext_ = true; }
  void walkOnceToCopy() { walkOnce_ = true; }  // with the next update, where it otherwise waits for a tap
  void showAndHideEffect(bool show);
  static bool isNeedFindWayCurrentLev();
  // The same for the HUD's board, when it is there.
  static void StaticSetStopNext(bool stop);
  static void StaticAutoFindWay(float delay);

 private:
  void addDecorations(bool shiftGuide);
  void menuCallBack();
  void begainTimeForAuto(float delay);
  void autoFindPath();
  void onceAutoFindPath();
  static const QNMissionData* findTaskToWalkFor();

  bool walkOnce_ = false;
  bool stopNext_ = false;
};
