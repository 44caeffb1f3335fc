/*
 * Builds one skill row from a background, a framed icon, an upgrade button and four labels, and
 * redraws it from plain fields. The setters for level and cost just store numbers, so `update` has
 * to follow them before the labels show anything new; `init` runs it once with the defaults. A tap
 * on either button hands the row itself to the owner's callback, which can then ask it for its
 * type.
 */
#include "module/role/skills/SkillBar.h"

#include "Hub.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;
using QNParts::kLeft;

SkillBar* SkillBar::create(int type, Sprite* icon, OnTap onUpgrade, OnTap onTip) {
  return makeInit<SkillBar>(type, icon, onUpgrade, onTip);
}

bool SkillBar::init(int type, Sprite* icon, const OnTap& onUpgrade, const OnTap& onTip) {
  const Sprite* background = QNParts::picture(this, "BGSkillBar.png", {.z = -1});
  if (!background) return false;
  setContentSize(background->getContentSize());
  type_ = type;
  topLevel_ = QNRolePropertyMgr::getMaxSkillLv();

  // Turns a callback that takes a row into one that takes a menu node. `call` is captured by copy,
  // because the taps come long after `init` and its reference parameters are gone.
  const auto withBar = [this](const OnTap& call) { return Callback<Node*>(this, [this, call](Node*) { call(this); }); };
  const auto [width, height] = getContentSize();
  const QNMenu* frame = QNParts::button(this, {.picture = "UI/common/itemFrame.png"}, withBar(onTip),
                                        {{10, height / 2}, kLeft, 0, kIconButton});
  QNMenu* upgrade = QNMenu::createWithMenuItem(Sprite::createWithFrame("BTN3.png"), Sprite::createWithFrame("BTN4.png"),
                                               say("Skill_Upgrade"), withBar(onUpgrade));
  if (QNModel::breakIf(!frame || !upgrade)) return false;
  QNParts::put(frame->getQNMenuItem(), icon, {QNParts::middleOf(frame), QNParts::kMiddle, 1});
  // `update` and `setUpgradeEnable` find the button by this tag without a null check, so it must
  // be in place before the first `update` below.
  QNParts::put(this, upgrade, {{width - 10, 10}, {1, 0}, 0, kUpgradeButton});

  constexpr float kTextX = 134;
  name_ = QNParts::label(this, "Name", {.size = 25, .color = colors::kOldGold}, {{kTextX, 106}, kLeft});
  costLabel_ = QNParts::label(this, "", {.size = 22}, {{kTextX, 42}, kLeft});
  levelLabel_ = QNParts::label(this, "", {.size = 25}, {{width - 84, 106}, QNParts::kRight});
  topLabel_ = QNParts::label(this, "", {.size = 25}, {{width - 82, 106}, kLeft});
  update();
  return true;
}

void SkillBar::setUpgradeEnable(bool enabled) {
  getChild<QNMenu>(kUpgradeButton)->getQNMenuItem()->setEnabled(enabled);
}

// Raising it is paid with the next level's price.
void SkillBar::update() {
  // A level above the cap counts as the top too, which hides the button.
  const bool isAtTop = level_ >= topLevel_;
  getChildByTag(kUpgradeButton)->setVisible(!isAtTop);
  costLabel_->setText(say("ROLE_Sophisticate") + std::to_string(nextCost_ > 0 ? nextCost_ : cost_));
  levelLabel_->setText(std::to_string(level_));
  levelLabel_->setColor(isAtTop ? colors::kBrightGreen : colors::kBrightRed);
  topLabel_->setText("/" + std::to_string(topLevel_));
}
