#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The prayer altar: a prayer deals three cards, face up, and the player takes one of them. There is no new prayer
// before that.
class QNqishengtan : public QNPanel {
 public:
  enum Tags { kClose = 12001, kFirstCard, kPray = 12005, kFirstName = 20011, kIcon = 40001, kLight };

  static QNqishengtan* create() { return engine::makeInit<QNqishengtan>(); }
  bool init();
  void close() override;

  // --- the server has answered
  void upDateData();
  void upDateUIafterCareRoll();
  void showResult(uint32_t selectResult);

 private:
  // Picking: until the server answers. Picked: the cards lie there until the result is read.
  enum class Table { Empty, Dealing, Dealt, Picking, Picked };

  void shuaxinUI();
  void showCard(size_t index);
  void showAni();
  void endDeal();
  void menuQidaoback();
  void menuCallBack(int tag);
  void allowPick();
  void yesCallback();

  Table table_ = Table::Empty;
  size_t picked_ = SIZE_MAX;
};
