#pragma once

#include "module/mission/QNTaskBoard.h"

// Today's task and how many are done. A tap opens the window of its NPC, wherever the role is.
class QNDailyBoard : public QNTaskBoard {
 public:
  static QNDailyBoard* create(bool isHud) { return engine::makeInit<QNDailyBoard>(isHud); }
  bool init(bool isHud);
  void updateBoard();
  static void updateHudBoard();  // when it is there

 private:
  void menuCallBack();
};
