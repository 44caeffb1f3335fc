/*
 * Shows the road on which players' girls are escorted, and lets the player speed up the own one or
 * rob the others. Server messages fetched in update add, change or remove girls; girls_ ties each
 * owner's id to the tag of her node, and code that needs a girl looks her up there. ownGirl_ holds
 * the index of the player's own girl, 0 for none, and decides the price of a robbery for gold.
 * Requests leave through the escort data, which is also told when the road is entered and left.
 */
#include "module/battle/escort/QNEscortAndRob.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "Hub.h"
#include "QNPbController.h"
#include "engine/base/Clock.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/newGuide/GuidePointer.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;
using namespace Quen::Msg;

namespace {

constexpr int kPriority = -121;
constexpr int kLayoutZ = 300;
// A girl at y 126 gets z 5594 and one at y 474 gets 5246, all well below the buttons.
constexpr int kGirlZ = 5720;  // less her y: who is lower on the road is in front
constexpr int kButtonZ = 15000;
constexpr int kFirstGirlTag = 5001;
constexpr int kEliteReset = 12002;  // the layout is shared with the list of copies
constexpr int kLanes = 4;
constexpr int64_t kShortestWay = 10;  // seconds; who has less to go isn't shown
constexpr uint32_t kMostGoldRobberies = 3;
constexpr GuidePointer kGuide{813, 36002};

}  // namespace

bool QNEscortAndRob::init(int ownGirl) {
  ownGirl_ = ownGirl;
  const int64_t secondsLeft = ownGirl == 0 ? 0 : escorts().getOwnSecondsLeft();
  // Checked before anything is loaded. Without an own girl the time is 0, so that player still
  // gets in.
  if (secondsLeft < 0) return false;
  frames::load("gameUI/EscortGirl/escortgirl.plist");
  Sprite* road = QNParts::picture(this, "gameUI/EscortGirl/girl_bg2.jpg", {.z = 200, .tag = kBackground});
  if (!road || !load("panelkit/copyScene.json", Fit::Window, kLayoutTag, kLayoutZ)) return false;
  setContentSize(road->getContentSize());
  getLayout()->setPosition(0, getContentSize().height - getLayout()->getContentSize().height);
  setText(kTitle, say("escort_girl"));
  // The layout brings this button along, and here it has no use.
  if (Widget* reset = getLayout()->findUIWidgetBytag(kEliteReset)) reset->setVisible(false);

  Node* hint = QNParts::stretched(road, "panelkit/public/toumingdi_hui.png", {208, 49},
                                  {.at = {25, 590}, .z = kLayoutZ, .tag = kHint});
  QNParts::label(hint, say("escortGirlTips"), {24}, {QNParts::middleOf(hint), QNParts::kMiddle});
  addCountdown(secondsLeft);
  addButtons();
  dice_.seed(static_cast<uint32_t>(clock::milliseconds()));
  scheduleUpdate();
  return setModal(kPriority, kClose);
}

void QNEscortAndRob::addButtons() {
  setButtons({{kClose, &QNEscortAndRob::close}});
  const auto add = [this](const char* frame, Vec2 position, int tag, void (QNEscortAndRob::*onTap)()) {
    QNMenu* menu = QNMenu::createWithMenuItem(Sprite::createWithFrame(frame), nullptr, "", {this, onTap});
    if (QNModel::breakIf(!menu)) return menu;
    menu->setTouchPriority(kPriority);
    menu->getQNMenuItem()->setTag(tag);
    return QNParts::add(this, menu, {.at = position, .z = kButtonZ, .tag = tag});
  };
  const QNMenu* speedUp = add("gold_escort.png", {686, 27}, kSpeedUp, &QNEscortAndRob::askToSpeedUp);
  add("gold_rob.png", {467, 27}, kGoldRob, &QNEscortAndRob::askToRobForGold);
  // Points at the item inside the menu, so it needs the menu to have been created.
  if (speedUp) kGuide.showIfBegun(this, speedUp->getQNMenuItem());
}

// Also after a robbery's battle, in which the server told nothing of the road.
void QNEscortAndRob::onEnter() {
  QNPanel::onEnter();
  // Girls from before mean that the road was covered and its list may be stale. On the first entry
  // there is nothing to weed out.
  isBack_ = !girls_.empty();
  escorts().syncGirl();
  escorts().enterGirlView();
}

void QNEscortAndRob::onExit() {
  // The model may be gone by the time this node leaves, and then there is no one to tell.
  if (const QNModel* model = QNGlobal::model(); model && model->escortGirlData) escorts().exitGirlView();
  QNPanel::onExit();
}

void QNEscortAndRob::update(float /*seconds*/) {
  for (const auto& message :
       hub().pbController->globalRecevieList({CS_MSG_ALL_BEAUTY_INFO, CS_MSG_BEAUTY_INFO_CHANGE})) {
    const SvrMsgBody& body = message->getBody();
    // The order of the tests matters: a mere change of one girl must not use up the flag, which
    // waits for the full list.
    if (message->getMsgId() == CS_MSG_ALL_BEAUTY_INFO && std::exchange(isBack_, false)) {
      // Removal comes before adding. Otherwise an owner's new escort would only be written into
      // the node of the old one, which would go on from her old place.
      removeMissing(body.allbeautyinforsp());
    }
    // In a message of the other kind this list is empty, so the loop does nothing.
    for (const QNGirlInfo::Escort& escort : body.allbeautyinforsp().roleinfoinbeautysend()) addNewGirl(escort);
    if (body.has_beautyinfochangenotify()) changeGirl(body.beautyinfochangenotify());
  }
  // The messages above are still worked off while closing, but no new box or fight is started.
  if (isClosing()) return;
  // The news is taken only when no tip box is open; until then it stays with the escort data.
  const std::string news = getChildByTag(QNModel::kTipBoxTag) ? "" : escorts().takeNewsOfRobber();
  if (!news.empty()) hub().messageBox(news, this);
  if (instances().isRobCanStart()) instances().fight(BATTLE_PVP, QNInstanceMgr::kRobberyCopy);
}

// --- the own escort

void QNEscortAndRob::addCountdown(int64_t seconds) {
  QNParts::label(this, say("Mop_last_time"), {24}, {{617, 590}, {1, 0}, kLayoutZ, kTimeWords});
  QNCountDownLabel* left =
      QNCountDownLabel::create(static_cast<double>(seconds) / 3600, QNCountDownLabel::COUNTDOWN_HOURS);
  if (!QNParts::put(this, left, {.at = {630, 590}, .z = kLayoutZ, .tag = kCountdown})) return;
  left->setColor(colors::kRed);
  left->setFontSize(24);
  // Without an own girl the clock starts at 0, and that must not be reported as the end of an
  // escort.
  if (ownGirl_ != 0) left->timeEndCallback({this, &QNEscortAndRob::escortOver});
}

void QNEscortAndRob::escortOver() {
  ownGirl_ = 0;
  escorts().escortOverReq();
  // After a speed-up the notice is already scheduled, so it isn't shown twice.
  if (!spedUp_) showEscortEnd();
}

void QNEscortAndRob::showSpeedUp() {
  // Set before the clock is put to 0, because the end of the countdown leads to escortOver, which
  // reads it.
  spedUp_ = true;
  if (auto* left = getChild<QNCountDownLabel>(kCountdown)) left->setTime(0);
  hurryHome(hub().getRoleId());
  // The notice is held back while the girl hurries home.
  scheduleOnce(&QNEscortAndRob::showEscortEnd, 6.5f);
}

void QNEscortAndRob::showEscortEnd() { notice::show("escorting_end", this); }

void QNEscortAndRob::askToSpeedUp() {
  if (Quen::isPending(CS_MSG_BEAUTY_SEND_GOLD_SPEED)) return;
  kGuide.hide(this);
  // The price depends on which girl it is, so the own one has to be on the road here.
  const QNGirlInfo* own = findGirlFromArray(hub().getRoleId());
  if (!own) return notice::show("no_escort_send", this);
  hub().payMessage->check(PAY_ESCORT, escorts().getNumber(own->getGirl(), GIRL_SPEED_UP_PRICE), this,
                          {this, &QNEscortAndRob::goldEscort}, say("gold_escort"));
}

void QNEscortAndRob::goldEscort() { escorts().goldEscortReq(); }

// --- the girls

QNGirlInfo* QNEscortAndRob::findGirlFromArray(uint64_t ownerId) const {
  // Searches by the owner's id alone, so an owner has at most one entry that can be found.
  const auto entry = std::ranges::find(girls_, ownerId, &QNGirlTagAndRoleID::ownerId);
  return entry == girls_.end() ? nullptr : getChild<QNGirlInfo>(entry->tag);
}

// Who got home while a battle covered the road, even if her owner has sent the next one.
void QNEscortAndRob::removeMissing(const AllBeautyInfoRsp& all) {
  // Runs over a copy, since removeFromArray erases from girls_ during the loop.
  for (const QNGirlTagAndRoleID& entry : std::vector(girls_)) {
    const auto* girl = getChild<QNGirlInfo>(entry.tag);
    const auto isSame = [&](const QNGirlInfo::Escort& escort) {
      // Owner and start time together tell one escort from the next: the same owner with another
      // start time has sent a new girl.
      return escort.mroleid() == entry.ownerId && escort.mstarttime() == girl->info.mstarttime();
    };
    // The pointer is tested first, because isSame reads the girl.
    if (girl && std::ranges::any_of(all.roleinfoinbeautysend(), isSame)) continue;
    removeChildByTag(entry.tag);
    removeFromArray(entry.ownerId);
  }
}

void QNEscortAndRob::addNewGirl(const QNGirlInfo::Escort& escort) {
  const int index = escorts().getIndexOf(escort.mbeautyid());
  // Index 0 means that the girl isn't known, and the time left can't be asked for her.
  if (index == 0 || escorts().getSecondsLeft(index, escort.mstarttime()) <= kShortestWay) return;
  const uint64_t owner = escort.mroleid();
  // Noted before the returns below, so the own girl counts even when she is on the road already.
  if (owner == hub().getRoleId()) ownGirl_ = index;
  if (QNGirlInfo* known = findGirlFromArray(owner)) {
    // Her node stays where it is and only its data is renewed, such as whether she can still be
    // robbed.
    known->info = escort;
    return;
  }
  // A full road turns others away, but the player's own girl gets on it regardless.
  if (girls_.size() >= kMostGirls && owner != hub().getRoleId()) return;
  // The lanes take turns, with a random step inside each. The first girl stands at y 126 to 174,
  // the second at 226 to 274, the fourth at 426 to 474, and the fifth is in the first lane again.
  const int y = 125 + girlsAdded_ % kLanes * 100 + std::uniform_int_distribution(1, 49)(dice_);
  QNGirlInfo* girl = QNGirlInfo::create(escort, static_cast<float>(y));
  // The callbacks hold the owner's id and not the node, which may be gone when they run.
  girl->onTap = {this, [this, owner] { robCallBack(owner); }};
  girl->onArrival = {this, [this, owner] { removeFromArray(owner); }};
  // Tags count on from 5001 and aren't reused when a girl leaves, so a new entry can't hit a node
  // that is still fading.
  girls_.push_back({owner, kFirstGirlTag + girlsAdded_++});
  addChild(girl, kGirlZ - y, girls_.back().tag);
}

void QNEscortAndRob::changeGirl(const BeautyInfoChangeNotify& change) {
  const QNGirlInfo::Escort& escort = change.roleinfoinbeautysend();
  if (change.mchangetype() == BEAUTY_SEND_CHANGE_BEGUN) return addNewGirl(escort);
  QNGirlInfo* girl = findGirlFromArray(escort.mroleid());
  if (!girl) return QNModel::writeToLogFile("escort: a change of a girl who isn't shown");
  if (change.mchangetype() == BEAUTY_SEND_CHANGE_ENDED) hurryHome(escort.mroleid());
  // She stays on the road and can be tapped, but robGirlReq turns the robbery down.
  if (change.mchangetype() == BEAUTY_SEND_CHANGE_NOT_ROBBABLE) girl->info.set_mcanrobed(false);
}

// She is still seen while she fades, but nothing can be done with her.
void QNEscortAndRob::hurryHome(uint64_t ownerId) {
  if (QNGirlInfo* girl = findGirlFromArray(ownerId)) girl->turnOver();
  // Only the entry goes here; from now on lookups by owner don't find her, though her node may
  // still be seen.
  removeFromArray(ownerId);
}

void QNEscortAndRob::removeFromArray(uint64_t ownerId) {
  std::erase_if(girls_, [ownerId](const QNGirlTagAndRoleID& entry) { return entry.ownerId == ownerId; });
  // From here on the price of a robbery is read from the victim's row.
  if (ownerId == hub().getRoleId()) ownGirl_ = 0;
}

// --- robbing. A girl may leave while the question is open, so its answer looks her up again.

void QNEscortAndRob::robCallBack(uint64_t ownerId) {
  const QNGirlInfo* girl = findGirlFromArray(ownerId);
  if (!girl || isClosing() || Quen::isPending(CS_MSG_BEAUTY_SEND_ROB)) return;
  QNParts::questionBox(this,
                       say("rob_girl_qry1") + std::to_string(escorts().getRobberiesLeft()) + say("rob_girl_qry2") +
                           escorts().getStringByIDAndType(girl->getGirl(), GIRL_NAME) + say("rob_girl_qry3"),
                       {this, [this, ownerId] { robGirlReq(ownerId); }}, kQuestion);
}

void QNEscortAndRob::robGirlReq(uint64_t ownerId) {
  const QNGirlInfo* girl = findGirlFromArray(ownerId);
  if (ownerId == hub().getRoleId()) return notice::show("no_rob_self", this);
  // Covers both a girl who left while the question was open and one who has been robbed enough
  // meanwhile.
  if (!girl || !girl->info.mcanrobed()) return notice::show("no_can_rob", this);
  if (escorts().getRobberiesLeft() == 0) return notice::show("no_rob_times", this);
  escorts().robGirlReq(ownerId);
}

// In the row of the player's own girl; for a player without one on the road, in the victim's.
uint32_t QNEscortAndRob::getRobPrice(const QNGirlInfo& victim) const {
  // With an own girl of index 2 and a victim of index 4 the price is in row 2; without an own girl
  // it is in row 4.
  return escorts().getNumber(ownGirl_ != 0 ? ownGirl_ : victim.getGirl(), GIRL_ROB_PRICE);
}

// While the own girl is being sped up, nobody knows whose price will count.
void QNEscortAndRob::askToRobForGold() {
  if (Quen::isPending(CS_MSG_BEAUTY_SEND_GOLD_ROB) || Quen::isPending(CS_MSG_BEAUTY_SEND_GOLD_SPEED)) return;
  kGuide.hide(this);
  // The victim is drawn before the price is read, since without an own girl the price depends on
  // her.
  const QNGirlInfo* victim = drawVictim();
  if (!victim) return notice::show("no_rob_target", this);
  if (escorts().getRobberiesDone() >= kMostGoldRobberies) return notice::show("no_rob_times", this);
  const uint32_t price = getRobPrice(*victim);
  // Id and price are copied into the callback: the girl may be gone by the answer, and the agreed
  // price is compared again.
  const auto rob = [this, price, owner = victim->info.mroleid()] { goldRob(owner, price); };
  hub().payMessage->check(PAY_ROB, price, this, {this, rob}, say("gold_rob"));
}

void QNEscortAndRob::goldRob(uint64_t ownerId, uint32_t price) {
  const QNGirlInfo* victim = findGirlFromArray(ownerId);
  // Another victim is drawn only with an own girl on the road, as her row sets the price whoever
  // is robbed.
  if ((!victim || !victim->info.mcanrobed()) && ownGirl_ != 0) victim = drawVictim();  // at the same price
  if (!victim) return notice::show("no_rob_target", this);
  if (getRobPrice(*victim) != price) return;  // a girl got home while the question was open
  escorts().goldRobReq(victim->info.mroleid());
}

// Those who can't be robbed any more only where there are no others: it is for the server to refuse the gold.
QNGirlInfo* QNEscortAndRob::drawVictim() {
  std::vector<QNGirlInfo*> victims;
  for (const auto& [owner, tag] : girls_) {
    if (owner != hub().getRoleId()) victims.push_back(getChild<QNGirlInfo>(tag));
  }
  const auto canBeRobbed = [](const QNGirlInfo* girl) { return girl->info.mcanrobed(); };
  // With one of four others still robbable, the draw can only give her; with none, any of the
  // four.
  if (std::ranges::any_of(victims, canBeRobbed)) std::erase_if(victims, std::not_fn(canBeRobbed));
  // The empty case is tested first, as size() - 1 would wrap round to a huge number.
  return victims.empty() ? nullptr : victims[std::uniform_int_distribution<size_t>(0, victims.size() - 1)(dice_)];
}

void QNEscortAndRob::robNotify(bool won) { notice::show(won ? "rob_finish_win" : "rob_finish_fail", this); }
