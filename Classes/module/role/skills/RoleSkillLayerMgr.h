#pragma once

#include <cstdint>

#include "engine/draw/Label.h"
#include "engine/scene/Layer.h"
#include "module/role/data/QNListener.h"

class SkillBar;

// The skill page of the chosen role or pet: its ultimate skill, and on two tabs the first active or passive one, which
// yueli raises. Nothing in this edition opens it, and its server raises no skills.
class RoleSkillLayerMgr : public engine::Layer, public QNListener {
 public:
  enum Tags { kRow = 0, kTabs = 3, kYueli = 99 };

  static RoleSkillLayerMgr* create() { return engine::makeInit<RoleSkillLayerMgr>(); }
  bool init();
  void onEnter() override;
  void onExit() override;
  void update(float seconds) override;

 private:
  void addUltimateSkill();
  bool addTabs();
  void showYueli();
  void showUnit(uint64_t unit);
  void showUltimateSkill();
  void showRow();

  void menuCallBack(engine::Node* tab);
  uint32_t getSkillOf(const SkillBar* bar) const;
  void skillUpgrade(SkillBar* bar);
  void skillTip(SkillBar* bar);

  uint64_t shownUnit_ = 0;
  engine::Ptr<engine::Label> name_, tip_;  // of the ultimate skill
  engine::Ptr<engine::Sprite> icon_;
};
