#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"
#include "module/common/panel/UnderFinger.h"

// The button that buys more attack against a boss, on the world boss's map and in a team's copy.
class QNBufState : public QNPanel {
 public:
  static constexpr uint32_t kForCopper = 1;  // rows of "xml/buff_External.pbd"
  static constexpr uint32_t kForGold = 2;
  static constexpr int kButton = 12001;

  static QNBufState* create(uint32_t kind, engine::Callback<engine::Node*> onTap);
  bool init(uint32_t kind, engine::Callback<engine::Node*> onTap);

  bool onTouchBegan(const engine::Touch& touch) override;
  void update(float seconds) override;

 private:
  UnderFinger button_{UnderFinger::kTwoTaps};
};

// A line on a small plate that tells what such a button does.
class QNBufTips : public engine::Layer {
 public:
  static QNBufTips* create(const std::string& text) { return engine::makeInit<QNBufTips>(text); }
  bool init(const std::string& text);
};
