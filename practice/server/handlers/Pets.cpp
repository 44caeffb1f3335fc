#include "practice/server/handlers/Pets.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

constexpr int tooFew = 0x7001;
constexpr int tooManyPets = 0x8001;
constexpr int alreadyThere = 0x8002;
constexpr size_t mostPets = 8;

constexpr uint32_t pill = 2001;
constexpr uint32_t dew = 2102;
constexpr uint32_t tokens = 4000;  // and the pet's number: its token
constexpr uint32_t eggs = 5000;

struct Kind {
  uint32_t cfgId;
  int job;
  uint32_t star;
};
constexpr Kind kinds[] = {{111, 4, 1}, {112, 1, 1}, {121, 3, 2}, {131, 2, 3},
                          {132, 3, 3}, {141, 4, 4}, {221, 1, 5}, {222, 2, 5}};

const Kind* findKind(uint32_t cfgId) {
  const auto* kind = std::ranges::find(kinds, cfgId, &Kind::cfgId);
  return kind == std::end(kinds) ? nullptr : kind;
}

auto findPet(World& world, uint64_t id) {
  return std::ranges::find(world.things().pets, id, [](const Pet& pet) { return pet.info.mid(); });
}

void list(const CltMsg&, World& world, Reply& reply) {
  SyncPetListRsp& answer = *reply.add().mutable_petlist();
  for (const Pet& pet : world.things().pets) *answer.add_pets() = pet.info;
}

// Its token wins a pet at once; otherwise it wants presents, the more the rarer it is.
bool payFor(Packages& packages, const Kind& kind) {
  if (packages.take(tokens + kind.cfgId, 1)) return true;
  const uint32_t dews = kind.star < 3 ? 0 : kind.star;
  return packages.take(pill, 2 * kind.star) && packages.take(dew, dews);
}

Pet& addPet(World& world, const Kind& kind) {
  Pet& pet = world.things().pets.emplace_back();
  pet.info.set_mid(world.things().nextId++);
  pet.info.set_mconfid(kind.cfgId);
  pet.info.set_mlevel(world.role().level());
  pet.info.set_mcomposedegree(0);
  pet.info.set_mstartlevel(0);
  pet.unit = world.role();
  pet.unit.set_roleid(pet.info.mid());
  pet.unit.set_job(kind.job);
  pet.unit.set_power(80 + 40 * kind.star);
  return pet;
}

bool mayJoin(World& world, Reply& reply, const Kind* kind) {
  const auto& pets = world.things().pets;
  if (!kind) return reply.refuse(tooFew), false;
  if (pets.size() >= mostPets) return reply.refuse(tooManyPets), false;
  const auto isSame = [kind](const Pet& pet) { return pet.info.mconfid() == kind->cfgId; };
  if (std::ranges::any_of(pets, isSame)) return reply.refuse(alreadyThere), false;
  return true;
}

void welcome(World& world, Reply& reply, const Kind& kind) {
  const Pet& pet = addPet(world, kind);
  CallPetRsp& answer = *reply.add(CS_MSG_CALL_PET).mutable_callpet();
  answer.set_mresult(0);
  *answer.mutable_m_pet() = pet.info;
  *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry() = pet.unit;
  announce(world, reply, {Deed::kRecruitedPet});
}

void recruit(const CltMsg& request, World& world, Reply& reply) {
  const Kind* kind = findKind(request.msgbody().callpet().mfeelingid());
  if (!mayJoin(world, reply, kind)) return;
  const Things before = world.things();
  Packages packages(world, reply);
  if (!payFor(packages, *kind)) {
    world.things() = before;
    return reply.refuse(tooFew);
  }
  packages.tell();
  welcome(world, reply, *kind);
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

void feed(const CltMsg& request, World& world, Reply& reply) {
  constexpr uint32_t perEgg = 5;
  static constexpr uint32_t forStar[] = {20, 50, 100, 200, 400};
  const AddPetComposeDegreeRqst& wish = request.msgbody().addpetcomposedegreerqst();
  const auto pet = findPet(world, wish.mid());
  if (pet == world.things().pets.end()) return reply.refuse(tooFew);
  Packages packages(world, reply);
  if (!packages.take(eggs + pet->info.mconfid(), static_cast<uint32_t>(wish.mcomposeprops_size()))) {
    return reply.refuse(tooFew);
  }
  uint32_t degree = pet->info.mcomposedegree() + perEgg * static_cast<uint32_t>(wish.mcomposeprops_size());
  uint32_t star = pet->info.mstartlevel();
  for (; star < std::size(forStar) && degree >= forStar[star]; ++star) degree -= forStar[star];
  pet->info.set_mcomposedegree(degree);
  pet->info.set_mstartlevel(star);
  packages.tell();
  *reply.add().mutable_addpetcomposedegreersp()->mutable_pet() = pet->info;
}

void advance(World& world) {
  for (const uint32_t cfgId : {121, 131, 141}) addPet(world, *findKind(cfgId));
}

}  // namespace

bool hatch(World& world, Reply& reply, uint32_t petCfgId) {
  const Kind* kind = findKind(petCfgId);
  if (!mayJoin(world, reply, kind)) return false;
  welcome(world, reply, *kind);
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
