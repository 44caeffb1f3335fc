#pragma once

#include <cstdint>

#include "module/Items/inventory/PickedItem.h"
#include "module/common/panel/QNPanel.h"

class QNBagGridItemsCtr;

// The bag: its items, newest first, under five tabs. For smelting and for merging gems it slides aside and opens that
// panel beside itself.
class QNBagController : public QNPanel {
 public:
  enum Type { kAll, kEquipment, kGems, kMaterials, kSmelting };
  static constexpr int kTitle = 11001;
  static constexpr int kClose = 12001;
  static constexpr int kFirstTab = 12003;  // one for each type
  static constexpr int kSmeltTab = kFirstTab + kSmelting;
  static constexpr const char* kLayoutFile = "panelkit/ZhuangBei.json";

  static QNBagController* create() { return engine::makeInit<QNBagController>(); }
  static QNBagController* get();  // the one on the main scene; null when it is closed
  // Where a panel stands whose middle is at that fraction of the design area's width.
  static engine::Vec2 placeAt(const engine::Node* panel, float fraction);
  bool init();

  void setBagType(int type);
  void openNewGemUpgrade(int32_t cell);  // -1: without a gem
  void slideBack();                      // the panel beside it is closing; smelting ends with it
  void updateItems();

  bool onTouchBegan(const engine::Touch& touch) override { return isTouched(touch); }

 private:
  void menuBagTypeCallback(int tag);
  void menuCloseCallback();
  void showTabs();
  void lockSmeltTab();

  bool isSmelting() const;
  void openSmelt();
  void closeSmelt();
  void slideAside(int panelTag);
  void onSlidAside();
  void popSmilt();
  void popNewGemUpgrade();
  void popBeside(QNPanel* panel, int tag);
  void glideTo(float middle, float seconds, engine::Callback<> onEnd = {});

  QNBagGridItemsCtr* table_ = nullptr;  // a child
  int type_ = kAll;
  int awaitedPanel_ = 0;  // the tag of what opens when the slide ends
  PickedItem awaitedGem_;
};
