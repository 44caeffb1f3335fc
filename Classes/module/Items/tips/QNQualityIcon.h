#pragma once

#include <cstdint>

#include "engine/draw/Sprite.h"
#include "engine/scene/Layer.h"

class QNTextReader;
class QNTextReader;

// Puts the frame around an item's icon that tells its quality, and opens the item's description on a tap. What was put
// around an icon before is replaced.
class QNQualityIcon {
 public:
  static constexpr int kFrameTag = 900;
  static constexpr int kTapTag = 901;

  static void AddQualityIcon(engine::Node* icon, int quality);  // 0: none
  // `type` is equipment or props. With a `screen` the icon takes taps while that is visible; `uniqueId` tells pieces of
  // equipment apart.
  static void AddQualityIconByIdAndType(engine::Node* icon, uint32_t id, int type, engine::Node* screen = nullptr,
                                        uint64_t uniqueId = 0);
  static void AddQualityIconByDic(engine::Node* icon, const QNTextReader* row);
  static engine::Sprite* CreateIconWithQualityByID(uint32_t id, int type);     // null without a picture
  static engine::Sprite* CreateIconWithQualityByDic(const QNTextReader* row);  // by its "icon_id" and "quality"
};

// Lies over an item's icon and takes its taps.
class QNQualityLayer : public engine::Layer {
 public:
  static constexpr int kPriority = -126;
  struct Item {
    uint32_t id = 0;
    int type = 1;
    uint64_t uniqueId = 0;
  };

  static QNQualityLayer* create();
  void initData(engine::Size size, const Item& item, engine::Node* screen);
  const Item& getItem() const { return item_; }
  bool onTouchBegan(const engine::Touch& touch) override;
  void onTouchEnded(const engine::Touch& touch) override;

 private:
  Item item_;
  engine::Weak<engine::Node> screen_;
};
