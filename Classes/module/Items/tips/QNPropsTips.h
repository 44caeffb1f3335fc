#pragma once

#include "PanelTags.h"
#include "module/Items/tips/QNItemTips.h"

// Describes an item that is no equipment; for one of the player's own it offers to use, sell or smelt it.
//   QNPropsTips::create()->initData(touch.location, cfgId);
class QNPropsTips : public QNItemTips {
 public:
  static constexpr int kTag = panelTags::kPropsTips;
  enum Tags { kName = 0, kType = 1, kLevel = 2, kIcon = 3, kCount = 4, kPrice = 5, kDescription = 11 };
  enum Buttons { kUse = 7, kSale = 8, kSmelt = 10 };

  static QNPropsTips* create() { return engine::makeInit<QNPropsTips>(); }
  static QNPropsTips* getTipsOnMainScene() { return dynamic_cast<QNPropsTips*>(findOpen(kTag)); }
  static std::string getStringByPropType(int type);

  // Both put it on the screen. The first only describes.
  void initData(engine::Vec2 point, uint32_t cfgId);
  void initData(engine::Vec2 point, uint32_t index, int packageType, uint32_t mask, uint32_t shopId = 0);

  void updateTips(uint32_t index, int packageType, uint32_t mask);  // describes another item in the same place
  void updateNum();

 private:
  bool build(engine::Vec2 point, engine::Color3 descriptionColor);
  void fill();
  void addButtons();
  void showButtons();
  bool isGem() const;

  void menuUseCallback();
  void useGem();
  void menuSaleCallback();
  void menuDropCallback();

  QNCellItem* icon_ = nullptr;  // a child
};
