#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "module/BangPai/GuildRecords.h"

class CCSvrMsg;
namespace Quen::Msg {
class SvrMsgBody;
}

// All that the server has told of guilds: those that one may join, the own one with its members, its tree and its
// girl pet. It sends nothing (see GuildRequests.h); an answer opens or renews the panel that shows it.
class QNBangPaiData : public engine::Ref {
 public:
  // Notifications.
  static constexpr const char* kListCame = "kNotificationAllBangPaiInit";
  static constexpr const char* kOwnGuildCame = "kNotificationShowBangPai";
  static constexpr const char* kJoined = "kNotificationBangPaiChaungjian";  // or founded
  static constexpr const char* kNoticeChanged = "kNotificationBangPaiNoticeModify";

  struct GirlPet {
    uint32_t id = 1;
    uint32_t level = 1;
    uint32_t exp = 0;
    uint32_t usableTimes = 0;  // of the interaction that is free
    uint32_t lastInteraction = 0;
  };

  void processRsp(const CCSvrMsg& message);

  const QNGuilds& getGuildList() const { return guilds_; }
  const QNSelfGuildInfo* getSelfBangpaiInfo() const { return own_.get(); }  // null until the server has told one
  void setSelfBangpaiInfo(QNSelfGuildInfo* info) { own_ = info; }
  const QNMembers& getGuildMemberInfoArray() const { return members_; }  // in the server's order
  void setGuildMemberInfoArray(QNMembers members) { members_ = std::move(members); }
  const std::string& getMemName() const { return memName_; }  // whom the last operation concerned
  void setMemName(const std::string& name) { memName_ = name; }
  const std::string& getMemCount() const { return memCount_; }  // "7/20"
  void setMemCount(const std::string& text) { memCount_ = text; }
  const QNGuildTreeInfo* getTreeInfo() const { return tree_.get(); }  // null until the server has told it
  void setTreeInfo(QNGuildTreeInfo* info) { tree_ = info; }

  const GirlPet& getGirlPet() const { return girlPet_; }
  bool ownsGirlPet(uint32_t id) const { return id - 1 < owned_.size() && owned_[id - 1] != 0; }
  void setGirlPetArray(uint32_t index, uint32_t value);  // she is owned while index id − 1 holds her id

  bool showMemberList = true;  // false: the next list is for the friend model, to invite from

 private:
  static void takeJoining(int msgId);
  void takeGuild(const Quen::Msg::SelfGuildQryRsp& answer);
  void takeMemberList(const Quen::Msg::GuildMemListQryRsp& answer);
  template <class Answer>
  void takeOperation(int msgId, const Answer& answer);
  void processMembers(int msgId, const Quen::Msg::SvrMsgBody& body);
  void processTree(int msgId, const Quen::Msg::SvrMsgBody& body);
  void processGirlPet(int msgId, const Quen::Msg::SvrMsgBody& body);
  void takeGirlPet(const Quen::Msg::GuildBeautyQryRsp& answer);
  void takeOtherGirlPet(uint32_t id, bool bought);
  void takeInteraction(const Quen::Msg::GuildBeautyInteractRsp& answer);

  QNGuilds guilds_;
  engine::Ptr<QNSelfGuildInfo> own_;
  QNMembers members_;
  std::string memName_;
  std::string memCount_;
  engine::Ptr<QNGuildTreeInfo> tree_;
  GirlPet girlPet_;
  std::array<uint32_t, 10> owned_{1};  // every guild owns the first girl pet
};
