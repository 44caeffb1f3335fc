#pragma once

#include <cstdint>

// A feature is known by the step of the guide that opens it (rows of "xml/newPlayer_Guide_Steps.pbd"). The step also
// leads to the feature's button on the HUD.
namespace featureSteps {

// --- the role and its equipment
inline constexpr uint32_t kImprove = 301;
inline constexpr uint32_t kEquipUpgrade = 401;
inline constexpr uint32_t kGemInsert = 501;
inline constexpr uint32_t kSkills = 220;
inline constexpr uint32_t kSkillUpgrade = 270;
inline constexpr uint32_t kWash = 240;
inline constexpr uint32_t kTrain = 260;
inline constexpr uint32_t kMagicWeapon = 2020;
inline constexpr uint32_t kOccult = 2030;

// --- the bag and the shops
inline constexpr uint32_t kGemUpgrade = 210;
inline constexpr uint32_t kGemCompose = 2010;
inline constexpr uint32_t kSmelt = 331;
inline constexpr uint32_t kGiftPackage = 921;
inline constexpr uint32_t kMysteryShop = 980;
inline constexpr uint32_t kAuction = 990;

// --- pets and fights
inline constexpr uint32_t kRecruit = 901;
inline constexpr uint32_t kPetUpgrade = 311;
inline constexpr uint32_t kLineUp = 906;
inline constexpr uint32_t kSweep = 321;  // has no button
inline constexpr uint32_t kEliteCopies = 250;
inline constexpr uint32_t kTower = 230;
inline constexpr uint32_t kArena = 281;
inline constexpr uint32_t kEscort = 811;

// --- other players, and daily gifts
inline constexpr uint32_t kGuild = 970;
inline constexpr uint32_t kFriends = 931;
inline constexpr uint32_t kFarm = 821;
inline constexpr uint32_t kAltar = 910;
inline constexpr uint32_t kWorship = 291;
inline constexpr uint32_t kGameHelper = 960;

// --- no guide opens these; their steps only name their buttons
inline constexpr uint32_t kTeamCopy = 185;
inline constexpr uint32_t kLevelGift = 186;
inline constexpr uint32_t kFirstPay = 187;

}  // namespace featureSteps
