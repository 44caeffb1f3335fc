#pragma once

namespace practice {

// What several features give to `Reply::refuse`; a code of one feature stands in its file. The texts are in the pack's
// "errorList.pbd".
enum CommonRefusal {
  kNoSuchRole = 0x1004,
  kLevelTooLow = 0x1008,
  kNothingToTake = 0x2021,
  kBagIsFull = 0x6001,
  kNothingThere = 0x6002,
  kTooFewItems = 0x7001,
  kNotUsable = 0x7002,
  kOffline = 0xF001,
  kNoSuchGirlPet = 0x1200B,
  kVipTooLow = 0x13001,
  kNoTimesLeft = 0x14001,
};

}  // namespace practice
