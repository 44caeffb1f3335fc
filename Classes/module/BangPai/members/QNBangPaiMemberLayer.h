#pragma once

#include <string>

#include "engine/ui/TableView.h"
#include "module/BangPai/GuildPanel.h"
#include "module/BangPai/GuildRecords.h"

// The guild's members: those who are online first, by position and level. A tap on one opens what the player may do
// with it; the buttons below invite somebody and set the conditions for joining.
class QNBangPaiMemberLayer : public GuildPanel, public engine::TableSource, public engine::TableEvents {
 public:
  enum Tags {
    kPopup = 111,
    kClose = 12001,
    kInvite = 12002,
    kConditions = 12003,
    kSize = 20007,
  };
  enum OnTheLayout { kList = 101, kConditionsDialog = 400, kInviteDialog };
  enum RowTags { kName = 102, kPosition = 104, kLevel, kVip, kJob, kOnline, kHead, kHeadFrame, kFirstItem = 800 };

  static QNBangPaiMemberLayer* create() { return engine::makeInit<QNBangPaiMemberLayer>(); }
  bool init();

  void updateUIWithData(const QNMembers& members);
  void receiveMsgId(int msgId, const std::string& member);  // tells that the operation has succeeded

 private:
  void invite();
  void setConditions();
  void openDialog(engine::Node* dialog, int tag);
  void positionTapped(engine::Node* item) { openPopup(item->getTag() - kFirstItem); }
  void openPopup(int row);

  int countCells(engine::TableView*) override { return static_cast<int>(members_.size()); }
  engine::Size getCellSize(engine::TableView*, int) override { return {1105, 103.25f}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void addPosition(engine::Node* row, int index);
  void onCellTouched(engine::TableView*, engine::TableCell* cell) override { openPopup(cell->getIndex()); }

  QNMembers members_;                  // as they are shown
  engine::TableView* list_ = nullptr;  // a child of the layout
};
