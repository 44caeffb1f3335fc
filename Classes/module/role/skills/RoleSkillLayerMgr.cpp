/*
 * Shows the skills of the current unit in roles(): a row for the first skill of the active or
 * passive tab, the ultimate skill below it, and the logged-in role's yueli. A tap on a tab only
 * notes the chosen kind in roles() and asks for an update; update then redraws from there. Within
 * it showUnit has to run before the skills are drawn, because they are looked up by shownUnit_.
 */
#include "module/role/skills/RoleSkillLayerMgr.h"

#include "Hub.h"
#include "News.h"
#include "engine/base/Notifications.h"
#include "module/common/buttons/QNRadioMenu.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/model/QNRoleModel.h"
#include "module/model/QNTextReader.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/skills/SkillBar.h"
#include "module/role/skills/SkillTips.h"

using namespace engine;

namespace {

constexpr int kFirstSlot = 0;
constexpr int kUltimateSlot = 2;
constexpr int kFirstPointerTag = 20111;  // on the main scene, by the row's tag

std::string readSkill(uint32_t skillId, ESKILLATTRIBUTE attribute) {
  // Id 0 stands for a slot without a skill; its attributes read as empty text.
  return skillId == 0 ? "" : QNRolePropertyMgr::getSkillAtrribute(skillId, attribute);
}

}  // namespace

bool RoleSkillLayerMgr::init() {
  // addTabs and showRow make sprites by frame name, so the sheets are loaded before either runs.
  for (const char* sheet :
       {"UI/RoleBoard/RoleBoard.plist", "UI/Buttons/Buttons.plist", "gameUI/RoleBoard/ActiveSkill.plist"}) {
    frames::load(sheet);
  }
  const Sprite* background = QNParts::picture(this, "UI/RoleBoard/BgDetail.png", {.z = -1});
  if (!background || !addTabs()) return false;
  setContentSize(background->getContentSize());
  QNParts::label(this, say("WardYueLi"), {.size = 32}, {{330, 475}, {1, 0}});
  QNParts::label(this, "", {.size = 32, .color = colors::kGreen}, {{340, 475}, QNParts::kCorner, 0, kYueli});
  addUltimateSkill();
  scheduleUpdate();
  return true;
}

void RoleSkillLayerMgr::addUltimateSkill() {
  constexpr Vec2 kIcon{86, 226};
  QNParts::stretched(this, "BGRoleEquip.png", {455, 276}, {{20, 28}});
  QNParts::picture(this, "UI/common/itemFrame.png", {kIcon, QNParts::kMiddle});
  // Without a picture until showUltimateSkill gives it a frame.
  icon_ = QNParts::add(this, Sprite::create(), {kIcon, QNParts::kMiddle});
  QNParts::label(this, say("Skill_Uniqued"), {.size = 22}, {{154, 248}, QNParts::kLeft});
  name_ = QNParts::label(this, "", {.size = 25, .color = colors::kOldGold}, {{154, 206}, QNParts::kLeft});
  QNParts::label(this, say("SkillDec"), {.size = 22, .color = colors::kOldGold}, {{36, 144}, QNParts::kLeft});
  tip_ = QNParts::label(this, "", {.size = 25, .box = {423, 84}, .align = HAlign::Left, .alignVertical = VAlign::Top},
                        {{36, 38}});
}

bool RoleSkillLayerMgr::addTabs() {
  std::vector<MenuItem*> tabs;
  for (const ESKILLType kind : {SKILL_ACTIVE, SKILL_PASSIVE}) {
    QNMenuItem* tab = QNMenuItem::create(
        Sprite::createWithFrame("BTNBGSkillType.png"), Sprite::createWithFrame("BTNSkillTypeSelect.png"),
        say(kind == SKILL_ACTIVE ? "Skill_Activated" : "Skill_Passive"), {this, &RoleSkillLayerMgr::menuCallBack});
    if (QNModel::breakIf(!tab)) return false;
    tab->setFontSize(48);
    // menuCallBack reads the kind back from the tag, and showUnit finds the passive tab by it.
    tab->setTag(kind);
    tabs.push_back(tab);
  }
  Quen::QNRadioMenu* menu = Quen::QNRadioMenu::createWithArray(tabs);
  menu->setInterval(8);
  menu->setPosition(0, 0);
  menu->orderMenuItemByDefault({136, 564});
  addChild(menu, 0, kTabs);
  return true;
}

void RoleSkillLayerMgr::onEnter() {
  Layer::onEnter();
  roles().addListener(this);
  notifications::observe(news::kYueli, {this, &RoleSkillLayerMgr::showYueli});
  showYueli();
  // Changes made while the layer was off the stage reached no listener, so it draws afresh.
  needUpdate();
}

void RoleSkillLayerMgr::onExit() {
  const QNModel* model = QNGlobal::model();
  // The model or its property instance may be gone by now; roles() is reached only while both
  // exist.
  if (model && model->getPropertyInstance()) roles().removeListener(this);
  notifications::ignore(news::kYueli, this);
  Layer::onExit();
}

// --- what it shows

void RoleSkillLayerMgr::update(float /*seconds*/) {
  if (!isUpdate()) return;
  // showUnit returns to the active tab, so running it at each update would undo the player's
  // choice of tab.
  if (shownUnit_ != roles().getCurrentInstanceId()) showUnit(roles().getCurrentInstanceId());
  showYueli();
  showUltimateSkill();
  showRow();
}

// Until the role's attributes have come, the login's answer knows it.
void RoleSkillLayerMgr::showYueli() {
  // This is the logged-in role's number, even when another unit is on show.
  const uint32_t yueli = roles().getQNRoleById(hub().getRoleId())
                             ? roles().getU32RoleAtributeById(hub().getRoleId(), ROLE_YUELI)
                             : hub().roleModel->getRoleData().yueli();
  getChild<Label>(kYueli)->setText(std::to_string(yueli));
}

// Only the role has passive skills.
void RoleSkillLayerMgr::showUnit(uint64_t unit) {
  shownUnit_ = unit;
  auto* tabs = getChild<Quen::QNRadioMenu>(kTabs);
  // Going back to the active tab first keeps a unit other than the role from standing on a
  // disabled passive tab.
  tabs->setHilightedIndex(SKILL_ACTIVE);
  tabs->getChild<MenuItem>(SKILL_PASSIVE)->setEnabled(unit == hub().getRoleId());
}

void RoleSkillLayerMgr::showUltimateSkill() {
  // Looked up as an active skill whichever tab is chosen. An empty slot blanks the name and the
  // tip.
  const uint32_t skill = roles().getSkillCfgId(shownUnit_, kUltimateSlot, SKILL_ACTIVE);
  icon_->setFrame(frames::find(readSkill(skill, SKILL_ICON)));
  name_->setText(readSkill(skill, SKILL_NAME));
  tip_->setText(readSkill(skill, SKILL_TIPS));
}

void RoleSkillLayerMgr::showRow() {
  // Removed first, so that a slot without a skill ends with no row. Tips opened on the old row are
  // its child and go with it.
  removeChildByTag(kRow);
  const uint32_t skill = roles().getSkillCfgId(shownUnit_, kFirstSlot, roles().currentSkillType);
  if (readSkill(skill, SKILL_ICON).empty()) return;
  SkillBar* bar = SkillBar::create(kFirstSlot, Sprite::createWithFrame(readSkill(skill, SKILL_ICON)),
                                   {this, &RoleSkillLayerMgr::skillUpgrade}, {this, &RoleSkillLayerMgr::skillTip});
  if (!QNParts::put(this, bar, {{20, 320}, QNParts::kCorner, 1, kRow})) return;
  bar->setName(readSkill(skill, SKILL_NAME));
  bar->setYueLi(QNTextReader::toUInt(readSkill(skill, SKILL_LEARN_YUELI)));
  // The next level is taken to have the next id: for skill 41 its cost is read from 42.
  bar->setNextYueLi(QNTextReader::toUInt(readSkill(skill + 1, SKILL_LEARN_YUELI)));
  bar->setCurLv(QNRolePropertyMgr::getLvBySkillId(skill));
  bar->update();
}

// --- what the player does

void RoleSkillLayerMgr::menuCallBack(Node* tab) {
  roles().currentSkillType = static_cast<ESKILLType>(tab->getTag());
  needUpdate();
}

uint32_t RoleSkillLayerMgr::getSkillOf(const SkillBar* bar) const {
  return roles().getSkillCfgId(shownUnit_, bar->getType(), roles().currentSkillType);
}

void RoleSkillLayerMgr::skillUpgrade(SkillBar* bar) {
  if (Node* scene = hub().getMainScene()) {
    // The guide step counts as done at the tap, before the check below, even when the upgrade is
    // turned down.
    QNNewGuideLayer::markDoneOn(scene);
    scene->removeChildByTag(kFirstPointerTag + bar->getTag());
  }
  if (!roles().isSkillCanUpgrade(getSkillOf(bar))) return notice::show("tipsYueLiNotEnough", this);
  roles().skillToUpgrade = getSkillOf(bar);  // this edition has no message that asks for it
}

void RoleSkillLayerMgr::skillTip(SkillBar* bar) {
  bar->removeChildByTag(SkillBar::kTips);
  SkillTips* tips = SkillTips::create(getSkillOf(bar));
  if (!tips) return;
  const Size size = tips->getContentSize();
  // Centred under the bar, with the top of the tips 10 above the bar's lower edge: a bar 600 wide
  // and tips of 400 x 200 give x = 100 and y = -190.
  QNParts::put(
      bar, tips,
      {{(bar->getContentSize().width - size.width) / 2, 10 - size.height}, QNParts::kCorner, 1, SkillBar::kTips});
}
