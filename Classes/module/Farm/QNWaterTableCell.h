#pragma once

#include <string>

#include "module/common/lists/QNTableView.h"

// A row of the seed list: the fruit's picture and name, what it yields, and how long it takes to ripen.
class QNWaterTableCell : public QNTableViewCell {
 public:
  static constexpr engine::Size kSize{905, 121};
  enum Tags { kFrame = 1000, kIcon, kKind, kGainCaption, kGain, kTimeCaption, kTime };

  static QNWaterTableCell* create() { return engine::makeInit<QNWaterTableCell>(); }
  bool init();
  void updateCell(const std::string& icon, const std::string& kind, const std::string& gain, const std::string& time);
  void setButton(int tag, engine::Callback<engine::Node*> onTap);  // in place of the one that a used row has

 private:
  engine::Node* button_ = nullptr;  // a child
};
