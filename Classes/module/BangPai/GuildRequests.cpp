/*
 * Sends the guild's requests and returns nothing; the answers arrive later in QNBangPaiData.
 * Requests without parameters go out through JustSendTheMsg, the others fill their part of the
 * message body through send. Where the player waits for a panel, hud::awaitPanel is told the
 * message id before the request leaves.
 */
#include "module/BangPai/GuildRequests.h"

#include "QNPbController.h"
#include "hud/Panels.h"

using namespace Quen::Msg;
using Quen::JustSendTheMsg;

namespace guildRequests {

namespace {

// The callable fills the body before send returns, so the lambdas below may capture their
// arguments by reference.
template <class Fill>
void send(int msgId, Fill fill) {
  CltMsg request;
  fill(*request.mutable_msgbody());
  Quen::sendMsg(request, msgId);
}

void askForPanel(int msgId) {
  // Noted before sending, so that the wait is already known whenever the answer comes.
  hud::awaitPanel(msgId);
  JustSendTheMsg(msgId);
}

}  // namespace

void ownGuild() { askForPanel(CS_MSG_SELF_GUILD_QRY); }

void join(const std::string& guild) {
  // The wait is for the join's own id. When that answer comes, QNBangPaiData::takeJoining passes
  // the wait on to CS_MSG_SELF_GUILD_QRY, whose answer brings the guild itself. Founding a guild
  // works the same way.
  hud::awaitPanel(CS_MSG_GUILD_JOIN);
  send(CS_MSG_GUILD_JOIN, [&](CltMsgBody& body) { body.mutable_guildjoin()->set_guildname(guild); });
}

void found(const std::string& guild, uint32_t girlPet) {
  hud::awaitPanel(CS_MSG_GUILD_CREATE);
  send(CS_MSG_GUILD_CREATE, [&](CltMsgBody& body) {
    body.mutable_guildcreate()->set_guildname(guild);
    body.mutable_guildcreate()->set_beautyid(girlPet);
  });
}

// No panel is awaited: the answer only reaches the main scene through opreatorBangpaiMember.
void leave() { JustSendTheMsg(CS_MSG_GUILD_QUIT); }

void setNotice(const std::string& notice) {
  send(CS_MSG_GUILD_NOTICE_MODIFY, [&](CltMsgBody& body) { body.mutable_guildnoticemodify()->set_newnotice(notice); });
}

void setConditions(uint32_t level, uint32_t vipLevel) {
  send(CS_MSG_GUILD_JOIN_COND_MODIFY, [&](CltMsgBody& body) {
    body.mutable_guildjoincondmodify()->set_joinlevel(level);
    body.mutable_guildjoincondmodify()->set_joinviplevel(vipLevel);
  });
}

// --- members

void members(const std::string& guild) {
  // The answer opens the member list only while QNBangPaiData::showMemberList is true. Whoever
  // wants the list for the friend model must set it to false before the answer comes.
  hud::awaitPanel(CS_MSG_GUILD_MEM_LIST_QRY);
  send(CS_MSG_GUILD_MEM_LIST_QRY, [&](CltMsgBody& body) { body.mutable_guildmemlistqry()->set_guildname(guild); });
}

// Members are addressed by name, here and in the four requests below. Each of these answers brings
// a member list that replaces the stored one.
void invite(const std::string& name) {
  send(CS_MSG_GUILD_MEM_INVITE, [&](CltMsgBody& body) { body.mutable_guildmeminvite()->set_name(name); });
}

void kick(const std::string& name) {
  send(CS_MSG_GUILD_MEM_KICK, [&](CltMsgBody& body) { body.mutable_guildmemkick()->set_name(name); });
}

void promote(const std::string& name) {
  send(CS_MSG_GUILD_MEM_PROMOTION, [&](CltMsgBody& body) { body.mutable_guildmempromotion()->set_name(name); });
}

void demote(const std::string& name) {
  send(CS_MSG_GUILD_MEM_DEMOTION, [&](CltMsgBody& body) { body.mutable_guildmemdemotion()->set_name(name); });
}

void handOver(const std::string& name) {
  send(CS_MSG_GUILD_CHIEF_ABDICATE, [&](CltMsgBody& body) { body.mutable_guildchiefabdicate()->set_name(name); });
}

// --- the tree

void tree() { askForPanel(CS_MSG_GUILD_TREE_QRY); }
// Watering and the reward await no panel, since their answers go to the tree panel that is already
// open.
void water() { JustSendTheMsg(CS_MSG_GUILD_TREE_WATER); }
void treeReward() { JustSendTheMsg(CS_MSG_GUILD_TREE_REWARD_GET); }

// --- the girl pet

void girlPet() { askForPanel(CS_MSG_GUILD_BEAUTY_QRY); }

void interact(uint32_t type) {
  send(CS_MSG_GUILD_BEAUTY_INTERACT, [&](CltMsgBody& body) { body.mutable_guildbeautyinteract()->set_type(type); });
}

void buyGirlPet(uint32_t id) {
  send(CS_MSG_GUILD_BEAUTY_BUY, [&](CltMsgBody& body) { body.mutable_guildbeautybuy()->set_beautyid(id); });
}

// The answers to buying and changing both make this pet the current one, but only buying marks her
// as owned.
void changeGirlPet(uint32_t id) {
  send(CS_MSG_GUILD_BEAUTY_CHANGE, [&](CltMsgBody& body) { body.mutable_guildbeautychange()->set_beautyid(id); });
}

}  // namespace guildRequests
