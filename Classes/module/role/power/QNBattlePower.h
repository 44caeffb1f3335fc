#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// Sums of the eighteen attributes that count for the battle power, in the order of the weights' table.
using QN_ATTRIBUTE = std::array<int64_t, 18>;

// The battle power: one number for all combat attributes, each with its weight. The server tells that of roles and
// pets; that of a piece of equipment is worked out here, from its own attributes, its strengthening and its gems.
// A piece is known by its row (`cfgId`) and its unique id (`instId`); whatever takes sums adds to them.
class QNBattlePower {
 public:
  // Whose strengthening counts.
  enum Mode {
    kAsItIs = 0,
    kAfterComposing = 1,      // what the piece keeps of it
    kAfterComposingInto = 2,  // and as the piece of that row
  };
  struct ServerPower {
    int64_t total = 0;          // of the formation
    int64_t own = 0;            // of the role or pet that is chosen on the role's board
    bool hasFormation = false;  // until the server has told it, the total is that of the role alone
  };

  // --- the formula
  static float getAttFactor(size_t slot);
  static void getAttfromAttValue(int64_t value, int attribute, QN_ATTRIBUTE& sums);  // others than the 18 add nothing
  static int64_t getPower(const QN_ATTRIBUTE& sums);

  // --- equipment. `next`: as it would be when strengthened once more.
  static void getBasicValue(uint32_t cfgId, QN_ATTRIBUTE& sums);
  static void getStrengthenValue(uint32_t cfgId, uint64_t instId, bool next, QN_ATTRIBUTE& sums, int mode);
  static void getStoneValue(uint64_t instId, QN_ATTRIBUTE& sums);
  static void getComposeEquipAttribute(uint32_t cfgId, uint64_t instId, bool next, QN_ATTRIBUTE& sums, int mode);
  static QN_ATTRIBUTE getEquipAttribute(uint32_t cfgId, uint64_t instId, bool next);
  static int64_t getEBattlePowerfromEAttribute(uint32_t cfgId, uint64_t instId);
  static int64_t getNextComposeEBPower(uint32_t cfgId, uint64_t instId, QN_ATTRIBUTE base, int mode);

  // --- roles and pets
  static void getRoleAttribute(uint64_t roleId, QN_ATTRIBUTE& sums);
  static int64_t getRoleBattlePower(uint64_t roleId) { return getTotalBattlePower(roleId, {}); }
  static int64_t getTotalBattlePower(uint64_t roleId, QN_ATTRIBUTE extra);
  static ServerPower getTotalBPowerByServer(bool ownOnly = false);
};
