#pragma once

// The notifications that several features post or observe (`engine::notifications`). One that belongs to a single
// manager is named in that manager's header.
namespace news {

// --- the connection
inline constexpr const char* kConnectionLost = "QNMSG_ERROR";
inline constexpr const char* kRefused = "QNMSG_REFUSED";  // and the request's id; the reason is on the screen
inline constexpr const char* kServerList = "QNMSG_CENTERSEVER";
inline constexpr const char* kServerPass = "QNMSG_ENTERSEVER";  // the queue lets the player in

// --- a value of the role has changed
inline constexpr const char* kAttributes = "QNMSG_ATTR_UPDATE_ALL";
inline constexpr const char* kLevel = "QNMSG_LEVEL";
inline constexpr const char* kExp = "QNMSG_EXP";
inline constexpr const char* kGold = "QNMSG_GOLD";
inline constexpr const char* kCopper = "QNMSG_COPPER";
inline constexpr const char* kStamina = "QNMSG_TILI";
inline constexpr const char* kPotential = "QNMSG_POTENTIAL";
inline constexpr const char* kYueli = "QNMSG_SEE";
inline constexpr const char* kSmeltPoints = "QNMSG_SMILT";
inline constexpr const char* kBattlePower = "QNMSG_BATTLEPOWER";
inline constexpr const char* kVipLevel = "QNMSG_VIPLEVELCHANGE";
inline constexpr const char* kTowerFloor = "QNMSG_TOWERCHANGE";
inline constexpr const char* kHighestCopy = "QNMSG_CHANGE_MAX_INSTANCEID";

// --- answers about the role, its pets and other players
inline constexpr const char* kStaminaGift = "QNMSG_GETTILI_TIMER";
inline constexpr const char* kTrainingData = "QNMSG_TRAINDATA";
inline constexpr const char* kTrained = "QNMSG_ADDTRAIN";
inline constexpr const char* kUnitInfo = "QNMSG_ROLEBOARDINFO";
inline constexpr const char* kPetRecruited = "QNMSG_PETRECRUIT";
inline constexpr const char* kPetImproved = "QNMSG_PETOPTIMIZE";
inline constexpr const char* kPetGone = "QNMSG_PETGOODBYE";

// --- items
inline constexpr const char* kBag = "QNMSG_BAGCHANGE";
inline constexpr const char* kEquipment = "QNMSG_EQUIPS_CHANGE";
inline constexpr const char* kItemsGained = "QNMSG_AUTOPATH";

// --- battles and copies
inline constexpr const char* kBattleLineUp = "QNMSG_BATTLESYNC";
inline constexpr const char* kBattleRound = "QNMSG_BATTLEROUND";
inline constexpr const char* kBattleResult = "QNMSG_BATTLERESULT";
inline constexpr const char* kBattleTimeOut = "QNMSG_BATTLETIMEOUT";
inline constexpr const char* kSweepResult = "QNMSG_MOPRESULT";
inline constexpr const char* kEliteCopies = "QNMSG_OPENHIGHCOPY";

// --- the town's clock
inline constexpr const char* kHalfHour = "QNMSG_FRUITRIPE_HALFHOUR";

}  // namespace news
