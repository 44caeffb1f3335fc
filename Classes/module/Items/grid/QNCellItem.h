#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Callback.h"
#include "engine/scene/Node.h"

class QNMenu;
class QNTextReader;
namespace engine {
class Label;
class Sprite;
}  // namespace engine

// One item in its frame: the icon, the frame of its quality, and how many there are. Grids, the bag's rows and the
// tips are all made of it. It is as large as its frame picture.
class QNCellItem : public engine::Node {
 public:
  struct Look {
    const char* frame;
    float countSize;
    int countTag;
    int iconTag = engine::kNoTag;
  };
  static constexpr int kLockTag = 155;
  static constexpr Look kInGrid{"UI/common/itemFrame.png", 16, 101, engine::kNoTag};

  static QNCellItem* create(const Look& look = kInGrid) { return engine::makeInit<QNCellItem>(look); }
  bool init(const Look& look);

  void updateItem(const QNTextReader* row, uint32_t count);  // without a row it is empty
  void showEmpty(bool isLocked);                             // as a cell of a grid does
  void showCount(const std::string& text, engine::Color3 color = {});
  void hideCellItem();
  void showCellItem(bool withCount);
  engine::Sprite* getIcon() const { return icon_; }

 private:
  engine::Sprite* icon_ = nullptr;  // children
  engine::Label* count_ = nullptr;
};

// A shop's goods in a grid: the item, its name and price, and the button that buys it.
class QNShopItem : public engine::Node {
 public:
  static constexpr int kBuyButton = 100;

  static QNShopItem* create(engine::Callback<engine::Node*> onBuy) { return engine::makeInit<QNShopItem>(onBuy); }
  bool init(const engine::Callback<engine::Node*>& onBuy);

  void updateItem(const QNTextReader* row, uint32_t count);  // without a row it is hidden
  void updateButton(bool bought);

 private:
  engine::Label* addLine(float top);

  QNCellItem* item_ = nullptr;  // children
  engine::Label* name_ = nullptr;
  engine::Label* price_ = nullptr;
  QNMenu* buy_ = nullptr;
};
