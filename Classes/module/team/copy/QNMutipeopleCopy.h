#pragma once

#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"

namespace Quen::Msg {
class GetAllRoomNumRsp;
}

// The list of the copies for several players. A tap on one leads to a room for it, as long as the day has entries left.
class QNMutipeopleCopy : public QNPanel, public engine::TableSource, public engine::TableEvents {
 public:
  enum Tags { kLayout = 50, kList, kFrame, kIcon, kLight, kShade, kClose = 12001, kEntriesLeft = 20009 };

  static QNMutipeopleCopy* create(const Quen::Msg::GetAllRoomNumRsp& rooms);
  bool init(const Quen::Msg::GetAllRoomNumRsp& rooms);

 private:
  void showEntriesLeft();
  static void setTableInMax(engine::TableView* list);

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellTouched(engine::TableView* table, engine::TableCell* cell) override;
};
