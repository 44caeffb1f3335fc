#pragma once

#include <string>

#include "engine/ui/EditBox.h"
#include "engine/ui/TableView.h"
#include "module/common/panel/QNPanel.h"
#include "module/friend/QNFriendModel.h"

// The friend panel: friends and the black list in two tabs, and a field to add somebody by name. Opened from a room
// it lists those who can be invited instead, each with a button. The friend model's mode says which it is.
class QNNewFriend : public QNPanel, public engine::TableSource, public engine::TableEvents {
 public:
  enum Tags {
    kPopup = 8,
    kNameBox = 60,
    kList = 300,
    kAdd = 12001,
    kFriendsTab = 12002,
    kBlackTab = 12003,
    kClose = 12004,
  };
  enum RowTags { kPlate = 20, kSex = 30, kJob = 201, kName = 202, kLevel = 203, kFirstInvite = 204 };

  static QNNewFriend* create() { return engine::makeInit<QNNewFriend>(); }
  bool init();

  static void reloadIfOpen();
  void reload();
  void setCellHighlightByIndex(int row) { list_->highlight(row); }
  void suggestName(const std::string& name) { nameBox_->setText(name); }
  bool isInviting() const { return mode_ != QNFriendModel::kLists; }

 private:
  const FriendItemData* getEntry(int row) const;
  void addNameBox();
  void chooseTab(int tag);
  void addByName();
  void invite(engine::Node* item);

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView*, int) override { return rowSize_; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;
  void onCellTouched(engine::TableView* table, engine::TableCell* cell) override;

  QNFriendModel::Mode mode_ = QNFriendModel::kLists;
  QNFriendModel::Kind kind_ = QNFriendModel::kFriends;
  engine::Size rowSize_;
  engine::TableView* list_ = nullptr;  // children
  engine::EditBox* nameBox_ = nullptr;
};
