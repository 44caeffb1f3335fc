/*
 * Manages the pets of a role: lists them, wins new ones for a token or presents, sends them away
 * and raises their stars with eggs. Recruiting and hatching share mayJoin, which refuses a pet
 * that can't be had, and join, which adds it and works out the values anew. Whatever a request
 * costs is taken through Packages, and nothing is changed about a pet until that has worked.
 */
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
constexpr size_t kMostPets = 8;

// An id without a row gives one that tests as false, which mayJoin relies on.
const TableRow& kindOf(uint32_t cfgId) { return table("Pets.pbd")[cfgId]; }

void list(const CltMsg&, World& world, Reply& reply) {
  SyncPetListRsp& answer = *reply.add().mutable_petlist();
  for (const Pet& pet : world.things().pets) *answer.add_pets() = pet.info;
}

// Its token wins a pet at once; otherwise it wants presents.
bool payFor(Packages& packages, const TableRow& kind) {
  // On false, some of the presents may already have been taken, so the caller has to undo the
  // packages.
  const TableRow& wishes = table("NPCFeeling.pbd")[kind.id];
  if (packages.take(wishes.number("ItemID"), 1)) return true;
  for (size_t n = 1; n <= 3; ++n) {
    if (!packages.take(wishes.number("ItemID", n), wishes.number("ItemNum", n))) return false;
  }
  return true;
}

// Puts the reason into the reply itself when it returns false. Each kind can be there once,
// whether it was recruited or hatched.
bool mayJoin(World& world, Reply& reply, const TableRow& kind) {
  const auto& pets = world.things().pets;
  if (!kind) return reply.deny(kTooFewItems);
  if (pets.size() >= kMostPets) return reply.deny(kTooManyPets);
  const auto isSame = [&kind](const Pet& pet) { return pet.info.mconfid() == kind.id; };
  if (std::ranges::any_of(pets, isSame)) return reply.deny(kAlreadyThere);
  return true;
}

// Checks nothing, so mayJoin has to come first. The new pet starts at the level of the role.
const Pet& join(World& world, const TableRow& kind) {
  const Pet& pet = addPet(world.things(), kind.id, world.role().level());
  Reply unheard;  // the game asks for its values once it has heard of the pet
  updateValues(world, unheard);
  return pet;
}

void recruit(const CltMsg& request, World& world, Reply& reply) {
  const TableRow& kind = kindOf(request.msgbody().callpet().mfeelingid());
  // Asked before the payment, so that a pet that may not join costs nothing.
  if (!mayJoin(world, reply, kind)) return;
  Packages packages(world, reply);
  if (!payFor(packages, kind)) {
    packages.undo();
    return reply.refuse(kTooFewItems);
  }
  packages.tell();
  CallPetRsp& answer = *reply.add().mutable_callpet();
  answer.set_mresult(0);
  *answer.mutable_m_pet() = join(world, kind).info;
}

// What it wore goes back into the bag, as far as there is room.
void dismiss(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().destroypet().mid();
  const bool isThere = world.things().findPet(id);
  if (isThere) {
    Packages packages(world, reply);
    // The equipment goes back before its entry is erased, since the loop reads from that entry.
    for (const auto& [slot, equip] : world.things().worn[id]) packages.add(equip);
    packages.tell();
    world.things().worn.erase(id);
    std::erase_if(world.things().pets, [id](const Pet& pet) { return pet.info.mid() == id; });
  }
  reply.add().mutable_destroypet()->set_mresult(isThere ? 0 : 1);
}

void feed(const CltMsg& request, World& world, Reply& reply) {
  const AddPetComposeDegreeRqst& wish = request.msgbody().addpetcomposedegreerqst();
  Pet* pet = world.things().findPet(wish.mid());
  if (!pet) return reply.refuse(kTooFewItems);
  const TableRow& kind = kindOf(pet->info.mconfid());
  const uint32_t egg = kind.number("UpgradeID");
  // Each entry in the request stands for one egg.
  const auto eggs = static_cast<uint32_t>(wish.mcomposeprops_size());
  // An egg has to be of the pet's own upgrade kind and lie in the bag under the instance number
  // given. The take below then goes by kind and count, so naming one egg twice still needs two.
  const auto isInBag = [&](const PropsDetail& named) {
    return named.confid() == egg && std::ranges::any_of(world.things().bag, [&](const PackageCell& cell) {
             return cell.item().props().confid() == egg && cell.item().props().instid() == named.instid();
           });
  };
  Packages packages(world, reply);
  // The take stands last, so no egg is used up when one of the other tests fails.
  if (wish.mconfid() != kind.id || !std::ranges::all_of(wish.mcomposeprops(), isInBag) || !packages.take(egg, eggs)) {
    return reply.refuse(kTooFewItems);
  }
  packages.tell();

  uint32_t degree = pet->info.mcomposedegree() + eggs * rowOf(ITEM_TYPE_PROPS, egg).number("pet_point");
  uint32_t star = pet->info.mstartlevel();
  // The points for the next star, so a pet without stars looks at "level1point". 0 means that
  // there is no further star.
  const auto needed = [&] { return kind.number("level" + std::to_string(star + 1) + "point"); };
  // One meal can bring several stars. With 10 points for the first, 20 for the second and 30 for
  // the third, a degree of 34 leaves 24 after the first star and 4 after the second, where it
  // stops. The star goes up after the subtraction, so both use the same threshold. At the highest
  // star the points just pile up.
  for (; needed() > 0 && degree >= needed(); ++star) degree -= needed();
  pet->info.set_mcomposedegree(degree);
  pet->info.set_mstartlevel(star);
  updateValues(world, reply);
  *reply.add().mutable_addpetcomposedegreersp()->mutable_pet() = pet->info;
}

void advance(World& world) {
  // Added without the checks of mayJoin, and at the level the role has by now.
  for (const uint32_t cfgId : {121, 131, 141}) addPet(world.things(), cfgId, world.role().level());
}

}  // namespace

// Called when an egg is used from the bag; the caller takes the egg, not this. On false the
// refusal is already in the reply.
bool hatch(World& world, Reply& reply, uint32_t petCfgId) {
  const TableRow& kind = kindOf(petCfgId);
  if (!mayJoin(world, reply, kind)) return false;
  join(world, kind);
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
