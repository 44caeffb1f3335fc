#pragma once

#include <cstdint>

#include "engine/scene/Layer.h"
#include "module/common/lists/QNTableView.h"
#include "pb/package.pb.h"

namespace engine {
class Label;
class NineSlice;
class Sprite;
}  // namespace engine

// One row of the mall: the goods with its badge and price, and the button that buys it.
class MarketListItem : public engine::Layer {
 public:
  static constexpr int kBuyButton = 1118;
  static constexpr int kPointer = 6352;

  static MarketListItem* create(engine::Callback<> onBuy) { return engine::makeInit<MarketListItem>(onBuy); }
  bool init(const engine::Callback<>& onBuy);

  void refresh(const Quen::Msg::MallItemInfo& goods, bool pointedAt);
  void setChosen(bool chosen);

 private:
  engine::NineSlice* addBackground(const char* picture, int tag);
  void addPrice();
  bool addBuyButton(const engine::Callback<>& onBuy);

  engine::Node* frame_ = nullptr;  // children
  engine::Label* name_ = nullptr;
  engine::Label* price_ = nullptr;
};

// The scrolling list of one store's goods.
class MarketListBoard : public engine::Layer, public engine::TableSource, public QNTableViewDelegate {
 public:
  static constexpr int kTableTag = 1111;
  static constexpr int kRowTag = 123;  // in its cell

  // `pointedAt`: the config id of the goods that gets the pointer frame; 0 for none.
  static MarketListBoard* create(const Quen::Msg::MallStoreItemRsp& store, uint32_t pointedAt) {
    return engine::makeInit<MarketListBoard>(store, pointedAt);
  }
  bool init(const Quen::Msg::MallStoreItemRsp& store, uint32_t pointedAt);

  bool offers(const Quen::Msg::MallStoreItemRsp& store) const;  // just these goods, at these prices
  int getItemIndex(uint32_t cfgId) const;                       // -1 when it isn't on sale here
  void showCellOfIndex(int index);                              // brings the row into view and marks it

  int countCells(engine::TableView* table) override;
  engine::Size getCellSize(engine::TableView* table, int index) override;
  engine::TableCell* makeCell(engine::TableView* table, int index) override;

 private:
  void buyCallback(int index);

  Quen::Msg::MallStoreItemRsp store_;
  uint32_t pointedAt_ = 0;
  engine::TableView* table_ = nullptr;  // a child
};
