/*
 * Shows the girls of the table and lets the player pay to escort one or go out to rob others.
 * Opening the panel or tapping a head chooses a girl, and that redraws her terms, portrait and
 * awards from the data behind `escorts()`. An escort passes the checks here and then the payment
 * before its request goes out, and the panel stays open until the server's answer calls
 * `changeView` with her index. Robbing calls it directly with 0. Girls count from 1, so 0 can
 * stand for none.
 */
#include "module/battle/escort/QNEscortGirl.h"

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "hud/Panels.h"
#include "module/Items/tips/QNQualityIcon.h"
#include "module/battle/contests/Contests.h"
#include "module/battle/escort/QNEscortAndRob.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/battle/result/CltBattleResult.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/panel/QNParts.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/ItemType.h"
#include "module/newGuide/GuidePointer.h"
#include "module/newGuide/QNNewGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"
#include "module/role/data/OwnRole.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = -121;
// Ordered by girl, not by tag: girl 1 has widget 32, girl 2 has 31 and girl 4 has 30.
constexpr int kGirlWidgets[] = {32, 31, 33, 30, 34, 29};
constexpr int kAwards = 3;
constexpr int kShareOfLevel = ITEM_TYPE_8;  // experience, counted in levels
constexpr GuidePointer kGuide{812, 36000};

// Bounded by both the table and the widgets, so a seventh row in the table is neither drawn nor
// tapped.
int countGirls() { return std::min(escorts().getDicCount(), static_cast<int>(std::size(kGirlWidgets))); }

// The request names her by id, not by index: girl 2 goes out as 1002.
void sendEscortGirlmsg(int girl) { escorts().escortGirlReq(QNEscortGirlData::getGirlIDByTableIndex(girl)); }

// Its id is 0 where the list has ended.
CltBattleResult awardOf(int girl, int index) {
  // An award takes three neighbouring columns, so `index` 1 moves `GIRL_AWARD_TYPE` from 11 to 14,
  // "award_type2". An index above 2 would run into the prices that follow.
  const auto cell = [=](QN_GIRL_DIC_ROWID first) {
    return escorts().getStringByIDAndType(girl, static_cast<QN_GIRL_DIC_ROWID>(first + 3 * index));
  };
  const int32_t type = QNTextReader::toInt(cell(GIRL_AWARD_TYPE));
  const uint32_t id = QNTextReader::toUInt(cell(GIRL_AWARD_ID));
  // Other types carry a plain count. For a share of a level the cell is a factor: with 2000
  // experience to the next level and 0.5 in the cell, the award is 1000 of `ITEM_TYPE_EXP`.
  if (type != kShareOfLevel) return {type, id, QNTextReader::toInt(cell(GIRL_AWARD_COUNT))};
  const uint32_t level = roles().getExpToUpgrade(hub().getRoleId(), 0);
  return {ITEM_TYPE_EXP, id, QNPercent::whole<int32_t>(level * QNTextReader::toDouble(cell(GIRL_AWARD_COUNT)))};
}

}  // namespace

int QNEscortGirl::getTagByGirlIndex(int girl) {
  return girl >= 1 && girl <= std::ssize(kGirlWidgets) ? kGirlWidgets[girl - 1] : 0;
}

bool QNEscortGirl::init() {
  if (!load("panelkit/huhuashizhe.json", Fit::Window, kLayout, kLayout)) return false;
  frames::load("gameUI/EscortGirl/escortgirl.plist");
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  QNAward::loadIcons();
  setButtons({{kClose, &QNEscortGirl::close}, {kRob, &QNEscortGirl::rob}, {kEscort, &QNEscortGirl::escort}});
  initGrilInfo();
  // `chosen_` is still 0 here, so this first choice isn't dismissed as a repeated one. With an
  // empty table it returns early and nothing is chosen.
  ChooseGirl(1);
  kGuide.showIfBegun(this, getButton(kEscort));
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

// The last girl may have been robbed while nobody looked.
void QNEscortGirl::update(float /*seconds*/) {
  // Asking for the news uses it up, so it waits while the panel closes or another box is open; a
  // later frame tries again.
  const bool canTell = !isClosing() && !getChildByTag(QNModel::kTipBoxTag);
  const std::string news = canTell ? escorts().takeNewsOfRobber() : "";
  if (!news.empty()) hub().messageBox(news, this);
}

// Tapping the girl already chosen changes nothing, and the touch is reported as taken even when it
// hits no head.
bool QNEscortGirl::onTouchBegan(const Touch& touch) {
  for (int girl = 1; girl <= countGirls(); ++girl) {
    const Widget* widget = getWidget(getTagByGirlIndex(girl));
    if (widget && widget->isTouched(touch)) ChooseGirl(girl);
  }
  return true;
}

// --- what it shows

void QNEscortGirl::initGrilInfo() {
  // The distance between the first two heads limits each name, so that long ones don't run into
  // their neighbours.
  const float room = getRoomBetween(getTagByGirlIndex(1), getTagByGirlIndex(2));
  for (int girl = 1; girl <= countGirls(); ++girl) {
    Sprite* head = contests::roundHead(escorts().getStringByIDAndType(girl, GIRL_HEAD));
    QNParts::label(head, escorts().getStringByIDAndType(girl, GIRL_NAME), {.size = 24, .room = room},
                   {{QNParts::middleOf(head).x, -3}, {0.5f, 1}, 0, kName});
    put(getTagByGirlIndex(girl), head, kHead);
  }
}

// Moves the frame to the new head and refreshes all that depends on the choice. There is no old
// frame to take off while `chosen_` is 0.
void QNEscortGirl::ChooseGirl(int girl) {
  if (girl == chosen_ || girl > countGirls()) return;
  if (chosen_ != 0) put(getTagByGirlIndex(chosen_), nullptr, kChosenFrame);
  put(getTagByGirlIndex(girl), Sprite::create("gameUI/newrole/euipFrame.png"), kChosenFrame);
  // Must be set before `showAwards`, which reads the girl from here.
  chosen_ = girl;

  const auto number = [girl](QN_GIRL_DIC_ROWID column) { return escorts().getNumber(girl, column); };
  setText(kLevelNeeded, QNFormat::text(say("girl_conditon1head"), number(GIRL_LEVEL)));
  setText(kTerms, QNFormat::text(say("girl_conditon2head"), number(GIRL_MINUTES), number(GIRL_PRICE)));
  if (Widget* portrait = getWidget(kPortrait)) {
    // The last girl's picture goes first, or the portraits would pile up on the widget.
    portrait->removeChildByTag(kPicture);
    QNParts::picture(portrait, "gameUI/npcIcon/" + escorts().getStringByIDAndType(girl, GIRL_PICTURE),
                     {{QNParts::middleOf(portrait).x, 0}, QNParts::kFoot, QNUIEdit::kAddedZ, kPicture});
  }
  showAwards();
}

// Goes through all the places even when fewer awards are listed, so that nothing of the girl
// chosen before stays visible.
void QNEscortGirl::showAwards() {
  bool listed = true;
  for (int i = 0; i < kAwards; ++i) {
    const CltBattleResult award = awardOf(chosen_, i);
    // Stays false after the first id of 0: ids 5, 0, 7 show only the first award.
    listed = listed && award.id != 0;
    const QNAward::Look look = listed ? QNAward::getLook(award.type, award.id) : QNAward::Look{};
    Sprite* icon = look.icon.empty() ? nullptr : Sprite::createWithFrame(look.icon);
    if (isItem(award.type)) {
      QNQualityIcon::AddQualityIconByIdAndType(icon, award.id, award.type, this);
    }
    put(kFirstAwardIcon + i, icon, kIcon);
    setText(kFirstAwardName + i, look.name, getRoomBetween(kFirstAwardName, kFirstAwardName + 1));
    setText(kFirstAwardCount + i, listed ? say("Operator_Multiple") + std::to_string(award.count) : "");
  }
}

// --- what it does

void QNEscortGirl::escort() {
  kGuide.hide(this);
  // The guide's step counts as done with the tap itself, even if a check below then refuses the
  // escort.
  if (const auto* guide = hud::find<QNNewGuideLayer>(panelTags::kGuideGirl)) {
    guides().setNewGuideDone(guide->getGuideId(), true);
  }
  const auto number = [this](QN_GIRL_DIC_ROWID column) { return escorts().getNumber(chosen_, column); };
  if (escorts().isEscorting()) return notice::show("escorting_girl", this);
  if (ownRole::number(ROLE_LEVEL) < number(GIRL_LEVEL)) return notice::show("noenough_lev", this);
  if (escorts().getEscortsLeft() == 0) return notice::show("no_escort_times", this);
  // While a start is unanswered, another tap must not lead to a second payment.
  if (Quen::isPending(CS_MSG_BEAUTY_SEND_START)) return;
  // The lambda keeps its own copy of the index, so the request names the girl whose price was
  // checked, even if `chosen_` changes before it runs.
  hub().payMessage->checkWithType(PAY_GIRL, say("escort_girl"), static_cast<int>(number(GIRL_PRICE_TYPE)),
                                  number(GIRL_PRICE_ITEM), number(GIRL_PRICE), this,
                                  {this, [girl = chosen_] { sendEscortGirlmsg(girl); }});
}

void QNEscortGirl::rob() {
  kGuide.hide(this);
  // Refused only when both fail: with no robberies left, one already agreed still opens the road.
  if (escorts().getRobberiesLeft() == 0 && !instances().isRobberyAgreed()) return notice::show("no_rob_times", this);
  changeView(0);
}

// Reached from `rob` and from the server's answer to a start. A panel that is already closing
// ignores it, so the road isn't opened twice.
void QNEscortGirl::changeView(int ownGirl) {
  QNMainScene* scene = QNMainScene::get();
  if (!scene || isClosing()) return;
  close();
  setTag(kNoTag);  // the road takes it over while this still shrinks
  hud::open<QNEscortAndRob>(*scene, panelTags::kEscort, ownGirl);
}
