/*
 * Builds a fixed-size tip for one skill id: icon, name, level and job at fixed distances from the
 * top edge, and below them a description as tall as its text needs. The texts come from the skill
 * table through `QNRolePropertyMgr` while `init` runs, so the tip doesn't follow later changes. It
 * leaves by its close button or by a touch outside its bounds, both through `menuCloseCallback`.
 */
#include "module/role/skills/SkillTips.h"

#include "Hub.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNTipsAutoSize.h"

using namespace engine;
using QNParts::kLeft;

namespace {

constexpr float kMargin = 22;

// The table may hold a number or plain text: "3" becomes the text under the key "Occupation3",
// while "5", "12" or an empty string is shown unchanged.
std::string describeJob(const std::string& job) {
  const bool isKnown = job.size() == 1 && job[0] >= '1' && job[0] <= '4';
  return isKnown ? say("Occupation" + job) : job;
}

}  // namespace

bool SkillTips::init(uint32_t skillId) {
  const Sprite* background = QNParts::picture(this, "UI/Package/TipsBG.png", {});
  if (!background) return false;
  setContentSize(background->getContentSize());
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  const auto [width, height] = getContentSize();
  QNParts::button(this, {.picture = "UI/common/commonClose.png", .pressed = "UI/common/commonCloseSelected.png"},
                  {this, &SkillTips::menuCloseCallback}, {{width - 6, height - 6}, {1, 1}, 1});

  const auto of = [skillId](ESKILLATTRIBUTE attribute) {
    return QNRolePropertyMgr::getSkillAtrribute(skillId, attribute);
  };
  Sprite* frame = QNParts::picture(this, "UI/common/itemFrame.png", {{kMargin, height - kMargin}, QNParts::kTopLeft});
  if (frame && !of(SKILL_ICON).empty()) {
    QNParts::picture(frame, of(SKILL_ICON), {QNParts::middleOf(frame), QNParts::kMiddle});
  }
  constexpr float kTextX = 150;
  // The 70 taken off the width keeps a long name clear of the close button in the top right
  // corner.
  QNParts::label(this, of(SKILL_NAME), {.size = 26, .color = colors::kOldGold, .room = width - kTextX - 70},
                 {{kTextX, height - 42}, kLeft});
  QNParts::label(this, say("SkillLevel") + std::to_string(QNRolePropertyMgr::getLvBySkillId(skillId)), {.size = 22},
                 {{kTextX, height - 82}, kLeft});
  QNParts::label(this, say("SkillType") + describeJob(of(SKILL_OCCUPATION)), {.size = 22},
                 {{kTextX, height - 116}, kLeft});
  addDescription(skillId);
  return true;
}

void SkillTips::addDescription(uint32_t skillId) {
  const Size column{getContentSize().width - 2 * kMargin, 0};
  Label* caption = Label::create(say("SkillDec"), QNLabelTTF::kPlainFont, 24, column);
  caption->setColor(colors::kOldGold);
  QNTipsAutoSize* lines = QNTipsAutoSize::create();
  lines->setPaddingMid(6);
  lines->addChildNode(caption);
  lines->addChildNode(
      Label::create(QNRolePropertyMgr::getSkillAtrribute(skillId, SKILL_TIPS), QNLabelTTF::kPlainFont, 20, column));
  lines->updateContentSize();
  QNParts::put(this, lines, {{kMargin, getContentSize().height - 142 - lines->getContentSize().height}});
}

// Returns right after closing, because removal from the parent can end the layer's life.
bool SkillTips::onTouchBegan(const Touch& touch) {
  if (isTouched(touch)) return true;
  menuCloseCallback();
  return false;
}
