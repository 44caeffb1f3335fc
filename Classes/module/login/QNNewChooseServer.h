#pragma once

#include <cstdint>
#include <vector>

#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/login/QNCenterSvrData.h"

// The list of game servers over the login screen, two in a row. The picked one is marked; the button at its foot takes
// it and closes the panel.
class QNNewChooseServer : public QNPanel, public engine::TableSource, public engine::TableEvents {
 public:
  static constexpr int kLayoutTag = 1000;
  static constexpr int kTableTag = 101;
  static constexpr int kConfirm = 12001;
  // The present server in the layout.
  static constexpr int kNameWidget = 20002;
  static constexpr int kStatusWidget = 100;

  // `pickedId`: the server that the player has picked before; 0 for none.
  static QNNewChooseServer* create(uint32_t pickedId = 0) { return engine::makeInit<QNNewChooseServer>(pickedId); }
  bool init(uint32_t pickedId = 0);

  // --- the list
  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellUnhighlighted(engine::TableView* table, engine::TableCell* cell) override;

 private:
  static constexpr int kColumns = 2;
  static constexpr int kRowTag = 1000;  // a button's tag is its column plus this times its row
  QNMenu* makeButton(int column);
  void showRow(const engine::TableCell* cell, int row);
  void showServer(QNMenu* button, int row, int column);
  void pick(engine::Node* item);
  void confirm();

  std::vector<engine::Ptr<SvrInfo>> servers_;
  engine::Ptr<SvrInfo> present_;  // stays when none is picked; null for an empty list
  int picked_ = -1;
  engine::TableView* table_ = nullptr;
};
