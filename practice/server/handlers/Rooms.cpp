/*
 * Runs the room of the role that plays and acts for the computer's players in it. A room comes
 * from openRoom, with the player as captain, or from joinOthers, where a computer's player leads
 * if one can be found. What happens later goes through laterInRoom, which drops a step once the
 * role is no longer in that room, and mostly through whileWaiting, which also drops it once the
 * room has started. begin marks the start and leads on to the team copy or the guild battle. An
 * invitation waits in Lobby until accept takes it out or a newer one replaces it.
 */
#include "practice/server/handlers/Rooms.h"

#include <algorithm>
#include <utility>

#include "practice/server/Feature.h"
#include "practice/server/Formation.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Tables.h"
#include "practice/server/handlers/Chat.h"
#include "practice/server/handlers/Guilds.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr int kNoRoom = ERROR_ROOM_1E001;
constexpr int kRoomIsFull = ERROR_ROOM_1E002;
constexpr int kNotTheCaptain = ERROR_ROOM_1E003;
constexpr int kNotAllReady = ERROR_ROOM_1E004;
constexpr int kCannotCome = ERROR_ROOM_1E005;
constexpr int kNoEntryLeft = ERROR_ROOM_1E006;

constexpr const char* kGuildRoomWord = "盟战";
constexpr uint32_t kInvitedFromLevel = 20;
constexpr int kUntilInvitation = 90'000;  // milliseconds, like the following
constexpr int kThinking = 2000;
constexpr int kCaptainsPatience = 40'000;

struct Lobby {
  // Numbers opened rooms, joined rooms and invitations alike, so an id isn't used for two rooms.
  // laterInRoom relies on that.
  uint64_t nextId = 7001;
  SendRoomFridInvite invitation;  // without a room: there is none
  // Set by the first timed invitation, so that later entries bring no other. The invitation after
  // a chat message neither reads nor sets it.
  bool hasInvited = false;
};

size_t seatsOf(const Room& room) {
  return room.type == ROOM_TYPE_MULTI_COPY ? 4 : room.type == ROOM_TYPE_GUILD_PK ? 5 : 6;
}

// With the pets that fight beside the role, as the game counts the player's own.
uint32_t powerOf(World& world, const RoleQryRsp& role) {
  uint32_t power = role.power();
  for (const Pet& pet : world.belongings[role.roleid()].pets) {
    const bool isOwn = role.roleid() == world.roles.playing;
    // For the player only the pets placed in the formation count; for the others, all they have.
    if (!isOwn || std::ranges::count(formationOf(world).places, pet.info.mid())) power += pet.unit.power();
  }
  return power;
}

// A copy of the role as it is now: a level or power gained later doesn't show in the room.
MembInfo asMember(World& world, const RoleQryRsp& role, eMembRank rank, eMembState state) {
  MembInfo member;
  member.set_roleid(role.roleid());
  member.set_rolename(role.rolename());
  member.set_sex(role.sex());
  member.set_job(role.job());
  member.set_level(role.level());
  member.set_viplevel(role.viplevel());
  member.set_power(powerOf(world, role));
  member.set_membrank(rank);
  member.set_membstate(state);
  return member;
}

// Takes null for no captain, so the result of Room::find can be passed straight in.
bool isCaptain(const MembInfo* member) { return member && member->membrank() == MEMB_RANK_CAPTAIN; }

// The captain counts as ready whatever the state says, so a captain who is alone can start.
bool areAllReady(const Room& room) {
  return std::ranges::all_of(room.members,
                             [](auto& one) { return isCaptain(&one) || one.membstate() == MEMB_STATE_READY; });
}

// Who is not in the room yet and nearest to the role's level; for a guild's room of the guild. Null when there is none.
const RoleQryRsp* findCompanion(World& world, Room& room) {
  Players free = onlineOthers(world);
  const Guild* guild = guildOf(world, world.roles.playing);
  std::erase_if(free, [&](const RoleQryRsp* other) {
    // Guilds are compared by address, which needs guildOf to give the same object for all members
    // of a guild.
    return room.find(other->roleid()) || (room.type == ROOM_TYPE_GUILD_PK && guildOf(world, other->roleid()) != guild);
  });
  const auto distance = [level = world.role().level()](const RoleQryRsp* other) {
    // The smaller level is taken from the larger, so the difference can't wrap: 30 and 34 are 4
    // apart either way round.
    return std::max(level, other->level()) - std::min(level, other->level());
  };
  // min may not be called on an empty list. Among equally near ones the first is taken.
  return free.empty() ? nullptr : std::ranges::min(free, {}, distance);
}

void tellRoom(const Room& room, SvrMsgBody& body) {
  RetRoomInfo& info = *body.mutable_retroominfo();
  info.set_roomtype(room.type);
  info.set_roomid(room.id);
  info.set_roomstate(ROOM_STATE_OPEN);
  // Left unset for a room without a copy, such as a guild's.
  if (room.copyId) info.set_copyid(room.copyId);
  for (const MembInfo& member : room.members) *info.add_membarray() = member;
}

// The member has to be the one in the room, not a copy, or the news would go out without the room
// changing.
void setState(Reply& reply, MembInfo& member, eMembState state) {
  member.set_membstate(state);
  UpdateMembStateRsp& news = *reply.add(CS_MSG_UPDATE_MEMB_STATE).mutable_updatemembstatersp();
  news.set_roleid(member.roleid());
  news.set_membstate(state);
}

// --- what the others do

void whileWaiting(World& world, Reply& reply, int milliseconds, std::function<void(World&, Reply&, Room&)> act) {
  laterInRoom(world, reply, milliseconds, [act = std::move(act)](World& then, Reply& later) {
    // The room is fetched anew when the time comes, and nothing is done if it has started
    // meanwhile.
    if (Room& room = then.ofRole<Room>(); !room.started) act(then, later, room);
  });
}

// Comes in, and is ready a little later.
void comeIn(World& world, Reply& reply, Room& room, const RoleQryRsp& other) {
  // Checked on arrival and not only on invitation, since others may have taken the last seat, or
  // the same player come in, during the delay.
  if (room.members.size() >= seatsOf(room) || room.find(other.roleid())) return;
  room.members.push_back(asMember(world, other, MEMB_RANK_MEMBER, MEMB_STATE_NOT_READY));
  *reply.add(CS_MSG_ADD_NEW_ROOM_MEMB).mutable_addnewroommemb()->mutable_membinfo() = room.members.back();
  // Keeps the id and not a pointer: by then the vector may have moved its members, or this one may
  // have been removed.
  whileWaiting(world, reply, 2 * kThinking, [id = other.roleid()](World&, Reply& later, Room& same) {
    if (MembInfo* member = same.find(id)) setState(later, *member, MEMB_STATE_READY);
  });
}

void begin(World& world, Reply& reply, Room& room) {
  // From here on the steps waiting in whileWaiting fall away, and start refuses a second time.
  room.started = true;
  if (room.type == ROOM_TYPE_GUILD_PK) return beginGuildBattle(world, reply);
  beginTeamCopy(world, reply);
}

// A guild's room ends with its captain.
void handOver(World& world, Reply& reply, Room& room) {
  // A player who got ready in time keeps the captain; the start is then left to getReady.
  if (areAllReady(room)) return;
  MembLveRoomRsp& news = *reply.add(CS_MSG_LEAVE_ROOM).mutable_memblveroomrsp();
  // joinOthers puts the captain first. The id is read before the room is cleared or the member
  // erased.
  news.set_roleid(room.members.front().roleid());
  if (room.type == ROOM_TYPE_GUILD_PK) {
    // The id becomes 0, so steps still waiting for this room are dropped.
    room = {};
    return;
  }
  news.set_captainid(world.roles.playing);
  room.members.erase(room.members.begin());
  // Looked up after the erase, which shifts the members and would leave an earlier pointer on the
  // wrong one.
  room.find(world.roles.playing)->set_membrank(MEMB_RANK_CAPTAIN);
}

// --- ways into a room

bool mayEnter(World& world, Reply& reply, eRoomType type, uint32_t copyId) {
  // Level and entries matter for team copies only.
  if (type != ROOM_TYPE_MULTI_COPY) return true;
  const TableRow& copy = table("CopyList_manyp.pbd")[copyId];
  if (!copy || world.role().level() < copy.number("lowest")) return reply.deny(kNoRoom);
  // Only looks at the count; the entry isn't used up here. On false the refusal has been given, so
  // the callers just return.
  return hasTimesLeft(world, CD_BUY_MULTI_COPY, world.today().used.curmulticount()) || reply.deny(kNoEntryLeft);
}

bool leadsGuild(World& world) {
  Guild* guild = guildOf(world, world.roles.playing);
  // A lower number is a higher position, so this takes the vice chief and those above.
  return guild && guild->find(world.roles.playing)->position <= GUILD_POSITION_VICE_CHIEF;
}

// Two others come by themselves, so that a seat stays for a friend.
void openRoom(World& world, Reply& reply, eRoomType type, uint32_t copyId) {
  // The new id also ends whatever was still waiting for the room before.
  Room& room = world.ofRole<Room>() = {.id = world.of<Lobby>().nextId++, .type = type, .copyId = copyId, .members = {}};
  room.members = {asMember(world, world.role(), MEMB_RANK_CAPTAIN, MEMB_STATE_READY)};
  tellRoom(room, reply.add(CS_MSG_CREATE_ROOM));
  // They come after 2000 and 4000 ms. Each is chosen only when the time comes, so the second
  // search passes over the one who is already in.
  for (const int turn : {1, 2}) {
    whileWaiting(world, reply, turn * kThinking, [](World& then, Reply& later, Room& same) {
      if (const RoleQryRsp* other = findCompanion(then, same)) comeIn(then, later, same, *other);
    });
  }
}

// Its captain gives it up to a player who doesn't get ready.
void joinOthers(World& world, Reply& reply, eRoomType type, uint64_t id, uint32_t copyId, int msgId) {
  // Comes before the room is replaced, so a refusal leaves the present one as it was.
  if (!mayEnter(world, reply, type, copyId)) return;
  Room& room = world.ofRole<Room>() = {.id = id, .type = type, .copyId = copyId, .members = {}};
  // The first one found leads. Being in the room already, that player isn't found again for the
  // second seat.
  for (const eMembRank rank : {MEMB_RANK_CAPTAIN, MEMB_RANK_MEMBER}) {
    const RoleQryRsp* other = findCompanion(world, room);
    if (other) room.members.push_back(asMember(world, *other, rank, MEMB_STATE_READY));
  }
  // Without any companion the player leads the room.
  const eMembRank rank = room.members.empty() ? MEMB_RANK_CAPTAIN : MEMB_RANK_MEMBER;
  room.members.push_back(asMember(world, world.role(), rank, MEMB_STATE_NOT_READY));
  tellRoom(room, reply.add(msgId));
  whileWaiting(world, reply, kCaptainsPatience, handOver);
}

void countRooms(const CltMsg& request, World& world, Reply& reply) {
  if (request.msgbody().getallroomnumrqst().roomtype() != ROOM_TYPE_MULTI_COPY) return reply.refuse(kNoRoom);
  GetAllRoomNumRsp& counts = *reply.add().mutable_getallroomnumrsp();
  counts.set_roomtype(request.msgbody().getallroomnumrqst().roomtype());
  for (const TableRow& copy : table("CopyList_manyp.pbd")) {
    GetAllRoomNumRsp::CopyRoom& count = *counts.add_roomnumarray();
    count.set_copyid(copy.id);
    // Rolled anew for each request; no such rooms are kept anywhere.
    count.set_roomnum(1 + world.roll(3));
  }
}

void create(const CltMsg& request, World& world, Reply& reply) {
  const CreateRoomRqst& wish = request.msgbody().createroomrqst();
  if (wish.roomtype() == ROOM_TYPE_YUANBAO_MIJIN) return reply.refuse(kNoRoom);
  // A guild's room may be opened only by those who lead the guild.
  if (wish.roomtype() == ROOM_TYPE_GUILD_PK && !leadsGuild(world)) return reply.refuse(kNotTheCaptain);
  if (!mayEnter(world, reply, wish.roomtype(), wish.copyid())) return;
  openRoom(world, reply, wish.roomtype(), wish.copyid());
}

void join(const CltMsg& request, World& world, Reply& reply) {
  const JoinRoomRqst& wish = request.msgbody().joinroomrqst();
  if (wish.roomtype() != ROOM_TYPE_MULTI_COPY) return reply.refuse(kNoRoom);
  // The room is made up at the moment of joining, under a fresh id.
  joinOthers(world, reply, wish.roomtype(), world.of<Lobby>().nextId++, wish.copyid(), CS_MSG_JOIN_ROOM);
}

void accept(const CltMsg& request, World& world, Reply& reply) {
  const AnswerRoomFridInvite& wish = request.msgbody().answerroomfridinvite();
  // Taken out before it is checked, so each invitation can be answered once, and an answer that
  // doesn't match uses it up too.
  const SendRoomFridInvite invitation = std::exchange(world.of<Lobby>().invitation, {});
  const uint64_t id = invitation.roomid();
  if (id == 0 || id != wish.roomid() || invitation.roomtype() != wish.roomtype()) return reply.refuse(kNoRoom);
  const auto type = static_cast<eRoomType>(invitation.roomtype());
  // The copy is the one of the invitation, and the room gets the id that was promised there.
  joinOthers(world, reply, type, id, invitation.copyid(), CS_MSG_ROOM_MEMB_INFO);
}

// --- in the room

void leave(const CltMsg& request, World& world, Reply& reply) {
  // A role without a room has id 0, which isNamedBy never accepts, so it is refused here.
  if (!world.ofRole<Room>().isNamedBy(request.msgbody().leaveroomrqst())) return reply.refuse(kNoRoom);
  world.ofRole<Room>() = {};
  reply.add().mutable_memblveroomrsp()->set_roleid(world.roles.playing);
}

void removeMember(const CltMsg& request, World& world, Reply& reply) {
  Room& room = world.ofRole<Room>();
  const uint64_t id = request.msgbody().removemembrqst().roleid();
  if (!room.isNamedBy(request.msgbody().removemembrqst())) return reply.refuse(kNoRoom);
  // Captains can't remove themselves; they have to leave.
  if (!isCaptain(room.find(world.roles.playing)) || id == world.roles.playing) return reply.refuse(kNotTheCaptain);
  std::erase_if(room.members, [id](const MembInfo& member) { return member.roleid() == id; });
  reply.add().mutable_removemembrsp()->set_roleid(id);
}

void getReady(const CltMsg& request, World& world, Reply& reply) {
  const UpdateMembStateRqst& wish = request.msgbody().updatemembstaterqst();
  MembInfo* player = world.ofRole<Room>().find(world.roles.playing);
  if (!player || !world.ofRole<Room>().isNamedBy(wish)) return reply.refuse(kNoRoom);
  setState(reply, *player, wish.membstate());
  // Asks again after 4000 ms, so a player who took the readiness back isn't started. A player who
  // is captain begins through start instead. After a second request the later step finds the room
  // started and does nothing.
  whileWaiting(world, reply, 2 * kThinking, [](World& then, Reply& later, Room& room) {
    if (areAllReady(room) && !isCaptain(room.find(then.roles.playing))) begin(then, later, room);
  });
}

void invite(const CltMsg& request, World& world, Reply& reply) {
  Room& room = world.ofRole<Room>();
  const RoleQryRsp* guest = findOther(world, request.msgbody().inviteroomfridrqst().rolename());
  if (!room.isNamedBy(request.msgbody().inviteroomfridrqst())) return reply.refuse(kNoRoom);
  if (room.members.size() >= seatsOf(room)) return reply.refuse(kRoomIsFull);
  // The null check has to stay first, as the other two use the guest.
  if (!guest || !isOnline(world, *guest) || room.find(guest->roleid())) return reply.refuse(kCannotCome);
  // The guest is copied, so that the step a second later doesn't depend on the pointer.
  whileWaiting(world, reply, kThinking / 2,
               [other = *guest](World& then, Reply& later, Room& same) { comeIn(then, later, same, other); });
}

void start(const CltMsg& request, World& world, Reply& reply) {
  Room& room = world.ofRole<Room>();
  if (!room.isNamedBy(request.msgbody().beginroomactionrqst())) return reply.refuse(kNoRoom);
  if (room.started || !isCaptain(room.find(world.roles.playing))) return reply.refuse(kNotTheCaptain);
  if (!areAllReady(room)) return reply.refuse(kNotAllReady);
  begin(world, reply, room);
}

// --- what comes unasked

void inviteInto(World& world, Reply& reply, eRoomType type, uint32_t copyId) {
  // Has no members but does have the type, so that for a guild's room the captain is sought in the
  // guild.
  Room empty{.type = type, .members = {}};
  const RoleQryRsp* captain = findCompanion(world, empty);
  if (!captain) return;
  Lobby& lobby = world.of<Lobby>();
  lobby.invitation.set_roomtype(type);
  // The id is set aside now, and accept opens the room under it.
  lobby.invitation.set_roomid(lobby.nextId++);
  lobby.invitation.set_rolename(captain->rolename());
  lobby.invitation.set_copyid(copyId);
  *reply.add(CS_MSG_SEND_ROOM_FRID_INVITE).mutable_sendroomfridinvite() = lobby.invitation;
}

void entered(World& world, Reply& reply) {
  // A room left from an earlier stay ends here, together with its waiting steps.
  world.ofRole<Room>() = {};
  if (world.of<Chatter>().quiet || world.role().level() < kInvitedFromLevel) return;
  reply.after(kUntilInvitation, [](World& then, Reply& later) {
    // The order counts: the mark is set only when the role is in no room, so a player who is busy
    // now can still be invited after a later entry.
    if (then.ofRole<Room>().id == 0 && !std::exchange(then.of<Lobby>().hasInvited, true)) inviteThePlayer(then, later);
  });
}

void noticed(World& world, Reply& reply, const Deed& deed) {
  // Only the exact word in the world channel brings the invitation, and only for a guild member
  // who is in no room.
  if (deed.kind != Deed::kChatted || deed.id != CHAT_CHANNEL_WORLD || deed.words != kGuildRoomWord) return;
  if (world.ofRole<Room>().id != 0 || !guildOf(world, world.roles.playing)) return;
  inviteInto(world, reply, ROOM_TYPE_GUILD_PK, 0);
}

}  // namespace

// The pointer holds only until members are added or removed.
MembInfo* Room::find(uint64_t roleId) {
  const auto member = std::ranges::find(members, roleId, &MembInfo::roleid);
  return member == members.end() ? nullptr : &*member;
}

void laterInRoom(World& world, Reply& reply, int milliseconds, std::function<void(World&, Reply&)> act) {
  // The id is noted now and compared later, so a step doesn't carry over into a room entered in
  // between.
  reply.after(milliseconds, [id = world.ofRole<Room>().id, act = std::move(act)](World& then, Reply& later) {
    if (then.ofRole<Room>().id == id) act(then, later);
  });
}

void inviteThePlayer(World& world, Reply& reply) {
  uint32_t highest = 0;
  for (const TableRow& copy : table("CopyList_manyp.pbd")) {
    // The last row the level allows wins, so the order of the table decides. If none fits it stays
    // 0.
    if (copy.number("lowest") <= world.role().level()) highest = copy.id;
  }
  inviteInto(world, reply, ROOM_TYPE_MULTI_COPY, highest);
}

namespace handlers {

extern const Feature rooms = {
    .answers =
        {
            {CS_MSG_GET_ALL_ROOM_NUM, countRooms},
            {CS_MSG_CREATE_ROOM, create},
            {CS_MSG_JOIN_ROOM, join},
            {CS_MSG_ANSWER_ROOM_FRID_INVITE, accept},
            {CS_MSG_LEAVE_ROOM, leave},
            {CS_MSG_REMOVE_MEMB, removeMember},
            {CS_MSG_UPDATE_MEMB_STATE, getReady},
            {CS_MSG_INVITE_ROOM_FRID, invite},
            {CS_MSG_BEGIN_ROOM_ACTION, start},
        },
    .entered = entered,
    .noticed = noticed,
};

}  // namespace handlers
}  // namespace practice
