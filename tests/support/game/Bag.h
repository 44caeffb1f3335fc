#pragma once

#include <cstdint>
#include <initializer_list>
#include <utility>

#include "module/Items/bag/QNBagController.h"
#include "module/Items/bag/QNBagGridItemsCtr.h"
#include "module/Items/grid/QNCellItem.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "practice/server/Items.h"
#include "support/game/PlayTest.h"

// Adds to `PlayTest` or `Chapter` what a player does with items.
template <class Base>
class WithItems : public Base {
 protected:
  using Stock = std::initializer_list<std::pair<uint32_t, uint32_t>>;  // config ids and counts

  static Quen::Msg::EItemType kindOf(uint32_t cfgId) {
    return practice::rowOf(Quen::Msg::ITEM_TYPE_EQUIP, cfgId) ? Quen::Msg::ITEM_TYPE_EQUIP : Quen::Msg::ITEM_TYPE_PROPS;
  }
  // The bag holds just these; the game sorts them at the login, equipment first, each by its id.
  static void fillBag(practice::World& world, Stock stock) {
    world.things().bag.clear();
    practice::openCells(world.things().bag, 48);
    for (const auto& [cfgId, count] : stock) practice::stock(world, kindOf(cfgId), cfgId, count);
  }
  // In one message.
  void bring(Stock stock) {
    this->server.act([stock](practice::World& world, practice::Reply& reply) {
      practice::Packages packages(world, reply);
      for (const auto& [cfgId, count] : stock) packages.add(kindOf(cfgId), cfgId, count);
      packages.tell();
    });
    this->run(0.1);
  }

  QNPackageModel& items() const { return *this->model->packageModel; }
  int32_t cellOf(uint32_t cfgId) const {
    const GridItemData* item = items().getItemDataByIdAndType(cfgId, PACKAGE_BAG);
    return item ? item->cellIndex : -1;
  }

  static QNBagGridItemsCtr* bagList() { return findFirst<QNBagGridItemsCtr>(QNBagController::get()); }
  // Where the open bag shows it under the tab with that mask; null while it is out of view.
  QNCellItem* inBag(uint32_t cfgId, uint32_t mask = 0) const {
    for (uint32_t n = 0; const GridItemData* item = items().getItemDataByIndexAndType(n, PACKAGE_BAG_ITEMS, mask);
         ++n) {
      if (item->cfgId == cfgId) return bagList()->getItem(static_cast<int>(n));
    }
    return nullptr;
  }

  void tapItem(const engine::Node* cell) {  // and waits until that counts
    ASSERT_TRUE(cell);
    this->tap(cell);
    this->run(0.55);
  }
  void doubleTap(const engine::Node* cell) {
    ASSERT_TRUE(cell);
    const engine::Vec2 point = this->middleOf(cell);
    this->tap(point);
    this->tap(point);
    this->run(0.6);
  }
};
