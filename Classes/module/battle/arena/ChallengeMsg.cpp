/*
 * Turns the record of one fight into a line of labels set side by side, each with its own colour.
 * init chooses the words and their order, and a shared pen moves on with each label, so the order
 * of the calls is the order of reading.
 */
#include "module/battle/arena/ChallengeMsg.h"

#include "Hub.h"
#include "module/battle/arena/PVPData.h"
#include "module/common/panel/QNParts.h"
#include "module/common/text/Colors.h"
#include "module/common/text/QNShortText.h"
#include "module/common/time/TimeUtils.h"

using namespace engine;

namespace {

constexpr Color3 kOrange{255, 127, 0};

// The largest whole unit wins and the rest is dropped: 1500 minutes give 1 day, 150 give 2 hours,
// and up to 2 minutes count as just now.
std::string getTime(uint32_t moment) {
  constexpr int kHour = 60;
  constexpr int kDay = 24 * kHour;
  const int minutes = TimeUtils::getMinutesAgo(moment);
  if (minutes >= kDay) return std::to_string(minutes / kDay) + say("PVP_MSG_Days");
  if (minutes >= kHour) return std::to_string(minutes / kHour) + say("PVP_MSG_Hours");
  return minutes > 2 ? std::to_string(minutes) + say("PVP_MSG_Minutes") : say("PVP_MSG_JustNow");
}

std::string getChallenger(const PVPChallengeOne& fight) {
  return say(fight.byMe ? "PVP_MSG_Challenge" : "PVP_MSG_Challenged");
}

std::string getRankChange(const PVPChallengeOne& fight) {
  // Tested before the result of the fight, because init then adds no number after these words.
  if (fight.rank == 0) return say("PVP_MSG_RankNoChange");
  return say(fight.won ? "PVP_MSG_RankUp" : "PVP_MSG_DownTo");
}

}  // namespace

bool ChallengeMsg::init(const PVPChallengeOne& fight) {
  addLabelWithColor(getTime(fight.time), colors::kBrightGreen);
  // The verb stands before the name when the player was the challenger, and after it when the
  // other one was.
  if (fight.byMe) addLabelWithColor(getChallenger(fight), colors::kWhite);
  addLabelWithColor(QNShortText::name(fight.name), kOrange);
  if (!fight.byMe) addLabelWithColor(getChallenger(fight), colors::kWhite);
  addLabelWithColor(say("PVP_MSG_You"), colors::kWhite);
  addLabelWithColor(say(fight.won ? "PVP_MSG_WIN" : "PVP_MSG_LOSE"),
                    fight.won ? colors::kBrightGreen : colors::kBrightRed);
  addLabelWithColor(getRankChange(fight), colors::kWhite);
  if (fight.rank != 0) addLabelWithColor(std::to_string(fight.rank), colors::kYellow);
  return true;
}

void ChallengeMsg::addLabelWithColor(const std::string& text, Color3 color) {
  // The pen moves by the width of the finished label: from 50, a label 40 wide puts the next one
  // at 90.
  pen_.x += QNParts::label(this, text, {20, color}, {pen_})->getContentSize().width;
}
