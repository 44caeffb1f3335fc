#pragma once

namespace practice {

// What several features give to `Reply::refuse`; a code of one feature stands in its file. The texts are in the pack's
// "errorList.pbd".
inline constexpr int kBadRequest = 2;
inline constexpr int kNoSuchRole = 0x1004;
inline constexpr int kLevelTooLow = 0x1008;
inline constexpr int kTooLittleCopper = 0x1009;
inline constexpr int kTooLittleGold = 0x100A;
inline constexpr int kTooTired = 0x100B;
inline constexpr int kTooLittleYueli = 0x100C;
inline constexpr int kTooLittlePotential = 0x100D;
inline constexpr int kNothingToTake = 0x2021;
inline constexpr int kBagIsFull = 0x6001;
inline constexpr int kNothingThere = 0x6002;
inline constexpr int kTooFewItems = 0x7001;
inline constexpr int kNotUsable = 0x7002;
inline constexpr int kOffline = 0xF001;
inline constexpr int kNoSuchGirlPet = 0x1200B;
inline constexpr int kVipTooLow = 0x13001;
inline constexpr int kNoTimesLeft = 0x14001;

}  // namespace practice
