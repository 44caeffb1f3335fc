/*
 * Shows the player's standing in the arena, the rivals, the awards and the latest fights, and
 * sends the requests behind the buttons. The data stays with instances(): a timer looks there each
 * second and redraws on news, while update blanks the rivals as soon as they are out of date. A
 * button whose outcome is awaited is noted in changing_ before its request goes out, and isSettled
 * refuses it until the requests are answered and the news is taken in. The two rows of awards for
 * wins share their code through Track.
 */
#include "module/battle/arena/QNNewPvp.h"

#include <algorithm>
#include <numeric>

#include "Hub.h"
#include "QNPbController.h"
#include "module/battle/arena/ChallengeMsg.h"
#include "module/battle/contests/Contests.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/Notice.h"
#include "module/common/dialogs/QNWaiting.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNRichText.h"
#include "module/common/text/QNShortText.h"
#include "module/model/GlobalParam.h"
#include "module/model/QNPbDictListController.h"
#include "module/newGuide/GuidePointer.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/viewer/QNCountDownLabel.h"
#include "module/viewer/QNPayMessage.h"

using namespace engine;

namespace {

constexpr int kPriority = 80;
constexpr int kLogLines = 3;
constexpr int kOpeningTag = 10012;  // on a box, like the following
constexpr int kStampTag = 100;

// These numbers are compared with the states in the server's message, so they can't be renumbered
// here.
enum AwardState { kWaits = 1, kNotEarned = 2, kTaken = 3 };
enum AwardsType { kDailyBox = 1, kForStreak = 2, kForAllWins = 3 };

constexpr GuidePointer kRivalGuide{282, 10002};
constexpr GuidePointer kBoxGuide{283, 10004};
constexpr GuidePointer kWinsGuide{284, 10006};
constexpr GuidePointer kCloseGuide{285, 10008};

// 0 also stands for a standing that isn't known yet.
int32_t challengesLeft() {
  const std::optional<PVPData>& arena = instances().getPVPData();
  return arena ? arena->challengesLeft : 0;
}

// Or the server hasn't told it, and won't: then the old one counts.
bool isStandingKnown() { return !Quen::isPending(Quen::Msg::CS_MSG_PVP_INFO) && !instances().hasArenaNews(); }

void markBox(Node* box, bool waits) {
  if (waits) return contests::playOpenBoxAni(box, kOpeningTag);
  contests::stopOpenBoxAni(box, kOpeningTag);
}

// The count is the number of the step, starting at 1, and not an amount.
void reqAward(AwardsType type, int32_t step) {
  Quen::Msg::CltMsg request;
  Quen::Msg::PvpAardsRqst& wish = *request.mutable_msgbody()->mutable_cltpvpaardsrqst();
  wish.set_awardstype(type);
  wish.set_count(step);
  Quen::sendMsg(request, Quen::Msg::CS_MSG_PVP_AWARD_LIST);
}

}  // namespace

// What differs between the two rows of awards. The pointers to members let the same code read
// either pair of counters from a standing.
struct QNNewPvp::Track {
  AwardsType type;
  const char* table;
  int button, label;
  int32_t PVPData::*wins;
  int32_t PVPData::*stepsTaken;

  struct Goal {
    int32_t wins = 0;  // of the next step, or of the last when all are taken
    bool reached = false;
  };
  // Steps are the elements from 1 on, so a table with fewer than two has none and gives a goal of
  // 0 that isn't reached. With 6 elements the last step is 5: after 2 taken steps it reads step 3,
  // and after 5 it stays at step 5 but never reports it as reached.
  Goal findGoal(const PVPData& arena) const {
    const auto steps = QNPbDictListController::createWithPdbAndHash(table);
    if (QNModel::breakIf(!steps || steps->count() < 2)) return {};
    const uint32_t last = steps->count() - 1;
    // A negative count would turn into a huge one when made unsigned.
    const auto taken = static_cast<uint32_t>(std::max(arena.*stepsTaken, 0));
    const auto needed =
        static_cast<int32_t>(steps->getChildUintValueForKey(std::min(taken + 1, last), "arena_ranking"));
    return {needed, taken < last && arena.*wins >= needed};
  }
};

const QNNewPvp::Track QNNewPvp::kStreakTrack{kForStreak,      "xml/PVP_ConWin.pbd", kStreakAward,
                                             kStreakProgress, &PVPData::win,        &PVPData::winStepsTaken};
const QNNewPvp::Track QNNewPvp::kAllWinsTrack{kForAllWins,      "xml/PVP_AllWin.pbd", kAllWinsAward,
                                              kAllWinsProgress, &PVPData::allWins,    &PVPData::allWinStepsTaken};

bool QNNewPvp::init() {
  if (!load("panelkit/newpvp.json", Fit::Window, kLayout)) return false;
  frames::load("gameUI/role/roleHead/roleHeadIcon.plist");
  setButtons({
      {kBuy, &QNNewPvp::checkAddChalenge},
      {kBox, &QNNewPvp::takeBox},
      {kAllWinsAward, kStreakAward, &QNNewPvp::takeStep},
      {kClose, &QNNewPvp::leave},
      {kRankAward, &QNNewPvp::takeRankAward},
      {kFirstRival, kFirstRival + kRivals - 1, &QNNewPvp::challengeBtnCallBack},
  });
  // Hidden until updateInfo knows the state of the award.
  setShown(kRankAward, false);
  setText(kSpareLabel, "");
  QNParts::richText(getLayout(), "", 24, {960, 38}, {.at = {90, 585}, .z = 1, .tag = kNotice});
  kRivalGuide.showIfBegun(this, getButton(kFirstRival + kRivals - 1));
  if (QNWaiting* waiting = QNWaiting::create()) addChild(waiting, 10000, kWaiting);
  schedule(&QNNewPvp::lookForNews, 1);
  scheduleUpdate();
  instances().isBattleCanStart();  // what was agreed after the last closing is forgotten
  return setModal(kPriority, kClose);
}

// Also when a fight is over.
void QNNewPvp::onEnter() {
  QNPanel::onEnter();
  // All that depends on the standing is locked until the new one is there. kFirstRival stands for
  // all the rivals.
  changing_ = {kBuy, kBox, kAllWinsAward, kStreakAward, kRankAward, kFirstRival};
  kBoxGuide.showIfBegun(this, getButton(kBox));
  // The request has to go out before update: that calls isSettled, which would empty changing_ if
  // nothing were pending. Calling update at once keeps old rivals from being seen until the next
  // frame.
  instances().syncPVP();
  update(0);
}

// While it is asked who stands there now, nobody is shown: whoever taps an old rival again would meet the next one.
void QNNewPvp::update(float /*seconds*/) {
  const bool areOld = !isSettled(kFirstRival) && !isStandingKnown();
  // This runs every frame, so the rivals are drawn again only when their state flips.
  if (areOld == rivalsAreOld_) return;
  rivalsAreOld_ = areOld;
  if (!rivals_.isMeant()) rivals_.changed();  // a finger is still tapping there
  showRivals();
}

// The wait ends after a second, whether the server has answered or not.
void QNNewPvp::lookForNews() {
  // The waiting sign is there just until the first call, which therefore draws whatever is known;
  // later calls draw only on news.
  if (instances().isPVPUpdateNeeded() || getChildByTag(kWaiting)) {
    removeChildByTag(kWaiting);
    if (const std::optional<PVPData>& arena = instances().getPVPData()) updateInfo(*arena);
    updateBottomLabel();
    showReceivedAwards();
  }
  // The test for closing comes first because isBattleCanStart isn't a plain query, as its use in
  // init shows. A panel that is closing must neither ask it nor start a fight.
  if (!isClosing() && instances().isBattleCanStart()) instances().fight(BATTLE_PVP, QNInstanceMgr::kArenaCopy);
}

// --- what it shows

void QNNewPvp::updateInfo(const PVPData& arena) {
  setNumber(kRank, arena.rank);
  setNumber(kAllWins, arena.allWins);
  setNumber(kStreak, arena.win);
  setNumber(kGold, arena.gold);
  setNumber(kCopper, arena.money);
  setNumber(kChallengesLeft, arena.challengesLeft);
  // These come from instances(), not from the record passed in.
  showRivals();
  showTrack(kStreakTrack, arena);
  showTrack(kAllWinsTrack, arena);
  // The button shows in any state but taken, and takeRankAward doesn't test the state either.
  setGetAwardVisible(arena.rankAwardState != kTaken);
  showBox(arena.boxState);
  if (auto* notice = getLayout()->getChild<QNRichText>(kNotice)) {
    notice->setString(arena.notice.find("#22") == std::string::npos ? "" : arena.notice);
  }
}

void QNNewPvp::showRivals() {
  const std::vector<PVPRankOneInfo>& rivals = instances().getRivals();
  // With a count of 0 all places are emptied by the same loop that fills them.
  const int count = rivalsAreOld_ ? 0 : static_cast<int>(rivals.size());
  for (int i = 0; i < kRivals; ++i) {
    const PVPRankOneInfo* rival = i < count ? &rivals[static_cast<size_t>(i)] : nullptr;
    // The labels of the ranks are numbered downwards, those of names and levels upwards.
    setText(kFirstRivalRank - i, rival ? std::to_string(rival->rank) : "");
    setText(kFirstRivalName + i, rival ? QNShortText::name(rival->name) : "");
    setText(kFirstRivalLevel + i, rival ? std::to_string(rival->level) : "");
    QNMenuItem* button = getButton(kFirstRival + i);
    if (!button) continue;
    // Removed even if no rival follows, or an old head would stay in an empty place.
    button->removeChildByTag(kHead);
    if (!rival) continue;
    Sprite* head = contests::roundHead(QNRolePropertyMgr::getHeadFrameName(rival->job, rival->sex));
    QNParts::put(button, head, {QNParts::middleOf(button), QNParts::kMiddle, 1, kHead});
  }
}

void QNNewPvp::showTrack(const Track& track, const PVPData& arena) {
  const Track::Goal goal = track.findGoal(arena);
  // When all steps are taken this still shows the last goal, such as "60/50", with the box at
  // rest.
  setText(track.label, std::to_string(arena.*track.wins) + "/" + std::to_string(goal.wins));
  markBox(getButton(track.button), goal.reached);
}

void QNNewPvp::showBox(int32_t state) {
  QNMenuItem* box = getButton(kBox);
  if (!box) return;
  markBox(box, state == kWaits);
  // Taken off first, since each refresh comes through here and would put another stamp on top.
  box->removeChildByTag(kStampTag);
  if (state != kTaken) return;
  QNParts::picture(box, "gameUI/loginAward/done.png", {QNParts::middleOf(box), QNParts::kMiddle, 1, kStampTag});
  kWinsGuide.showIfBegun(this, getButton(kAllWinsAward));
}

// The button, or the time until midnight.
void QNNewPvp::setGetAwardVisible(bool visible) {
  // The button and the sign for waiting exclude each other.
  setShown(kRankAward, visible);
  setShown(kRankAwardWait, !visible);
  if (visible) return removeChildByTag(kCountdown);
  // A refresh must not start a running countdown again.
  if (getChildByTag(kCountdown)) return;
  QNCountDownLabel* countdown = QNCountDownLabel::create(0, QNCountDownLabel::COUNTDOWN_TIME_OF_DAY);
  if (!QNParts::put(this, countdown, {.at = {680, 495}, .z = 1, .tag = kCountdown})) return;
  countdown->setColor(colors::kGold);
  // The button returns when the time is up, without waiting for the server; the next standing then
  // decides again.
  countdown->timeEndCallback({this, [this] { setGetAwardVisible(true); }});
}

// In the server's order; of more fights than there is room for, the newest.
void QNNewPvp::updateBottomLabel() {
  // A copy, because it is cut down here. Of the times 10, 50, 20, 40, 30 first 10 and then 20 are
  // dropped, which leaves 50, 40, 30 in their old order.
  std::vector<PVPChallengeOne> log = instances().getPVPRecords();
  while (std::ssize(log) > kLogLines) log.erase(std::ranges::min_element(log, {}, &PVPChallengeOne::time));
  // Clears every place, as the new log may have fewer lines than the one shown.
  for (int i = 0; i < kLogLines; ++i) removeChildByTag(kFirstLogLine + i);
  for (int i = 0; i < std::ssize(log); ++i) {
    QNParts::put(this, ChallengeMsg::create(log[static_cast<size_t>(i)]),
                 {.at = {36, 60 - 30 * static_cast<float>(i)}, .z = 1, .tag = kFirstLogLine + i});
  }
}

void QNNewPvp::showReceivedAwards() {
  const std::vector<std::string> parts = instances().getAwardCString();
  // With nothing new, a box that is still open stays.
  if (parts.empty()) return;
  kCloseGuide.showIfBegun(this, getButton(kClose));
  removeChildByTag(QNModel::kTipBoxTag);  // of an award before
  hub().messageBox(std::accumulate(parts.begin(), parts.end(), std::string()), this);
}

// --- what it does

// What a fight has changed, or a tap on the button itself, shows only with the next standing: until then another tap
// would be for another rival, price or award than the player sees. All else may be tapped meanwhile.
bool QNNewPvp::isSettled(int button) {
  using namespace Quen::Msg;
  constexpr int kRequests[] = {CS_MSG_PVP_INFO, CS_MSG_PVP_START, CS_MSG_PVP_AWARD_LIST, CS_MSG_PVP_RANK_AWARD,
                               CS_MSG_PVP_COUNT};
  // More than a query: once nothing is pending and no news waits, all buttons are released
  // together. A button must therefore be added right before its request is sent, with no call to
  // this in between, or the mark is lost.
  if (!instances().hasArenaNews() && std::ranges::none_of(kRequests, Quen::isPending)) changing_.clear();
  return !changing_.contains(button);
}

void QNNewPvp::challengeBtnCallBack(int button) {
  // The places are empty now, so the tap chooses nobody, but it still counts as a finger at work
  // there.
  if (rivalsAreOld_) return rivals_.changed();
  if (!rivals_.isMeant() || !isSettled(kFirstRival)) return;
  if (instances().hasArenaNews()) return;  // there may be other rivals by now
  kRivalGuide.hide(this);
  const std::vector<PVPRankOneInfo>& rivals = instances().getRivals();
  const auto index = static_cast<size_t>(button - kFirstRival);
  // An index past the list is a tap on an empty place. The other two tests keep a second fight
  // from being asked for while one is under way.
  if (index >= rivals.size() || Quen::isPending(Quen::Msg::CS_MSG_PVP_START) || instances().isBattleAgreed()) return;
  if (challengesLeft() > 0) {
    changing_.insert(kFirstRival);  // a refusal brings other rivals
    return instances().startPVP(rivals[index].id);
  }
  // While a purchase is being settled the number of challenges may be about to rise, so nothing is
  // said then.
  if (isSettled(kBuy)) notice::show("no_challenge_time", this);
}

void QNNewPvp::checkAddChalenge() {
  if (!isSettled(kBuy)) return;
  if (!instances().getPVPData()) {  // nor, then, is the price known
    changing_.insert(kBuy);
    return instances().syncPVP();
  }
  // Guards the conversion against a negative count, which would otherwise look like a used-up
  // limit.
  const auto bought = static_cast<uint32_t>(std::max(instances().getPvpHasBuyCount(), 0));
  if (bought >= globalParam::number("BuyPvpCnt")) return notice::show("buy_pvp_count", this);
  // The button is marked when this is called and not at the tap, so a purchase that isn't
  // confirmed doesn't lock it.
  const auto buy = [this] {
    changing_.insert(kBuy);
    instances().getPVPCount();
  };
  // The second number is that of the purchase now being made: after 2 it is 3.
  hub().payMessage->check(PAY_ARENA, 0, this, {this, buy}, say("addchalenge"),
                          {{globalParam::number("BuyPvpGold"), bought + 1}});
}

void QNNewPvp::takeBox() {
  if (!isSettled(kBox)) return;
  const std::optional<PVPData>& arena = instances().getPVPData();
  // An unknown standing counts as not earned, so it leads to a notice and no request.
  const int32_t state = arena ? arena->boxState : kNotEarned;
  if (state != kWaits) return notice::show(state == kTaken ? "PVP_HasGetAward" : "PVP_NoGetAward", this);
  kBoxGuide.hide(this);
  changing_.insert(kBox);
  reqAward(kDailyBox, 1);
  // Stops the animation before the answer is there. The stored standing isn't touched, so the next
  // refresh shows the server's state again.
  showBox(kNotEarned);
}

void QNNewPvp::takeStep(int button) {
  if (!isSettled(button)) return;
  const Track& track = button == kStreakAward ? kStreakTrack : kAllWinsTrack;
  const std::optional<PVPData>& arena = instances().getPVPData();
  // This pointer goes at any tap that gets here, even if nothing can be taken yet; the one to the
  // close button goes only when a step is really asked for.
  if (button == kAllWinsAward) kWinsGuide.hide(this);
  if (!arena || !track.findGoal(*arena).reached) return notice::show("PVP_NoGetAward", this);
  if (button == kAllWinsAward) kCloseGuide.hide(this);
  changing_.insert(button);
  // The step after those taken, the same one that findGoal has just tested: with 2 taken it asks
  // for 3.
  reqAward(track.type, (*arena).*track.stepsTaken + 1);
}

void QNNewPvp::takeRankAward() {
  if (!isSettled(kRankAward)) return;
  // Marked before the request, so a second tap is refused while the first is pending.
  changing_.insert(kRankAward);
  instances().gotRankAward();
}

void QNNewPvp::leave() {
  kCloseGuide.hide(this);
  const int32_t left = challengesLeft();
  const std::string question = QNFormat::text(say("pvpguidecontent"), left);
  // Asks before leaving while challenges remain. If the question box can't be made, the panel
  // closes at once, so the player isn't stuck in it.
  if (left > 0 && QNParts::questionBox(this, question, {this, &QNNewPvp::close}, QNLayout::kTopZ)) return;
  QNLayout::setOnMenuIconNum(featureSteps::kArena, left);
  close();
}
