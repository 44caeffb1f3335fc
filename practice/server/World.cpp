/*
 * Builds the starting state of the world and finds units in it. The constructor fills the server
 * list, then hands the world to `populate`. The lookups go through their lists from the front and
 * give null when nothing matches, but `World::role` falls back on a shared blank record, so it can
 * return a reference.
 */
#include "practice/server/World.h"

#include "practice/server/Others.h"

namespace practice {

namespace {

void addServer(Quen::Msg::SvrListRsp& list, const char* name, Quen::Msg::EServerType type,
               Quen::Msg::EServerOverLoad load) {
  Quen::Msg::SvrDesc& server = *list.add_svrs();
  // The new entry is already counted, so the ids start at 1.
  server.set_svrid(list.svrs_size());
  server.set_svrname(name);
  server.set_svrip("127.0.0.1");
  server.set_svrport(0);  // known when the game server listens
  server.set_svrtype(type);
  server.set_svrstat(load);
}

}  // namespace

World::World() {
  using namespace Quen::Msg;
  addServer(center.servers, "桃花坞", SERVER_TYPE_1, static_cast<EServerOverLoad>(3));
  addServer(center.servers, "青云渡", SERVER_TYPE_RECOMMENDED, static_cast<EServerOverLoad>(1));
  addServer(center.servers, "听雪楼", SERVER_TYPE_1, static_cast<EServerOverLoad>(2));

  populate(*this);
}

int64_t World::millisecondsUntil(int hour) const {
  // At 21:00, asked for hour 5: 21 + 24 - 5 = 40 hours, 16 past a whole day, so 8 remain. At 5:00
  // sharp the remainder is 0 and a full day is left.
  return kDay * 1000 - (milliseconds + (timeZone + kDay - hour * kHour) * 1000) % (kDay * 1000);
}

Quen::Msg::RoleQryRsp* World::findOwnUnit(uint64_t id) {
  if (id == roles.playing) return roles.find(id);
  Pet* pet = things().findPet(id);
  return pet ? &pet->unit : nullptr;
}

Quen::Msg::RoleQryRsp& World::role() {
  Quen::Msg::RoleQryRsp* playing = roles.find(roles.playing);
  return playing ? *playing : nobody_;
}

Day::Day() {
  used.set_tilicount(0);
  used.set_towerresetcount(0);
  used.set_highcopyresetcount(0);
  used.set_mysteryfreshencount(0);
  used.set_curmulticount(0);
  used.set_curtowerawardcount(0);
}

Pet* Things::findPet(uint64_t id) {
  for (Pet& pet : pets) {
    if (pet.info.mid() == id) return &pet;
  }
  return nullptr;
}

Quen::Msg::RoleQryRsp* Roles::find(uint64_t id) {
  for (Quen::Msg::RoleQryRsp& role : all) {
    if (role.roleid() == id) return &role;
  }
  return nullptr;
}

}  // namespace practice
