/*
 * Keeps a row of heads in step with their units' rage and turns a tap on a lit head into an order.
 * The row finds a head by its unit's id and hands the rage on to it. Each head goes from Charging
 * to Ready when the rage reaches the limit, and a tap takes it to Queued, empties its bar and
 * tells the battle scene above. A queued head ignores new rage until its state is reset, so the
 * row must reset it before the next update can count.
 */
#include "module/battle/field/QNBattleUnitInfo.h"

#include <algorithm>

#include "Hub.h"
#include "engine/draw/NineSlice.h"
#include "module/JsonView/QNUIEdit.h"
#include "module/battle/field/QNBattleSceneController.h"
#include "module/common/buttons/QNMenu.h"
#include "module/common/sound/QNAudioManager.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/common/widgets/QNProgressBar.h"
#include "module/model/GlobalParam.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNMaskSprite.h"

using namespace engine;

namespace {

constexpr int kRageWidget = 30497;
constexpr int kBackgroundTag = 100;
constexpr int kFirstHeadTag = 101;  // on the background
// Heads beyond the sixth are left out, which also keeps the heads' tags within 101 to 106.
constexpr int kMostHeads = 6;
constexpr float kRoomOfHead = 140;

QNBattleSceneController* sceneAbove(Node* node) {
  while (node && !dynamic_cast<QNBattleSceneController*>(node)) node = node->getParent();
  // The loop stops either at null or at a node that has passed the dynamic_cast, so the static
  // cast holds in both cases.
  return static_cast<QNBattleSceneController*>(node);
}

}  // namespace

// --- one head

QNBattleUnit* QNBattleUnit::create(uint64_t unitId, uint32_t index, uint32_t rage) {
  QNBattleUnit* head = makeInit<QNBattleUnit>(unitId, rage);
  if (head) head->setTag(kFirstHeadTag + static_cast<int>(index));
  return head;
}

uint32_t QNBattleUnit::getRageLimit() { return globalParam::number("RageLimit"); }

Sprite* QNBattleUnit::makeHead(uint64_t unitId) {
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  // The last argument is true for each unit but the player's own role. When the frame that comes
  // back can't be found, a stock head stands in.
  const std::string icon = roles().getRoleHeadIcon(0, unitId, unitId != hub().getRoleId());
  return QNMaskSprite::create(Sprite::createWithFrame(frames::find(icon) ? icon : "battleUnitHead.png"),
                              Sprite::create("gameUI/battle/roleHeadMask.png"));
}

bool QNBattleUnit::init(uint64_t unitId, uint32_t rage) {
  unitId_ = unitId;
  rageLimit_ = getRageLimit();
  // A limit of 0 would make showRage divide by zero and updateValue take an empty bar for a full
  // one.
  if (QNModel::breakIf(unitId == 0 || rageLimit_ == 0)) return false;
  QNUIEdit* layout = QNUIEdit::create("panelkit/battleUnit.json");
  QNMenu* menu =
      QNMenu::createWithMenuItem(makeHead(unitId), makeHead(unitId), "", {this, &QNBattleUnit::menuCallBack});
  if (QNModel::breakIf(!layout || !menu)) return false;
  addChild(layout, 2, kLayout);
  menu->setAnchor({0, 0});
  menu->setPosition(15, 21);
  addChild(menu, 3, kButton);
  button_ = menu->getQNMenuItem();
  setAnchor({0, 0});
  setContentSize({132, 132});

  // Without this widget rageBar_ stays null; showRage checks for that, and the head still lights
  // up and takes taps.
  if (auto* widget = dynamic_cast<LoadingBarWidget*>(layout->findUIWidgetBytag(kRageWidget))) {
    widget->setPercent(0);
    rageBar_ = QNProgressBar::createUILoadingBar(widget);
    addChild(rageBar_, 10, kRageBar);
  }
  // Comes after button_ and the bar are set, since it draws on both: even a low rage goes through
  // removeLights, which uses the button.
  updateValue(rage);
  return true;
}

// Moves the head between Charging and Ready. A queued head returns before anything is drawn, so
// its bar stays empty while the order waits.
void QNBattleUnit::updateValue(uint32_t rage) {
  if (state_ == State::Queued) return;
  showRage(rage);
  // A head that starts with full rage skips the flare and goes straight to the steady light.
  const bool isFirst = std::exchange(firstShow_, false);
  if (rage < rageLimit_) {
    state_ = State::Charging;
    return removeLights();
  }
  // A head that is lit already must not get its lights a second time.
  if (state_ == State::Ready) return;
  state_ = State::Ready;
  QNCommonObject* flare = isFirst ? nullptr : addLight("nuqiEffect1", kLightingUp);
  // With no flare to wait for, the steady light starts now; otherwise the end of the flare starts
  // it.
  if (!flare) return playNextNuQiEffect();
  flare->setPlayEndCallBack({this, &QNBattleUnit::playNextNuQiEffect});
  flare->playDefaultAni(true);
}

void QNBattleUnit::showRage(uint32_t rage) {
  // Widened to 64 bits so that the product can't overflow, and capped at the limit. With a limit
  // of 1000, a rage of 255 gives 25, 999 gives 99 and 1500 gives 100, so the bar is full only when
  // the head can light up.
  const auto percent = static_cast<int>(uint64_t{std::min(rage, rageLimit_)} * 100 / rageLimit_);
  if (rageBar_ && rageBar_->getCurrentProgress() != percent) rageBar_->setCurrentProgress(percent);
}

QNCommonObject* QNBattleUnit::addLight(const char* animation, int tag) {
  QNCommonObject* light = QNCommonObject::create(animation, "gameUI/battle");
  if (!light) return nullptr;
  const Size size = button_->getContentSize();
  light->setPosition(size.width / 2 - 2, size.height * 0.6f + 6);
  button_->addChild(light, 2, tag);
  return light;
}

void QNBattleUnit::playNextNuQiEffect() {
  // The flare's end may call this after a tap or a fall in rage has ended the Ready state, and
  // then no light may appear.
  if (state_ != State::Ready) return;
  QNAudioManager::play("soundAndriod/music/qnBigEffLightUp.mp3");
  if (QNCommonObject* light = addLight("nuqiEffect", kLit)) {
    light->setRepeat(true);
    light->playDefaultAni(false);
  }
}

void QNBattleUnit::removeLights() {
  button_->removeChildByTag(kLightingUp);
  button_->removeChildByTag(kLit);
}

// The scene is told last: it may send the order at once, and reset the head with that.
void QNBattleUnit::menuCallBack() {
  QNBattleSceneController* scene = sceneAbove(this);
  if (state_ != State::Ready || !scene || scene->isGuidePending()) return;
  state_ = State::Queued;
  // Calls showRage directly, because updateValue does nothing once the state is Queued.
  showRage(0);
  removeLights();
  scene->setBigSkillQueue(unitId_);
}

// Borrows the Queued state so that updateValue passes over later rage, and disables the button as
// well. The bar is left as it is.
void QNBattleUnit::putOut() {
  state_ = State::Queued;
  getChild<QNMenu>(kButton)->setEnabled(false);
  removeLights();
}

// --- the row

QNBattleUnitInfo* QNBattleUnitInfo::create(const Quen::Msg::BattleSynsInfo& lineUp) {
  return makeInit<QNBattleUnitInfo>(lineUp);
}

bool QNBattleUnitInfo::init(const Quen::Msg::BattleSynsInfo& lineUp) {
  const int count = std::min(lineUp.partya_size(), kMostHeads);
  Node* background = NineSlice::create("gameUI/common/commonBG.png");
  // The heads hang on this node and getHeads looks them up through it, so a plain node takes over
  // when the picture is missing.
  if (!background) background = Node::create();
  // Three heads make it 140 * 3 + 10 = 430 wide.
  background->setContentSize({kRoomOfHead * static_cast<float>(count) + 10, kRoomOfHead});
  addChild(background, 1, kBackgroundTag);
  setAnchor({0, 0});
  setContentSize(background->getContentSize());
  for (int i = 0; i < count; ++i) {
    const Quen::Msg::ActUnit& unit = lineUp.partya(i);
    QNBattleUnit* head = QNBattleUnit::create(unit.uid(), static_cast<uint32_t>(i), unit.angervalue());
    // A unit without a head leaves a gap, since the places follow the index in the line-up.
    if (!head) continue;
    head->setPosition(10 + kRoomOfHead * static_cast<float>(i), 5);
    background->addChild(head, 2);
  }
  return true;
}

// Gathers the heads afresh from the background's children on each call, so the row has no list of
// its own to keep up to date.
std::vector<QNBattleUnit*> QNBattleUnitInfo::getHeads() const {
  std::vector<QNBattleUnit*> heads;
  for (const Ptr<Node>& child : getChildByTag(kBackgroundTag)->getChildren()) {
    if (auto* head = dynamic_cast<QNBattleUnit*>(child.get())) heads.push_back(head);
  }
  return heads;
}

QNBattleUnit* QNBattleUnitInfo::getUnitNewGuideNode(uint64_t unitId) const {
  const std::vector<QNBattleUnit*> heads = getHeads();
  const auto head = std::ranges::find(heads, unitId, &QNBattleUnit::getUnitId);
  return head == heads.end() ? nullptr : *head;
}

void QNBattleUnitInfo::updateUnitNuqi(uint64_t unitId, uint32_t rage) {
  if (QNBattleUnit* head = getUnitNewGuideNode(unitId)) head->updateValue(rage);
}

void QNBattleUnitInfo::resetUnitState(uint64_t unitId) {
  if (QNBattleUnit* head = getUnitNewGuideNode(unitId)) head->resetState();
}

void QNBattleUnitInfo::putOut(uint64_t unitId) {
  QNBattleUnit* head = getUnitNewGuideNode(unitId);
  if (!head) return;
  // Must come before putOut, which sets Queued and would make this call do nothing. A head that
  // was queued already has had its bar emptied by the tap.
  head->updateValue(0);
  head->putOut();
}

bool QNBattleUnitInfo::isReady(uint64_t unitId) const {
  const QNBattleUnit* head = getUnitNewGuideNode(unitId);
  return head && head->getState() == QNBattleUnit::State::Ready;
}

void QNBattleUnitInfo::clearAllBattleUnitInfo() {
  for (QNBattleUnit* head : getHeads()) head->putOut();
}
