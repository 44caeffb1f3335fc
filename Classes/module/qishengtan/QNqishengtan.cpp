/*
 * Runs the altar's panel as a cycle of states in table_: a prayer leads from Empty through Dealing
 * to Dealt, a pick through Picking to Picked, and closing the result back to Empty. The cards and
 * the free prayers live in altar(); the panel only reads them, and shuaxinUI draws everything from
 * them and table_. Taps merely send requests. The answers are stored by altar() first and then
 * reach upDateData, upDateUIafterCareRoll or showResult, which move the state on.
 */
#include "module/qishengtan/QNqishengtan.h"

#include <algorithm>

#include "Hub.h"
#include "QNMessageBox.h"
#include "QNPbController.h"
#include "module/Items/inventory/QNPackageModel.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/Patience.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNCommonObject.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/newGuide/GuidePointer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/qishengtan/QNqishengtanData.h"
#include "module/role/data/OwnRole.h"

using namespace engine;

namespace {

constexpr int kLayout = 40000;
constexpr int kCopper = 20001;
constexpr int kPrice = 20003;
constexpr int kLoginDays = 20005;
constexpr int kFreePrayers = 20007;
constexpr int kWhilePaid[] = {20002, kPrice, 20342};
constexpr int kWhileFree[] = {20004, kLoginDays, 20006, kFreePrayers};
constexpr int kCards = QNqishengtanData::kCards;
constexpr int kDealTag = 10;
constexpr const char* kEffects = "gameUI/qishengtan";
constexpr GuidePointer kPrayGuide{911, 50000};
constexpr GuidePointer kPickGuide{912, 50002};

}  // namespace

bool QNqishengtan::init() {
  QNAward::loadIcons();
  if (!load("panelkit/qishengtan.json", Fit::Window, kLayout)) return false;
  setButtons({{kClose, &QNqishengtan::close},
              {kPray, &QNqishengtan::menuQidaoback},
              {kFirstCard, kFirstCard + kCards - 1, &QNqishengtan::menuCallBack}});
  if (!setModal(89, kClose) || QNModel::breakIf(!getMenu(kPray))) return false;
  // Draws at once with an empty table; cards that still wait for a pick appear when the answer to
  // the next request reaches upDateData.
  shuaxinUI();
  altar().reqchaxun();
  kPrayGuide.showIfBegun(this, getButton(kPray));
  return true;
}

// --- what it shows

void QNqishengtan::upDateData() {
  if (table_ == Table::Picking) return;  // what was asked before the pick frees no card for another
  // Cards left from an earlier visit put the table straight into Dealt, so they must be picked
  // before another prayer.
  table_ = altar().getCards().empty() ? Table::Empty : Table::Dealt;
  shuaxinUI();
}

void QNqishengtan::shuaxinUI() {
  const uint32_t free = altar().getFreePrayers();
  setNumber(kLoginDays, std::max(guides().getLoinDays(), 0));
  setNumber(kFreePrayers, free);
  setText(kPrice, tables().getGlobalValue("RandomAwardCost"));
  setNumber(kCopper, ownRole::number(ROLE_COPPER));
  // The two groups exclude each other: with one free prayer left the first is hidden and the
  // second shown, with none it is the reverse.
  for (const int tag : kWhilePaid) setShown(tag, free == 0);
  for (const int tag : kWhileFree) setShown(tag, free > 0);
  setItemInfoVisible(table_ != Table::Empty && table_ != Table::Dealing);
  for (size_t i = 0; i < kCards; ++i) showCard(i);
}

// The cards' names, and what the layout has around them.
void QNqishengtan::setItemInfoVisible(bool visible) {
  // The range is 20011 to 20016: the first three are the names, one for each card, and the rest is
  // shown and hidden along with them.
  for (int tag = kFirstName; tag <= kLastInfo; ++tag) setShown(tag, visible);
}

void QNqishengtan::showCard(size_t index) {
  const int offset = static_cast<int>(index);
  // A slot beyond the stored cards is hidden, so two cards leave the third button out.
  const bool isThere = table_ != Table::Empty && index < altar().getCards().size();
  const bool showsFace = isThere && table_ != Table::Dealing;
  setShown(kFirstCard + offset, isThere);
  setText(kFirstName + offset, "");
  Node* button = getButton(kFirstCard + offset);
  if (!button) return;
  // Every redraw adds these two again, so the old ones must go first or they would pile up. The
  // light of the deal has a tag of its own and keeps playing.
  button->removeChildByTag(kIcon);
  button->removeChildByTag(kLight);
  if (!showsFace) return;

  const MyAwardItem& card = altar().getCards()[index];
  setText(kFirstName + offset, QNAward::getLook(card.type(), card.itemcfgid()).name,
          getRoomBetween(kFirstName, kFirstName + 1));
  setTextColor(kFirstName + offset, items().getColorById(card.type(), card.itemcfgid()));
  const Vec2 middle = QNParts::middleOf(button);
  QNParts::put(button, QNCommonObject::createLoop("itemframeani", kEffects, 12),
               {middle, QNParts::kMiddle, 100, kLight});
  QNParts::put(button, QNAward::createIcon(card.type(), card.itemcfgid()), {middle, QNParts::kMiddle, 1000, kIcon});
}

// --- a prayer

void QNqishengtan::menuQidaoback() {
  if (table_ != Table::Empty) return notice::show("qishengtanTips", this);
  // Until both are answered, neither the price nor whether cards lie here is known.
  if (Quen::isPending(Quen::Msg::CS_MSG_CARD_ROLL_INFO) || Quen::isPending(Quen::Msg::CS_MSG_CARD_ROLL_AWARD_INFO))
    return;
  // The table stays Empty until the answer comes; the pending check above is what stops a second
  // tap from praying twice.
  altar().reqPray();
  kPrayGuide.hide(this);
  kPickGuide.showIfBegun(this, getButton(kFirstCard + 1));
}

void QNqishengtan::upDateUIafterCareRoll() {
  // Must be set before drawing: showCard reads it to show the buttons without faces or names.
  table_ = Table::Dealing;
  shuaxinUI();
  showAni();
}

// The cards show their faces when the light has ended, or at once when its animation is missing.
void QNqishengtan::showAni() {
  float seconds = 0;
  for (int tag = kFirstCard; tag < kFirstCard + kCards; ++tag) {
    Node* button = getButton(tag);
    QNCommonObject* light = button ? QNCommonObject::create("upAni", kEffects) : nullptr;
    if (!light) continue;
    const Size card = button->getContentSize();
    // On a card of 100 by 150 the light is placed at (50, 178), which is 28 beyond the card's
    // height.
    QNParts::put(button, light, {{card.width / 2, card.height + 28}, {0.5f, 1}, 10, kDealTag});
    light->setFps(12);
    seconds = light->playDefaultAni(true);
  }
  scheduleOnce(&QNqishengtan::endDeal, seconds);
}

void QNqishengtan::endDeal() {
  // Another answer may have moved the table to Dealt while the light was playing; then there is
  // nothing left to do.
  if (table_ == Table::Dealing) upDateData();
}

// --- a pick

// Only one pick may be on its way, because the answer doesn't say which card it is about.
void QNqishengtan::menuCallBack(int tag) {
  if (table_ != Table::Dealt || Quen::isPending(Quen::Msg::CS_MSG_CARD_ROLL_SELECT_AWARD)) return;
  table_ = Table::Picking;
  // If no answer comes in time, the table goes back to Dealt, so a lost answer doesn't lock the
  // cards for good.
  scheduleOnce(&QNqishengtan::allowPick, patience::kSeconds);
  // The card buttons have the tags 12002 to 12004, so 12003 gives index 1.
  picked_ = static_cast<size_t>(tag - kFirstCard);
  altar().reqPick(static_cast<uint32_t>(picked_));
  kPickGuide.hide(this);
}

void QNqishengtan::allowPick() {
  if (table_ == Table::Picking) table_ = Table::Dealt;
}

void QNqishengtan::showResult(uint32_t selectResult) {
  // Leads back to Dealt first, so that a refused pick leaves the cards open to another. A late
  // answer, after the wait has run out, finds Dealt as well and is handled the same way.
  allowPick();
  if (selectResult != 0) {
    QNParts::tipsBox(this, say("qishengtannojiang"));
    return;
  }
  // Before any pick picked_ is SIZE_MAX, which this range check turns away too.
  if (table_ != Table::Dealt || picked_ >= altar().getCards().size()) return;
  table_ = Table::Picked;
  const MyAwardItem& card = altar().getCards()[picked_];
  QNMessageBox* box =
      QNParts::tipsBox(this, say("qishengtanjiang") + QNAward::getLook(card.type(), card.itemcfgid()).name);
  // Picked refuses both prayers and picks, so without a box to close, the table has to be cleared
  // here. With one, both ways of closing it do that.
  if (!box) return yesCallback();
  box->setOkCallback({this, &QNqishengtan::yesCallback});
  box->setCloseCallBack({this, &QNqishengtan::yesCallback});
}

void QNqishengtan::yesCallback() {
  // The stored cards are not erased; Empty only keeps showCard from drawing them until the next
  // answer replaces them.
  table_ = Table::Empty;
  shuaxinUI();
}
