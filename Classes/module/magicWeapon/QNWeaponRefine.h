#pragma once

#include "module/common/panel/QNPanel.h"
#include "module/magicWeapon/QNMagicWeaponData.h"

// Says what a refining of the magic weapon costs and brings, and sends it. A touch outside takes it away.
class QNWeaponRefine : public QNPanel {
 public:
  enum Buttons { kOk = 50, kCancel = 51 };

  static QNWeaponRefine* create(RefineType type) { return engine::makeInit<QNWeaponRefine>(type); }
  bool init(RefineType type);
  void beginGuide();  // once it stands in its place
  bool onTouchBegan(const engine::Touch& touch) override;

 private:
  void showItems();
  void showGold();
  void showCost(engine::Node* icon, float y, float fontSize, const std::string& first, const std::string& second);
  void addButton(int tag, float share);
  void menuCallBack(engine::Node* button);

  RefineType type_ = REFINE_COMMON;
  bool allowed_ = true;
};
