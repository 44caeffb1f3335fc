#include <algorithm>
#include <cmath>

#include "practice/server/Feature.h"
#include "practice/server/Items.h"
#include "practice/server/Player.h"
#include "practice/server/Refusals.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice::handlers {

namespace {

enum Refusal { kNoWashItem = 0xA001, kFullyWashed = 0xA002, kAptitudeTooLow = 0xA003 };

constexpr double whole = 10000;  // "Wash" and the factors of the tables
constexpr uint32_t washToTrain = 20000;
constexpr uint32_t trainingPrice = 20;  // in gold

// What the tables say of the role or of a pet.
struct Talent {
  Talent(World& world, const RoleQryRsp& unit)
      : row(table("role_attr_config.cfg")[unit.level() * 100 + unit.job() * 10 + unit.sex()]),
        rates(table("AttrConver.pbd")[unit.job()]),
        isMagic(unit.job() % 2 == 0),
        lowest(globalParam("InitGrowvalue")),
        highest(row.number("GrowUpper")) {
    for (const Pet& pet : world.things().pets) {
      if (pet.info.mid() != unit.roleid()) continue;
      const TableRow& kind = table("Pets.pbd")[pet.info.mconfid()];
      const uint32_t gained = pet.info.mstartlevel();
      stars = kind.number(gained == 0 ? "AttrFactor" : "level" + std::to_string(gained) + "str") / whole;
      lowest *= kind.number("GrowLowerFactor") / whole;
      highest *= kind.number("GrowUpperFactor") / whole;
    }
  }

  // What strength, stamina and spirit give.
  Values convert(double strength, double stamina, double spirit) const {
    const auto by = [this](double stat, const char* rate) {
      return static_cast<int64_t>(stat * rates.number(rate) / whole);
    };
    return {{ROLE_ATTR_HP_MAX, by(spirit, "SPIValue1")},
            {attack(), by(strength, isMagic ? "STRValue2" : "STRValue1")},
            {ROLE_ATTR_PDEF, by(stamina, "STAValue1")},
            {ROLE_ATTR_MDEF, by(stamina, "STAValue1")}};
  }
  uint32_t attack() const { return isMagic ? ROLE_ATTR_MATK : ROLE_ATTR_PATK; }

  const TableRow& row;
  const TableRow& rates;
  bool isMagic;
  double lowest, highest;  // of "Wash"
  double stars = 1;
};

// --- washing

Values grownAt(const Talent& talent, uint32_t wash) {
  const auto grown = [&](const char* column) {
    return std::trunc(talent.row.number(column) * talent.stars * wash / whole);
  };
  Values values = talent.convert(grown("STR"), grown("STA"), grown("SPI"));
  values[ROLE_ATTR_HP_MAX] += static_cast<int64_t>(grown("HP"));
  values[talent.attack()] += static_cast<int64_t>(grown(talent.isMagic ? "MATK" : "PATK"));
  values[ROLE_ATTR_PDEF] += static_cast<int64_t>(grown("PDEF"));
  values[ROLE_ATTR_MDEF] += static_cast<int64_t>(grown("MDEF"));
  return values;
}

void washed(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* unit = findOwnUnit(world, request.msgbody().qrywash().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  reply.add().mutable_wash()->set_wash(unit->wash());
}

// The nearer to its highest aptitude a unit is, the more often it fails; then the answer has no value.
void wash(const CltMsg& request, World& world, Reply& reply) {
  RoleQryRsp* unit = findOwnUnit(world, request.msgbody().wash().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  const Talent talent(world, *unit);
  const TableRow& terms = table("Wash.cfg")[unit->level()];
  const uint32_t before = unit->wash();
  const double way = (before - talent.lowest) / (talent.highest - talent.lowest);
  const double chance = terms.number("InitRatio1") / whole - way * terms.number("Factor1");
  if (chance <= 0) return reply.refuse(kFullyWashed);
  Packages packages(world, reply);
  if (!packages.take(terms.number("Item1ID1"), terms.number("Item1Num1"))) return reply.refuse(kNoWashItem);
  packages.tell();

  const bool succeeds = world.roll(100) < chance * 100;
  if (succeeds) {
    unit->set_wash(static_cast<uint32_t>(std::min(before + terms.number("WashValue1") * whole, talent.highest)));
    changeValues(world, reply, unit->roleid(), grownAt(talent, before), grownAt(talent, unit->wash()));
  }
  WashRsp& answer = *reply.add().mutable_wash();
  if (succeeds) answer.set_wash(unit->wash());
  announce(world, reply, {Deed::kWashed});
}

// --- training: each roll says what the trained amounts would be

struct Training {
  std::map<uint64_t, Values> kept;    // by unit
  std::map<uint64_t, Values> rolled;  // until they are kept or forgotten
};

void describe(const Values& amounts, TrainRsp& answer) {
  for (const auto& [type, amount] : amounts) {
    OneAttr& one = *answer.add_attrs();
    one.set_attrtype(type);
    one.set_attrvalue(static_cast<int32_t>(amount));
  }
}

void roll(const CltMsg& request, World& world, Reply& reply) {
  const RoleQryRsp* unit = findOwnUnit(world, request.msgbody().train().roleid());
  if (!unit) return reply.refuse(kNoSuchRole);
  if (unit->wash() < washToTrain) return reply.refuse(kAptitudeTooLow);
  if (!pay(world, reply, ROLE_ATTR_GOLD, trainingPrice)) return;
  const Talent talent(world, *unit);
  const double factor = table("Train.pbd")[unit->level()].number("Factor") * talent.stars / whole;
  Values amounts = world.of<Training>().kept[unit->roleid()];
  for (const auto& [type, column] : {std::pair(ROLE_ATTR_STR, "STR"), {ROLE_ATTR_STA, "STA"}, {ROLE_ATTR_SPI, "SPI"}}) {
    const auto cap = static_cast<uint32_t>(talent.row.number(column) * factor);
    amounts[type] = std::min<int64_t>(amounts[type] + 1 + world.roll(cap / 4 + 1), cap);
  }
  describe(world.of<Training>().rolled[unit->roleid()] = amounts, *reply.add().mutable_train());
  announce(world, reply, {Deed::kTrained});
}

Values worthOf(const Talent& talent, Values amounts) {
  const auto of = [&amounts](uint32_t type) { return static_cast<double>(amounts[type]); };
  amounts.merge(talent.convert(of(ROLE_ATTR_STR), of(ROLE_ATTR_STA), of(ROLE_ATTR_SPI)));
  return amounts;
}

void keepRoll(const CltMsg& request, World& world, Reply& reply) {
  const uint64_t id = request.msgbody().savetrain().roleid();
  const RoleQryRsp* unit = findOwnUnit(world, id);
  Training& training = world.of<Training>();
  if (const auto rolled = training.rolled.extract(id); rolled && unit) {
    const Talent talent(world, *unit);
    changeValues(world, reply, id, worthOf(talent, training.kept[id]), worthOf(talent, rolled.mapped()));
    training.kept[id] = rolled.mapped();
  }
  reply.add();
}

void forgetRoll(const CltMsg&, World& world, Reply& reply) {
  world.of<Training>().rolled.clear();
  reply.add();
}

void trained(const CltMsg& request, World& world, Reply& reply) {
  describe(world.of<Training>().kept[request.msgbody().qrytrain().roleid()], *reply.add().mutable_train());
}

}  // namespace

extern const Feature cultivation = {
    .answers =
        {
            {CS_MSG_QRY_WASH, washed},
            {CS_MSG_WASH, wash},
            {CS_MSG_TRAIN, roll},
            {CS_MSG_SAVE_TRAIN, keepRoll},
            {CS_MSG_CANCEL_TRAIN, forgetRoll},
            {CS_MSG_QRY_TRAIN, trained},
        },
};

}  // namespace practice::handlers
