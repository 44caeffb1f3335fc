/*
 * Shows the tower's next floor with its monster, and lets the role fight there, reset the tower or
 * take the award of the floor below. What is shown comes from the floor table and the current
 * floor; initData() draws it anew on entering and whenever one of the two observed notices
 * arrives. Prices depend on how many awards have been taken, so updateCount() can also run alone.
 * The actions just send requests, and the changes come back as news.
 */
#include "module/battle/tower/QNSkyBattleField.h"

#include <algorithm>

#include "Hub.h"
#include "News.h"
#include "QNPbController.h"
#include "engine/base/Notifications.h"
#include "engine/services/Settings.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/tower/Tower.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/time/QNTime.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/GlobalParam.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/OwnRole.h"
#include "module/role/vip/QNVipData.h"
#include "module/viewer/QNMarketDialog.h"
#include "module/viewer/QNMaskSprite.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = 80;
constexpr int kZ = 50;
constexpr int kPutTag = 1;
constexpr GuidePointer kGuide{231, 21002};

// A role that has never been here begins at the foot.
uint32_t nextFloor() { return std::max(tower::getCurTowerId(), 1u); }

// The HUD suggests sweeping offline only on a day on which the tower was climbed.
void noteTheDay() {
  const std::string today = QNTime::getDateString();
  // One write a day is enough, so later fights on the same day don't touch the settings.
  if (settings::getText("offlineguide") == today) return;
  settings::setText("offlineguide", today);
  settings::flush();
}

}  // namespace

bool QNSkyBattleField::init() {
  if (!load("panelkit/qiancengta.json", Fit::Window, kLayout, kZ)) return false;
  QNAward::loadIcons();
  floors_ = QNPTController::create("xml/heaventower.cfg");
  // The panel opens even without the table: getTowerData() then gives 0 and the fight button stays
  // off.
  QNModel::breakIf(!floors_);
  setButtons({
      {kClose, &QNSkyBattleField::close},
      {kFight, &QNSkyBattleField::fight},
      {kReset, &QNSkyBattleField::reset},
      {kAward, &QNSkyBattleField::takeAward},
  });
  put(kView,
      QNMaskSprite::create(Sprite::create("battleField/battle1000.jpg"),
                           Sprite::create("gameUI/skyBattleField/potwer.png")),
      kPutTag);
  put(kAwardIcon, Sprite::createWithFrame(QNInstanceMgr::getFrameNameByType(ITEM_TYPE_POTENTIAL)), kPutTag);
  kGuide.showIfBegun(this, getButton(kFight));
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

void QNSkyBattleField::onEnter() {
  QNPanel::onEnter();
  tower::reqLadder();
  notifications::observe(news::kTowerFloor, {this, &QNSkyBattleField::initData});
  notifications::observe(news::kAttributes, {this, &QNSkyBattleField::initData});
  vip().addListener(this);
  initData();
}

void QNSkyBattleField::onExit() {
  // The panel may leave the screen when the model or its vipData is already gone, and then there
  // is nothing to sign off from.
  if (const QNModel* model = QNGlobal::model(); model && model->vipData) vip().removeListener(this);
  // Undoes what onEnter() has set up; a notice must not reach a panel that is off the screen.
  notifications::ignoreAll(this);
  QNPanel::onExit();
}

// Ladder and records are taken, though nothing here shows them: they would pile up.
void QNSkyBattleField::update(float /*seconds*/) {
  hub().pbController->globalRecevieList({CS_MSG_TOWER_RANK_QRY, CS_MSG_TOWER_BATTLE_RECORD});
  if (isUpdate()) updateCount();
}

// --- the table

uint32_t QNSkyBattleField::getTowerData(uint32_t floor, const std::string& column) const {
  const QNTextReader* row = floors_ ? floors_->objectForKey(floor) : nullptr;
  // A missing table, or a floor without a row, reads as 0.
  return row ? row->getUInt(column) : 0;
}

QNSkyBattleField::Price QNSkyBattleField::getAwardPrice() const {
  // The count of awards taken chooses both currency and column. With floor 8 next and two taken,
  // the amount is in row 7 under "cost_quantity2"; the first currency holds while two is below
  // "HeaventowerAwardCount1".
  const uint32_t taken = vip().getSkyBattleAwardCD();
  const bool isEarly = taken < globalParam::number("HeaventowerAwardCount1");
  return {static_cast<int32_t>(globalParam::number(isEarly ? "HeaventowerAwardType1" : "HeaventowerAwardType2")),
          getTowerData(nextFloor() - 1, "cost_quantity" + std::to_string(taken))};
}

// --- what it shows

void QNSkyBattleField::initData() {
  // Past the top there is no further floor to show, so name and monster stay those of the top one,
  // while the next line turns the fight off.
  const uint32_t copyId = getTowerData(std::min(nextFloor(), kTopFloor), "CopyID");
  setButtonEnabled(kFight, nextFloor() <= kTopFloor && copyId != 0);
  setButtonEnabled(kReset, tower::canReset());
  setButtonEnabled(kAward, tower::getCurTowerId() > 1);  // the floor below has it, and its price
  setText(kFloorName, QNInstanceMgr::getComCopyAttr(copyId, COPY_NAME));
  showMonster(copyId);
  updateCount();
}

void QNSkyBattleField::showMonster(uint32_t copyId) {
  // Each piece of news leads here again, so the old figure goes first; it must also go when the
  // new floor has none to show.
  removeChildByTag(kMonster);
  const auto monsters = QNInstanceMgr::getMonsterIdsByCopyId(copyId);
  if (monsters.empty()) return;
  // The first entry stands for all monsters of the copy.
  const auto monster = tables().getMonsterDataById(monsters.begin()->first);
  if (!monster || monster->image.empty()) return;
  QNCommonObject* figure = QNCommonObject::create(monster->image, "battleObject", monster->image + "_l");
  if (!figure) figure = QNCommonObject::create(monster->image, "battleObject");  // it has only its usual frames
  if (!QNParts::put(this, figure, {{780, 400}, QNParts::kFoot, kZ, kMonster})) return;
  figure->setRepeat(true);
  figure->playDefaultAni(false);
}

void QNSkyBattleField::updateCount() {
  const Price price = getAwardPrice();
  setNumber(kAwardsLeft,
            std::max<int64_t>(0, int64_t{vip().getCDbuyCfg(VIP_TOWER_AWARD)} - vip().getSkyBattleAwardCD()));
  // Floor and award are one apart: with floor 8 next, the award is that of floor 7.
  setNumber(kAwardCount, getTowerData(nextFloor() - 1, "award_quantity"));
  setText(kAwardPrice, QNInstanceMgr::getAwardNameByType(price.currency) + std::to_string(price.amount));
}

// --- what it does

void QNSkyBattleField::fight() {
  if (Quen::isPending(CS_MSG_TOWER_RESET)) return;  // it would still be the old floor
  // A floor without a copy needs no check here, as initData() has disabled the button for it.
  tower::reqStartBattle(nextFloor(), getTowerData(nextFloor(), "CopyID"));
  noteTheDay();
  kGuide.hide(this);
}

void QNSkyBattleField::reset() { tower::askForReset(this); }

void QNSkyBattleField::takeAward() {
  if (Quen::isPending(CS_MSG_TOWER_AWARD)) return;  // the next one may cost gold
  if (!vip().ensureCounts()) return;
  if (!vip().getCanAwardSkyBattle()) return tower::showVipLimit(this, VIP_TOWER_AWARD);
  // Read after ensureCounts() has agreed, because the price rests on the count of awards taken.
  const Price price = getAwardPrice();
  if (price.currency == ITEM_TYPE_GOLD) {
    // For gold the request isn't sent here but handed over to the payment check together with the
    // price.
    return hub().payMessage->check(PAY_SKY_BATTLE_2, price.amount, this, tower::reqAward, say("pay_skybattle_award"));
  }
  // No currency but gold and copper is accepted; with another one the tap has no effect.
  if (price.currency != ITEM_TYPE_COPPER) return;
  // Copper that exactly equals the price is enough.
  if (ownRole::number(ROLE_COPPER) < price.amount) return hub().marketDialog->offerCopper(this, true, false);
  tower::reqAward();
}
