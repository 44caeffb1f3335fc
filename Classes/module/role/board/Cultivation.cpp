/*
 * Works out what a wash would add to the four values of a role or pet, how likely it is to succeed
 * and whether the limit is reached. talentOf and washAt gather the figures from the tables,
 * turning ten-thousandths into factors; the functions after them only calculate with the results.
 * Nothing is kept between calls.
 */
#include "module/role/board/Cultivation.h"

#include <algorithm>
#include <cmath>

#include "Hub.h"
#include "module/PTControl/QNPTController.h"
#include "module/common/widgets/QNPercent.h"
#include "module/model/QNCfgQryInterface.h"
#include "module/model/QNDictionary.h"
#include "module/role/data/QNRolePropertyMgr.h"
#include "module/role/pets/PetsMgr.h"

namespace cultivation {

namespace {

constexpr double kWhole = 10000;
constexpr double kRoundingSlack = 1e-9;  // 0.9 - 0.2 is a little less than 0.7

uint32_t numberOf(uint64_t unitId, EROLEATTRIBUTE attribute) {
  return roles().getU32RoleAtributeById(unitId, attribute);
}

// Fractions are cut at each step, not just at the end. With own 10, stat 5, conversion 0.5,
// aptitude 3 and stars 1, the stat becomes 15 and adds 7 of its 7.5 to 30, which makes 37.
double valueAt(const Growth& growth, double aptitude, double stars) {
  const double stat = std::trunc(static_cast<double>(growth.stat) * aptitude * stars);
  return std::trunc(static_cast<double>(growth.own) * aptitude * stars) +
         std::trunc(stat * static_cast<double>(growth.conversion));
}

}  // namespace

EROLEATTRIBUTE attackOf(uint32_t job) { return job == JOB_SINGLE || job == JOB_DEFEND ? ROLE_PATK : ROLE_MATK; }

Values valuesOf(uint64_t unitId) {
  return {numberOf(unitId, ROLE_HP), numberOf(unitId, attackOf(numberOf(unitId, ROLE_JOB))),
          numberOf(unitId, ROLE_PDEF), numberOf(unitId, ROLE_MDEF)};
}

Talent talentOf(uint64_t unitId) {
  const uint32_t job = numberOf(unitId, ROLE_JOB);
  // Level 35, job 2 and sex 1 give 3521. Keys stay distinct only while job and sex have one digit
  // each.
  const uint32_t key = numberOf(unitId, ROLE_LEVEL) * 100 + job * 10 + numberOf(unitId, ROLE_SEX);
  const QNTextReader* row = hub().getRoleDict() ? hub().getRoleDict()->objectForKey(key) : nullptr;
  const engine::Ptr<QNDictionary> conversions = QNDictionary::createWithPbd("xml/AttrConver.pbd");
  const QNTextReader* rates = conversions ? conversions->getDict(job) : nullptr;
  if (QNModel::breakIf(!row || !rates)) return {};

  const auto growth = [&](const char* own, const char* stat, const char* rate) -> Growth {
    return {row->getInt(own), row->getInt(stat), static_cast<float>(rates->getDouble(rate) / kWhole)};
  };
  const bool isMagic = attackOf(job) == ROLE_MATK;
  Talent talent{.hp = growth("HP", "SPI", "SPIValue1"),
                .attack = isMagic ? growth("MATK", "STR", "STRValue2") : growth("PATK", "STR", "STRValue1"),
                .pdef = growth("PDEF", "STA", "STAValue1"),
                .mdef = growth("MDEF", "STA", "STAValue1"),
                .lowest = tables().getGlobalInitValue().InitGrowvalue / kWhole,
                .highest = row->getDouble("GrowUpper") / kWhole};
  // A role keeps stars at 1 and the limits as they are; a pet scales them, so a lowest of 0.8 with
  // 9000 becomes 0.72.
  if (unitId == hub().getRoleId()) return talent;

  const auto ofPet = [unitId](EPETATRRIBUTE attribute) {
    return QNTextReader::toDouble(pets().getPetAttributeById(unitId, attribute));
  };
  talent.lowest *= ofPet(PET_GROW_LOWER) / kWhole;
  talent.highest *= ofPet(PET_GROW_UPPER) / kWhole;
  talent.stars = static_cast<float>(ofPet(PET_STAR_FACTOR));
  return talent;
}

Wash washAt(uint32_t level) {
  const engine::Ptr<QNPTController> table = QNPTController::create("xml/Wash.cfg");
  const QNTextReader* row = table ? table->objectForKey(level) : nullptr;
  if (QNModel::breakIf(!row)) return {};
  return {row->getUInt("Item1ID1"), row->getDouble("WashValue1") / kWhole, row->getDouble("InitRatio1") / kWhole,
          row->getDouble("Factor1") / kWhole};
}

// Each gain is the difference of two totals that are already cut, so it can differ from growth
// times washValue. An own growth of 3 going from 1.5 to 2 gains 6 - 4 = 2, not 1.5.
Values previewWash(const Talent& talent, int64_t aptitude, double washValue) {
  const auto gain = [&](const Growth& growth) {
    const auto now = static_cast<double>(aptitude);
    const auto stars = static_cast<double>(talent.stars);
    return QNPercent::whole<int64_t>(valueAt(growth, now + washValue, stars) - valueAt(growth, now, stars));
  };
  return {gain(talent.hp), gain(talent.attack), gain(talent.pdef), gain(talent.mdef)};
}

bool isFullyWashed(const Talent& talent, int64_t wash) {
  // An empty Talent has a highest of 0, and without the first test any wash from 0 up would count
  // as full. A highest of 1.2 is reached at 12000.
  return talent.highest > 0 && static_cast<double>(wash) >= std::floor((talent.highest + kRoundingSlack) * kWhole);
}

int getChancePercent(const Talent& talent, const Wash& wash, int64_t aptitude) {
  const double range = talent.highest - talent.lowest;
  // The chance falls as the aptitude nears its upper limit. With limits 0.8 and 1.2, aptitude 110
  // is 0.75 of the way; a firstChance of 0.9 and a chanceFactor of 0.4 then give 0.9 - 0.3, or 60
  // percent. Equal limits would divide by zero, so they count as no way at all.
  const double way = range == 0 ? 0 : (static_cast<double>(aptitude) / 100 - talent.lowest) / range;
  return std::clamp(QNPercent::whole<int>((wash.firstChance - way * wash.chanceFactor) * 100 + kRoundingSlack), 0, 100);
}

}  // namespace cultivation
