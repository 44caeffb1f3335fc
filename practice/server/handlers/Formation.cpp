/*
 * Keeps who stands where in a role's formation and turns the line of a unit into extra fighting
 * values. The handlers and hooks get the record from formationOf, which repairs it first, so they
 * needn't care about units that have gone since the last request. Handlers that change a place or
 * the level call updateValues afterwards, because addValues depends on both. An empty place holds
 * 0.
 */
#include "practice/server/Formation.h"

#include <algorithm>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Tables.h"

using namespace Quen::Msg;

namespace practice {

// The position may come straight from a request, so the range is tested before the array is read.
// The numbers are the levels that open each place: level 2 has 1, 3, 4, 5 and 7 open, level 3 adds
// 0 and 2, level 4 adds 6 and 8.
bool Formation::isOpen(uint32_t position) const {
  static constexpr uint32_t opensAt[] = {3, 1, 3, 1, 1, 1, 4, 2, 4};
  return position < places.size() && level >= opensAt[position];
}

// Empties the places of units the role no longer has, then makes sure that the role itself stands
// somewhere. If it doesn't, it takes the middle and displaces whoever was there.
Formation& formationOf(World& world) {
  Formation& formation = world.ofRole<Formation>();
  for (uint64_t& unit : formation.places) {
    if (!world.findOwnUnit(unit)) unit = 0;
  }
  const uint64_t role = world.roles.playing;
  if (std::ranges::count(formation.places, role) == 0) formation.places[Formation::kMiddle] = role;
  return formation;
}

namespace handlers {

namespace {

constexpr int kClosedPlace = ERROR_FORMATION_9001;
constexpr int kNotThere = ERROR_FORMATION_9002;
constexpr int kHighestLevel = ERROR_FORMATION_9003;

void describe(RolePositionInfo& place, uint32_t position, uint64_t unit) {
  place.set_position(position);
  place.set_masterid(unit);
}

void tell(const CltMsg&, World& world, Reply& reply) {
  const Formation& formation = formationOf(world);
  FormationQryRsp& answer = *reply.add().mutable_formationqry();
  answer.set_formationlevel(formation.level);
  for (uint32_t position = 0; position < formation.places.size(); ++position) {
    // Closed places are left out, so the client has to go by the position in each entry and not by
    // its order.
    if (formation.isOpen(position)) describe(*answer.add_positioninfo(), position, formation.places[position]);
  }
}

void upgrade(const CltMsg&, World& world, Reply& reply) {
  Formation& formation = formationOf(world);
  const Table& levels = table("formation_attr_config.pbd");
  // The next level's row is asked for only to learn whether there is such a level; the price is in
  // the row of the present one.
  if (!levels[formation.level + 1]) return reply.refuse(kHighestLevel);
  // Going from level 2 to 3 needs a role of level 20.
  if (world.role().level() < formation.level * 10) return reply.refuse(kLevelTooLow);

  const TableRow& price = levels[formation.level];
  // The price is paid whole or not at all: when the second item or the copper is lacking, what was
  // already taken is put back. The client hears of the items only after the copper is paid.
  Packages packages(world, reply);
  for (const std::string item : {"props1", "props2"}) {
    if (!packages.take(price.number("id_cost_" + item + "_to_upgrade"),
                       price.number("num_cost_" + item + "_to_upgrade"))) {
      packages.undo();
      return reply.refuse(kTooFewItems);
    }
  }
  if (!pay(world, reply, ROLE_ATTR_COPPER, price.number("cost_copper_to_upgrade"))) return packages.undo();
  packages.tell();
  // The level has to rise before the values are worked out, as addValues reads the row of the
  // current level.
  ++formation.level;
  updateValues(world, reply);
  reply.add().mutable_formationupgrade()->set_resultcode(0);
}

void place(const CltMsg& request, World& world, Reply& reply) {
  Formation& formation = formationOf(world);
  const uint64_t pet = request.msgbody().addpartnertoformation().partnerid();
  const uint32_t position = request.msgbody().addpartnertoformation().positionindex();
  if (!formation.isOpen(position)) return reply.refuse(kClosedPlace);
  // A unit may stand in one place only, because addValues looks no further than the first place it
  // finds. An occupied place must be cleared or swapped first.
  if (formation.places[position] || !world.findOwnUnit(pet) || std::ranges::count(formation.places, pet)) {
    return reply.refuse(kNotThere);
  }
  formation.places[position] = pet;
  updateValues(world, reply);
  AddPartnerToFormationRsp& answer = *reply.add().mutable_addpartnertoformation();
  answer.set_resultcode(0);
  describe(*answer.mutable_positioninfo(), position, pet);
}

void bench(const CltMsg& request, World& world, Reply& reply) {
  Formation& formation = formationOf(world);
  const uint32_t position = request.msgbody().removepartnerfromformation().positionindex();
  if (!formation.isOpen(position)) return reply.refuse(kClosedPlace);
  // The role can't leave its own formation; formationOf would put it back in the middle anyway.
  if (formation.places[position] == world.roles.playing) return reply.refuse(kNotThere);
  RemovePartnerFromFormationRsp& answer = *reply.add().mutable_removepartnerfromformation();
  answer.set_resultcode(0);
  // The exchange empties the place and hands back who stood there, so the answer names the unit
  // that left. For an empty place that is 0, and the request still succeeds.
  describe(*answer.mutable_positioninfo(), position, std::exchange(formation.places[position], 0));
  updateValues(world, reply);
}

void move(const CltMsg& request, World& world, Reply& reply) {
  Formation& formation = formationOf(world);
  const uint32_t from = request.msgbody().dragbetweenpositions().srcpositionindex();
  const uint32_t to = request.msgbody().dragbetweenpositions().dstpositionindex();
  if (!formation.isOpen(from) || !formation.isOpen(to)) return reply.refuse(kClosedPlace);
  // An empty place may take part, so this also moves a unit to a free place and leaves 0 behind.
  std::swap(formation.places[from], formation.places[to]);
  updateValues(world, reply);
  DragBetweenPositionsRsp& answer = *reply.add().mutable_dragbetweenpositions();
  answer.set_resultcode(0);
  for (const uint32_t position : {from, to}) describe(*answer.add_positioninfo(), position, formation.places[position]);
}

// The front line gains defence, the middle one life, the last one attack.
void addValues(World& world, uint64_t unitId, Values& values) {
  const Formation& formation = formationOf(world);
  const TableRow& gains = table("formation_attr_config.pbd")[formation.level];
  // Three places make a line: index 4 gives 4 / 3 = 1, the middle. A unit that isn't placed yields
  // the end index, which with nine places gives 3 and matches none of the lines below.
  const auto line = (std::ranges::find(formation.places, unitId) - formation.places.begin()) / 3;
  // The unit must be one of the role's own, since the result of the search is used directly.
  const bool isMagic = fightsWithMagic(*world.findOwnUnit(unitId));
  if (line == 0) values[ROLE_ATTR_PDEF] += gains.number("buff_attr_value1");
  if (line == 0) values[ROLE_ATTR_MDEF] += gains.number("buff_attr_value1");
  if (line == 1) values[ROLE_ATTR_HP_MAX] += gains.number("buff_attr_value2A");
  if (line == 2) values[isMagic ? ROLE_ATTR_MATK : ROLE_ATTR_PATK] += gains.number("buff_attr_value3");
}

void advance(World& world) {
  // These three places are open from level 1 on. With fewer pets, the loop fills just the first of
  // them.
  constexpr uint32_t kPlacesOfPets[] = {1, 3, 5};
  Formation& formation = formationOf(world);
  formation.level = 2;
  const std::vector<Pet>& pets = world.things().pets;
  for (size_t i = 0; i < std::min(pets.size(), std::size(kPlacesOfPets)); ++i) {
    formation.places[kPlacesOfPets[i]] = pets[i].info.mid();
  }
  stock(world, ITEM_TYPE_PROPS, table("formation_attr_config.pbd")[1].number("id_cost_props1_to_upgrade"), 8);
}

}  // namespace

extern const Feature formation = {
    .answers =
        {
            {CS_MSG_FORMATION_QRY, tell},
            {CS_MSG_FORMATION_UPGRADE, upgrade},
            {CS_MSG_ADD_PARTNER_TO_FORMATION, place},
            {CS_MSG_REMOVE_PARTNER_FROM_FORMATION, bench},
            {CS_MSG_DRAG_BETWEEN_POSITIONS, move},
        },
    .adds = addValues,
    .advanced = advance,
};

}  // namespace handlers
}  // namespace practice
