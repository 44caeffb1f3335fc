#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr uint32_t fullTili = 200;

void allRoles(const CltMsg&, World& world, Reply& reply) {
  auto& list = *reply.add().mutable_roleallinforsp()->mutable_roleallinfolist();
  if (const RoleQryRsp* role = world.roles.find(world.roles.playing)) *list.Add() = *role;
  for (const Pet& pet : world.things().pets) *list.Add() = pet.unit;
}

// Each job begins with its usual attack.
void skills(const CltMsg&, World& world, Reply& reply) {
  AllSkillListNotify& all = *reply.add().mutable_allskilllistnotify();
  const auto add = [&all](const RoleQryRsp& unit) {
    SkillListInfo& list = *all.add_skilllistinfo();
    list.set_roleid(unit.roleid());
    list.add_askillid(unit.job() * 10000 + 1001);
  };
  if (const RoleQryRsp* role = world.roles.find(world.roles.playing)) add(*role);
  for (const Pet& pet : world.things().pets) add(pet.unit);
}

// --- stamina

void recover(const CltMsg&, World& world, Reply& reply) {
  const RoleQryRsp* role = world.roles.find(world.roles.playing);
  if (role && role->tili() < fullTili) gain(world, reply, ROLE_ATTR_TILI, 1);
}

void dailyTili(const CltMsg&, World& world, Reply& reply) {
  if (world.today().tiliTaken) return reply.refuse(kNoTimesLeft);
  gain(world, reply, ROLE_ATTR_TILI, 50);
  world.today().tiliTaken = true;
  reply.add();
}

void buyTili(const CltMsg&, World& world, Reply& reply) {
  RoleUseCountInfoRsp& used = world.today().used;
  const auto price = static_cast<uint32_t>(5 * (used.tilicount() + 1));
  if (!pay(world, reply, ROLE_ATTR_GOLD, price)) return;
  gain(world, reply, ROLE_ATTR_TILI, 50);
  used.set_tilicount(used.tilicount() + 1);
  reply.add();
}

void tiliTimer(const CltMsg&, World& world, Reply& reply) {
  reply.add().mutable_tilitimer()->set_info(world.today().tiliTaken ? 0 : 1);
}

// --- looking at others

void lookAtPlayer(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().othplyequipsqryrqst().rolename();
  for (auto* list : {&world.roles.all, &world.roles.others}) {
    const auto role = std::ranges::find(*list, name, &RoleQryRsp::rolename);
    if (role == list->end()) continue;
    OthPlyEquipsQryRsp& answer = *reply.add().mutable_othplyequipsqryrsp();
    *answer.mutable_roleinfo() = *role;
    answer.add_skillidlist(role->job() * 10000 + 1001);
    Things& things = world.belongings[role->roleid()];
    for (const auto& [slot, equip] : things.worn[role->roleid()]) *answer.add_roleequip() = equip;
    for (const Pet& pet : things.pets) *answer.add_petsinfo() = pet.info;
    return;
  }
  reply.refuse(kNoSuchRole);
}

void lookAtPet(const CltMsg& request, World& world, Reply& reply) {
  const OthPetEquipsQryRqst& wish = request.msgbody().othpetequipsqryrqst();
  Things& things = world.belongings[wish.roleid()];
  const Pet* pet = things.findPet(wish.petid());
  if (!pet) return reply.refuse(kNoSuchRole);
  OthPetEquipsQryRsp& answer = *reply.add().mutable_othpetequipsqryrsp();
  answer.set_petid(wish.petid());
  *answer.mutable_petinfo() = pet->unit;
  for (const auto& [slot, equip] : things.worn[wish.petid()]) *answer.add_petequip() = equip;
  for (const int skill : {3001, 1001}) answer.add_skillidlist(pet->unit.job() * 10000 + skill);
}

}  // namespace

extern const Feature attributes = {
    .answers =
        {
            {CS_MSG_ROLE_ALL_INFO, allRoles},
            {CS_MSG_SKILL_LIST, skills},
            {CS_MSG_SYNC_TILI, recover},
            {CS_MSG_DAILY_TILI, dailyTili},
            {CS_MSG_BUY_TILI, buyTili},
            {CS_MSG_TILI_TIMER, tiliTimer},
            {CS_MSG_OTH_PLY_EQUIPS_QRY, lookAtPlayer},
            {CS_MSG_OTH_PET_EQUIPS_QRY, lookAtPet},
        },
};

}  // namespace practice::handlers
