/*
 * Shows a panel with the rules of the login award and a row of day cards, and sends the requests
 * that belong to it. init() makes the cards before updateUI() marks them from the guide model's
 * two counts; updateUI() can be called again whenever those counts change, as it makes nothing
 * new.
 */
#include "module/gameHelper/loginAward/QNLoginAward.h"

#include "Hub.h"
#include "QNPbController.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/QNLabelTTF.h"
#include "module/gameHelper/loginAward/AwardSprite.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/viewer/QNTipsAutoSize.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr uint32_t kFirstDay = 1001;

}  // namespace

bool QNLoginAward::init() {
  QNAward::loadIcons();
  if (!load("panelkit/loginAward.json")) return false;
  setButtons({{kClose, &QNLoginAward::close}, {kTake, &QNLoginAward::reqGetAward}});
  addRules();
  addCards();
  updateUI();
  return setModal(82, kClose);
}

void QNLoginAward::addRules() {
  QNLabelTTF::addShadow(QNParts::label(this, say("activityRule"), {.size = 20}, {.at = {152, 175}, .tag = kRuleTitle}));
  QNTipsAutoSize* rules = QNTipsAutoSize::create();
  rules->setPaddingMid(5);
  for (const char* key : {"loginAwardTip1", "loginAwardTip2", "loginAwardTip3"}) {
    Label* rule = Label::create(say(key), QNLabelTTF::kPlainFont, 18);
    QNLabelTTF::addShadow(rule);
    rules->addChildNode(rule);
  }
  rules->updateContentSize();
  QNParts::put(this, rules, {.at = {250, 120}, .tag = kRules});
}

void QNLoginAward::addCards() {
  QNTipsAutoSizeHorizontal* row = QNTipsAutoSizeHorizontal::create();
  row->setPaddingMid(3);
  // The table's keys run from 1001 to 1007, one for each of the kDays days.
  for (uint32_t day = kFirstDay; day < kFirstDay + kDays; ++day) {
    // A card that failed still takes its place in cards_ as null, so that the position keeps
    // telling the day in updateUI().
    if (AwardSprite* card = cards_.emplace_back(AwardSprite::create(day))) row->addChildNode(card);
  }
  row->updateContentSize();
  QNParts::put(this, row, {.at = {145, 200}, .tag = kCards});
}

void QNLoginAward::updateUI() {
  const QNNewGuideModel& days = guides();
  int32_t day = 0;
  for (AwardSprite* card : cards_) {
    ++day;
    if (!card) continue;
    // With 3 days logged in and 2 awards taken, cards 1 to 3 look reached and 1 and 2 bear the
    // mark, which leaves day 3 to take.
    card->setIsDone(day <= days.getLoinDays());
    card->setIsAccept(day <= days.getAwardDays());
  }
}

void QNLoginAward::reqGetAward() {
  // A second tap before the answer sends nothing.
  if (!Quen::isPending(CS_MSG_LOGIN_AWARD_GET)) Quen::JustSendTheMsg(CS_MSG_LOGIN_AWARD_GET);
}

void QNLoginAward::reqLoginState() { Quen::JustSendTheMsg(CS_MSG_LOGIN_AWARD_STATE); }
