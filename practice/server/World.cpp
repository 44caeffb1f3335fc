#include "practice/server/World.h"

#include "practice/server/Others.h"

namespace practice {

namespace {

void addServer(Quen::Msg::SvrListRsp& list, const char* name, Quen::Msg::EServerType type,
               Quen::Msg::EServerOverLoad load) {
  Quen::Msg::SvrDesc& server = *list.add_svrs();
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

  roles.start.set_sceneid(10);
  roles.start.set_posx(900);
  roles.start.set_posy(420);
  populate(*this);
}

const Quen::Msg::RoleQryRsp* World::findUnit(uint64_t id) {
  if (const Quen::Msg::RoleQryRsp* role = roles.find(id)) return role;
  for (const Pet& pet : things().pets) {
    if (pet.info.mid() == id) return &pet.unit;
  }
  return nullptr;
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

Things::Things() {
  constexpr uint32_t openCells = 48;
  for (uint32_t i = 0; i < openCells; ++i) {
    Quen::Msg::PackageCell cell;
    cell.set_cellindex(i);
    cell.set_itemnum(0);
    bag.push_back(cell);
    depot.push_back(cell);
  }
  // A gift pack, pills, iron, and a first pet's token with what it eats.
  constexpr uint32_t props[][2] = {{2201, 1}, {2001, 5}, {2101, 20}, {4111, 1}, {5111, 10}};
  for (size_t i = 0; i < std::size(props); ++i) {
    bag[i].set_itemnum(props[i][1]);
    bag[i].mutable_item()->set_itemtype(Quen::Msg::ITEM_TYPE_PROPS);
    bag[i].mutable_item()->mutable_props()->set_confid(props[i][0]);
    bag[i].mutable_item()->mutable_props()->set_instid(nextId++);
  }
}

Quen::Msg::RoleQryRsp* Roles::find(uint64_t id) {
  for (Quen::Msg::RoleQryRsp& role : all) {
    if (role.roleid() == id) return &role;
  }
  return nullptr;
}

}  // namespace practice
