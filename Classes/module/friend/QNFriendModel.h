#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "module/BangPai/GuildRecords.h"
#include "pb/friend.pb.h"

class CCSvrMsg;

// One player of a list.
struct FriendItemData {
  bool online = false;
  int sex = 0;
  int level = 0;
  int job = 0;
  std::string name;
};

// The friends and the black list as the server last told them, and who can be invited into a room. Lists are in the
// order in which they stand from the bottom up: offline before online, low levels before high ones.
class QNFriendModel {
 public:
  // What the friend panel is opened for.
  enum Mode : uint32_t { kNothing = 0, kLists = 1, kInviteFriends = 2, kInviteGuild = 3 };
  // Which list is meant. `kOther` is the black list or, when inviting, the members of the guild.
  enum Kind : uint32_t { kOther = 0, kFriends = 1 };

  // --- requests
  void addFriend(const std::string& name);
  void deleteFriend(const std::string& name);
  void addBlack(const std::string& name);
  static void getFriendList();
  void getFriendListOnce();  // nothing when it has come already
  void open(Mode mode);      // asks for the list it needs; the answer opens the panel
  void reqBangPaiMember();   // nothing without a guild

  // --- answers
  bool friendMsgProcess(const CCSvrMsg& message);
  void manageBangPaiMember(const QNMembers& members);

  // --- the lists; null beyond their end
  unsigned getFriendNum(Kind kind) const;
  unsigned getInviteFriendNum(Kind kind) const;
  const FriendItemData* getFriendDataByIndex(unsigned index, Kind kind) const;
  const FriendItemData* getInviteFriendDataByIndex(unsigned index, Kind kind) const;
  bool isInFriendList(const std::string& name) const;

  // --- those who have added the player and wait for an answer; the first is in the box, or will be
  void addFriendFast(const std::string& name);       // adds that player in return
  void removeFriendRecord(const std::string& name);  // only forgets the name
  void askToAddBack();                               // every frame; one box at a time

  Mode openMode = kNothing;

 private:
  using List = std::vector<FriendItemData>;

  void replaceLists(const Quen::Msg::FriendItemRsp& lists);
  void openPanel();
  void noteBeingAdded(const std::string& name);

  List friends_, blackList_, onlineFriends_, onlineMembers_;
  bool knowsLists_ = false;
  bool isAddingBack_ = false;  // over whatever is open, and so the panel comes in front of that
  std::vector<std::string> pending_;
};
