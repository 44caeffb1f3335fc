#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

#include "module/team/Leaving.h"
#include "pb/guild_battle.pb.h"

class CCSvrMsg;

// The battle of the guilds as the server last told it: its phase, the guilds that take part, each known by its room,
// and the two line-ups of the player's fight. It drives the battle's board and the list of the line-ups.
class QNGuildPKMgr {
 public:
  using Guild = Quen::Msg::GuildInfo;        // room id 0: the slot is empty
  using Fighter = Quen::Msg::GuildMembInfo;  // without a name: there is none
  static constexpr size_t kGuilds = 8;
  static constexpr size_t kSide = 5;  // fighters 0 to 4 are ours, 5 to 9 theirs
  static constexpr size_t kFighters = 2 * kSide;

  // --- the guilds
  Quen::Msg::eGuildActionState getActivityState() const { return battle_.phase; }
  const Guild& getGuildPKInfoByIndex(size_t slot) const;
  size_t getGuildIndexByRoomId(uint64_t roomId) const;  // kGuilds when there is none
  size_t getOwnSlot() const;                            // the same for who isn't in his guild's room
  uint64_t getRoomIDByGuildName(const std::string& name) const;
  bool checkIfClickedMyself(size_t slot) const { return slot < kGuilds && slot == getOwnSlot(); }
  bool checkIfMyGuildIsReadyStatus() const;
  void clearGuildPKInfo() { battle_ = {}; }

  // --- the fight
  const std::string& getOurName() const { return battle_.ourName; }
  const std::string& getTheirName() const { return battle_.theirName; }
  const Fighter& getFighter(size_t index) const;
  const Fighter& getMyselfPKInfo() const;
  const Fighter& getEnemyPKInfo() const;  // who has drawn the player's number

  // --- requests
  void reqActivityAndGuildState() const;
  void reqLeaveGuildPK();
  void reqFighting(size_t slot) const;
  void reqGuildMemberState() const;

  void proccessRsp(const CCSvrMsg& message);

 private:
  using LineUp = Quen::Msg::GuildDetailInfo;
  struct Battle {
    Quen::Msg::eGuildActionState phase = Quen::Msg::GUILD_ACTION_STATE_CLOSED;
    std::array<Guild, kGuilds> guilds;
    std::string ourName, theirName;
    std::array<Fighter, kFighters> fighters;
    bool hasAskedToLeave = false;
  };

  size_t getGuildMemberIndexByName(const std::string& name) const;  // kFighters when there is none
  bool isOurs(const LineUp& lineUp) const;

  void addOneGuildInfo(size_t slot, const Guild& guild);  // a slot beyond the last is ignored
  void removeOneGuildInfo(size_t slot) { addOneGuildInfo(slot, {}); }
  void takeGuilds(const Quen::Msg::RetAllGuildInfo& all);
  void addGuild(const Guild& guild);
  void removeGuild(uint64_t roomId);
  void changeGuildState(uint64_t roomId, Quen::Msg::eGuildGroupState state);
  void changePhase(Quen::Msg::eGuildActionState phase, uint32_t seconds);
  void leave();
  void processFight(const CCSvrMsg& message);
  void setGuildMemberPKInfo(const LineUp& first, const LineUp& second);
  void updateGuildMemberState(const LineUp& first, const LineUp& second);
  void changeFighterState(size_t index, Quen::Msg::eGuildMembState state);

  Battle battle_;
  Leaving leaving_;
};
