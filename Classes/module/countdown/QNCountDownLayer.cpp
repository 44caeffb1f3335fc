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
#include "module/common/text/Colors.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/viewer/QNCountDownLabel.h"

using namespace engine;

namespace {

constexpr float kButtonSize = 62;

struct Place {
  Vec2 button, label;
};
constexpr Place kPlaces[] = {
    {{74, 0}, {136, 16}}, {{236, 0}, {298, 16}}, {{74, 62}, {136, 78}}, {{236, 62}, {298, 78}}};

}  // namespace

std::vector<QNCountDownLayer::Timer> QNCountDownLayer::getRunningTimers() {
  std::vector<Timer> timers;
  if (const auto& escort = hub().escortGirlData; escort && escort->isEscorting()) {
    timers.push_back({kGirl, "GirlBtn.png", static_cast<double>(escort->getOwnSecondsLeft()) / 3600});
  }

  if (const QNOfflineMopData* sweeps = hub().getOfflineMopData(); sweeps && sweeps->getHasMopResult()) {
    timers.push_back({kOfflineMop, "lixianguajiBtn.png", static_cast<double>(sweeps->getLeftTime()) / 3600});
  }

  if (const QNTreeData* tree = hub().getTreeData(); tree && tree->hasFruit()) {
    timers.push_back({kTree, "shenshuBtn.png", static_cast<double>(tree->getMinRipeTime()) / 3600});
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
  const Size size{timers.size() > 1 ? 398.0f : 236.0f, timers.size() > 2 ? 2 * kButtonSize : kButtonSize};
  const float rate = QNLayout::getRate();
  setAnchor({0, 0});
  setContentSize(size * rate);
  const Size picture = grey->getOriginalSize();
  grey->setInsets({10, 10, picture.width - 22, picture.height - 22});
  grey->setPreferredSize(size);
  grey->setScale(rate);
  addChild(grey, 0, kBackground);
  background_ = grey;
  for (size_t i = 0; i < timers.size() && i < std::size(kPlaces); ++i) addTimer(timers[i], i);
  return true;
}

void QNCountDownLayer::addTimer(const Timer& timer, size_t place) {
  QNCountDownLabel* left = QNCountDownLabel::create(timer.hours, QNCountDownLabel::COUNTDOWN_HOURS);
  QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame(timer.picture), nullptr, "",
                                            {this, &QNCountDownLayer::menuCallback});
  if (QNModel::breakIf(!left || !menu)) return;
  left->setAnchor({0, 0});
  left->setPosition(kPlaces[place].label);
  left->setColor(colors::kYellow);
  left->timeEndCallback({this, [this, tag = timer.tag] { endCallBack(tag); }});
  background_->addChild(left, 10, timer.tag + kLabels);

  QNMenuItem* item = menu->getQNMenuItem();
  const Size picture = item->getContentSize();
  item->setTag(timer.tag);
  menu->setAnchor({0, 0});
  menu->setPosition(kPlaces[place].button);
  menu->setScale(kButtonSize / picture.width, kButtonSize / picture.height);
  menu->setTouchEffectEnable(false);
  background_->addChild(menu, 10, timer.tag);
}

void QNCountDownLayer::endCallBack(int tag) {
  const QNModel* model = QNGlobal::model();
  Node* left = background_->getChildByTag(tag + kLabels);
  if (!left) return;
  if (tag == kTree && model->newGuideModel) model->newGuideModel->setStepIsBegin(90822);
  if (tag == kGirl && model->escortGirlData) model->escortGirlData->escortOverReq();
  left->setVisible(false);
  Label* done = Label::create(model->getString(tag == kTree ? "cangain" : "Done"), QNLabelTTF::kPlainFont, 20, {80, 62},
                              HAlign::Center, VAlign::Center);
  done->setColor(colors::kGreen);
  done->setAnchor({0, 0});
  done->setPosition(left->getPosition() - Vec2{0, 20});
  background_->addChild(done, 0, kFirstDoneText + tag - kGirl);
}

void QNCountDownLayer::menuCallback(Node* button) {
  const int tag = button->getTag();
  QNMainScene* scene = QNMainScene::get();
  if (!scene) return;
  if (tag == kGirl) scene->enterGirl();
  if (tag == kOfflineMop) scene->enterOfflineMopLayer();
  if (tag == kTree) scene->openFarm();
  removeFromParent();
}
