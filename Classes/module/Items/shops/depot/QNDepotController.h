#pragma once

#include "module/Items/shops/depot/QNBagNeighbour.h"

class QNGridItemsController;

// The depot: eight pages of twenty cells, turned by their tabs or by a swipe. Items come and go by the grid. Nothing in
// this edition opens it.
class QNDepotController : public QNBagNeighbour {
 public:
  enum Tags { kArrange = 10, kCapacity = 100, kFirstPageTab = 201, kGrid = 10000 };
  static constexpr int kPages = 8;

  static QNDepotController* create() { return engine::makeInit<QNDepotController>(); }
  bool init();

  void updateItems();
  int getPage() const { return page_; }

 private:
  void addButtons();
  void menuTurnPage();
  void showPage(int page);

  QNGridItemsController* grid_ = nullptr;  // children
  QNMenu* menu_ = nullptr;
  int page_ = 0;
};
