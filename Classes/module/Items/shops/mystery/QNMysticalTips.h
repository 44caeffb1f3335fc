#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

class QNTextReader;
struct ItemInCell;

// Describes one of the mystery shop's goods and buys it. A touch outside closes it.
class QNMysticalTips : public QNPanel {
 public:
  enum Tags { kClose = 12001, kBuy = 12002, kName = 20001, kPrice = 20007 };

  // Null when there are no such goods.
  static QNMysticalTips* create(int index, uint32_t shopId, bool bought) {
    return engine::makeInit<QNMysticalTips>(index, shopId, bought);
  }
  bool init(int index, uint32_t shopId, bool bought);
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void initEquipAndPropsData(const QNTextReader& row, const ItemInCell& goods);
  void buy();

  uint32_t shopId_ = 0;
  uint32_t index_ = 0;
};
