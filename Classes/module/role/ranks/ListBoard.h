#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"
#include "engine/ui/TableView.h"

namespace Quen::Msg {
class RankOneInfo;
}

// One player on a rank list. The first three of a board with awards can be worshipped.
class ListItem : public engine::Layer {
 public:
  enum Tags {
    kRank = 1111,
    kName = 1112,
    kJob = 1113,
    kValue = 1114,
    kWorshipButton = 1115,
    kWorships = 1116,
    kFirstAward = 1117,
    kSecondAward = 1118,
    kWorshipMenu = 1119,
  };
  static constexpr engine::Size kSize{830, 65};

  static ListItem* create(const engine::Callback<uint64_t>& onWorship) { return engine::makeInit<ListItem>(onWorship); }
  bool init(const engine::Callback<uint64_t>& onWorship);  // is told the player's id
  void refresh(const Quen::Msg::RankOneInfo& player);

 private:
  uint64_t uid_ = 0;
};

// The scrolling list of the board that `RankModel` has on show.
class ListBoard : public engine::Layer, public engine::TableSource {
 public:
  static constexpr int kTable = 1111;
  static constexpr int kRow = 123;  // in its cell

  static ListBoard* create(const engine::Callback<uint64_t>& onWorship) {
    return engine::makeInit<ListBoard>(onWorship);
  }
  bool init(const engine::Callback<uint64_t>& onWorship);
  void refresh() { table_->reload(); }
  void showCellOfIndex(uint32_t rank);  // as the lowest row in view

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* /*table*/, int /*index*/) override { return ListItem::kSize; }
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  engine::Callback<uint64_t> onWorship_;
  engine::TableView* table_ = nullptr;  // a child
};
