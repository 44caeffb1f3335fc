/*
 * Fills a page with eighteen captioned values in two columns and with the icon and name of two
 * skills. Captions and empty value labels are laid out once from a table that pairs a caption with
 * an attribute; later refreshes rewrite the values, finding each label by the same index. A
 * refresh runs at opening, on attribute news and on a change of unit, and asks for the unit anew
 * each time.
 */
#include "module/role/board/QNNewRoleProperty.h"

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/common/panel/QNParts.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kRows = 9;
constexpr int kSkillPicture = 50000, kUltimatePicture = 50001;  // on their holders

// As on equipment, 25 is called blocking here and 26 piercing.
constexpr struct {
  const char* name;
  EROLEATTRIBUTE attribute;
} kLines[2 * kRows] = {
    {"Role_HP", ROLE_HP},   {"Role_PATK", ROLE_PATK},    {"Role_MATK", ROLE_MATK}, {"Role_HIT", ROLE_HIT},
    {"Role_CRI", ROLE_CRI}, {"Role_PNT", ROLE_BLK},      {"Role_DSR", ROLE_DSR},   {"Role_STR", ROLE_STR},
    {"Role_SPI", ROLE_SPI}, {"Role_Velocity", ROLE_DEX}, {"Role_PDEF", ROLE_PDEF}, {"Role_MDEF", ROLE_MDEF},
    {"Role_DOD", ROLE_DOD}, {"Role_TOU", ROLE_TOU},      {"Role_BLK", ROLE_PNT},   {"Role_MDSR", ROLE_MDSR},
    {"Role_STA", ROLE_STA}, {"Role_CRG", ROLE_CRG},
};

}  // namespace

bool QNNewRoleProperty::init() {
  if (!loadPage("panelkit/shuxing.json")) return false;
  frames::load("gameUI/RoleBoard/ActiveSkill.plist");
  for (int i = 0; i < 2 * kRows; ++i) {
    // The first nine lines fill the left column and the others the right one: i = 10 gives x 358
    // and, in row 1, y 565 - 35 = 530.
    const Vec2 at{i < kRows ? 74.0f : 358.0f, 565 - 35 * static_cast<float>(i % kRows)};
    QNParts::label(getLayout(), say(kLines[i].name) + say("Operator_Colon"),
                   {.color = {226, 207, 131}, .box = {120, 30}, .align = HAlign::Right},
                   {at, QNParts::kCorner, 1, kFirstName + i});
    QNParts::label(getLayout(), "", {.box = {135, 30}, .align = HAlign::Left},
                   {at + Vec2{120, 0}, QNParts::kCorner, 1, kFirstValue + i});
  }
  // Comes after the loop, since updateData fetches each value label by its tag and uses it without
  // a check.
  updateData();
  notifications::observe(news::kAttributes, {this, &QNNewRoleProperty::updateData});
  return true;
}

void QNNewRoleProperty::updateData() {
  const uint64_t unit = getUnitId();
  for (int i = 0; i < 2 * kRows; ++i) {
    getLayout()->getChild<Label>(kFirstValue + i)->setText(roles().getRoleAtributeById(unit, kLines[i].attribute));
  }
  const std::optional<Quen::QNPets> pet = getBoard() ? getBoard()->getShownPet() : std::nullopt;
  // Tables file the usual attack under the class 0 or 1.
  const uint32_t usual = roles().getSkillCfgId(unit, 0, SKILL_ACTIVE);
  showSkill(usual != 0 ? usual : roles().getSkillCfgId(unit, 1, SKILL_ACTIVE), kSkillIcon, kSkillPicture, kSkillName);
  // Without a board, pet is empty too, so roles() is asked as for the role itself.
  showSkill(pet ? pet->getJuezhaoId() : roles().getUniqueId(unit), kUltimateIcon, kUltimatePicture, kUltimateName);
}

void QNNewRoleProperty::showSkill(uint32_t skillId, int holder, int iconTag, int nameTag) {
  const auto about = [skillId](ESKILLATTRIBUTE attribute) {
    // Skill 0 means none: both texts become empty, so the name of the previous unit's skill is
    // overwritten and no frame is looked up.
    return skillId == 0 ? "" : QNRolePropertyMgr::getSkillAtrribute(skillId, attribute);
  };
  const std::string icon = about(SKILL_ICON);
  put(holder, icon.empty() ? nullptr : Sprite::createWithFrame(icon), iconTag);
  setText(nameTag, about(SKILL_NAME));
}
