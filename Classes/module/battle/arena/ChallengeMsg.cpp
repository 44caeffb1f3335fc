#include "module/battle/arena/ChallengeMsg.h"

#include "Hub.h"
#include "module/battle/arena/PVPData.h"
#include "module/common/panel/QNParts.h"
#include "module/common/time/TimeUtils.h"

using namespace engine;

namespace {

constexpr Color3 kWhite{255, 255, 255};
constexpr Color3 kGreen{0, 255, 0};
constexpr Color3 kRed{255, 0, 0};
constexpr Color3 kOrange{255, 127, 0};
constexpr Color3 kYellow{255, 255, 0};

std::string getTime(uint32_t moment) {
  constexpr int kHour = 60;
  constexpr int kDay = 24 * kHour;
  const int minutes = TimeUtils::getMinutesAgo(moment);
  if (minutes >= kDay) return std::to_string(minutes / kDay) + say("PVP_MSG_Days");
  if (minutes >= kHour) return std::to_string(minutes / kHour) + say("PVP_MSG_Hours");
  return minutes > 2 ? std::to_string(minutes) + say("PVP_MSG_Minutes") : say("PVP_MSG_JustNow");
}

std::string getRankChange(const PVPChallengeOne& fight) {
  if (fight.rank == 0) return say("PVP_MSG_RankNoChange");
  return say(fight.won ? "PVP_MSG_RankUp" : "PVP_MSG_DownTo");
}

}  // namespace

bool ChallengeMsg::init(const PVPChallengeOne& fight) {
  addLabelWithColor(getTime(fight.time), kGreen);
  if (fight.byMe) addLabelWithColor(say("PVP_MSG_Challenge"), kWhite);
  addLabelWithColor(fight.name, kOrange);
  if (!fight.byMe) addLabelWithColor(say("PVP_MSG_Challenged"), kWhite);
  addLabelWithColor(say("PVP_MSG_You"), kWhite);
  addLabelWithColor(say(fight.won ? "PVP_MSG_WIN" : "PVP_MSG_LOSE"), fight.won ? kGreen : kRed);
  addLabelWithColor(getRankChange(fight), kWhite);
  if (fight.rank != 0) addLabelWithColor(std::to_string(fight.rank), kYellow);
  return true;
}

void ChallengeMsg::addLabelWithColor(const std::string& text, Color3 color) {
  pen_.x += QNParts::label(this, text, {20, color}, {pen_})->getContentSize().width;
}
