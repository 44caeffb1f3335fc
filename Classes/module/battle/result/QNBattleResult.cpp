/*
 * Shows the end of a battle, either as a banner with one button or as a panel that reveals the
 * gains step by step. The panel is driven by step_: changeState() starts the current step, and its
 * end calls stepEndCallBack(), which moves on to the next. Each step must therefore report its end
 * exactly once, or the panel stalls before its buttons or skips something. The step of the units
 * runs several counters at once and ends when rolling_ is back at 0.
 */
#include "module/battle/result/QNBattleResult.h"

#include <algorithm>

#include "Hub.h"
#include "module/battle/field/QNBattleUnitInfo.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/lineup/LineUpMgr.h"
#include "module/battle/result/AwardSlot.h"
#include "module/common/panel/QNParts.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/common/widgets/QNScoreDynamicAdd.h"
#include "module/role/data/QNRolePropertyMgr.h"

using namespace engine;

namespace {

constexpr int kTitleWidget = 100;
constexpr int kCopperLabel = 20101;
constexpr int kHeadings[] = {10, 14, 15, 16};
constexpr int kFirstUnit = 300;
constexpr int kHead = 21;  // in a unit's widget, like the next two
constexpr int kExpLabel = 20100;
constexpr int kExpBar = 1001;
constexpr int kFirstDrop = 200;
constexpr size_t kMostDrops = 5;
// The tags of icon, name and count, the same within each drop's widget.
constexpr AwardSlot kDrop{25, 20199, 20200};
constexpr int kCloseCaption = 20001;
constexpr int kAgainCaption = 20111;
constexpr int kTipTag = 1003;

void playEnding(bool won) {
  hub().getAudioMgr()->stopMusic(true);
  QNAudioManager::play(won ? "soundAndriod/music/qnBattleSuccess.mp3" : "soundAndriod/music/qnBattleFail.mp3");
}

// A negative amount would become a huge number in the cast, so it counts as 0.
uint32_t gained(int32_t amount) { return static_cast<uint32_t>(std::max(0, amount)); }

Label* labelOf(const Widget* widget) {
  const auto* label = dynamic_cast<const LabelWidget*>(widget);
  return label ? label->getLabel() : nullptr;
}

// The role first.
std::vector<uint64_t> unitsOfFormation() {
  // The role is listed even if the formation lacks it, and is left out when the formation names it
  // again.
  std::vector<uint64_t> ids{hub().getRoleId()};
  for (const Quen::QNRoleFormation& unit : lineUp().getRolesOnFormation()) {
    if (unit.id != ids.front()) ids.push_back(unit.id);
  }
  return ids;
}

// Unseen until the bar comes to the new level.
QNCommonObject* addLevelUp(Widget* head) {
  QNCommonObject* effect = head ? QNCommonObject::create("resultLevelUp", "gameUI/battle") : nullptr;
  if (!effect) return nullptr;
  effect->setFps(12);
  effect->setVisible(false);
  QNParts::centre(head, effect, kNoTag, QNUIEdit::kAddedZ);
  effect->setPositionY(effect->getPosition().y - 6);
  return effect;
}

// Sideways, for a button that stands alone. Its caption may lie on it or beside it in the layout.
void moveToMiddle(Widget* button, Widget* caption, const Node* panel) {
  if (!button) return;
  // Taken from the middle of the content box, so the button's anchor doesn't matter. With a panel
  // of 960 and a button whose middle is at 700, the shift is 480 - 700 = -220.
  const float x = panel->toNode(button->toWindow({button->getContentBox().midX(), 0})).x;
  const float shift = panel->getContentSize().width / 2 - x;
  button->setPositionX(button->getPosition().x + shift);
  // A caption inside the button moves along with it and would be shifted twice.
  if (caption && caption->getParent() == button->getParent()) caption->setPositionX(caption->getPosition().x + shift);
}

}  // namespace

// --- the banner

bool QNBattleResultWinOrFail::init(bool won) {
  // Kept for onEnter(), which picks the music by it.
  won_ = won;
  if (!load(won ? "panelkit/battleWin.json" : "panelkit/battleFail.json", Fit::Parent, kLayoutTag, 2)) return false;
  const int button = won ? kWinButton : kFailButton;
  setButtons({{button, &QNBattleResultWinOrFail::menuCallBack}});
  return setModal(-120, button);
}

void QNBattleResultWinOrFail::onEnter() {
  QNPanel::onEnter();
  playEnding(won_);
}

// --- the panel

QNBattleResult* QNBattleResult::create(const std::vector<CltBattleResult>& awards) {
  return makeInit<QNBattleResult>(awards);
}

bool QNBattleResult::init(const std::vector<CltBattleResult>& awards) {
  awards_ = awards;
  if (!load("panelkit/shenglijiesuan.json", Fit::Parent, 1000, 2)) return false;
  setButtons({{kAgain, &QNBattleResult::again}, {kClose, &QNBattleResult::leave}}, 20);
  // Hidden until showButtons(), so that the steps can't be cut short by a tap on them.
  for (const int tag : {kAgain, kAgainCaption, kClose, kCloseCaption}) setShown(tag, false);
  return setModal(50, kClose);
}

void QNBattleResult::onEnter() {
  QNPanel::onEnter();
  changeState();
}

// A step that has nothing to show ends at once.
void QNBattleResult::changeState() {
  switch (step_) {
    case kTitle:
      return showTitle();
    case kCopper:
      return showCopper();
    case kUnits:
      for (const int tag : kHeadings) setShown(tag, true);
      // The drops come first, because initRoles() may end the step at once.
      initDrops();
      return initRoles();
    default:
      return showButtons();
  }
}

void QNBattleResult::stepEndCallBack() {
  // The step is raised before changeState() reads it. A step without anything to show comes back
  // here from within that call, so several steps can pass in one go.
  ++step_;
  changeState();
}

void QNBattleResult::showTitle() {
  playEnding(true);
  Widget* title = getWidget(kTitleWidget);
  if (!title) return stepEndCallBack();
  QNLayout::autoUIEffect(title, {this, &QNBattleResult::stepEndCallBack}, 0.3f);
}

void QNBattleResult::showCopper() {
  setShown(kCopperLabel, true);
  Label* label = labelOf(getWidget(kCopperLabel));
  // The amount rolls up in the label; without a counter the panel goes straight on to the units.
  QNScoreDynamicAdd* rolling = QNScoreDynamicAdd::create(gained(instances().getAwardCopper()), label);
  if (!rolling) return stepEndCallBack();
  rolling->setScoreAddEndCallBack({this, &QNBattleResult::stepEndCallBack});
  addChild(rolling);
}

void QNBattleResult::initRoles() {
  int tag = kFirstUnit;
  for (const uint64_t unitId : unitsOfFormation()) {
    // Units take the widgets 300, 301 and so on in order. A unit for which the layout has no
    // widget is left out and not counted.
    Widget* slot = getWidget(tag++);
    if (slot && addUnit(slot, unitId)) ++rolling_;
  }
  // With at least one unit rolling, the last unitDone() ends the step instead.
  if (rolling_ == 0) stepEndCallBack();
}

bool QNBattleResult::addUnit(Widget* slot, uint64_t unitId) {
  slot->setVisible(true);
  Widget* head = slot->findByTag(kHead);
  QNParts::centre(head, QNBattleUnit::makeHead(unitId), kNoTag, QNUIEdit::kAddedZ);
  // The state from before the battle, while the level below is the present one. A UnitId of 0
  // means that nothing is known of the unit, and then no rise in level is shown.
  const BattleUnitLevelInfo before = instances().getUnitLevelInfoById(unitId);
  const uint32_t level = roles().getU32RoleAtributeById(unitId, ROLE_LEVEL);
  QNCommonObject* levelUp = before.UnitId != 0 && before.Level < level ? addLevelUp(head) : nullptr;

  QNProgressBar* bar = QNProgressBar::create();
  // The head is already in place, but the unit doesn't roll: false keeps it out of rolling_, as no
  // unitDone() would follow.
  if (!bar->initLayer("gameUI/battle/expFull.png", "gameUI/battle/expEmpty.png")) return false;
  bar->setAnchor({0, 0});
  bar->setPosition(10, 10);
  slot->addChild(bar, QNUIEdit::kAddedZ, kExpBar);
  QNScoreDynamicAdd* rolling =
      QNScoreDynamicAdd::create(gained(instances().getAwardExp()), labelOf(slot->findByTag(kExpLabel)),
                                {before.UnitId, before.Level, before.Exp}, bar, levelUp);
  rolling->setScoreAddEndCallBack({this, &QNBattleResult::unitDone});
  addChild(rolling);
  return true;
}

void QNBattleResult::unitDone() {
  // With three units it goes 3, 2, 1, 0, and the slowest one moves the panel on.
  if (--rolling_ == 0) stepEndCallBack();
}

void QNBattleResult::initDrops() {
  const float room = getRoomBetween(kFirstDrop, kFirstDrop + 1);
  // Awards after the fifth are not shown. The room between the first two slots limits the names in
  // all of them.
  for (size_t i = 0; i < std::min(awards_.size(), kMostDrops); ++i) {
    kDrop.fill(getWidget(kFirstDrop + static_cast<int>(i)), awards_[i], room);
  }
}

void QNBattleResult::showButtons() {
  // Other kinds of copy, such as tower floors, get the closing button alone, moved to the middle.
  const bool canRepeat =
      QNInstanceMgr::getCopyTypeByCopyId(instances().getCurrentCopyId()) == QNInstanceMgr::kNormalCopyType;
  for (const int tag : {kAgain, kAgainCaption}) setShown(tag, canRepeat);
  for (const int tag : {kClose, kCloseCaption}) setShown(tag, true);
  if (!canRepeat) moveToMiddle(getWidget(kClose), getWidget(kCloseCaption), this);
}

void QNBattleResult::again() {
  const uint32_t copyId = instances().getCurrentCopyId();
  // Checked before leaving the instance, so that a refusal keeps the panel and its results on the
  // screen.
  if (!QNInstanceMgr::canMop(copyId)) {
    return QNLayout::playNotifyTips(say("Mop_TiliNotEnough"), this, kTipTag, colors::kGreen);
  }
  instances().exitInstance();
  instances().fight(BATTLE_COPY, copyId);
}

void QNBattleResult::leave() { instances().backToTown(); }
