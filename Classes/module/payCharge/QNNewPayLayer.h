#pragma once

#include <cstdint>

#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/payCharge/QNPayDataManage.h"

class QNProgressBar;

// The recharge panel: the products with a button each, and beside them how far the next VIP level is and a page for
// each level with what it allows. A button asks the server for an order; when that comes, the player is asked, and
// "yes" hands it to the channel.
class QNNewPayLayer : public QNPanel, public engine::TableSource {
 public:
  enum Tags {
    kLayout = 1000,
    kBar = 1001,  // in its holder
    kTable = 2000,
    kFirstBuyButton = 3000,  // one for each product; also the tag of their menus
    kClose = 12001,
    kPreviousPage = 12002,
    kNextPage = 12003,
    kFirstPrivilege = 20001,
    kFirstPrivilegeValue = 20011,
    kRecharged = 20100,
    kNeeded = 20101,
    kDescription = 20102,
    kPageNumber = 20104,
    kVipLevel = 20108,
    kBarHolder = 30208,
    kQuestion = 65535,
  };

  static QNNewPayLayer* create() { return engine::makeInit<QNNewPayLayer>(); }
  bool init();
  void onEnter() override;
  void onExit() override;

  void takeProducts();                   // unless it shows some: a finger may be on a row
  void openAndroidAct(uint32_t result);  // the server's answer to an order; 0: it is issued

  int countCells(engine::TableView*) override { return static_cast<int>(products_.size()); }
  engine::Size getCellSize(engine::TableView*, int) override { return {540, 120}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  void addTable();
  void addBar();
  void buildCell(engine::Node* cell);
  void reloadVipData();
  void reloadPrivilegeData();

  void turnPage(int buttonTag);
  void buy(engine::Node* button);
  void yesPayCallBack();
  void noPayCallBack();

  QNPayDataManage::Products products_;  // as they first were
  int page_ = 0;                        // a VIP level
  QNProgressBar* bar_ = nullptr;        // in the layout; null when it or its pictures are missing
};
