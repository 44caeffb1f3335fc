#pragma once

#include <cstdint>
#include <string>

#include "pb/battle.pb.h"

// The arena as the server last told it. The instance manager keeps these records; the arena's panel shows them.

// The role's own standing.
struct PVPData {
  explicit PVPData(const Quen::Msg::ChallengeInfo& info);
  static int32_t getDicCount();  // how many ranks get an award

  int32_t money = 0;
  int32_t gold = 0;
  int32_t rank = 0;
  int32_t win = 0;  // in a row
  uint32_t dailyAwardTime = 0;
  int32_t challengesLeft = 0;
  int32_t awardStates[3] = {};
  int32_t rankAwardState = 0;
  int32_t boughtToday = 0;
  int32_t allWins = 0;
  int32_t winStepsTaken = 0;  // of the awards for wins in a row
  int32_t allWinStepsTaken = 0;
  std::string notice;
  int32_t boxState = 0;
};

// Somebody who can be challenged, or is being robbed.
struct PVPRankOneInfo {
  explicit PVPRankOneInfo(const Quen::Msg::RankOneInfo& info)
      : name(info.nick()), rank(info.rank()), level(info.level()), job(info.job()), sex(info.sex()), id(info.uid()) {}

  std::string name;
  int32_t rank = 0;
  int32_t level = 0;
  int32_t job = 0;
  int32_t sex = 0;
  uint64_t id = 0;
};

// A line of the log of challenges.
struct PVPChallengeOne {
  explicit PVPChallengeOne(const Quen::Msg::ChallengeOne& one)
      : name(one.nick()), byMe(one.bismyself() == 1), won(one.biswin() == 1), rank(one.rank()), time(one.time()) {}

  std::string name;  // of the other one
  bool byMe = true;
  bool won = true;
  int32_t rank = 0;  // afterwards; 0: it hasn't changed
  uint32_t time = 0;
};

// Their fields by number, for those who ask for them as texts.
enum EPVPInfoType : int32_t {
  PVP_INFO_MONEY = 1,
  PVP_INFO_GOLD,
  PVP_INFO_RANK,
  PVP_INFO_WIN,
  PVP_INFO_DAILY_AWARD_TIME,
  PVP_INFO_CHALLENGES_LEFT,
  PVP_INFO_LOW_AWARD_STATE,
  PVP_INFO_MIDDLE_AWARD_STATE,
  PVP_INFO_HIGH_AWARD_STATE,
  PVP_INFO_RANK_AWARD_STATE,
  PVP_INFO_AWARDED_RANKS,
  PVP_INFO_ALL_WINS,
  PVP_INFO_WIN_STEPS_TAKEN,
  PVP_INFO_ALL_WIN_STEPS_TAKEN,
  PVP_INFO_NOTICE,
  PVP_INFO_BOX_STATE,
};
enum ERankOneInfoAttribute : int32_t { RIVAL_ID, RIVAL_NAME, RIVAL_RANK, RIVAL_LEVEL, RIVAL_JOB, RIVAL_SEX };
enum PVPMsgAttribute : int32_t { PVP_MSG_NAME = 1, PVP_MSG_BY_ME, PVP_MSG_WON, PVP_MSG_RANK, PVP_MSG_TIME };
