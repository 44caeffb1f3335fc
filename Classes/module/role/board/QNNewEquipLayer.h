#pragma once

#include "module/role/board/QNBoardSide.h"

class QNGridItemsController;

// The page with the equipment in the bag that the unit on the board can wear. A double tap puts a piece on.
class QNNewEquipLayer : public QNBoardSide {
 public:
  static constexpr int kGrid = 20050;

  static QNNewEquipLayer* create() { return engine::makeInit<QNNewEquipLayer>(); }
  bool init();
  void updateData();
  void onUnitChanged() override { updateData(); }

 private:
  void ignore() {}

  QNGridItemsController* grid_ = nullptr;  // a child
};
