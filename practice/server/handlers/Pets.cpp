#include "practice/server/handlers/Pets.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int kTooManyPets = 0x8001;
constexpr int kAlreadyThere = 0x8002;
constexpr size_t mostPets = 8;

const TableRow& kindOf(uint32_t cfgId) { return table("Pets.pbd")[cfgId]; }

auto findPet(World& world, uint64_t id) {
  return std::ranges::find(world.things().pets, id, [](const Pet& pet) { return pet.info.mid(); });
}

void list(const CltMsg&, World& world, Reply& reply) {
  SyncPetListRsp& answer = *reply.add().mutable_petlist();
  for (const Pet& pet : world.things().pets) *answer.add_pets() = pet.info;
}

// Its token wins a pet at once; otherwise it wants presents.
bool payFor(Packages& packages, const TableRow& kind) {
  const TableRow& wishes = table("NPCFeeling.pbd")[kind.id];
  if (packages.take(wishes.number("ItemID"), 1)) return true;
  for (size_t n = 1; n <= 3; ++n) {
    if (!packages.take(wishes.number("ItemID", n), wishes.number("ItemNum", n))) return false;
  }
  return true;
}

Pet& addPet(World& world, const TableRow& kind) {
  Pet& pet = world.things().pets.emplace_back();
  pet.info.set_mid(world.things().nextId++);
  pet.info.set_mconfid(kind.id);
  pet.info.set_mlevel(world.role().level());
  pet.info.set_mcomposedegree(0);
  pet.info.set_mstartlevel(0);
  pet.unit = world.role();
  pet.unit.set_roleid(pet.info.mid());
  pet.unit.set_job(static_cast<int32_t>(kind.number("Occupation")));
  pet.unit.set_wash(globalParam("InitGrowvalue"));
  pet.unit.set_power(80 + 40 * kind.number("Star"));
  return pet;
}

bool mayJoin(World& world, Reply& reply, const TableRow& kind) {
  const auto& pets = world.things().pets;
  if (!kind) return reply.refuse(kTooFewItems), false;
  if (pets.size() >= mostPets) return reply.refuse(kTooManyPets), false;
  const auto isSame = [&kind](const Pet& pet) { return pet.info.mconfid() == kind.id; };
  if (std::ranges::any_of(pets, isSame)) return reply.refuse(kAlreadyThere), false;
  return true;
}

void welcome(World& world, Reply& reply, const TableRow& kind) {
  const Pet& pet = addPet(world, kind);
  CallPetRsp& answer = *reply.add(CS_MSG_CALL_PET).mutable_callpet();
  answer.set_mresult(0);
  *answer.mutable_m_pet() = pet.info;
  *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry() = pet.unit;
  announce(world, reply, {Deed::kRecruitedPet});
}

void recruit(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& kind = kindOf(request.msgbody().callpet().mfeelingid());
  if (!mayJoin(world, reply, kind)) return;
  Packages packages(world, reply);
  if (!payFor(packages, kind)) {
    packages.undo();
    return reply.refuse(kTooFewItems);
  }
  packages.tell();
  welcome(world, reply, kind);
}

// What it wore goes back into the bag, as far as there is room.
void dismiss(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().destroypet().mid();
  const auto pet = findPet(world, id);
  const bool isThere = pet != world.things().pets.end();
  if (isThere) {
    Packages packages(world, reply);
    for (const auto& [slot, equip] : world.things().worn[id]) packages.add(equip);
    packages.tell();
    world.things().worn.erase(id);
    world.things().pets.erase(pet);
  }
  reply.add().mutable_destroypet()->set_mresult(isThere ? 0 : 1);
}

// What the star after that one adds: a share of what its job has at its level, by its talent.
Values growthOf(const Pet& pet, uint32_t star) {
  const TableRow& kind = kindOf(pet.info.mconfid());
  const auto factor = [&kind](uint32_t of) -> int64_t {
    return kind.number(of == 0 ? "AttrFactor" : "level" + std::to_string(of) + "str");
  };
  const TableRow& job =
      table("role_attr_config.cfg")[pet.unit.level() * 100 + static_cast<uint32_t>(pet.unit.job()) * 10 + 1];
  const int64_t whole = globalParam("PercentBase");
  const auto share = [&](const char* column) {
    return job.number(column) * (factor(star + 1) - factor(star)) * pet.unit.wash() / whole / whole;
  };
  return {{ROLE_ATTR_HP_MAX, share("HP")},
          {ROLE_ATTR_PATK, share("PATK")},
          {ROLE_ATTR_MATK, share("MATK")},
          {ROLE_ATTR_PDEF, share("PDEF")},
          {ROLE_ATTR_MDEF, share("MDEF")}};
}

void feed(const CltMsg& request, World& world, Reply& reply) {
  const AddPetComposeDegreeRqst& wish = request.msgbody().addpetcomposedegreerqst();
  const auto pet = findPet(world, wish.mid());
  if (pet == world.things().pets.end()) return reply.refuse(kTooFewItems);
  const TableRow& kind = kindOf(pet->info.mconfid());
  const uint32_t egg = kind.number("UpgradeID");
  const auto eggs = static_cast<uint32_t>(wish.mcomposeprops_size());
  Packages packages(world, reply);
  if (!packages.take(egg, eggs)) return reply.refuse(kTooFewItems);
  packages.tell();

  uint32_t degree = pet->info.mcomposedegree() + eggs * rowOf(ITEM_TYPE_PROPS, egg).number("pet_point");
  uint32_t star = pet->info.mstartlevel();
  const auto needed = [&] { return kind.number("level" + std::to_string(star + 1) + "point"); };
  for (; needed() > 0 && degree >= needed(); ++star) {
    degree -= needed();
    changeValues(world, reply, wish.mid(), {}, growthOf(*pet, star));
  }
  pet->info.set_mcomposedegree(degree);
  pet->info.set_mstartlevel(star);
  *reply.add().mutable_addpetcomposedegreersp()->mutable_pet() = pet->info;
}

void advance(World& world) {
  for (const uint32_t cfgId : {121, 131, 141}) addPet(world, kindOf(cfgId));
}

}  // namespace

bool hatch(World& world, Reply& reply, uint32_t petCfgId) {
  const TableRow& kind = kindOf(petCfgId);
  if (!mayJoin(world, reply, kind)) return false;
  welcome(world, reply, kind);
  return true;
}

extern const Feature pets = {
    .answers =
        {
            {CS_MSG_SYNC_PET_LIST, list},
            {CS_MSG_CALL_PET, recruit},
            {CS_MSG_DESTROY_PET, dismiss},
            {CS_MSG_ADD_PET_COMPOSE_DEGREE, feed},
        },
    .advanced = advance,
};

}  // namespace practice::handlers
