/*
 * Burns the items picked in the bag for points and, once these reach a threshold, asks for an
 * award. The picks live in the package model: the bag's list adds them and calls addVirtualExp,
 * which previews their worth. smelt leads through burn to the request, and checkDropValue ends the
 * burning and sets ready_. A change of points leads through changeDropValue to delayIconAni and
 * its glow; closeAniAndReqGem then asks for the award once ready_ is set and the points suffice.
 * close drops the picks and sends the bag back to the middle.
 */
#include "module/Items/bag/QNBagSmelt.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "PanelTags.h"
#include "QNMainScene.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "hud/Panels.h"
#include "module/Items/bag/QNBagController.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAwardList.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/GlobalParam.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"

using namespace engine;
using namespace itemUse;

namespace {

enum Parts { kLayout = 50, kBar = 51, kFurnace = 53, kGlow = 54, kAwardIcon = 55 };

constexpr uint32_t kAwardItem = 320010;
constexpr int kPriority = 80;
constexpr int kCalm = 12, kBlazing = 24;  // frames a second
constexpr float kBeforeGlow = 0.22f;
constexpr GuidePointer kSmeltPointer{335, 12003}, kClosePointer{337, 12005};

bool isAnyGemPicked() {
  uint32_t n = 0, count = 0;
  // Goes through the bag with mask 0, not by the tab's mask, and ends at the null after the last
  // item.
  while (const GridItemData* item = items().getItemDataByIndexAndType(n++, PACKAGE_BAG_ITEMS, 0)) {
    if (item->hasGem() && items().checkIsInSmeltDataByIndex(item, count)) return true;
  }
  return false;
}

}  // namespace

QNBagSmelt* QNBagSmelt::get() { return hud::find<QNBagSmelt>(panelTags::kSmelt); }

// At least 1: with 0 a player without points would already have reached the threshold.
uint32_t QNBagSmelt::getBasicDropValue() { return std::max(globalParam::number("GemPoint"), 1u); }

bool QNBagSmelt::init() {
  if (!load("panelkit/ronglian.json", Fit::Window, kLayout) || QNModel::breakIf(!addParts())) return false;
  setButtons({{kClose, &QNBagSmelt::askToClose}, {kSmelt, &QNBagSmelt::smelt}});
  setText(kThreshold, "/" + std::to_string(getBasicDropValue()));
  notifications::observe(news::kSmeltPoints, {this, &QNBagSmelt::changeDropValue});
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNBagSmelt::showPoints});
  // Points from earlier may already suffice, so the award is tried for at opening too.
  changeDropValue();
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

bool QNBagSmelt::addParts() {
  Widget* holder = getWidget(kBarHolder);
  Sprite* award = QNQualityIcon::CreateIconWithQualityByID(kAwardItem, Quen::Msg::ITEM_TYPE_PROPS);
  bar_ = QNProgressBar::create();
  furnace_ = QNCommonObject::create("TT", "gameUI/ronglian");
  if (!holder || !award || !furnace_ ||
      !bar_->initLayer("gameUI/ronglian/smeltYellowExpBar.png", "gameUI/ronglian/smeltRedExpBar.png",
                       "gameUI/login/nicename_box.png")) {
    return false;
  }
  QNParts::put(holder, bar_, {.at = {182, 154}, .z = 2, .tag = kBar});
  put(kAwardSlot, award, kAwardIcon);
  furnace_->setRepeat(true);
  QNParts::put(this, furnace_, {.at = {148, 424}, .z = 5, .tag = kFurnace});
  stoke(kCalm);
  return true;
}

void QNBagSmelt::stoke(int framesPerSecond) {
  furnace_->setFps(framesPerSecond);
  furnace_->playDefaultAni(false);
}

void QNBagSmelt::update(float /*seconds*/) {
  if (kClosePointer.hasBegun()) kClosePointer.show(this, getButton(kClose));
}

// --- the points

void QNBagSmelt::showPoints() {
  const int64_t points = ownRole::number(ROLE_MELT);
  const auto picked = static_cast<int64_t>(items().getSmeltPoints());
  // With 30 points, 20 more picked and a threshold of 100, the bars stand for 30 and 50 of 100,
  // and the label says 50, in red because of the picks.
  bar_->setCurrentProgress(QNPercent::ofBar(points, getBasicDropValue()));
  bar_->setNextCurrentProgress(QNPercent::ofBar(points + picked, getBasicDropValue()));
  setText(kPoints, std::to_string(points + picked));
  setTextColor(kPoints, items().hasSmeltData() ? colors::kBrightRed : colors::kYellow);
}

void QNBagSmelt::changeDropValue() {
  showPoints();
  scheduleOnce(&QNBagSmelt::delayIconAni, kBeforeGlow);
}

void QNBagSmelt::addVirtualExp() {
  showPoints();
  // The picks count as if burnt: with a threshold of 100, 70 points and 20 picked stop here, while
  // 70 and 30 go on to the hand.
  if (ownRole::number(ROLE_MELT) + items().getSmeltPoints() < getBasicDropValue()) return;
  kSmeltPointer.showIfBegun(this, getButton(kSmelt));
}

// --- smelting

void QNBagSmelt::smelt() {
  // A second tap must not send the picks again while the first request is out.
  if (Quen::isPending(Quen::Msg::CS_MSG_SMELT)) return;
  if (!items().hasSmeltData()) return notice::show("smeltnoTips");
  // scene stays null when no picked item has a gem, and burn then runs without a question.
  QNMainScene* scene = isAnyGemPicked() ? QNMainScene::get() : nullptr;
  scene ? scene->showQryDestoryEquips({this, &QNBagSmelt::burn}, {}) : burn();
}

void QNBagSmelt::burn() {
  if (!items().hasSmeltData()) return;  // what was asked about has gone
  stoke(kBlazing);
  kSmeltPointer.takeBack(this);  // until there are new picks, or the award has come
  items().reqSmelt();
  // checkDropValue cancels this; if it does not come in time, giveUp keeps the furnace from
  // blazing on.
  scheduleOnce(&QNBagSmelt::giveUp, patience::kSeconds);
}

// Compares nothing with the threshold: it marks the burning as done, which closeAniAndReqGem waits
// for.
void QNBagSmelt::checkDropValue() {
  unschedule(&QNBagSmelt::giveUp);
  stoke(kCalm);
  ready_ = true;
}

void QNBagSmelt::giveUp() {
  stoke(kCalm);
  QNDragBetweenGrideController::renewItemPanels();  // nothing is picked any more
}

// --- the award

void QNBagSmelt::delayIconAni() {
  const Widget* slot = getWidget(kAwardSlot);
  // A glow already in the slot means that this award is under way, so further changes of points do
  // not start it again.
  if (ownRole::number(ROLE_MELT) < getBasicDropValue() || !slot || slot->getChildByTag(kGlow)) return;
  float seconds = 0;
  if (QNCommonObject* glow = QNCommonObject::create("itemframeani", "gameUI/qishengtan")) {
    glow->setFps(kCalm);
    glow->setRepeat(true);
    seconds = glow->playDefaultAni(false);
    put(kAwardSlot, glow, kGlow);
  }
  // Repeats after each play of the glow until closeAniAndReqGem unschedules itself, so the points
  // and ready_ may come in either order. Without a glow seconds is 0, and the request waits for no
  // animation.
  schedule(&QNBagSmelt::closeAniAndReqGem, seconds);
}

void QNBagSmelt::closeAniAndReqGem() {
  if (!ready_ || ownRole::number(ROLE_MELT) < getBasicDropValue()) return;
  unschedule(&QNBagSmelt::closeAniAndReqGem);
  // ready_ has to be set by another burning before the next award can be asked for.
  ready_ = false;
  Quen::JustSendTheMsg(Quen::Msg::CS_MSG_MELT_AWARDS);
  put(kAwardSlot, nullptr, kGlow);
}

void QNBagSmelt::showAward(const std::vector<QNSinleAwardItemInfo>& awards) {
  kSmeltPointer.takeBack(this);
  if (kSmeltPointer.hasBegun()) guides().setOneStepNextBegin(kSmeltPointer.step);
  removeChildByTag(kAwardList);
  if (QNAwardList* list = QNAwardList::create(awards)) list->showOn(this, kAwardList);
}

// --- leaving

void QNBagSmelt::askToClose() {
  QNMessageBox* box = items().hasSmeltData() ? QNParts::tipsBox(getParent(), say("smeltTips")) : nullptr;
  if (!box) return close();
  box->setYesNoCallback({this, &QNBagSmelt::close}, {});
  box->setYesNoButtonText(say("confirm"), say("cancel"));
}

void QNBagSmelt::close() {
  // Cleared before slideBack, which redraws the list and would otherwise mark the old picks again.
  items().clearSmeltData();
  if (QNBagController* bag = QNBagController::get()) bag->slideBack();
  kSmeltPointer.hasBegun();  // that step is over, whether it was shown or not; the bag may just have begun it
  QNPanel::close();
}
