#include "practice/server/Units.h"

#include <algorithm>

#include "practice/server/Items.h"

using namespace Quen::Msg;

namespace practice {

namespace {

// A value of the record, whatever its type is there.
struct Field {
  int64_t (*get)(const RoleQryRsp& unit);
  void (*set)(RoleQryRsp& unit, int32_t value);

  template <auto getter, auto setter>
  static Field of() {
    return {[](const RoleQryRsp& unit) -> int64_t { return (unit.*getter)(); },
            [](RoleQryRsp& unit, int32_t value) { (unit.*setter)(value); }};
  }
};

const std::map<uint32_t, Field> fields = {
    {ROLE_ATTR_STR, Field::of<&RoleQryRsp::str, &RoleQryRsp::set_str>()},
    {ROLE_ATTR_STA, Field::of<&RoleQryRsp::sta, &RoleQryRsp::set_sta>()},
    {ROLE_ATTR_SPI, Field::of<&RoleQryRsp::spi, &RoleQryRsp::set_spi>()},
    {ROLE_ATTR_DEX, Field::of<&RoleQryRsp::dex, &RoleQryRsp::set_dex>()},
    {ROLE_ATTR_PATK, Field::of<&RoleQryRsp::patk, &RoleQryRsp::set_patk>()},
    {ROLE_ATTR_PDEF, Field::of<&RoleQryRsp::pdef, &RoleQryRsp::set_pdef>()},
    {ROLE_ATTR_MATK, Field::of<&RoleQryRsp::matk, &RoleQryRsp::set_matk>()},
    {ROLE_ATTR_MDEF, Field::of<&RoleQryRsp::mdef, &RoleQryRsp::set_mdef>()},
    {ROLE_ATTR_HP_MAX, Field::of<&RoleQryRsp::hpmax, &RoleQryRsp::set_hpmax>()},
};

int32_t sum(int64_t value, int64_t change) { return static_cast<int32_t>(std::max<int64_t>(value + change, 0)); }

void addValues(Values& values, const EquipDetail& piece) {
  const TableRow& row = rowOf(ITEM_TYPE_EQUIP, piece.confid());
  const int64_t share = 10000 + improveRowOf(piece.confid(), piece.improvelevel()).number("improve_value");
  for (size_t n = 1; n <= 3; ++n) {
    values[row.number("type_improvable_attr", n)] += (row.number("value_improvable_attr", n) * share + 5000) / 10000;
    values[row.number("type_unimprovable_attr", n)] += row.number("value_unimprovable_attr", n);
  }
  for (const GemDesc& gem : piece.gem()) {
    const TableRow& kind = table("gem_attr_config.cfg")[gem.confid()];
    values[kind.number("type_buff_attr1")] += kind.number("value_buff_attr1");
  }
}

}  // namespace

RoleQryRsp* findOwnUnit(World& world, uint64_t unitId) {
  if (unitId == world.roles.playing) return &world.role();
  for (Pet& pet : world.things().pets) {
    if (pet.info.mid() == unitId) return &pet.unit;
  }
  return nullptr;
}

void changeValues(World& world, Reply& reply, uint64_t unitId, const Values& before, const Values& after) {
  constexpr int64_t powerOfAPoint = 2;
  RoleQryRsp* unit = findOwnUnit(world, unitId);
  if (!unit) return;
  Values changes = after;
  for (const auto& [type, value] : before) changes[type] -= value;
  for (const auto& [type, field] : fields) {
    field.set(*unit, sum(field.get(*unit), changes[type]));
    unit->set_power(sum(unit->power(), powerOfAPoint * changes[type]));
  }
  unit->set_hp(unit->hpmax());
  *reply.add(CS_MSG_QRY_ROLE).mutable_roleqry() = *unit;
}

Values getWornValues(World& world, uint64_t unitId) {
  Values values;
  for (const auto& [slot, piece] : world.things().worn[unitId]) addValues(values, piece);
  return values;
}

void dress(Things& things, RoleQryRsp& unit, uint32_t equipCfgId, uint32_t improveLevel) {
  EquipDetail& piece = things.worn[unit.roleid()][slotOf(equipCfgId)];
  piece.set_confid(equipCfgId);
  piece.set_instid(things.nextId++);
  piece.set_improvelevel(improveLevel);
  piece.set_compoundpoint(0);

  // Taking it off must not lead below nothing.
  Values values;
  addValues(values, piece);
  for (const auto& [type, field] : fields) {
    if (field.get(unit) < values[type]) field.set(unit, sum(field.get(unit), values[type]));
  }
}

}  // namespace practice
