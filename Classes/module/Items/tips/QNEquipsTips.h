#pragma once

#include <vector>

#include "PanelTags.h"
#include "module/Items/tips/QNItemTips.h"

struct EquipValue;
struct ItemInCell;

// Describes a piece of equipment: what it asks of who wears it, its attributes and its gems. A piece in the bag can be
// put on or sold from here.
class QNEquipsTips : public QNItemTips {
 public:
  static constexpr int kTag = panelTags::kEquipTips;
  enum Tags { kName = 0, kSlot = 2, kPrice = 3, kIcon = 4, kLevel = 5, kProfession = 6 };
  enum Buttons { kPutOn = 21, kSell = 22 };

  static QNEquipsTips* create() { return engine::makeInit<QNEquipsTips>(); }
  static QNEquipsTips* getTipsOnMainScene() { return dynamic_cast<QNEquipsTips*>(findOpen(kTag)); }
  static std::string strEquipNameByType(int slotType);
  static std::string strOccupationByType(int job);

  // Both put it on the screen. The second only describes; a unique id names a piece that the current master wears.
  void initData(engine::Vec2 point, uint32_t index, int packageType, uint32_t mask, uint32_t shopId = 0);
  void initData(engine::Vec2 point, uint32_t cfgId, uint64_t uniqueId);

  void menuDropCallback();  // no button has it

 private:
  struct FontSizes {
    float name, needs;
  };
  void build(engine::Vec2 point, const ItemInCell* owned, FontSizes sizes);
  bool hasButtons() const;
  // Each draws its part below `y` and answers where it ends.
  float addHead(const ItemInCell& piece, float nameSize);
  float addNeeds(float y, float size);
  float beginSection(float y);
  float initCantImpover(const std::vector<EquipValue>& values, float y);
  float initCanImpover(const std::vector<EquipValue>& values, float y);
  void initgem(const ItemInCell& piece, float y);
  void addButtons();

  void menuUseCallback();
  void EquipsTipsUseProps(uint64_t masterId);
  void menuSaleCallback();
};
