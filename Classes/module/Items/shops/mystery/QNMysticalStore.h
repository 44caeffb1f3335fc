#pragma once

#include <cstdint>

#include "module/common/panel/QNPanel.h"

// The mystery shop: six goods, each to be bought once. New ones come at a fixed hour or when the player asks, some
// times a day for free and then for gold. The goods are the inventory model's.
class QNMysticalStore : public QNPanel {
 public:
  enum Buttons { kClose = 12001, kRefresh = 12002, kFirstGoods = 12003 };
  enum Children { kCountDown = 1022, kTips = 1023, kFreeRefreshes = 1025 };
  static constexpr int kStamp = 1024;  // on the button of goods that were bought
  static constexpr int kGoods = 6;
  static constexpr uint32_t kShopId = 2;

  static QNMysticalStore* create() { return engine::makeInit<QNMysticalStore>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void close() override;

  static bool getBuyFlg(int index);

 private:
  static void leaveShop();
  void takeNewGoods();
  void setNextTime(uint32_t hour);
  void onHour();
  void updateItemIcon();
  void showGoods(int index);
  void changeMenuText();
  void menuUpdateCallback();
  void sendReqMsg();
  void menuCallback(int button);
};
