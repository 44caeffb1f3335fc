#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "module/model/MessageRecord.h"
#include "pb/role.pb.h"

// The attributes of a role, a pet or another player by the ids that the client uses everywhere. The server's ids
// (`ERoleAttrType`) are the same up to `ROLE_COPPER` and others above it.
enum EROLEATTRIBUTE : int32_t {
  ROLE_STR = 1,
  ROLE_STA = 2,
  ROLE_SPI = 4,
  ROLE_DEX = 5,
  ROLE_PATK = 11,
  ROLE_PDEF = 12,
  ROLE_MATK = 13,
  ROLE_MDEF = 14,
  ROLE_HP_MAX = 15,
  ROLE_HP = 16,
  ROLE_HIT = 21,
  ROLE_DOD = 22,
  ROLE_CRI = 23,
  ROLE_TOU = 24,
  ROLE_PNT = 25,
  ROLE_BLK = 26,
  ROLE_CRG = 27,
  ROLE_DSR = 28,
  ROLE_MDSR = 29,
  ROLE_LEVEL = 31,
  ROLE_EXP = 32,
  ROLE_GOLD = 33,  // the currencies and stamina are the player's own, whatever role is asked about
  ROLE_COPPER = 34,
  ROLE_YUELI = 35,
  ROLE_TILI = 36,  // stamina
  ROLE_GROWTH = 37,
  ROLE_SEX = 38,
  ROLE_JOB_NAME = 39,
  ROLE_FORMATION_UNITS = 40,  // how many may stand in the formation
  ROLE_NAME = 41,
  ROLE_JOB = 42,
  ROLE_CUR_TOWER_FLOOR = 43,
  ROLE_MAX_TOWER_FLOOR = 44,
  ROLE_VIP_LEVEL = 45,
  ROLE_WASH = 46,
  ROLE_GUILD_POSITION = 47,
  ROLE_POWER = 48,
  ROLE_RECHARGE = 49,
  ROLE_MELT = 50,
  ROLE_POTENTIAL = 51,
};

// What the server told of one role, one pet or another player, and how its last training went.
class QNRoleConfig : public MessageRecord<Quen::Msg::RoleQryRsp> {
 public:
  using MessageRecord::MessageRecord;

  struct TrainResult {
    int32_t attribute = 0;  // 0: none
    int32_t change = 0;
  };
  using TrainResults = std::array<TrainResult, 3>;
  TrainResults lastTraining{};
};

// What only the logged-in role has.
struct ExtraRoleAttr {
  uint32_t Exp = 0;
  uint32_t Gold = 0;
  uint32_t Copper = 0;
  uint32_t Yueli = 0;
  uint32_t Tili = 0;
  uint32_t MaxCopyID = 0;
  uint32_t GetTiliTimer = 0;
  uint32_t CurTowerFloor = 0;
  uint32_t MaxTowerFloor = 0;
  uint32_t Viplevel = 0;
  uint32_t GuildPosition = 0;
  uint32_t Recharge = 0;
  uint32_t Melt = 0;
  uint32_t Potential = 0;
  std::vector<uint32_t> titleIds;
};

// A line of the list in which one looks at another player: that player or a pet.
struct QNOtherPlayerBasicInfo {
  uint64_t id = 0;
  std::string name;
  uint32_t level = 0;
  uint32_t cfgId = 0;  // of a pet
};
