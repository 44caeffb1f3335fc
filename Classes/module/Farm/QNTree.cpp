/*
 * Shows a tree whose slots hold growing fruits, and lets the player plant, water, treat and pick
 * them and raise the tree's level. The fruits and the level belong to `farm()`; `updateUI` draws
 * every slot anew from them, and the buttons send their requests through `farm()` or open a window
 * first. `selectedSlot_` ties the parts together: `tapSlot` sets it, and the watering and treating
 * buttons work on it. While a window is open, `update` switches off the buttons that it covers.
 */
#include "module/Farm/QNTree.h"

#include <algorithm>
#include <utility>

#include "Hub.h"
#include "QNPbController.h"
#include "module/Farm/QNTreeData.h"
#include "module/Farm/QNWater.h"
#include "module/armature/QNArmatureLayer.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/dialogs/QNItemInfo.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kLayout = 1000;
constexpr int kFirstBranch = 12300;  // where a slot's fruit hangs in the tree
constexpr int kCrown = 241;
constexpr int kGrowthTag = 15010;
constexpr int kCrownLightTag = 15011;
constexpr int kWindowZ = 10103;
// The row for level 3 is 1013.
constexpr uint32_t kLevelRows = 1010;  // a level's row is this plus the level
constexpr Color3 kChosen{102, 0, 50};

constexpr GuidePointer kToEmptySlot{822, 16000, false};
constexpr GuidePointer kToFruit{824, 16006, false};
constexpr GuidePointer kToDew{825, 16008, false};
constexpr GuidePointer kToFlameAsh{827, 16012, false};
constexpr GuidePointer kToClose{829, 16016, false};
constexpr GuidePointer kToPick{90822, 16010, false};

struct Treatment {
  uint32_t row;
  FruitStateType state;
  uint32_t excludedBy;  // a fruit with one of these states can't have it
  GuidePointer pointer;
};
// Each powder is excluded by both bits, so a fruit that has had one can have neither again. Dew
// excludes only itself.
constexpr uint32_t kPowders = FRUIT_STATE_FLAME_ASH | FRUIT_STATE_IMMORTAL_DUST;
// In the order of their buttons.
constexpr Treatment kTreatments[] = {{101, FRUIT_STATE_DEW, FRUIT_STATE_DEW, kToDew},
                                     {102, FRUIT_STATE_FLAME_ASH, kPowders, kToFlameAsh},
                                     {103, FRUIT_STATE_IMMORTAL_DUST, kPowders, {0, kNoTag}}};

// A slot's number is its index in the farm's array: with three fruits, slots 0 to 2 have one and
// slot 3 gives null, as does a negative slot. The pointer leads into that array, so don't keep it
// beyond a change of the fruits.
const QNFruitInfo* findFruit(int slot) {
  const std::vector<QNFruitInfo>& fruits = farm().getAllFruitInfoArray();
  return slot >= 0 && static_cast<size_t>(slot) < fruits.size() ? &fruits[static_cast<size_t>(slot)] : nullptr;
}

// The text that says which treatment the fruit has had already.
const char* refusalFor(uint32_t usedStates) {
  // The last text is also the answer for no state at all, so call this only with at least one bit
  // set.
  if (usedStates & FRUIT_STATE_DEW) return "hasUseXianlu";
  return usedStates & FRUIT_STATE_IMMORTAL_DUST ? "hasUseFuxianchen" : "hasUseLingyanhui";
}

bool isRipe(const QNFruitInfo& fruit) { return fruit.ripeAt <= QNTime::getServerTime(); }

// Both corners are converted, so the size includes the scale of the node and its parents: 100 wide
// at a scale of 0.8 gives 80. That makes boxes from different parents comparable.
Rect windowBoxOf(const Node* node) {
  const Vec2 from = node->toWindow({0, 0});
  const Vec2 to = node->toWindow({node->getContentSize().width, node->getContentSize().height});
  return {from, {to.x - from.x, to.y - from.y}};
}

}  // namespace

QNTree::QNTree() = default;
QNTree::~QNTree() = default;

bool QNTree::init() {
  fruitKinds_ = QNPbDictListController::createWithPdbAndHash("xml/farm_total.pbd");
  treeLevels_ = QNPbDictListController::createWithPdbAndHash("xml/farm_tree.pbd");
  treatments_ = QNPbDictListController::createWithPdbAndHash("xml/farm_consumption.pbd");
  // The tables are read later without a check, so the panel doesn't open unless all three are
  // there.
  if (QNModel::breakIf(!fruitKinds_ || !treeLevels_ || !treatments_)) return false;
  frames::load("items.plist");
  if (!load("panelkit/shenshu.json", Fit::Window, kLayout)) return false;
  setButtons(
      {{kClose, &QNTree::leave}, {kWater, &QNTree::water}, {kDew, kDust, &QNTree::treat}, {kUpgrade, &QNTree::upgrade}},
      -8);
  setButtons({{kFirstSlot, kFirstSlot + kSlots - 1, &QNTree::tapSlot}, {kPickAll, &QNTree::pickAll}});
  if (!setModal(80, kClose)) return false;

  addCrownLight();
  updateUI();
  kToEmptySlot.showIfBegun(this, getButton(kFirstSlot));
  scheduleUpdate();
  // What the farm holds already has been drawn above; this asks the server for the present state.
  farm().reqAllTreeInfo();
  return true;
}

void QNTree::addCrownLight() {
  auto* light = QNArmatrureLayer::create("PanelkitAni/fushiyundong0.png", "PanelkitAni/fushiyundong0.plist",
                                         "PanelkitAni/fushiyundong.ExportJson", "fushiyundong", kCrownLightTag,
                                         getWidget(kCrown));
  if (!light) return;
  light->setPosition(QNParts::middleOf(this) - Vec2{60, 0});
  light->playAni(1);
}

// The tree's buttons are asked for touches before the windows that open on it, so those under a window must rest. While
// a treatment is offered the slots and the harvest rest too: it is for the fruit in the lit slot.
void QNTree::update(float /*seconds*/) {
  const Node* window = findWindow();
  // The hint for the first fruit waits until no window is open, the first slot has a fruit and no
  // planting is on its way.
  if (!window && findFruit(0) && !Quen::isPending(CS_MSG_CREATE_NEW_FRUIT)) {
    kToFruit.showIfBegun(this, getButton(kFirstSlot));
  }
  // One more pass is needed after the window has gone: then `window` is null while `wasCovered` is
  // still true, and the buttons are switched on again. From the next frame on, the function
  // returns early.
  const bool wasCovered = std::exchange(isCovered_, window != nullptr);
  if (!isCovered_ && !wasCovered) return;
  const bool isTreating = getChildByTag(kItemPopup) != nullptr;
  const auto restIfCovered = [&](int tag) {
    QNMenu* menu = find<QNMenu>(tag);
    if (!menu) return;
    const bool isCovered = window && windowBoxOf(window).intersects(windowBoxOf(menu->getQNMenuItem()));
    // This acts on the menu; whether a slot is locked or ripe is set in `showSlot`, on the item
    // inside it.
    menu->setEnabled(!isCovered && !(isTreating && tag >= kFirstSlot));
  };
  // Relies on the tags from `kClose` to `kUpgrade` following one another; a number without a menu
  // is skipped.
  for (int tag = kClose; tag <= kUpgrade; ++tag) restIfCovered(tag);
  for (int tag = kFirstSlot; tag < kFirstSlot + kSlots; ++tag) restIfCovered(tag);
  restIfCovered(kPickAll);
}

const Node* QNTree::findWindow() const {
  for (const int tag : {kSeedList, kItemPopup, kAwards}) {
    if (const Node* window = getChildByTag(tag)) return window;
  }
  return nullptr;
}

// --- what it shows

void QNTree::updateUI() {
  // Also runs when a countdown ends, which is how a fruit turns ripe on the screen and the harvest
  // button appears.
  for (int slot = 0; slot < kSlots; ++slot) showSlot(slot);
  const bool canPick = std::ranges::any_of(farm().getAllFruitInfoArray(), isRipe);
  setShown(kPickAll, canPick);
  if (canPick) kToPick.showIfBegun(this, getButton(kPickAll));
}

void QNTree::showSlot(int slot) {
  const QNFruitInfo* fruit = findFruit(slot);
  showGrowth(slot, fruit != nullptr);
  QNMenu* menu = getMenu(kFirstSlot + slot);
  if (!menu) return;
  menu->setTouchEffectEnable(false);
  QNMenuItem* item = menu->getQNMenuItem();
  // These are made anew on each call, so the old ones must go or they would pile up. The countdown
  // is left out because `showTime` goes on using it; it is removed when the fruit is ripe or gone.
  for (const int tag : {kLock, kName, kRipeText, kWaterIcon, kTreatmentIcon}) item->removeChildByTag(tag);
  // The level is the number of open slots: at level 3, slots 0 to 2 are open and slot 3 is the
  // first locked one.
  const bool isLocked = static_cast<uint32_t>(slot) >= farm().getTreeLevel();
  const bool isSelected = slot == selectedSlot_;
  // The chosen slot stays lit when its fruit ripens: its dark texts need the light plate.
  item->setEnabled(!isLocked && (isSelected || !fruit || !isRipe(*fruit)));
  // Back to the normal look first, so that the slot chosen before loses its light.
  item->unselected();
  if (isSelected) item->selected();
  if (fruit) return showFruit(item, *fruit, isSelected);

  item->removeChildByTag(kCountDown);
  if (!isLocked) return;
  Node* lock = QNParts::picture(item, "lock.png", {{0, item->getContentSize().height / 2}, QNParts::kLeft, 1, kLock});
  // Brings the lock to a width of 38, whatever the picture's size: 76 wide is halved.
  if (lock) lock->setScale(38 / lock->getContentSize().width);
}

void QNTree::showFruit(Node* item, const QNFruitInfo& fruit, bool isSelected) {
  const float height = item->getContentSize().height;
  QNParts::label(item, fruitKinds_->getChildCCStringValueForKey(fruit.type, "fruitname"),
                 {.size = 20, .color = isSelected ? kChosen : colors::kCream, .box = {105, height}},
                 {{0, height / 2}, QNParts::kLeft, 1, kName});
  showTime(item, fruit, isSelected);
  const auto addIcon = [&](const std::string& name, float x, int tag) {
    QNParts::picture(item, "gameUI/tree/" + name + ".png", {{x, height / 2}, QNParts::kLeft, 1, tag});
  };
  // Water and dew share one place, and dew goes before water, so a fruit with both shows only the
  // dew. The powders below share the next place in the same way, with the flame ash first.
  if (fruit.state & (FRUIT_STATE_WATERED | FRUIT_STATE_DEW)) {
    addIcon(fruit.state & FRUIT_STATE_DEW ? "xianluStatus" : "waterStatus", 190, kWaterIcon);
  }
  if (fruit.state & kPowders) {
    addIcon(fruit.state & FRUIT_STATE_FLAME_ASH ? "lingyanhui" : "fuxianchen", 240, kTreatmentIcon);
  }
}

void QNTree::showTime(Node* item, const QNFruitInfo& fruit, bool isSelected) {
  const float height = item->getContentSize().height;
  if (isRipe(fruit)) {
    item->removeChildByTag(kCountDown);
    QNParts::label(item, say("canpick"),
                   {.size = 20, .color = isSelected ? kChosen : Color3{144, 255, 0}, .box = {80, height}},
                   {{100, height / 2}, QNParts::kLeft, 10, kRipeText});
    return;
  }
  // A running countdown is kept, because a new one shows nothing until the next second.
  const double hours = static_cast<double>(fruit.ripeAt - QNTime::getServerTime()) / 3600;
  // The time is in hours with a fraction: 5400 seconds to go are 1.5.
  if (auto* running = item->getChild<QNCountDownLabel>(kCountDown)) return running->setTime(hours);
  QNCountDownLabel* countDown = QNCountDownLabel::create(hours, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(item, countDown, {{100, height / 2}, QNParts::kLeft, 1, kCountDown})) return;
  countDown->setColor({60, 212, 245});
  countDown->timeEndCallback({this, &QNTree::updateUI});  // the fruit is ripe
}

void QNTree::showGrowth(int slot, bool hasFruit) {
  Widget* branch = getWidget(kFirstBranch + slot);
  if (!branch) return;
  if (!hasFruit) return branch->removeChildByTag(kGrowthTag);
  // An animation that is running already is left alone, or each `updateUI` would start it afresh.
  if (branch->getChildByTag(kGrowthTag)) return;
  put(kFirstBranch + slot, QNCommonObject::createLoop("treeAni", "gameUI/tree", 12), kGrowthTag);
}

// The fruits that are left have moved up, so the chosen slot means another one now.
void QNTree::showPickAward(const std::vector<QNSinleAwardItemInfo>& awards) {
  resetLayer();
  removeChildByTag(kAwards);
  if (QNAwardList* list = QNAwardList::create(awards)) list->showOn(this, kAwards, kWindowZ);
}

// --- planting

uint32_t QNTree::getSelectedState() const {
  // 0 stands for no chosen slot and for an empty one alike. `treat` takes it to mean that there is
  // no fruit.
  const QNFruitInfo* fruit = findFruit(selectedSlot_);
  return fruit ? fruit->state : 0;
}

void QNTree::tapSlot(int tag) {
  selectedSlot_ = tag - kFirstSlot;
  updateUI();
  kToEmptySlot.hide(this);
  // An empty slot has no state bits, so it opens the seed list just as an unwatered fruit does. A
  // tap while the list is open closes it.
  if (!(getSelectedState() & FRUIT_STATE_WATERED)) toggleSeedList();
  kToFruit.hide(this);
  kToDew.showIfBegun(this, getButton(kDew));
}

void QNTree::water() {
  if (selectedSlot_ < 0) return notice::show("Select_Fruit_Tips", this);
  if (getSelectedState() & FRUIT_STATE_WATERED) return notice::show("hasUseWater", this);
  toggleSeedList();
}

void QNTree::toggleSeedList() {
  if (getChildByTag(kSeedList)) return removeChildByTag(kSeedList);
  if (QNWater* list = QNWater::create()) list->showOn(this, kSeedList, kWindowZ);
}

// --- treating

void QNTree::treat(int tag) {
  if (Quen::isPending(CS_MSG_PICK_FRUIT)) return;  // the fruits will move up
  // The button's tag picks the entry: `kDew` gives 0, so the table needs one entry for each tag up
  // to `kDust`.
  const Treatment& treatment = kTreatments[tag - kDew];
  const uint32_t state = getSelectedState();
  // Must come before the test of the state, which is 0 without a chosen slot too and would bring
  // the wrong message.
  if (selectedSlot_ < 0) return notice::show("Select_Fruit_Tips", this);
  if (state == 0) return notice::show("nofruit", this);
  // Only the bits that stand in the way are passed on. For flame ash on a fruit with dew and
  // immortal dust, `used` is the dust alone; with the whole state, the text would speak of the
  // dew.
  if (const uint32_t used = state & treatment.excludedBy) return notice::show(refusalFor(used), this);
  const QNPbdRow* row = treatments_->getDict(treatment.row);
  if (QNModel::breakIf(!row) || getChildByTag(kItemPopup)) return;
  treatment.pointer.hide(this);
  // The slot and the state are copied when the popup opens, so the request is for the fruit that
  // was chosen then.
  QNItemInfo* popup = QNItemInfo::create(row->getUInt("item_id"), [slot = selectedSlot_, bit = treatment.state] {
    farm().reqOperateFruit(static_cast<uint32_t>(slot), bit);
  });
  if (QNModel::breakIf(!popup)) return;
  popup->setDescribe(row->getString("describe1"), row->getString("describe2"));
  popup->showOn(this, kItemPopup, kWindowZ);
}

void QNTree::guideAfterPopup() {
  kToFlameAsh.showIfBegun(this, getButton(kFlameAsh));
  kToClose.showIfBegun(this, getButton(kClose));
}

// --- the other buttons

void QNTree::upgrade() {
  if (Quen::isPending(CS_MSG_UPGRADE_TREE)) return;
  const uint32_t level = farm().getTreeLevel();
  if (level >= kSlots) return notice::show("Farmzuigaoji", this);
  // The price is in the row of the present level, not of the one to be reached: going from 3 to 4
  // reads row 1013. The check above keeps the level below `kSlots`.
  const QNPbdRow* row = treeLevels_->getDict(kLevelRows + level);
  if (QNModel::breakIf(!row)) return;
  // The upgrade is requested only in the callback handed to the payment check, not here.
  hub().payMessage->check(PAY_TREE, row->getUInt("consYBNum"), this, {this, [] { farm().upGradeTree(); }},
                          say("Farmshenshushengji"));
}

void QNTree::pickAll() {
  if (Quen::isPending(CS_MSG_PICK_FRUIT)) return;
  farm().gainAllFruit();
  kToPick.hide(this);
}

void QNTree::leave() {
  // The question comes only while nothing is planted. If its box can't be made, the panel closes
  // at once, so the player is never kept in.
  if (!farm().getAllFruitInfoArray().empty()) return close();
  if (!QNParts::questionBox(this, say("treeexit"), {this, &QNTree::close}, kLeaveBox)) close();
}
