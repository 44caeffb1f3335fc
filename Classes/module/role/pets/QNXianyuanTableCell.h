#pragma once

#include <string>

#include "module/common/lists/QNTableView.h"

namespace engine {
class Label;
}

// A pet as a card in a horizontal list: its picture, name and ultimate skill. One that isn't owned is greyed.
class QNXianyuanTableCell : public QNTableViewCell {
 public:
  static constexpr engine::Size kSize{265, 382};
  enum Tags { kName = 1000, kSkill = 1001, kPicture = 1002, kHolder = 1003, kStrip = 1004, kGreyCover = 1006 };

  static QNXianyuanTableCell* create() { return engine::makeInit<QNXianyuanTableCell>(); }
  bool init();

  // Without a skill's name its line stays empty.
  void updateCell(const std::string& name, const std::string& picture, const std::string& skill, bool grey);
  void setGrayLayer();
  void removeGrayLayer();
  bool isGrey() const;
  void playFeeding();  // a light rises over the picture

 private:
  engine::Node* holder_ = nullptr;  // children
  engine::Label* name_ = nullptr;
  engine::Label* skill_ = nullptr;
};
