/*
 * Draws one bonus as a framed icon with a name and a value, and a second layer with fixed
 * explanations. The icon is set once in `init`; `setGirlPetAttribute` rewrites only the two
 * labels, so it can be called again at each new level.
 */
#include "module/BangPai/girlPet/QNGirlPetAttribute.h"

#include "Hub.h"
#include "module/BangPai/girlPet/GirlPets.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;
using namespace QNParts;

// The icon of the n-th bonus stands in the n-th row of the levels.
bool QNGirlPetAttribute::init(uint32_t index, uint32_t level) {
  Sprite* frame = picture(this, "UI/common/itemFrame.png", {.tag = kFrame});
  if (!frame) return false;
  // Index 2 reads "type_icon3" in row 3, whatever the girl's level is, so the icon never has to be
  // replaced.
  const std::string icon = girlPets::levelRow(index + 1).getString("type_icon" + std::to_string(index + 1));
  if (!icon.empty()) picture(frame, "UI/BangPai/" + icon, {middleOf(frame), kMiddle});
  const float x = frame->getContentSize().width;
  label(this, "", {22, colors::kGreen}, {{x, 53}, kCorner, 0, kName});
  label(this, "", {20}, {{x, 15}, kCorner, 0, kValue});
  // Comes last because it finds both labels by their tags.
  setGirlPetAttribute(index, level);
  return true;
}

void QNGirlPetAttribute::setGirlPetAttribute(uint32_t index, uint32_t level) {
  const std::string n = std::to_string(index + 1);
  const QNTextReader& row = girlPets::levelRow(level);
  const uint32_t attribute = row.getUInt("type_attr" + n);
  getChild<Label>(kName)->setText(QNFormat::text("%s %d%s", say("girlPetAtt" + n), level, say("Mop_level")));
  auto* value = getChild<Label>(kValue);
  // Attribute 0 means that this level has no such bonus: the name and level stay, and a value left
  // from before is cleared.
  if (attribute == 0) return value->setText("");
  value->setText(
      QNFormat::text("%s +%d", QNRolePropertyMgr::getRoleAttNameByIndex(attribute), row.getUInt("value_attr" + n)));
}

bool QNGirlPetInstruction::init() {
  const Font font{.size = 18, .box = {495, 50}, .align = HAlign::Left, .alignVertical = VAlign::Top};
  label(this, say("girlPetInstruction"), {20}, {{10, 106}});
  label(this, say("girlTips1"), font, {{75, 80}});
  label(this, say("girlTips2"), font, {{75, 30}});
  return true;
}
