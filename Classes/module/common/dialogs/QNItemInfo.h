#pragma once

#include <cstdint>
#include <string>

#include "module/common/panel/QNPanel.h"

// Describes an item and offers to use it, or to buy it when the bag has none.
class QNItemInfo : public QNPanel {
 public:
  static constexpr int kLayoutTag = 1000;
  static constexpr int kTitle = 11001;
  static constexpr int kCount = 20004;
  static constexpr int kFirstText = 20003;
  static constexpr int kSecondText = 20006;
  static constexpr int kCloseButton = 12003;
  static constexpr int kUseButton = 12004;
  static constexpr int kBuyButton = 12005;

  static QNItemInfo* create(uint32_t itemId, engine::Callback<> onUse);
  bool init(uint32_t itemId, engine::Callback<> onUse);
  void setDescribe(const std::string& first, const std::string& second);

 private:
  void use();
  void buy();

  uint32_t itemId_ = 0;
  engine::Callback<> onUse_;
};
