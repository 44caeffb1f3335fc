/*
 * Runs the tower as a scene in which the role's figure goes from floor to floor. A tap starts
 * runOn(), and arrive() then asks for either a battle or the record of a floor won before. The
 * record comes in through update(), and showRecord() shows its gains and sends the figure on or
 * waits for the next five floors. underWay_ is set from the start of a run until showFloors()
 * redraws, and blocks further taps meanwhile. showFloors() takes the floor from the tower's data
 * again, so it also brings a run without an answer to its end.
 */
#include "module/battle/tower/QNSkyBattle.h"

#include <algorithm>

#include "Hub.h"
#include "MessageDelivery.h"
#include "QNPbController.h"
#include "engine/scene/Director.h"
#include "module/battle/tower/Tower.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNShortText.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNPbDictListController.h"
#include "module/model/QNRoleModel.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = 80;
constexpr uint32_t kFloorsShown = 5;
constexpr uint32_t kTopFloor = 70;
constexpr int kClimbersShown = 3;
constexpr float kRunTime = 1;
constexpr float kRedrawDelay = 4;  // also how long it waits for a record
constexpr float kScales[kFloorsShown] = {0.95f, 0.9f, 0.85f, 0.8f, 0.75f};

// Floors count from 1: floor 5 has the tag 205, and floor 6 begins again at 201.
int tagOf(uint32_t floor) { return QNSkyBattle::kFirstFloor + static_cast<int>((floor - 1) % kFloorsShown); }
// The foot, one tag below the first floor, has no entry in the table and keeps full size.
float scaleOf(int tag) { return tag < QNSkyBattle::kFirstFloor ? 1 : kScales[tag - QNSkyBattle::kFirstFloor]; }

uint32_t copyOf(uint32_t floor) {
  const QNPbDictListController* floors = QNPbDictListController::getPbdInCache("xml/heaventower.pbd");
  return QNModel::breakIf(!floors) ? 0 : floors->getChildUintValueForKey(floor, "CopyID");
}

// The best floor is the top one and no current floor is left; after a reset the first part alone
// would still hold.
bool isClimbed() { return tower::getMaxTowerId() == kTopFloor && tower::getCurTowerId() == 0; }

}  // namespace

bool QNSkyBattle::init() {
  if (!load("panelkit/skybattle.json", Fit::Scene)) return false;
  setButtons({{kClose, &QNSkyBattle::leave}, {kReset, &QNSkyBattle::reset}});
  const std::string figure = hub().roleModel->getPicName();
  runner_ =
      QNParts::add(this, QNCommonObject::create(figure, "role", figure + "_right"), {{}, QNParts::kFoot, 1, kRunner});
  // The other methods use the figure without asking whether it is there, so a panel without one
  // must not come into being.
  if (!runner_) return false;
  runner_->setRepeat(true);
  runner_->playDefaultAni(false);
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

void QNSkyBattle::onEnter() {
  QNPanel::onEnter();
  tower::reqLadder();
  showFloors();
  if (isClimbed()) notice::show("skybattle_max", this);
}

// No main scene is there to bring the role's news to its managers.
void QNSkyBattle::update(float /*seconds*/) {
  messageDelivery::deliver(hub());
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_TOWER_RANK_QRY, CS_MSG_TOWER_BATTLE_RECORD})) {
    const SvrMsgBody& body = message->getBody();
    if (body.has_qrytowerrankinforsp()) showLadder(body.qrytowerrankinforsp());
    // A record that arrives after the redraw belongs to no run any more and is dropped.
    if (body.has_batrec() && underWay_) showRecord(body.batrec());
  }
  setButtonEnabled(kReset, tower::canReset());
  // Follows a change such as a reset while the figure stands. Both sides begin at 1; a bare 0
  // would differ from floor_ and redraw in each frame.
  if (!underWay_ && floor_ != std::max(tower::getCurTowerId(), 1u)) showFloors();
}

// --- what it shows

void QNSkyBattle::showFloors() {
  // It may be called directly while a delayed call is still waiting, which would redraw a second
  // time.
  unschedule(&QNSkyBattle::showFloors);
  underWay_ = false;
  floor_ = std::max(tower::getCurTowerId(), 1u);
  // Floor 8 gives 8 - 7 % 5 = 6, so floors 6 to 10 are shown.
  const uint32_t lowest = floor_ - (floor_ - 1) % kFloorsShown;
  for (int i = 0; i < static_cast<int>(kFloorsShown); ++i) {
    if (Widget* floor = getWidget(kFirstFloor + i)) floor->setScale(kScales[i]);
    setNumber(kFirstFloorNumber + i, int64_t{lowest} + i);
  }
  // The figure waits one place below its next floor: for floor 8 on 202, for floor 6 on the foot.
  const int below = tagOf(floor_) - 1;
  // A run still going would pull the figure away from its new place.
  runner_->stopActionByTag(kRunner);
  runner_->setPosition(placeOf(below));
  runner_->setScale(scaleOf(below));
}

void QNSkyBattle::showLadder(const TowerRankInfo& ladder) {
  for (int i = 0; i < kClimbersShown; ++i) {
    const bool taken = i < ladder.targets_size();
    setText(kFirstClimber + i, taken ? QNShortText::name(ladder.targets(i).nick()) : "");
    setText(kFirstClimberFloor + i, taken ? std::to_string(ladder.targets(i).maxfloor()) : "");
  }
}

void QNSkyBattle::showRecord(const BattleRecord& record) {
  std::string text;
  const auto add = [&text](int type, uint32_t id, int32_t count) {
    if (count > 0) text += QNAward::getLook(type, id).name + " +" + std::to_string(count) + "  ";
  };
  add(ITEM_TYPE_EXP, 0, record.exp());
  add(ITEM_TYPE_COPPER, 0, record.gold());
  add(ITEM_TYPE_YUELI, 0, record.yueli());
  for (const SingleAwardItem& item : record.awarditems()) add(item.type(), item.itemcfgid(), item.count());
  removeChildByTag(kAwardTip);
  QNLayout::playNotifyTips(text, this, kAwardTip, {255, 248, 140});

  // The test uses the floor just done. After floor 4 the figure runs on to 5; after 5 it waits for
  // the next five. Floor 70 ends a group too, so there is no run to 71.
  if (floor_++ % kFloorsShown == 0) return scheduleOnce(&QNSkyBattle::showFloors, kRedrawDelay);
  runOn();
}

Vec2 QNSkyBattle::placeOf(int tag) const {
  const Widget* widget = getWidget(tag);
  return widget ? toNode(widget->toWindow({0, 0})) : Vec2{};
}

// --- what it does

bool QNSkyBattle::onTouchBegan(const Touch& /*touch*/) {
  if (isClimbed()) notice::show("skybattle_max", this);
  if (!isClimbed() && !underWay_) runOn();
  return true;
}

void QNSkyBattle::runOn() {
  // Stops the redraw that arrive() has set, which would otherwise break into this run.
  unschedule(&QNSkyBattle::showFloors);
  underWay_ = true;
  const int tag = tagOf(floor_);
  runner_->setFlipX(tag % 2 == 1);
  Action* run = actions::together({actions::moveTo(kRunTime, placeOf(tag)), actions::scaleTo(kRunTime, scaleOf(tag))});
  runner_->runAction(actions::sequence({run, actions::call(this, &QNSkyBattle::arrive)}), kRunner);
}

void QNSkyBattle::arrive() {
  // Set before asking, so that the scene becomes usable again after four seconds if no record
  // comes or the floor has no copy.
  scheduleOnce(&QNSkyBattle::showFloors, kRedrawDelay);
  if (floor_ <= tower::getMaxTowerId()) return tower::reqGetBattleResult(floor_);
  if (const uint32_t copyId = copyOf(floor_)) tower::reqStartBattle(floor_, copyId);
}

void QNSkyBattle::reset() { tower::askForReset(this); }
void QNSkyBattle::leave() { Director::get().popScene(); }
