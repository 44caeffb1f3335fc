// The instance manager: the arena's standing, its rivals and its log, and the rival of a robbery.

#include <algorithm>

#include "Hub.h"
#include "QNMainScene.h"
#include "QNPbController.h"
#include "module/battle/escort/QNEscortGirlData.h"
#include "module/battle/instance/QNInstanceMgr.h"
#include "module/common/dialogs/QNAward.h"
#include "module/common/hud/FeatureSteps.h"
#include "module/common/panel/QNLayout.h"
#include "module/newGuide/QNGuideLayer.h"
#include "module/newGuide/QNNewGuideModel.h"

using namespace Quen::Msg;
using std::to_string;

namespace {

constexpr uint32_t kArenaReminder = 105;

// Gives the attribute as text, numbers included; an attribute that isn't listed gives an empty
// text.
std::string describe(const PVPRankOneInfo& rival, ERankOneInfoAttribute attribute) {
  switch (attribute) {
    case RIVAL_ID:
      return to_string(rival.id);
    case RIVAL_NAME:
      return rival.name;
    case RIVAL_RANK:
      return to_string(rival.rank);
    case RIVAL_LEVEL:
      return to_string(rival.level);
    case RIVAL_JOB:
      return to_string(rival.job);
    case RIVAL_SEX:
      return to_string(rival.sex);
  }
  return "";
}

// The standing that tells it may be long in coming, and the next challenge costs more.
void countPurchase(PVPData& arena) {
  // The comparison adds 1 or 0, so a count that has reached INT32_MAX stays there instead of
  // overflowing.
  for (int32_t* count : {&arena.boughtToday, &arena.challengesLeft}) *count += *count < INT32_MAX;
}

// Experience, copper and gold have texts of their own; other types take the name from their look.
std::string nameOfArenaAward(const CltBattleResult& award) {
  switch (award.type) {
    case ITEM_TYPE_EXP:
      return say("exp");
    case ITEM_TYPE_COPPER:
      return say("coin");
    case ITEM_TYPE_GOLD:
      return say("PVP_Award_GOLD");
    default:
      return QNAward::getLook(award.type, award.id).name;
  }
}

// The town raises the guide's flag when it asks after half an hour; then a rank that has moved is worth a reminder.
void remindOfArena(const std::vector<PVPChallengeOne>& log) {
  if (!guides().takePublicFlag(QNNewGuideModel::kArenaRank)) return;
  // Compares only the last two lines: ranks that end in 40, 35 count as moved, 35, 40 don't. The
  // size is tested first, because a single line has no neighbour to index.
  const bool hasMoved = log.size() >= 2 && log.back().rank < log[log.size() - 2].rank;
  if (QNMainScene* town = QNMainScene::get(); town && hasMoved && !town->getChildByTag(panelTags::kArena)) {
    QNGuideLayer::createGuideByType(kArenaReminder, 0, town, {town, &QNMainScene::enterPVP});
  }
}

}  // namespace

// --- requests

void QNInstanceMgr::syncPVP() { Quen::JustSendTheMsg(CS_MSG_PVP_INFO); }
void QNInstanceMgr::gotRankAward() { Quen::JustSendTheMsg(CS_MSG_PVP_RANK_AWARD); }
void QNInstanceMgr::getPVPCount() { Quen::JustSendTheMsg(CS_MSG_PVP_COUNT); }

void QNInstanceMgr::startPVP(uint64_t targetRoleId) {
  battleType_ = BATTLE_PVP;
  CltMsg request;
  request.mutable_msgbody()->set_targetroleid(targetRoleId);
  Quen::sendMsg(request, CS_MSG_PVP_START);
}

void QNInstanceMgr::gotPVPAward(int32_t kind) {
  CltMsg request;
  // A kind outside the three awards still sends the request, but without this field.
  if (kind >= PVP_AWARD_1 && kind <= PVP_AWARD_3) request.mutable_msgbody()->set_cawardrqst(kind);
  Quen::sendMsg(request, CS_MSG_PVP_AWARDS);
}

// --- answers

void QNInstanceMgr::processArena(const CCSvrMsg& message) {
  const SvrMsgBody& body = message.getBody();
  // Several of these answers don't bring a new standing, so they ask for one with syncPVP. It
  // arrives as CS_MSG_PVP_INFO and ends in takeArena.
  switch (message.getMsgId()) {
    case CS_MSG_PVP_INFO:
      return takeArena(body.qrypvpinforsp());
    case CS_MSG_PVP_START:
      challengeAgreed_ = true;
      return;
    case CS_MSG_COMM_SVR_MSG:  // a refused challenge: the rivals' ranks may have moved
      // This message also reports on other requests, so msgact has to name the challenge before
      // the standing is fetched again.
      if (message.message().msghead().msgact() == CS_MSG_PVP_START) syncPVP();
      return;
    case CS_MSG_PVP_AWARDS:
    case CS_MSG_PVP_AWARD_LIST:
      // The texts are made only when awards came along; the standing is asked for either way.
      if (body.has_pvpcountawards()) takeArenaAwards(body.pvpcountawards());
      return syncPVP();
    case CS_MSG_PVP_COUNT:
      // Counted here so that the numbers are right before the answer comes. That answer replaces
      // the whole standing, so the purchase isn't counted twice.
      if (arena_) countPurchase(*arena_);
      arenaChanged_ = true;
      return syncPVP();
    case CS_MSG_PVP_RANK_AWARD:
      return syncPVP();
    case CS_MSG_BEAUTY_SEND_ROB:
      // An answer without a rival changes nothing and isn't counted as a robbery.
      if (!body.beautysendrobrsp().has_rankoneinfo()) return;
      // The robbery's rival takes the place of the arena's whole list, which comes back with the
      // next standing.
      rivals_ = {PVPRankOneInfo(body.beautysendrobrsp().rankoneinfo())};
      // A set robberyReplaced_ holds back the agreement for this one answer and is cleared by it,
      // so the next answer counts again.
      robberyAgreed_ = !std::exchange(robberyReplaced_, false);
      return escorts().countRobbery();
    default:
      return;
  }
}

void QNInstanceMgr::takeArena(const ChallengeInfo& info) {
  // Replaces the old standing as a whole, including what countPurchase has added to it.
  arena_.emplace(info);
  QNLayout::setOnMenuIconNum(featureSteps::kArena, info.challengenum());

  // The new lines replace as many old ones; old lines beyond them stay.
  const auto known = std::min(arenaLog_.size(), static_cast<size_t>(info.records_size()));
  // With 10 old lines and 3 new ones, the first 3 go and 7 stay, which makes 10 again. With 2 old
  // and 5 new, both old ones go; the minimum keeps the erase within the log.
  arenaLog_.erase(arenaLog_.begin(), arenaLog_.begin() + static_cast<ptrdiff_t>(known));
  const std::vector<PVPChallengeOne> told(info.records().begin(), info.records().end());
  // Time, name and side are enough to tell that two lines are the same; rank and result aren't
  // compared.
  std::erase_if(arenaLog_, [&told](const PVPChallengeOne& old) {  // a shorter list may name them again
    return std::ranges::any_of(told, [&old](const PVPChallengeOne& line) {
      return line.time == old.time && line.name == old.name && line.byMe == old.byMe;
    });
  });
  // The new lines go to the front in the server's order, so index 0 of getPVPMsgAttribute is the
  // first of them.
  arenaLog_.insert(arenaLog_.begin(), told.begin(), told.end());

  // Gets the lines of this answer, not the joined log, whose end may hold older lines.
  remindOfArena(told);

  rivals_.clear();
  for (const RankOneInfo& rival : info.targets()) {
    // A role that is named twice is kept once, as findRival could only reach the first of the two.
    if (!findRival(rival.uid())) rivals_.emplace_back(rival);
  }
  arenaChanged_ = true;
}

// Appends one sentence in pieces. Two awards give six texts: the opening, a comma and an award
// with its count for each of the two, and the period.
void QNInstanceMgr::takeArenaAwards(const PvpAwards& awards) {
  awardTexts_.push_back(say("PVP_AWARD_RECED"));  // another one may not have been told yet
  for (const SingleAwardItem& item : awards.items()) {
    const CltBattleResult award = CltBattleResult::create(item);
    awardTexts_.push_back(say("Operator_Comma"));
    awardTexts_.push_back(nameOfArenaAward(award) + say("Operator_Plus") + getAwardCount(award));
  }
  awardTexts_.push_back(say("Operator_Period"));
}

// --- what is known

const PVPRankOneInfo* QNInstanceMgr::findRival(uint64_t roleId) const {
  // The pointer leads into rivals_, so it must not be kept beyond the next standing or robbery
  // answer, both of which refill the list.
  const auto rival = std::ranges::find(rivals_, roleId, &PVPRankOneInfo::id);
  return rival == rivals_.end() ? nullptr : &*rival;
}

std::string QNInstanceMgr::getRivalAtribute(uint64_t roleId, ERankOneInfoAttribute attribute) const {
  const PVPRankOneInfo* rival = findRival(roleId);
  // The id gives an empty text here, since the caller already has it; getPVPRivaAttribute does
  // answer with it.
  return rival && attribute != RIVAL_ID ? describe(*rival, attribute) : "";
}

std::string QNInstanceMgr::getPVPRivaAttribute(ERankOneInfoAttribute attribute, uint32_t index) const {
  return index < rivals_.size() ? describe(rivals_[index], attribute) : "";
}

std::string QNInstanceMgr::getPVPMsgAttribute(PVPMsgAttribute attribute, uint32_t index) const {
  // An index past the end gives an empty text, so a caller can read on until nothing comes.
  if (index >= arenaLog_.size()) return "";
  const PVPChallengeOne& line = arenaLog_[index];
  switch (attribute) {
    case PVP_MSG_NAME:
      return line.name;
    case PVP_MSG_BY_ME:
      return line.byMe ? "1" : "0";
    case PVP_MSG_WON:
      return line.won ? "1" : "0";
    case PVP_MSG_RANK:
      return to_string(line.rank);
    case PVP_MSG_TIME:
      return to_string(line.time);
  }
  return "";
}

std::string QNInstanceMgr::getPVPInfoAtrtibute(EPVPInfoType type) const {
  // Until the first standing has come, each attribute is an empty text rather than 0.
  if (!arena_) return "";
  switch (type) {
    case PVP_INFO_MONEY:
      return to_string(arena_->money);
    case PVP_INFO_GOLD:
      return to_string(arena_->gold);
    case PVP_INFO_RANK:
      return to_string(arena_->rank);
    case PVP_INFO_WIN:
      return to_string(arena_->win);
    case PVP_INFO_DAILY_AWARD_TIME:
      return to_string(arena_->dailyAwardTime);
    case PVP_INFO_CHALLENGES_LEFT:
      return to_string(arena_->challengesLeft);
    case PVP_INFO_LOW_AWARD_STATE:
    case PVP_INFO_MIDDLE_AWARD_STATE:
    case PVP_INFO_HIGH_AWARD_STATE:
      // The offset from the low award is the index: low reads entry 0. The three enum values must
      // therefore stay in a row and in the order of awardStates.
      return to_string(arena_->awardStates[type - PVP_INFO_LOW_AWARD_STATE]);
    case PVP_INFO_RANK_AWARD_STATE:
      return to_string(arena_->rankAwardState);
    case PVP_INFO_AWARDED_RANKS:
      // Comes from PVPData itself and not from the standing, yet it too is empty until a standing
      // is there.
      return to_string(PVPData::getDicCount());
    case PVP_INFO_ALL_WINS:
      return to_string(arena_->allWins);
    case PVP_INFO_WIN_STEPS_TAKEN:
      return to_string(arena_->winStepsTaken);
    case PVP_INFO_ALL_WIN_STEPS_TAKEN:
      return to_string(arena_->allWinStepsTaken);
    case PVP_INFO_NOTICE:
      return arena_->notice;
    case PVP_INFO_BOX_STATE:
      return to_string(arena_->boxState);
  }
  return "";
}
