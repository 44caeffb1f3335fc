#pragma once

#include "engine/ui/TableView.h"
#include "module/BangPai/GuildPanel.h"
#include "module/BangPai/GuildRecords.h"

// For a player without a guild: those that one may join, the novice guild first, and the way to found one.
// Whether the player meets a guild's conditions is for the server to say.
class QNBangPaiGuideLayer : public GuildPanel, public engine::TableSource {
 public:
  enum Tags { kList = 300, kLayout = 1000, kClose = 12001, kFound = 12002 };
  enum RowTags { kNumber = 100, kName, kChief, kLevel, kSize, kJoin };  // the button's item has `kJoin` plus its row

  static QNBangPaiGuideLayer* create() { return engine::makeInit<QNBangPaiGuideLayer>(); }
  bool init();
  void initData(const QNGuilds& guilds);

 private:
  void join(engine::Node* item);
  void found();

  int countCells(engine::TableView*) override { return static_cast<int>(guilds_.size()); }
  engine::Size getCellSize(engine::TableView*, int) override { return {1099, 88}; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

  QNGuilds guilds_;                    // as they are shown
  engine::TableView* list_ = nullptr;  // a child of the layout
};
