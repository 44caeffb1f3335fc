/*
 * Collects the features that have time running and builds a button with a countdown for each on a
 * grey background. The tag of a timer links its parts: the button carries it, the countdown has it
 * with an offset, and both callbacks choose by it what to do. A countdown that ends gives way to a
 * text in the same place, while a tap opens the feature and closes the drop-down.
 */
#include "module/countdown/QNCountDownLayer.h"

#include "Hub.h"
#include "QNMainScene.h"
#include "engine/draw/Label.h"
#include "engine/draw/NineSlice.h"
#include "module/Farm/QNTreeData.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr float kButtonSize = 62;

struct Place {
  Vec2 button, label;
};
// Filled from the bottom left, then to the right, then the upper row. Positions are in the
// background's own units, before it is scaled.
constexpr Place kPlaces[] = {
    {{74, 0}, {136, 16}}, {{236, 0}, {298, 16}}, {{74, 62}, {136, 78}}, {{236, 62}, {298, 78}}};

// The countdown labels are created with hours: 5400 seconds become 1.5.
double toHours(int64_t seconds) { return static_cast<double>(seconds) / 3600; }

}  // namespace

std::vector<QNCountDownLayer::Timer> QNCountDownLayer::getRunningTimers() {
  std::vector<Timer> timers;
  if (const auto& escort = hub().escortGirlData; escort && escort->isEscorting()) {
    timers.push_back({kGirl, "GirlBtn.png", toHours(escort->getOwnSecondsLeft())});
  }

  if (const QNOfflineMopData* sweeps = hub().getOfflineMopData(); sweeps && sweeps->getHasMopResult()) {
    timers.push_back({kOfflineMop, "lixianguajiBtn.png", toHours(sweeps->getLeftTime())});
  }

  if (const QNTreeData* tree = hub().getTreeData(); tree && tree->hasFruit()) {
    timers.push_back({kTree, "shenshuBtn.png", toHours(tree->getMinRipeTime())});
  }
  return timers;
}

QNCountDownLayer* QNCountDownLayer::create(const std::vector<Timer>& timers) {
  return makeInit<QNCountDownLayer>(timers);
}

bool QNCountDownLayer::init(const std::vector<Timer>& timers) {
  frames::load("gameUI/mainUI.plist");
  NineSlice* grey = NineSlice::create("gameUI/countdown/grayBg.png");
  if (QNModel::breakIf(!grey)) return false;
  // One timer gives 236 by 62, two give 398 by 62, three or four 398 by 124.
  const Size size{timers.size() > 1 ? 398.0f : 236.0f, timers.size() > 2 ? 2 * kButtonSize : kButtonSize};
  const float rate = QNLayout::getRate();
  setAnchor({0, 0});
  // The layer itself isn't scaled, so its size has to include the rate that the background gets as
  // its scale.
  setContentSize(size * rate);
  const Size picture = grey->getOriginalSize();
  grey->setInsets({10, 10, picture.width - 22, picture.height - 22});
  grey->setPreferredSize(size);
  grey->setScale(rate);
  addChild(grey, 0, kBackground);
  background_ = grey;
  // Timers beyond the four places are left out.
  for (size_t i = 0; i < timers.size() && i < std::size(kPlaces); ++i) addTimer(timers[i], i);
  return true;
}

void QNCountDownLayer::addTimer(const Timer& timer, size_t place) {
  QNCountDownLabel* left = QNCountDownLabel::create(timer.hours, QNCountDownLabel::COUNTDOWN_HOURS);
  QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame(timer.picture), nullptr, "",
                                            {this, &QNCountDownLayer::menuCallback});
  // Both parts are checked before either is added, so no button appears without its countdown.
  if (QNModel::breakIf(!left || !menu)) return;
  left->setAnchor({0, 0});
  left->setPosition(kPlaces[place].label);
  left->setColor(colors::kYellow);
  // The tag is copied into the callback, because the timer belongs to the caller's list and may be
  // gone when the time is over.
  left->timeEndCallback({this, [this, tag = timer.tag] { endCallBack(tag); }});
  background_->addChild(left, 10, timer.tag + kLabels);

  QNMenuItem* item = menu->getQNMenuItem();
  const Size picture = item->getContentSize();
  // The callback receives the item, not the menu, so the item needs the tag too.
  item->setTag(timer.tag);
  menu->setAnchor({0, 0});
  menu->setPosition(kPlaces[place].button);
  // Brings a picture of any size to 62 by 62; one 124 wide gets a scale of 0.5.
  menu->setScale(kButtonSize / picture.width, kButtonSize / picture.height);
  menu->setTouchEffectEnable(false);
  background_->addChild(menu, 10, timer.tag);
}

void QNCountDownLayer::endCallBack(int tag) {
  constexpr uint32_t kFruitIsRipeStep = 90822;
  Node* left = background_->getChildByTag(tag + kLabels);
  if (!left) return;
  // Time may run out after the model is gone, so it is checked before use, as is the escort data
  // below.
  if (tag == kTree && hub().newGuideModel) guides().setStepIsBegin(kFruitIsRipeStep);
  if (tag == kGirl && hub().escortGirlData) escorts().escortOverReq();
  // The countdown is hidden but stays a child, as its position is still needed to place the text
  // 20 below it. The text's tag counts from 500: the tree, 2002, gets 502.
  left->setVisible(false);
  QNParts::label(background_, say(tag == kTree ? "cangain" : "Done"), {20, colors::kGreen, {80, kButtonSize}},
                 {.at = left->getPosition() - Vec2{0, 20}, .tag = kFirstDoneText + tag - kGirl});
}

void QNCountDownLayer::menuCallback(Node* button) {
  const int tag = button->getTag();
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (tag == kGirl) scene->enterGirl();
  if (tag == kOfflineMop) scene->enterOfflineMopLayer();
  if (tag == kTree) scene->openFarm();
  // Comes last, since the parent may hold the last reference to this layer. Without a scene the
  // drop-down stays open.
  removeFromParent();
}
