#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The prayer altar: a prayer deals three cards, face up, and the player takes one of them. There is no new prayer
// before that.
class QNqishengtan : public QNPanel {
 public:
  enum Tags { kClose = 12001, kFirstCard, kPray = 12005, kFirstName = 20011, kLastInfo = 20016, kIcon = 40001, kLight };

  static QNqishengtan* create() { return engine::makeInit<QNqishengtan>(); }
  bool init();

  // --- the server has answered
  void upDateData();             // shows the stored cards
  void upDateUIafterCareRoll();  // deals them
  void showResult(uint32_t selectResult);

 private:
  enum class Table {
    Empty,
    Dealing,  // the cards lie face down under the light
    Dealt,
    Picking,  // waiting for the server's answer to a pick
    Picked,   // the cards stay until the player has read the result
  };

  void shuaxinUI();  // draws everything anew
  void setItemInfoVisible(bool visible);
  void showCard(size_t index);
  void showAni();
  void endDeal();
  void menuQidaoback();        // prays
  void menuCallBack(int tag);  // picks a card
  void allowPick();
  void yesCallback();  // clears the table

  Table table_ = Table::Empty;
  size_t picked_ = SIZE_MAX;
};
