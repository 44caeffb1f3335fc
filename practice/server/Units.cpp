/*
 * Works out the attributes and battle power of roles and pets from tables, equipment and added
 * values. `workOut` gathers everything in one map by attribute type: first what the caller passes
 * in, then the unit's own values through `Talent`, then what it wears, and at last the shares
 * converted from its stats. After that it writes the unit's fields and the power. Job, sex, level
 * and aptitude have to be set before, because these steps read them. `updateValues` with a reply
 * sends just the units whose record has changed.
 */
#include "practice/server/Units.h"

#include <cmath>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"

using namespace Quen::Msg;

namespace practice {

namespace {

// As the game promises it: a wash brings whole points, and a star nothing to a pet's stats.
void addOwnValues(Values& values, const RoleQryRsp& unit, const Talent& talent) {
  using Columns = std::map<uint32_t, const char*>;
  static const Columns fighting = {{ROLE_ATTR_HP_MAX, "HP"},
                                   {ROLE_ATTR_PATK, "PATK"},
                                   {ROLE_ATTR_MATK, "MATK"},
                                   {ROLE_ATTR_PDEF, "PDEF"},
                                   {ROLE_ATTR_MDEF, "MDEF"}};
  static const Columns stats = {{ROLE_ATTR_STR, "STR"}, {ROLE_ATTR_STA, "STA"}, {ROLE_ATTR_SPI, "SPI"}};
  const uint32_t step = table("Wash.cfg")[1].number("WashValue1");  // at every level
  const double washes = (static_cast<double>(unit.wash()) - talent.lowest) / step;
  const auto add = [&](const Columns& columns, double factor) {
    for (const auto& [type, column] : columns) {
      const uint32_t growth = talent.job.number(column);
      // The fraction is cut off for one wash, not for the sum. Say growth is 250, the step 100,
      // the lowest aptitude 5000 and the unit's 5300: one wash gives 250 * 100 / 10000 = 2, the
      // start gives 125, and three washes make it 131 before the factor.
      const uint32_t ofWash = growth * step / kWhole;
      const double unwashed = static_cast<double>(growth) * talent.lowest / kWhole;
      values[type] += static_cast<int64_t>((unwashed + washes * ofWash) * factor);
    }
  };
  add(fighting, talent.stars);
  add(stats, talent.nature);
  values[ROLE_ATTR_DEX] += talent.job.number("DEX");
}

void addEquipment(Values& values, const EquipDetail& piece) {
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, piece.confid());
  const int64_t share = kWhole + improveRowOf(piece.confid(), piece.improvelevel()).number("improve_value");
  for (size_t n = 1; n <= 3; ++n) {
    // Half of `kWhole` is added to round to the nearest: 155 with an improvement of 500 is 155 *
    // 10500 / 10000 = 162.75, so 163.
    const int64_t improved = (row.number("value_improvable_attr", n) * share + kWhole / 2) / kWhole;
    values[row.number("type_improvable_attr", n)] += improved;
    values[row.number("type_unimprovable_attr", n)] += row.number("value_unimprovable_attr", n);
  }
  for (const GemDesc& gem : piece.gem()) {
    const TableRow& kind = table("gem_attr_config.cfg")[gem.confid()];
    values[kind.number("type_buff_attr1")] += kind.number("value_buff_attr1");
  }
}

// Spirit gives life, strength the job's attack, stamina both defences.
void convertStats(Values& values, const RoleQryRsp& unit) {
  const TableRow& rates = table("AttrConver.pbd")[static_cast<uint32_t>(unit.job())];
  const auto convert = [&](uint32_t stat, const char* rate, uint32_t value) {
    values[value] += values[stat] * rates.number(rate) / kWhole;
  };
  convert(ROLE_ATTR_SPI, "SPIValue1", ROLE_ATTR_HP_MAX);
  convert(ROLE_ATTR_STA, "STAValue1", ROLE_ATTR_PDEF);
  convert(ROLE_ATTR_STA, "STAValue1", ROLE_ATTR_MDEF);
  if (fightsWithMagic(unit)) return convert(ROLE_ATTR_STR, "STRValue2", ROLE_ATTR_MATK);
  convert(ROLE_ATTR_STR, "STRValue1", ROLE_ATTR_PATK);
}

// With the game's own weights, so that a piece of equipment brings the power that its tip promises.
uint32_t powerOf(const RoleQryRsp& unit) {
  const std::pair<double, double> weighed[] = {
      {unit.hpmax(), 0.62}, {unit.dex(), 1.7},   {unit.patk(), 1.82}, {unit.matk(), 1.82},
      {unit.pdef(), 0.91},  {unit.mdef(), 0.91}, {unit.hit(), 0.61},  {unit.dod(), 1.22},
      {unit.cri(), 0.61},   {unit.tou(), 0.61},  {unit.blk(), 0.61},  {unit.pnt(), 0.61},
  };
  long power = 0;
  // Each product is rounded by itself before it is added. The fixed values from `makeUnit` thus
  // bring 58 for `hit`, 6 for `dod` and 3 for each of the four others, 76 in all.
  for (const auto& [value, weight] : weighed) power += std::lround(value * weight);
  return static_cast<uint32_t>(power);
}

void workOut(RoleQryRsp& unit, const Pet* pet, const Things& things, Values values = {}) {
  addOwnValues(values, unit, Talent(unit, pet));
  if (const auto worn = things.worn.find(unit.roleid()); worn != things.worn.end()) {
    for (const auto& [slot, piece] : worn->second) addEquipment(values, piece);
  }
  // Has to come after the equipment, so that strength, stamina and spirit from worn pieces and
  // from the caller's values are converted too.
  convertStats(values, unit);

  const auto of = [&values](uint32_t type) { return static_cast<int32_t>(values[type]); };
  unit.set_str(of(ROLE_ATTR_STR));
  unit.set_sta(of(ROLE_ATTR_STA));
  unit.set_spi(of(ROLE_ATTR_SPI));
  unit.set_dex(of(ROLE_ATTR_DEX));
  unit.set_patk(of(ROLE_ATTR_PATK));
  unit.set_matk(of(ROLE_ATTR_MATK));
  unit.set_pdef(of(ROLE_ATTR_PDEF));
  unit.set_mdef(of(ROLE_ATTR_MDEF));
  unit.set_hpmax(static_cast<uint32_t>(of(ROLE_ATTR_HP_MAX)));
  // Each call fills life up to the new maximum, whatever it was before.
  unit.set_hp(unit.hpmax());
  unit.set_power(powerOf(unit));
}

// What roles and pets have in common, and nothing makes grow.
RoleQryRsp makeUnit(uint64_t id, const std::string& name, uint32_t job, uint32_t sex, uint32_t level) {
  RoleQryRsp unit;
  unit.set_roleid(id);
  unit.set_rolename(name);
  unit.set_job(static_cast<int32_t>(job));
  unit.set_sex(static_cast<int32_t>(sex));
  unit.set_level(level);
  unit.set_exp(0);
  unit.set_avatarid(0);
  unit.set_createtime(0);
  unit.set_hit(95);
  unit.set_dod(5);
  unit.set_cri(5);
  unit.set_tou(5);
  unit.set_blk(5);
  unit.set_pnt(5);
  unit.set_dsr(0);
  unit.set_mdsr(0);
  unit.set_crg(0);
  return unit;
}

}  // namespace

// The row's key is made of level, job and sex: level 12, job 3 and sex 1 give 1231. `job` is
// declared before `highest`, which reads it. For a pet both aptitude limits are scaled by its
// kind. With no star gained `stars` equals `nature`; with 3 it comes from the column "level3str".
Talent::Talent(const RoleQryRsp& unit, const Pet* pet)
    : job(table("role_attr_config.cfg")[unit.level() * 100 + static_cast<uint32_t>(unit.job() * 10 + unit.sex())]),
      lowest(globalParam("InitGrowvalue")),
      highest(job.number("GrowUpper")) {
  if (!pet) return;
  const TableRow& kind = table("Pets.pbd")[pet->info.mconfid()];
  const uint32_t gained = pet->info.mstartlevel();
  nature = kind.number("AttrFactor") / double{kWhole};
  stars = gained == 0 ? nature : kind.number("level" + std::to_string(gained) + "str") / double{kWhole};
  lowest = lowest * kind.number("GrowLowerFactor") / kWhole;
  highest = highest * kind.number("GrowUpperFactor") / kWhole;
}

RoleQryRsp makeRole(uint64_t id, const std::string& name, uint32_t job, uint32_t sex) {
  RoleQryRsp role = makeUnit(id, name, job, sex, 1);
  // At the lowest aptitude no wash counts yet. This has to stand before `workOut`, which counts
  // the washes from there.
  role.set_wash(Talent(role, nullptr).lowest);
  role.set_gold(100);
  role.set_copper(10000);
  role.set_tili(200);
  role.set_yueli(0);
  role.set_curtowerfloor(1);
  workOut(role, nullptr, {});
  return role;
}

// The reference points into `things.pets`, so it holds only until the next pet is added. Kind and
// star level are set before `Talent` reads them.
Pet& addPet(Things& things, uint32_t petCfgId, uint32_t level) {
  const TableRow& kind = table("Pets.pbd")[petCfgId];
  Pet& pet = things.pets.emplace_back();
  pet.info.set_mid(things.nextId++);
  pet.info.set_mconfid(petCfgId);
  pet.info.set_mlevel(level);
  pet.info.set_mcomposedegree(0);
  pet.info.set_mstartlevel(0);
  pet.unit = makeUnit(pet.info.mid(), kind.text("name"), kind.number("Occupation"), 1, level);
  pet.unit.set_wash(Talent(pet.unit, &pet).lowest);
  workOut(pet.unit, &pet, things);
  return pet;
}

// The unit's values stay as they were; the caller has to have them worked out afterwards.
void dress(Things& things, uint64_t unitId, uint32_t equipCfgId, uint32_t improveLevel) {
  EquipDetail& piece = things.worn[unitId][slotOf(equipCfgId)];
  piece.set_confid(equipCfgId);
  piece.set_instid(things.nextId++);
  piece.set_improvelevel(improveLevel);
  piece.set_compoundpoint(0);
}

void updateValues(World& world, Reply& reply) {
  const auto update = [&](RoleQryRsp& unit, const Pet* pet) {
    // Comparing the whole record as bytes notices a change in any field that `workOut` writes,
    // life included. The partial form doesn't insist on required fields being set.
    const std::string before = unit.SerializePartialAsString();
    workOut(unit, pet, world.things(), addedByFeatures(world, unit.roleid()));
    if (unit.SerializePartialAsString() != before) *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry() = unit;
  };
  if (RoleQryRsp* role = world.roles.find(world.roles.playing)) update(*role, nullptr);
  for (Pet& pet : world.things().pets) update(pet.unit, &pet);
}

void updateValues(RoleQryRsp& other, Things& things) {
  workOut(other, nullptr, things);
  for (Pet& pet : things.pets) workOut(pet.unit, &pet, things);
}

}  // namespace practice
