#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/Layer.h"
#include "module/Items/inventory/PickedItem.h"

enum QNCHOOSETYPE : int;
class QNCellItem;
class QNMenu;
class QNMenuItem;
namespace engine {
class Label;
}

// What the two popups that describe an item have in common: a plate beside the touched point, over everything else,
// that goes with the next touch outside it. There is one of each kind at most.
class QNItemTips : public engine::Layer {
 public:
  static constexpr int kDialogTag = 5000;  // the quantity dialog

  // The tips of the right kind for an item of a package, or for one that the player need not own.
  static void show(engine::Vec2 point, const PickedItem& item);
  static void show(engine::Vec2 point, int kind, uint32_t cfgId, uint64_t uniqueId = 0);

  void menuCloseCallback() { removeFromParent(); }
  QNMenuItem* getButton(int tag) const;  // null when it has none
  bool onTouchBegan(const engine::Touch& touch) override;

 protected:
  static constexpr engine::Color3 kInfoColor{123, 255, 154};
  static constexpr engine::Color3 kTextColor{226, 207, 131};
  static constexpr float kMargin = 17;

  static engine::Node* findOpen(int tag);
  void takePlaceOf(int tag);  // comes onto the screen in place of the tips with that tag
  void addPlate(engine::Size size,
                engine::Vec2 point);  // sizes the tips and moves them beside that point of the window
  bool isGoods() const;               // of a shop

  engine::Label* addLabel(const std::string& text, float size, engine::Vec2 position, engine::Color3 color,
                          int tag = engine::kNoTag, engine::Vec2 anchor = {});
  // These three answer null when their picture is missing.
  QNCellItem* addIcon(float x, int iconTag, int countTag);  // at the top
  engine::Node* addSeparator(float y, float anchorY);
  QNMenuItem* addButton(const char* textKey, int tag, engine::Vec2 position, engine::Callback<engine::Node*> onTap);
  std::string getPriceText() const;
  void askHowMany(QNCHOOSETYPE chooseType);

  PickedItem item_;  // of goods and of things that aren't owned only the kind and the config id

 private:
  QNMenu* menu_ = nullptr;  // a child
};
