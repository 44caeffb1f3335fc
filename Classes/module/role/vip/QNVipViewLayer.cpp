/*
 * Shows one VIP level at a time: its privileges, its rewards and the recharge progress towards the
 * level after it. The chosen level is kept in vip(), not here: the list writes it there, and
 * update() compares it with shown_ in each frame and redraws on a difference. News from the role
 * and VIP data leads to the same redraw while the panel is registered as a listener, between
 * onEnter and onExit. A redraw first lets followRisenLevel move the choice after a level-up and
 * then has showLevel refill the labels, icons and buttons, which are built once in init and found
 * again by their tags.
 */
#include "module/role/vip/QNVipViewLayer.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNMainScene.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/lists/QNSlidingLayer.h"
#include "module/common/panel/QNLayoutConfig.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNGradualFont.h"
#include "module/common/widgets/QNFigureLayer.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/ItemType.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/vip/QNViplistView.h"

using namespace engine;

namespace {

constexpr const char* kConfig = "QNVipconfig";
constexpr int kPriority = 89;
constexpr int kZ = 500;
constexpr Size kPrivilegeArea{550, 384};
constexpr uint32_t kDailyGuide = 123;
constexpr VIP_REWARD_ENUMTYPE kDailySlots[] = {VIP_DAILY_1, VIP_DAILY_2};
constexpr VIP_REWARD_ENUMTYPE kOnceSlots[] = {VIP_ONCE_1, VIP_ONCE_2, VIP_ONCE_3};
enum SlotChildren { kIcon = 100, kFrame = 399, kName = 400, kCount = 401 };

QNParts::Place placed(int tag) { return {.z = kZ, .tag = tag}; }  // its position comes from `kConfig`

// Reads one reward slot of the level table into what a label and an icon need. The count decides
// whether the slot is filled: a count of 3 makes times the multiplication sign text followed by
// "3", while 0 leaves it empty, and makeIcon tests just that.
struct Reward {
  Reward(uint32_t level, VIP_REWARD_ENUMTYPE slot)
      : type(static_cast<int>(vip().getRewardType(level, slot))),
        id(vip().getRewardID(level, slot)),
        name(vip().getRewardName(level, slot)) {
    if (const uint32_t count = vip().getRewardCount(level, slot)) {
      times = say("Operator_Multiple") + std::to_string(count);
    }
    // Only items have a colour to look up by type and id; other rewards keep the default colour.
    if (isItem(type)) color = items().getColorById(type, id);
  }

  int type;
  uint32_t id;
  std::string name;
  std::string times;  // "" when there is no such reward
  Color3 color;
};

// Returns null for an empty slot, so callers must test the result before using it.
Sprite* makeIcon(const Reward& reward) {
  if (reward.times.empty()) return nullptr;
  if (isItem(reward.type)) return QNQualityIcon::CreateIconWithQualityByID(reward.id, reward.type);
  QNAward::loadIcons();
  return Sprite::createWithFrame(QNAward::getLook(reward.type, reward.id).icon);
}

}  // namespace

// --- building

bool QNVipViewLayer::init() {
  // The parts must exist before the layout call, which places them by tag, and the list must exist
  // before a row can be lit. A part that fails stops the rest.
  if (!addFrame() || !addButtons() || !addContent()) return false;
  QNLayoutConfig::layoutByConfig(kConfig, this);
  QNLayout::childLayerAutoScale(this);
  vip().setCurrentIndex(vip().getVipLevel());
  getChild<QNViplistView>(kList)->setCellHighlightByIndex(vip().getVipLevel());
  // Goes before showLevel, because it may change both the chosen level and the flag that decides
  // whether the daily button is enabled.
  followRisenLevel();
  showLevel();
  setTouchPriority(kPriority);
  setTouchEnabled(true);
  scheduleUpdate();
  return true;
}

bool QNVipViewLayer::addFrame() {
  frames::load("UI/Role/vipview.plist");
  Sprite* background = QNParts::picture(this, "vipbg.jpg", placed(kBackground));
  if (!background) return false;
  setContentSize(background->getContentSize());
  QNParts::add(background, QNFigureLayer::create(), {.z = 10})->setItems(QNFIGURE_BIG);
  QNParts::picture(this, "vipdirecttop.png", placed(kUpArrow));
  QNParts::picture(this, "vipdirectbuttom.png", placed(kDownArrow));
  // Only the title and the level number decide the result; a missing arrow picture does not keep
  // the panel from opening.
  return QNParts::put(this, QNGradualFont::create(QNGradualFont::kFill, "VIP", QNLabelTTF::kPlainFont, 48, 1),
                      placed(kTitle)) &&
         QNParts::put(this, QNGradualFont::create(QNGradualFont::kFill, "0", QNLabelTTF::kArtFont, 32, 1),
                      placed(kLevel));
}

bool QNVipViewLayer::addButtons() {
  constexpr const char* kPicture = "UI/common/button5.png";
  return QNParts::button(this, {"UI/common/commonClose.png"}, {this, &QNVipViewLayer::close}, placed(kClose)) &&
         QNParts::button(this, {kPicture, "", say("receivereward")}, {this, &QNVipViewLayer::takeDailyReward},
                         {.z = kZ + 1, .tag = kDailyButton}) &&
         QNParts::button(this, {kPicture, "", say("reconcereward")}, {this, &QNVipViewLayer::takeOnceReward},
                         placed(kOnceButton));
}

bool QNVipViewLayer::addContent() {
  QNSlidingLayer* privileges = QNParts::add(this, QNSlidingLayer::create(), placed(kPrivileges));
  privileges->setDisplayRec({{}, kPrivilegeArea});
  privileges->setOpensAtTop(true);
  privileges->setTouchPriority(kPriority - 1);
  // The casts give the list a single element type: the last entry is an int already, and mixed
  // with plain enumerators the type could not be deduced.
  for (const int tag : {int{kDescription}, int{kDailyHeading}, int{kFirstDailyLine}, kFirstDailyLine + 1}) {
    QNParts::label(this, "", {.size = 20}, placed(tag));
  }
  // The slots get the tags 300, 301 and 302, in the order of kOnceSlots; showLevel counts in the
  // same way. Each slot is laid out by itself once its own children are in.
  for (int i = 0; i < static_cast<int>(std::size(kOnceSlots)); ++i) {
    Node* slot = QNParts::add(this, Sprite::create(), placed(kFirstOnceSlot + i));
    QNParts::picture(slot, "UI/common/littleFrame.png", {.tag = kFrame});
    for (const int tag : {kName, kCount}) QNParts::label(slot, "", {.size = 20}, {.tag = tag});
    QNLayoutConfig::layoutByConfig(kConfig, slot);
  }
  QNProgressBar* bar = QNParts::add(this, QNProgressBar::create(), placed(kProgress));
  // Eleven rows for the levels 0 to 10, so that a row's index is its level.
  return bar->initLayer("UI/Role/viploadingcolor.png", "UI/Role/viploadingbg.png") &&
         QNParts::put(this, QNViplistView::create(QNViplistView::kLevels, QNVipData::kTopLevel + 1), placed(kList));
}

void QNVipViewLayer::onEnter() {
  QNPanel::onEnter();
  roles().addListener(this);
  vip().addListener(this);
}

void QNVipViewLayer::onExit() {
  // On leaving, the managers may be gone already, so each is tested first. While they live the
  // removal is needed, since the VIP data keeps bare pointers to its listeners.
  if (hub().getPropertyInstance()) roles().removeListener(this);
  if (hub().vipData) vip().removeListener(this);
  QNPanel::onExit();
}

// --- showing

void QNVipViewLayer::update(float /*seconds*/) {
  if (!isUpdate() && vip().getCurrentIndex() == shown_) return;
  followRisenLevel();
  showLevel();
}

// A higher level has a daily reward of its own, also today.
void QNVipViewLayer::followRisenLevel() {
  // Capped at 10 to stay within the rows of the list. With a start level of 3 and a VIP level of
  // 5, the daily reward waits again and row 5 is chosen; the next call finds 5 >= 5 and leaves the
  // player's choice alone.
  const int level = std::min(vip().getVipLevel(), QNVipData::kTopLevel);
  if (vip().getStartVipLevel() >= level) return;
  vip().setVipEveryButtonStatus(true);
  vip().setStartVipLevel(level);
  vip().setCurrentIndex(level);
  getChild<QNViplistView>(kList)->setCellHighlightByIndex(level);
}

void QNVipViewLayer::showLevel() {
  // The exchange stores the new level and yields the old one. As shown_ starts at -1, the first
  // call always counts as another level and fills the privileges; a mere data change does not
  // rebuild them.
  const bool isAnother = std::exchange(shown_, vip().getCurrentIndex()) != vip().getCurrentIndex();
  const auto level = static_cast<uint32_t>(shown_);
  getChild<QNGradualFont>(kLevel)->setString(std::to_string(level));
  getChild<Label>(kDescription)->setText(vip().getDescriptionByVipLevel(level));
  dealProgress(level);
  if (isAnother) showPrivileges(level);

  const uint32_t rewarded = std::max(level, 1u);  // level 0 tempts with those of the first
  getChild<Label>(kDailyHeading)->setText(QNFormat::text(say("vip_every_reward_des"), rewarded));
  for (int tag = kFirstDailyLine; const VIP_REWARD_ENUMTYPE slot : kDailySlots) showDailyReward(tag++, rewarded, slot);
  for (int tag = kFirstOnceSlot; const VIP_REWARD_ENUMTYPE slot : kOnceSlots) showOnceReward(tag++, rewarded, slot);
  updateButtonStatus();
}

// In whole yuan; the role and the table count hundredths.
void QNVipViewLayer::dealProgress(uint32_t level) {
  // Measures against the level after the chosen one: choosing 3 looks up 4, choosing 10 stays at
  // 10. Both divisions drop the remainder, so 12345 becomes 123.
  const uint32_t needed = vip().getMoneyByVipLevel(std::min<uint32_t>(level + 1, QNVipData::kTopLevel)) / 100;
  const uint32_t recharged = ownRole::number(ROLE_RECHARGE) / 100;
  getChild<QNProgressBar>(kProgress)->setCurrentProgress(QNPercent::ofBar(recharged, needed));
}

void QNVipViewLayer::showPrivileges(uint32_t level) {
  auto* area = getChild<QNSlidingLayer>(kPrivileges);
  // The old text has to go first, or the texts of two levels would lie in the area together.
  area->removeAllChildrenOnSlideLayer();
  area->addChildToSlideLayer(
      Label::create(vip().getVipDescribeByVipLevel(level), QNLabelTTF::kPlainFont, 20, {kPrivilegeArea.width, 0}));
  area->updateAlgin();
}

// The labels are reused for every level, so text and colour are both set even for an empty slot;
// otherwise those of the level before would stay.
void QNVipViewLayer::showDailyReward(int tag, uint32_t level, VIP_REWARD_ENUMTYPE slot) {
  const Reward reward(level, slot);
  getChild<Label>(tag)->setText(reward.name + reward.times);
  getChild<Label>(tag)->setColor(reward.color);
}

void QNVipViewLayer::showOnceReward(int tag, uint32_t level, VIP_REWARD_ENUMTYPE slot) {
  const Reward reward(level, slot);
  const Node* place = getChildByTag(tag);
  place->getChild<Label>(kName)->setText(reward.name);
  place->getChild<Label>(kCount)->setText(reward.times);
  for (const int label : {kName, kCount}) place->getChildByTag(label)->setColor(reward.color);
  // Null for an empty slot, hence the test before scaling; the null is still passed on for the
  // frame.
  Sprite* icon = makeIcon(reward);
  if (icon) icon->setScale(0.81f);
  QNParts::centre(place->getChildByTag(kFrame), icon, kIcon);
}

// --- the buttons

QNMenuItem* QNVipViewLayer::getRewardButton(int tag) const { return getChild<QNMenu>(tag)->getQNMenuItem(); }

// Rewards can be taken only while the player's own level is shown: at level 4, choosing 2 disables
// both buttons. At level 0 the daily button stays enabled but leads to the recharge, and a hint
// takes the place of the hidden second button.
void QNVipViewLayer::updateButtonStatus() {
  const bool isVip = vip().getVipLevel() > 0;
  const bool isOwnLevel = isVip && shown_ == vip().getVipLevel();
  const bool dailyWaits = isOwnLevel && vip().getVipEveryButtonStatus();
  const auto enable = [this](int tag, bool enabled) {
    getRewardButton(tag)->setEnabled(enabled);
    getRewardButton(tag)->setTextColor(enabled ? colors::kIvory : QNMenuItem::kShaded);
  };
  enable(kDailyButton, dailyWaits || !isVip);
  enable(kOnceButton, isOwnLevel && vip().getVipOnceButtonStatus());
  getRewardButton(kDailyButton)->setString(say(isVip ? "receivereward" : "vip_goto_recharge"));
  getChildByTag(kOnceButton)->setVisible(isVip);
  doGuideEveryReawrd(dailyWaits);

  // Removed on each call, so that hints do not pile up and the last one goes when the player
  // reaches level 1.
  removeChildByTag(kHint);
  if (isVip) return;
  // The box is measured within the menu, so the menu's position is added to get a point of the
  // panel: a menu at (300, 40) and a box centred on (60, 20) give (360, 60).
  const Rect box = getRewardButton(kOnceButton)->getBoundingBox();
  const Vec2 middle = getChildByTag(kOnceButton)->getPosition() + Vec2{box.midX(), box.midY()};
  QNParts::label(this, QNFormat::text(say("vip_can_get"), std::max(shown_, 1)), {.size = 32},
                 {middle, QNParts::kMiddle, kZ, kHint});
}

void QNVipViewLayer::doGuideEveryReawrd(bool on) {
  QNMenuItem* button = getRewardButton(kDailyButton);
  if (!on) return button->removeChildByTag(kPointer);
  // This runs at each redraw; a pointer that is already there is kept, so its guide does not start
  // over.
  if (button->getChildByTag(kPointer)) return;
  QNNewGuideLayer* pointer = QNParts::add(button, QNNewGuideLayer::create(), {.z = 9999, .tag = kPointer});
  if (pointer) pointer->runGuideData(kDailyGuide, button->getContentBox(), false);
}

void QNVipViewLayer::takeDailyReward() {
  // After a tap has started the closing, a second one must not open the recharge again.
  if (isClosing()) return;
  if (vip().getVipLevel() > 0) return vip().reqEveryReward();
  close();
  if (QNMainScene* scene = QNMainScene::get()) scene->openPayCharge();
}

// Needs no test of the level, since updateButtonStatus enables this button only on the own level
// and while a reward waits.
void QNVipViewLayer::takeOnceReward() { vip().reqOnceReward(); }
