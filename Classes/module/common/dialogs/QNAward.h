#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/scene/Node.h"
#include "module/battle/result/CltBattleResult.h"

// Up to six awards with icon, name and count, each in its place of the award dialog.
class QNAward : public engine::Node {
 public:
  static constexpr size_t kMost = 6;
  static constexpr float kSmall = 44.0f / 61;  // of an icon in a small frame

  // How an award is shown. Both are empty for what has no picture.
  struct Look {
    std::string name;
    std::string icon;  // a frame
  };
  static Look getLook(int type, uint32_t id);  // `EItemType`
  static void loadIcons();
  // An item's with its quality; an empty one for the unknown.
  static engine::Node* createIcon(int type, uint32_t id) { return createIcon(type, id, getLook(type, id)); }
  static engine::Node* createIcon(int type, uint32_t id, const Look& look);

  static QNAward* create(const std::vector<CltBattleResult>& awards);
  bool init(const std::vector<CltBattleResult>& awards);
};
