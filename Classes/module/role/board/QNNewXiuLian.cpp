/*
 * Raises a unit's aptitude by washing, which needs an item, and three attributes by training,
 * which passes a payment check and opens at a certain aptitude. Wash answers are polled in update
 * and go through processMsg to updateXisuiData, which also starts the refresh of the training
 * data; training news come as notifications and end in upDateTrainUI. A roll is only a proposal
 * until it is saved. Two flags tell whether the aptitude and the kept values are known, and a
 * press that needs an unknown one asks the server instead of acting.
 */
#include "module/role/board/QNNewXiuLian.h"

#include <algorithm>
#include <array>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/ItemUse.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNFormat.h"
#include "module/common/widgets/QNPercent.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/QNTextReader.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/board/QNNewRoleBoard.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNMarketDialog.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace itemUse;
using namespace Quen::Msg;

namespace {

enum Parts { kItemIcon = 100, kItemHolder = 4000, kTrainPrice = 20105, kTrainCondition = 20200 };

constexpr int kFirstBarText = 20700;  // kept, rolled, cap
// The order is that of the bars: bar n shows entry n.
constexpr std::array kTrained = {ROLE_STR, ROLE_STA, ROLE_SPI};
// Compared with the shortened aptitude_, so an exact value of 19999 gives 199 and is too low,
// while 20000 gives 200 and is enough.
constexpr int64_t kAptitudeToTrain = 200;
constexpr uint32_t kTrainGold = 20;
constexpr uint32_t kTrainType = 3;

constexpr GuidePointer kWashAgain{90263, 50004};
constexpr GuidePointer kAtWash[] = {{90262, 50004}, kWashAgain, {262, 50004}};
constexpr GuidePointer kAtTrain[] = {{242, 50010}, {90242, 50010}};
constexpr GuidePointer kAtSave[] = {{243, 50012}, {90243, 50012}};
constexpr GuidePointer kWashed{263, 50006}, kSaved{244, 50014};

int64_t keptOf(EROLEATTRIBUTE attribute) { return QNTextReader::toInt(roles().getTarinCurVlaue(attribute)); }
int64_t capOf(EROLEATTRIBUTE attribute) { return QNTextReader::toInt(roles().getTrainMaxValue(attribute)); }

// What the last roll would add, until it is saved.
int64_t rolledOf(EROLEATTRIBUTE attribute) {
  const QNRoleConfig* unit = roles().getQNRoleById(roles().getCurrentInstanceId());
  if (!unit) return 0;
  const auto result = std::ranges::find(unit->lastTraining, attribute, &QNRoleConfig::TrainResult::attribute);
  return result == unit->lastTraining.end() ? 0 : result->change;
}

// With nothing kept and a cap of 0 this is true as well, so train() makes sure that the kept
// values are known before it tests the caps.
bool isAtCap(EROLEATTRIBUTE attribute) { return keptOf(attribute) >= capOf(attribute); }

std::string hundredfold(double factor) { return QNFormat::toString(factor * 100); }

}  // namespace

bool QNNewXiuLian::init() {
  if (!loadPage("panelkit/xiulian.json")) return false;
  reqServerWashValue();
  wash_ = cultivation::washAt(valueOf(ROLE_LEVEL));
  setButtons({{kWash, &QNNewXiuLian::wash}, {kTrain, &QNNewXiuLian::train}, {kSave, &QNNewXiuLian::save}});
  setNumber(kTrainCondition, kAptitudeToTrain);
  setNumber(kTrainPrice, kTrainGold);
  for (int n = 0; n < static_cast<int>(kTrained.size()); ++n) addBar(n);
  notifications::observe(news::kTrained, {this, &QNNewXiuLian::upDateTrainUI});
  notifications::observe(news::kTrainingData, {this, &QNNewXiuLian::takeTrainData});
  // A refused save changes nothing, so the values noted before it are dropped; otherwise the next
  // refresh would compare with them and report a gain.
  notifications::observe(news::kRefused + std::to_string(CS_MSG_SAVE_TRAIN),
                         {this, [this](Ref*) { beforeSaving_.reset(); }});
  notifications::observe(QNDragBetweenGrideController::kItemsChanged, {this, &QNNewXiuLian::updateXisuiUI});
  // Has update() called regularly; without it the wash answers would stay uncollected.
  scheduleUpdate();
  return true;
}

void QNNewXiuLian::leave() {
  kWashed.hide(this);
  kSaved.hide(this);
  QNBoardSide::leave();
}

void QNNewXiuLian::onExit() {
  // The gains are drawn on the board, not on this page, and would outlast it.
  if (QNNewRoleBoard* board = getBoard()) board->setUnvisibleImprove();
  QNBoardSide::onExit();
}

void QNNewXiuLian::upDateRoleBoard(const cultivation::Values& gains) {
  if (QNNewRoleBoard* board = getBoard()) board->updateImproveValue(gains);
}

// --- washing

void QNNewXiuLian::reqServerWashValue() {
  CltMsg request;
  request.mutable_msgbody()->mutable_qrywash()->set_roleid(getUnitId());
  Quen::sendMsg(request, CS_MSG_QRY_WASH);
}

// Whoever is at the highest aptitude would pay for nothing, so it must be known.
void QNNewXiuLian::wash() {
  // A second press while an answer is due is ignored, so one wash cannot be sent twice and none
  // starts from an aptitude about to change.
  if (Quen::isPending(CS_MSG_WASH) || Quen::isPending(CS_MSG_QRY_WASH)) return;
  if (!isAptitudeKnown_) return reqServerWashValue();
  const uint64_t owned = items().getItemNumById(wash_.itemId);
  if (owned == 0) {
    return hub().marketDialog->offerItem(wash_.itemId, hub().getMainScene(), true, true);
  }
  for (const GuidePointer& pointer : kAtWash) pointer.hide(this);
  if (owned == 1) guides().setIsEnd(kWashAgain.step);  // this was the last item
  reqServerWash();
}

void QNNewXiuLian::reqServerWash() {
  CltMsg request;
  WashRqst& body = *request.mutable_msgbody()->mutable_wash();
  body.set_roleid(getUnitId());
  body.set_itemnum(0);
  Quen::sendMsg(request, CS_MSG_WASH);
}

void QNNewXiuLian::update(float /*seconds*/) {
  for (const auto& answer : hub().pbController->globalRecevieList({CS_MSG_QRY_WASH, CS_MSG_WASH})) {
    processMsg(*answer);
  }
}

// A wash that has failed is answered without a value.
void QNNewXiuLian::processMsg(const CCSvrMsg& message) {
  isAptitudeKnown_ = true;
  const WashRsp& answer = message.getBody().wash();
  if (!answer.has_wash()) return updateXisuiUI();
  exactAptitude_ = answer.wash();
  // Whole division for display and for the training limit: 23456 becomes 234. The exact value is
  // kept because isFullyWashed needs the part cut off here.
  aptitude_ = exactAptitude_ / 100;
  updateXisuiData();
}

void QNNewXiuLian::updateXisuiData() {
  if (previewUnit_ != getUnitId()) {
    previewUnit_ = getUnitId();
    // Must precede upDateTrainUI below, which would otherwise show the difference between two
    // units as a gain from saving.
    beforeSaving_.reset();
    aptitude_ = exactAptitude_ = 0;  // it was another unit's; the answer brings this one's
    isAptitudeKnown_ = false;
    setText(kAptitude, "");
    // The previous unit may have been at its highest aptitude, which disables this button.
    setButtonEnabled(kWash, true);
    if (QNNewRoleBoard* board = getBoard()) board->setUnvisibleImprove();
    upDateTrainUI();
    return reqServerWashValue();
  }
  // Set before updateXisuiUI, which reads the talent for the highest aptitude, the chance and the
  // state of the button.
  talent_ = cultivation::talentOf(previewUnit_);
  updateXisuiUI();
  if (!isFullyWashed(talent_, exactAptitude_)) {
    upDateRoleBoard(previewWash(talent_, aptitude_, wash_.value));
  } else if (QNNewRoleBoard* board = getBoard()) {
    board->setUnvisibleImprove();
  }
  // A wash can lift the aptitude over the training limit, so the training half is refreshed after
  // each value received.
  updateTrainData();
}

void QNNewXiuLian::updateXisuiUI() {
  setNumber(kAptitude, aptitude_);
  setText(kHighest, "/" + hundredfold(talent_.highest));
  setText(kChance, std::to_string(getChancePercent(talent_, wash_, aptitude_)) + "%");
  const bool isAtTop = isFullyWashed(talent_, exactAptitude_);
  setText(kWashValue, hundredfold(isAtTop ? 0 : wash_.value));
  setButtonEnabled(kWash, !isAtTop);
  for (const GuidePointer& pointer : kAtWash) pointer.showWhile(!isAtTop, this, getButton(kWash));
  put(kItemHolder, QNQualityIcon::CreateIconWithQualityByID(wash_.itemId, ITEM_TYPE_PROPS), kItemIcon);
  // Reads as owned over needed: with three items the name is followed by 3/1.
  setText(kWashItem, items().getItemNameById(ITEM_TYPE_PROPS, wash_.itemId) +
                         std::to_string(items().getItemNumById(wash_.itemId)) + "/1");
  kWashed.showIfBegun(this, getButton(kClose));
}

// --- training

bool QNNewXiuLian::mayTrain() const { return aptitude_ >= kAptitudeToTrain; }

// The next roll is told as a change of what is kept, so that must be known; and a roll's answer doesn't name the unit.
void QNNewXiuLian::train() {
  // The wash query counts too, since its answer decides whether training is open at all.
  for (const int request : {CS_MSG_TRAIN, CS_MSG_SAVE_TRAIN, CS_MSG_QRY_TRAIN, CS_MSG_QRY_WASH}) {
    if (Quen::isPending(request)) return;
  }
  if (!isAptitudeKnown_) return reqServerWashValue();
  if (!mayTrain()) return notice::show("zizhiLimit");
  // This press only fetches the kept values; the player has to press again to train.
  if (!isKeptKnown_) return roles().syncTrainAttr();
  // One attribute below its cap is enough to go on.
  if (std::ranges::all_of(kTrained, isAtCap)) return notice::show("trainLimit");
  hub().payMessage->check(PAY_CULTIVATION, kTrainGold, hub().getMainScene(), {this, &QNNewXiuLian::sendTrainMessage},
                          say("Trainment"));
}

void QNNewXiuLian::sendTrainMessage() {
  // Noted before the request goes out, because the answer can't tell whose roll it was.
  roles().m_trainRoleId = getUnitId();
  roles().reqTrainning(kTrainType);
  for (const GuidePointer& pointer : kAtTrain) pointer.hide(this);
}

void QNNewXiuLian::save() {
  for (const int request : {CS_MSG_TRAIN, CS_MSG_SAVE_TRAIN, CS_MSG_QRY_TRAIN}) {
    if (Quen::isPending(request)) return;  // the roll is unseen, or kept already
  }
  // A roll that changed nothing counts like no roll.
  if (std::ranges::none_of(kTrained, rolledOf)) return notice::show("tipsPleaseTrainFirst");
  // Noted before sending, for upDateTrainUI to subtract: a value of 500 now and 512 after saving
  // shows as a gain of 12.
  beforeSaving_ = cultivation::valuesOf(getUnitId());
  // The save changes what is kept, so train() must wait for fresh values.
  isKeptKnown_ = false;
  roles().saveTrainning();
  for (const GuidePointer& pointer : kAtSave) pointer.hide(this);
  kSaved.showIfBegun(this, getButton(kClose));
}

void QNNewXiuLian::updateTrainData() {
  isKeptKnown_ = false;
  // Below the limit nothing is requested, the kept values stay unknown and the bars are drawn
  // without text.
  if (mayTrain()) return roles().syncTrainAttr();  // its answer draws the bars
  upDateTrainUI();
}

void QNNewXiuLian::takeTrainData() {
  isKeptKnown_ = true;
  upDateTrainUI();
}

void QNNewXiuLian::upDateTrainUI() {
  if (beforeSaving_) upDateRoleBoard(cultivation::valuesOf(getUnitId()) - *beforeSaving_);
  // Cleared after one use, so that later refreshes don't report the same gain again.
  beforeSaving_.reset();
  for (int n = 0; n < static_cast<int>(kTrained.size()); ++n) updateBarValue(n);
  guideThroughTraining();
}

void QNNewXiuLian::guideThroughTraining() {
  const bool isOpen = mayTrain() && !std::ranges::all_of(kTrained, isAtCap);
  const bool hasRolled = std::ranges::any_of(kTrained, rolledOf);
  for (const GuidePointer& pointer : kAtTrain) pointer.showWhile(isOpen, this, getButton(kTrain));
  for (const GuidePointer& pointer : kAtSave) pointer.showWhile(hasRolled, this, getButton(kSave));
}

void QNNewXiuLian::addBar(int n) {
  static constexpr std::array<Color3, 3> colors = {{colors::kCream, colors::kGreen, colors::kWhite}};
  QNProgressBar* bar = QNProgressBar::create();
  // If the pictures fail to load, this bar is left out; updateBarValue looks for it and passes
  // over a missing one.
  if (!bar->initLayer("gameUI/train/currentBar.png", "gameUI/train/nextBar.png", "gameUI/train/bgBar.png")) return;
  // Bars stand 71 apart, going down: n = 2 gives 234 - 142 = 92.
  QNParts::put(getLayout(), bar, {{150, 234 - 71 * static_cast<float>(n)}, QNParts::kCorner, 1, kFirstBar + n});
  for (int j = 0; j < 3; ++j) {
    QNParts::label(bar, "",
                   {.size = 20, .color = colors[static_cast<size_t>(j)], .box = {60, bar->getContentSize().height}},
                   {{60 * static_cast<float>(j), 0}, QNParts::kCorner, 3, kFirstBarText + j});
  }
  updateBarValue(n);
}

void QNNewXiuLian::updateBarValue(int n) {
  auto* bar = getLayout()->getChild<QNProgressBar>(kFirstBar + n);
  if (!bar) return;
  const EROLEATTRIBUTE attribute = kTrained[static_cast<size_t>(n)];
  const int64_t kept = keptOf(attribute);
  const int64_t rolled = rolledOf(attribute);
  const int64_t cap = mayTrain() ? capOf(attribute) : 0;
  bar->setCurrentProgress(QNPercent::ofBar(kept, cap));
  // The second bar shows where saving would lead: 120 kept and 15 rolled give 135, and a roll of
  // -5 gives 115, short of the first bar.
  bar->setNextCurrentProgress(QNPercent::ofBar(kept + rolled, cap));
  int tag = kFirstBarText;
  // A negative number brings its own sign, so -5 becomes (-5), while 0 becomes (+0). The order
  // must match the label tags, which count up from kFirstBarText.
  for (const std::string& words :
       {std::to_string(kept), (rolled < 0 ? "(" : "(+") + std::to_string(rolled) + ")", "/" + std::to_string(cap)}) {
    bar->getChild<Label>(tag++)->setText(mayTrain() ? words : "");
  }
}
