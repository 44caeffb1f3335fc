#pragma once

#include <cstdint>
#include <string>

#include "engine/draw/Label.h"

// A row of the skill page: a skill's icon, name and level, what the next level costs, and the button that raises it.
// After setting its values: `update`.
class SkillBar : public engine::Node {
 public:
  enum Tags { kUpgradeButton = 0, kIconButton = 1, kTips = 5 };
  using OnTap = engine::Callback<SkillBar*>;

  static SkillBar* create(int type, engine::Sprite* icon, OnTap onUpgrade, OnTap onTip);  // null without its pictures
  bool init(int type, engine::Sprite* icon, const OnTap& onUpgrade, const OnTap& onTip);

  void setName(const std::string& name) { name_->setText(name); }
  void setCurLv(uint32_t level) { level_ = level; }
  void setTopLv(uint32_t level) { topLevel_ = level; }
  void setYueLi(uint32_t cost) { cost_ = cost; }
  void setNextYueLi(uint32_t cost) { nextCost_ = cost; }  // 0: there is no next level
  void setUpgradeEnable(bool enabled);
  using Node::update;
  void update();

  int getType() const { return type_; }  // the slot whose skill it shows

 private:
  int type_ = 0;
  uint32_t level_ = 1;
  uint32_t topLevel_ = 0;
  uint32_t cost_ = 1;
  uint32_t nextCost_ = 1;
  engine::Ptr<engine::Label> name_, costLabel_, levelLabel_, topLabel_;
};
