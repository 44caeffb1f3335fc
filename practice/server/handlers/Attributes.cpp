#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Others.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr uint32_t kFullTili = 200;
constexpr uint32_t kTiliPortion = 50;  // given once a day, or bought

const TableRow& skillsOf(const RoleQryRsp& unit) { return table("RoleSkill.pbd")[static_cast<uint32_t>(unit.job())]; }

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
    list.add_askillid(skillsOf(unit).number("ASkill1"));
  };
  if (const RoleQryRsp* role = world.roles.find(world.roles.playing)) add(*role);
  for (const Pet& pet : world.things().pets) add(pet.unit);
}

// --- stamina

void recover(const CltMsg&, World& world, Reply& reply) {
  if (world.role().tili() < kFullTili) gain(world, reply, ROLE_ATTR_TILI, 1);
}

void dailyTili(const CltMsg&, World& world, Reply& reply) {
  if (world.role().gettilitimer() == 0) return reply.refuse(kNoTimesLeft);
  gain(world, reply, ROLE_ATTR_TILI, kTiliPortion);
  world.role().set_gettilitimer(0);
  reply.add();
}

void buyTili(const CltMsg&, World& world, Reply& reply) {
  RoleUseCountInfoRsp& used = world.today().used;
  if (!hasTimesLeft(world, CD_BUY_TILI, used.tilicount())) return reply.refuse(kNoTimesLeft);
  const auto price = static_cast<uint32_t>(5 * (used.tilicount() + 1));
  if (!pay(world, reply, ROLE_ATTR_GOLD, price)) return;
  gain(world, reply, ROLE_ATTR_TILI, kTiliPortion);
  used.set_tilicount(used.tilicount() + 1);
  reply.add();
}

void dailyTiliState(const CltMsg&, World& world, Reply& reply) {
  reply.add().mutable_tilitimer()->set_info(world.role().gettilitimer());
}

// --- looking at others

void lookAtPlayer(const CltMsg& request, World& world, Reply& reply) {
  const std::string& name = request.msgbody().othplyequipsqryrqst().rolename();
  const auto own = std::ranges::find(world.roles.all, name, &RoleQryRsp::rolename);
  const RoleQryRsp* role = own != world.roles.all.end() ? &*own : findOther(world, name);
  if (!role) return reply.refuse(kNoSuchRole);
  OthPlyEquipsQryRsp& answer = *reply.add().mutable_othplyequipsqryrsp();
  *answer.mutable_roleinfo() = *role;
  answer.add_skillidlist(skillsOf(*role).number("ASkill1"));
  Things& things = world.belongings[role->roleid()];
  for (const auto& [slot, equip] : things.worn[role->roleid()]) *answer.add_roleequip() = equip;
  for (const Pet& pet : things.pets) *answer.add_petsinfo() = pet.info;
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
  for (const char* skill : {"ASkill3", "ASkill1"}) answer.add_skillidlist(skillsOf(pet->unit).number(skill));
}

void beginDay(World& world, Reply&) { world.role().set_gettilitimer(1); }

}  // namespace

extern const Feature attributes = {
    .answers =
        {
            {CS_MSG_ROLE_ALL_INFO, allRoles},
            {CS_MSG_SKILL_LIST, skills},
            {CS_MSG_SYNC_TILI, recover},
            {CS_MSG_DAILY_TILI, dailyTili},
            {CS_MSG_BUY_TILI, buyTili},
            {CS_MSG_TILI_TIMER, dailyTiliState},
            {CS_MSG_OTH_PLY_EQUIPS_QRY, lookAtPlayer},
            {CS_MSG_OTH_PET_EQUIPS_QRY, lookAtPet},
        },
    .newDay = beginDay,
    .created = [](World& world) { world.role().set_gettilitimer(1); },
};

}  // namespace practice::handlers
