#pragma once

#include <cstdint>

#include "module/Items/shops/depot/QNBagNeighbour.h"

class QNTableLayer;

// An NPC's shop, with a page of goods for copper and a page on which the player collects things of the bag to sell them
// in one go. Nothing in this edition opens it.
class QNNPCShopController : public QNBagNeighbour {
 public:
  enum Tags { kSale = 10, kBuyPage = 800, kSellPage = 801 };

  static QNNPCShopController* create(uint32_t shopId = 1) { return engine::makeInit<QNNPCShopController>(shopId); }
  bool init(uint32_t shopId);
  void onEnter() override;
  void onExit() override;
  void close() override;

  void fastSale();  // turns to the page for selling

 private:
  bool addBuyPage(uint32_t shopId);
  bool addSellPage();
  void showPage();
  void askToSell();

  QNTableLayer* tabs_ = nullptr;  // children
  engine::Node* goods_ = nullptr;
};
