#pragma once

#include <string>

#include "engine/ui/EditBox.h"
#include "module/BangPai/GuildPanel.h"
#include "module/common/lists/QNTableView.h"

// One girl pet to choose when a guild is founded: her name, picture and price.
class QNBangPaiGirlCell : public QNTableViewCell {
 public:
  enum Tags { kFoot = 1000, kFrame, kName, kPrice, kIngot, kPicture };

  static QNBangPaiGirlCell* create() { return engine::makeInit<QNBangPaiGirlCell>(); }
  bool init();
  void updateBangpaiGirlCell(const std::string& name, const std::string& picture, uint32_t price);
};

// Founds a guild: the player names it and chooses its girl pet.
class QNBangPaiChuangjian : public GuildPanel, public engine::TableSource, public QNTableViewDelegate {
 public:
  enum Tags { kList = 300, kNameBox = 408, kLayout = 1000, kClose = 12001, kFound = 12002, kCost = 20002 };
  static constexpr uint32_t kPrice = 100;  // in ingots; the girl pet's price is added

  static QNBangPaiChuangjian* create() { return engine::makeInit<QNBangPaiChuangjian>(); }
  bool init();

 private:
  const char* findFault() const;  // the key of the text that says what is wrong; null when all is well
  void found();

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView*, int) override { return {275, 468}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellChosen(engine::TableView* table, int index) override;

  uint32_t chosen_ = 0;                 // the girl pet's id; 0: none yet
  engine::EditBox* nameBox_ = nullptr;  // a child of the layout
};
