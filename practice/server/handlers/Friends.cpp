/*
 * Keeps a role's friends and its black list, and answers with what is known of the people on them.
 * The lists hold nothing but names; level, job and presence are read from the other roles when an
 * answer is made, so they are up to date. Requests about one person go through whoIsMeant, which
 * sends the refusal itself, so its callers simply stop on null. The first friend also sets off a
 * notice that comes later by itself.
 */
#include "practice/server/handlers/Friends.h"

#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Refusals.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kFriendAlready = 0xF002;
constexpr int kNoFriend = 0xF003;
constexpr int kOneself = 0xF004;
constexpr int kUntilAdmired = 8000;  // milliseconds after the role has made its first friend
constexpr const char* kAdmirer = "桃小夭";

void describe(const World& world, const RoleQryRsp& role, OneFriendItem& item) {
  item.set_bonline(isOnline(world, role));
  item.set_sex(role.sex());
  item.set_level(static_cast<int32_t>(role.level()));
  item.set_job(role.job());
  item.set_friendname(role.rolename());
}

// Null when the request has been refused.
const RoleQryRsp* whoIsMeant(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().frienditem().friendname();
  const RoleQryRsp* other = findOther(world, name);
  // The role isn't one of the others, so its own name ends up here too and gets a refusal of its
  // own.
  if (!other) reply.refuse(name == world.role().rolename() ? kOneself : kNoSuchRole);
  return other;
}

void admire(World&, Reply& reply) {
  // This message answers no request, so its type is named here, unlike in the handlers.
  FriendNotifyRsp& news = *reply.add(CS_MSG_FRIEND_NOTIFY).mutable_friendnotify();
  news.set_friendname(kAdmirer);
  news.set_rinfo(1);
}

void add(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* other = whoIsMeant(request, world, reply);
  if (!other) return;
  Friends& own = world.ofRole<Friends>();
  // Inserting a name that is already there changes nothing and reports false, so the refusal
  // leaves both lists alone.
  if (!own.names.insert(other->rolename()).second) return reply.refuse(kFriendAlready);
  // A name is on one list at most: a new friend leaves the black list, and blackList takes a name
  // off the friends.
  own.blackListed.erase(other->rolename());
  describe(world, *other, *reply.add().mutable_singlefriend());
  // The exchange sets the flag and returns the old one, so the notice is planned once for a role,
  // even if all friends are removed and others added.
  if (!std::exchange(own.admired, true)) reply.after(kUntilAdmired, admire);
}

void remove(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* other = whoIsMeant(request, world, reply);
  if (!other) return;
  if (!world.ofRole<Friends>().names.erase(other->rolename())) return reply.refuse(kNoFriend);
  describe(world, *other, *reply.add().mutable_singlefriend());
}

void blackList(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* other = whoIsMeant(request, world, reply);
  if (!other) return;
  // Erasing a name that isn't there does no harm, so a stranger can be black-listed as well as a
  // friend.
  world.ofRole<Friends>().names.erase(other->rolename());
  world.ofRole<Friends>().blackListed.insert(other->rolename());
  describe(world, *other, *reply.add().mutable_singlefriend());
}

void list(const CltMsg&, World& world, Reply& reply) {
  const Friends& own = world.ofRole<Friends>();
  FriendItemRsp& lists = *reply.add().mutable_frienditem();
  // The walk goes over the existing roles and not over the names, so a name without a role is left
  // out of the answer.
  for (const RoleQryRsp& other : world.roles.others) {
    if (own.names.contains(other.rolename())) describe(world, other, *lists.add_friends());
    if (own.blackListed.contains(other.rolename())) describe(world, other, *lists.add_blackfriends());
  }
}

void advance(World& world) {
  Friends& own = world.ofRole<Friends>();
  own.names = {"慕容雪", "燕归来", "洛青衫", "秦小蛮", "石惊天", "温如玉", "莫问剑", "夏初晴", "无名书生"};
  own.blackListed = {"酒中仙"};
}

}  // namespace

extern const Feature friends = {
    .answers =
        {
            {CS_MSG_FRIEND_ADD, add},
            {CS_MSG_FRIEND_DELETE, remove},
            {CS_MSG_FRIEND_BLACK, blackList},
            {CS_MSG_FRIEND_LIST, list},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
