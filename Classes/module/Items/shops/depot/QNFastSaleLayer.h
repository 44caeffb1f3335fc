#pragma once

#include "engine/scene/Layer.h"

class QNGridItemsController;

// The cells of the bag that are chosen for selling, by themselves: a grid to lay over another panel, with a button that
// sells them all.
class QNFastSaleLayer : public engine::Layer {
 public:
  enum Buttons { kSale = 10, kClose = 11 };

  static QNFastSaleLayer* create() { return engine::makeInit<QNFastSaleLayer>(); }
  void initData();  // once it stands on its parent
  void updateItems();

  // Sells what is chosen, after a warning when one of the items carries gems. Nothing happens once `asker` has gone.
  static void saleItems(engine::Node* asker);

 private:
  void addButton(const char* textKey, int tag, engine::Vec2 position, engine::Callback<engine::Node*> onTap);
  static void continueSaleItems();

  QNGridItemsController* grid_ = nullptr;  // a child
};
