/*
 * Sets up the HUD layer and keeps it current while it is on stage. init creates the children once;
 * onEnter then connects the notifications to methods of the layer, onExit disconnects them, and
 * update handles what depends on time. Children that come and go are looked up by tag at each use
 * and may be absent, so a lookup is followed by a null check.
 */
#include "QNMenuController.h"

#include "Hub.h"
#include "News.h"
#include "QNMainScene.h"
#include "engine/base/Notifications.h"
#include "hud/Displays.h"
#include "hud/HudMenus.h"
#include "module/BangPai/QNBangPaiData.h"
#include "module/Items/grid/QNDragBetweenGrideController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/OfflineMop/QNOfflineMopData.h"
#include "module/common/hud/QNMenuItemIconCtrl.h"
#include "module/common/panel/QNLayout.h"
#include "module/common/widgets/QNObjectAutoPath.h"
#include "module/countdown/QNCountDownLayer.h"

using namespace engine;
using namespace panelTags;

namespace {

constexpr float kChatStripTime = 20;
constexpr float kUnrollTime = 0.2f;

struct Observer {
  const char* notification;
  void (QNMenuController::*call)();
};
// onEnter and onExit both walk this table, so a new row is observed and dropped again without
// further code.
constexpr Observer observers[] = {
    {news::kStaminaGift, &QNMenuController::viewGetTiliBtn},
    {news::kItemsGained, &QNMenuController::needUpdate},
    {news::kLevel, &QNMenuController::receiveUpLevelNotification},
    {news::kEquipment, &QNMenuController::newEquipImprove},
    {news::kHighestCopy, &QNMenuController::changeMaxInstanceId},
    {QNBangPaiData::kListCame, &QNMenuController::showBangpaiGuideLayer},
    {QNBangPaiData::kJoined, &QNMenuController::reqNewGuild},
    {QNBangPaiData::kOwnGuildCame, &QNMenuController::showBangPai},
};

Sprite* createFramedIcon(const std::string& frame) {
  Sprite* slot = Sprite::create("UI/common/itemFrame.png");
  Sprite* icon = Sprite::createWithFrame(frame);
  if (QNModel::breakIf(!slot || !icon)) return nullptr;
  slot->addChild(icon);
  QNLayout::setMidByAnchorPoint(icon);
  slot->setScale(0.5f);
  return slot;
}

}  // namespace

// What is missing here leaves a gap, no more: the scene needs its frame update.
bool QNMenuController::init() {
  if (!Layer::init()) return false;
  for (const char* sheet :
       {"gameUI/mainUI.plist", "gameUI/role/roleHead/roleHeadIcon.plist", "Equip.plist", "items.plist"}) {
    frames::load(sheet);
  }
  hud::addDisplays(*this);
  dragController = QNDragBetweenGrideController::create();
  addChild(dragController);
  itemIconCtrl_ = QNMenuItemIconCtrl::create();
  addChild(itemIconCtrl_);
  menus_ = HudMenus::create(*this);
  addChild(menus_);
  menus_->buildAll();
  if (hud::isInTown()) itemIconCtrl_->manageEvents();
  openGuildPK();                     // it may have begun or ended while the player was elsewhere
  if (!hud::isInTown()) MoreMenu();  // an event's display needs their place
  // The poll timer belongs to the layer, so a new HUD has to start it again for a sweep that is
  // still running.
  if (const QNOfflineMopData* sweeps = hub().getOfflineMopData(); sweeps && sweeps->isSweeping()) startReqTimer();
  scheduleUpdate();
  return true;
}

void QNMenuController::onEnter() {
  Layer::onEnter();
  // Drops the observer that onExit left behind; with the one from the table, a new level would
  // otherwise be handled twice.
  notifications::ignore(news::kLevel, this);
  for (const Observer& observer : observers) notifications::observe(observer.notification, {this, observer.call});
  scheduleOnce(&QNMenuController::enterLoginAward, 0.1f);  // what has come meanwhile is known by then
}

void QNMenuController::onExit() {
  Layer::onExit();
  // Has to run before the observe below, because the table contains news::kLevel too and would
  // take that observer away again.
  for (const Observer& observer : observers) notifications::ignore(observer.notification, this);
  // Most levels come in battles. The HUD turns to the new one when it is back.
  notifications::observe(news::kLevel,
                         {this, [this](Ref*) { scheduleOnce(&QNMenuController::receiveUpLevelNotification, 0); }});
}

void QNMenuController::update(float seconds) {
  Layer::update(seconds);
  if (Node* strip = getChildByTag(kChatStrip); strip && strip->isVisible()) {
    miniChatShownTime += seconds;
    // The time isn't set back here. Whoever shows the strip again must do so, or it vanishes in
    // the next frame.
    if (miniChatShownTime > kChatStripTime) strip->setVisible(false);
  }
  if (Node* button = getChildByTag(kCountDownButton)) {
    button->setVisible(!QNCountDownLayer::getRunningTimers().empty());
    // When the last timer has ended, an unrolled list goes at once, without rolling up.
    if (!button->isVisible()) removeDowntownLayer();
  }
}

void QNMenuController::viewGetTiliBtn() { removeChildByTag(kStaminaButton); }

// --- the countdowns

void QNMenuController::enterCountDown() {
  if (Node* open = getChildByTag(kCountDown)) {
    // Stops an unrolling that is still under way, so that the two scalings don't compete. A tap
    // during the rolling up only starts that anew, as the list keeps its tag until it is removed.
    open->stopAllActions();
    return open->runAction(actions::sequence(
        {actions::scaleTo(kUnrollTime, 0, 1), actions::call(this, &QNMenuController::removeDowntownLayer)}));
  }
  QNCountDownLayer* timers = QNCountDownLayer::create();
  if (QNModel::breakIf(!timers)) return;
  // The anchor is on the left edge, so the list grows from there to the right as its x scale goes
  // from 0 to 1.
  timers->setAnchor({0, 1});
  timers->setPlacedByAnchor(true);
  timers->setPosition(hud::getCountDownPlace());
  timers->setScaleX(0);
  addChild(timers, kHudZ - 1, kCountDown);
  timers->runAction(actions::scaleTo(kUnrollTime, 1, 1));
}

void QNMenuController::removeDowntownLayer() { removeChildByTag(kCountDown); }

// --- new things

void QNMenuController::needUpdate() {
  QNPackageModel* items = hub().packageModel.get();
  auto* flights = getChild<QNObjectAutoPath>(kItemFlights);
  // Without the child for the flights, the gained items stay in their list for a later call.
  if (!items || QNModel::breakIf(!flights)) return;
  // What has no picture is dropped too: it wouldn't have one the next time.
  for (; !items->gainedItems.empty(); items->gainedItems.pop_back()) {
    // The last one gained goes first. The reference is to the entry that pop_back drops at the end
    // of the round.
    const GridItemData& item = *items->gainedItems.back();
    const std::string icon = item.holdsItem() ? items->getItemIconIdDictById(item.kind, item.cfgId) : "";
    if (!icon.empty()) flights->addAutoPathObject(createFramedIcon(icon), static_cast<uint32_t>(item.kind), item.cfgId);
  }
}
