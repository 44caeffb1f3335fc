/*
 * Plays one scene of a battle, one unit's action a round, and writes each round down as a message
 * for the game. The constructor puts both sides into one list and sorts the turns by speed; from
 * then on units are known by their index, so the list must keep its size and order. A round
 * belongs to a big skill that was ordered or else to the next living unit, whose lasting states
 * work before it acts. Then the skill finds its targets, and each is healed or struck.
 */
#include "practice/server/Field.h"

#include <algorithm>
#include <numeric>

#include "practice/server/Tables.h"
#include "practice/server/Units.h"

using namespace Quen::Msg;

namespace practice {

namespace {

constexpr uint32_t kDead = 4;  // a bit of the status
constexpr uint32_t kRageOfActing = 30;
constexpr uint32_t kRageOfBeingHit = 10;
constexpr int kDuelFactor = 3;  // for blows between players, who have far more life than monsters

// The column "TargetType" of the skills; all others hit every foe.
enum Reach { kOneFoe = 1, kFriends = 3, kOneLine = 4, kOneFoeFromAbove = 11 };
// The column "Type" of a state that is told.
enum StateNews { kBegins = STATE_CHANGE_TYPE_1, kEnds = STATE_CHANGE_TYPE_2, kWorks = STATE_CHANGE_TYPE_3 };

const TableRow& rowOfSkill(uint32_t skill) { return table("ActiveSkill.cfg")[skill]; }
bool heals(uint32_t skill) { return rowOfSkill(skill).number("TargetType") == kFriends; }
bool isMonster(const ActUnit& unit) { return unit.type() == UNIT_TYPE_MONSTER_2; }
bool isFurious(const ActUnit& unit) { return unit.angervalue() >= globalParam("RageLimit"); }

void enrage(ActUnit& unit, uint32_t rage) {
  unit.set_angervalue(std::min(unit.angervalue() + rage, globalParam("RageLimit")));
}

void changeLife(ActUnit& unit, int64_t change, BoutTarget& told) {
  // Reckoned with a sign, because life is unsigned: 50 with a change of -80 gives -30, which
  // becomes 0 instead of wrapping round. Healing stops at hpmax.
  unit.set_hp(static_cast<uint32_t>(std::clamp<int64_t>(unit.hp() + change, 0, unit.hpmax())));
  told.set_status(unit.hp() == 0 ? kDead : 0);
}

BoutTarget& addTarget(PushBattleRound& round, const ActUnit& unit) {
  BoutTarget& target = *round.add_targets();
  target.set_uid(unit.uid());
  target.set_ishit(1);
  target.set_status(0);
  return target;
}

OneState& addState(BoutTarget& target, uint32_t state, StateNews news) {
  OneState& told = *target.add_states();
  told.set_stateid(state);
  told.set_type(news);
  return told;
}

void addBlow(ActUnit& unit, int64_t change, bool critical, bool blocked, BoutTarget& told) {
  OneAttack& blow = *told.add_attacks();
  // The whole change is told, even where less life was left: a blow of 80 against 50 is told as
  // -80.
  blow.set_hpchg(static_cast<int32_t>(change));
  blow.set_iscri(critical);
  blow.set_isblk(blocked);
  blow.set_isdsr(0);
  blow.set_isreb(0);
  changeLife(unit, change, told);
}

}  // namespace

Field::Field(const Party& own, const Party& foes) {
  for (const int party : {kOwn, kFoes}) {
    int index = 0;
    for (const Fighter& fighter : party == kOwn ? own : foes) {
      // Keeps a copy of the fighter and the life it begins with, from which getHarm reckons.
      ActUnit& unit = units_.emplace_back(Unit{fighter, fighter.unit.hp(), {}}).unit;
      unit.set_party(party);
      unit.set_idx(index++);
    }
  }
  order_.resize(units_.size());
  std::iota(order_.begin(), order_.end(), 0);
  // Stable, so equals keep their order in the list, where the own side comes first. Speeds of 30,
  // 50 and 30 give the order 1, 0, 2.
  std::ranges::stable_sort(order_, std::greater(), [this](size_t unit) { return units_[unit].speed; });
}

BattleSynsInfo Field::getLineUp() const {
  BattleSynsInfo lineUp;
  for (const Unit& one : units_) *(one.unit.party() == kOwn ? lineUp.add_partya() : lineUp.add_partyb()) = one.unit;
  // There must be at least one unit, as front() of an empty list is undefined.
  lineUp.set_actparty(units_[order_.front()].unit.party());
  lineUp.set_actidx(units_[order_.front()].unit.idx());
  lineUp.set_sceneid(0);
  return lineUp;
}

uint64_t Field::getHarm() const {
  uint64_t harm = 0;
  for (const Unit& one : units_) {
    // Reckons from the life now left, so healing lowers the harm again: from 100 down to 30 is 70,
    // and back up to 60 is 40. The comparison keeps the unsigned difference from wrapping.
    if (one.unit.party() == kFoes && one.unit.hp() < one.firstLife) harm += one.firstLife - one.unit.hp();
  }
  return harm;
}

// The rage is spent now: the game has put the unit's light out.
void Field::orderBigSkill(uint64_t unitId) {
  for (const size_t index : living(kOwn)) {
    ActUnit& unit = units_[index].unit;
    if (unit.uid() != unitId || !isFurious(unit)) continue;
    unit.set_angervalue(0);
    ordered_.push_back(index);
  }
}

PushBattleRound Field::playRound(World& world) {
  PushBattleRound round;
  round.set_bout(static_cast<int32_t>(++rounds_));
  round.set_skillid(0);
  round.set_sceneend(0);
  const bool isOrdered = !ordered_.empty();
  // An order comes before the turns and doesn't use one up: turn_ moves only in nextInTurn, so the
  // row goes on afterwards where it stood. The actor's states don't work in such a round either.
  const size_t actor = isOrdered ? ordered_.front() : nextInTurn();
  round.set_uid(units_[actor].unit.uid());
  if (isOrdered) {
    ordered_.pop_front();
    use(world, actor, units_[actor].bigSkill, round);
  } else {
    takeTurn(world, actor, round);
  }
  for (const Unit& one : units_) {
    if (one.unit.party() != kOwn) continue;
    BattleUnitAngerInfo& rage = *round.add_battleunitangerinfo();
    rage.set_uid(one.unit.uid());
    rage.set_angervalue(one.unit.hp() > 0 ? one.unit.angervalue() : 0);
  }
  return round;
}

// --- whose turn it is, and against whom

Field::Indexes Field::living(int party) const {
  Indexes found;
  for (size_t i = 0; i < units_.size(); ++i) {
    if (units_[i].unit.party() == party && units_[i].unit.hp() > 0) found.push_back(i);
  }
  return found;
}

// turn_ only grows, and the remainder finds the place: with four units, 5 is the second of the
// order. The dead are passed over. Somebody must be alive, or the loop doesn't end.
size_t Field::nextInTurn() {
  size_t next = 0;
  do {
    next = order_[turn_++ % order_.size()];
  } while (units_[next].unit.hp() == 0);
  return next;
}

// A single blow goes to the foremost line, and there to the nearest column.
Field::Indexes Field::targetsOf(size_t actor, uint32_t skill) const {
  const ActUnit& self = units_[actor].unit;
  // Healing by the own side and harming by the foes both look at kOwn; the other two cases look at
  // kFoes.
  Indexes targets = living(heals(skill) == (self.party() == kOwn) ? kOwn : kFoes);
  // Nobody heals itself, so a healer without living friends gets an empty list, which use() relies
  // on.
  std::erase(targets, actor);
  if (targets.empty()) return targets;

  const auto lineOf = [this](size_t unit) { return units_[unit].unit.pos() / 3; };
  const size_t nearest = std::ranges::min(targets, {}, [&](size_t unit) {
    // Pairs compare the line first and the distance of columns second. For an actor at 4, a target
    // at 2 gives (0, 1) and one at 4 gives (1, 0), so the one at 2 is hit. A tie goes to the
    // earlier unit.
    return std::pair(lineOf(unit), std::abs(units_[unit].unit.pos() % 3 - self.pos() % 3));
  });
  const uint32_t reach = rowOfSkill(skill).number("TargetType");
  if (reach == kOneFoe || reach == kOneFoeFromAbove) return {nearest};
  if (reach == kOneLine) std::erase_if(targets, [&](size_t unit) { return lineOf(unit) != lineOf(nearest); });
  return targets;
}

// --- what happens

void Field::takeTurn(World& world, size_t actor, PushBattleRound& round) {
  Unit& self = units_[actor];
  // A unit that is stunned or dies of its states loses the turn: it gains no rage, and the round
  // keeps skill 0.
  if (!suffer(self, round)) return;
  // Only foes decide this for themselves. A furious unit of the own side goes on with its usual
  // skill until orderBigSkill is called.
  if (self.unit.party() == kFoes && self.bigSkill && isFurious(self.unit)) {
    self.unit.set_angervalue(0);
    return use(world, actor, self.bigSkill, round);
  }
  enrage(self.unit, kRageOfActing);
  use(world, actor, self.skill, round);
}

bool Field::suffer(Unit& actor, PushBattleRound& round) {
  if (actor.states.empty()) return true;
  BoutTarget& told = addTarget(round, actor.unit);
  bool stunned = false;
  for (auto& [id, state] : actor.states) {
    OneStateAttr& loss = *addState(told, id, kWorks).add_attrs();
    loss.set_attrtype(ROLE_ATTR_HP);
    loss.set_attrvalue(0 - state.harm);
    // Widened before the minus, since an unsigned harm would turn into a huge gain.
    changeLife(actor.unit, -int64_t{state.harm}, told);
    stunned |= table("State.pbd")[id].number("Stuns") != 0;
    // A state still works, and still stuns, in its last turn: with 2 turns it works twice and ends
    // with the second.
    if (--state.turns == 0) addState(told, id, kEnds);
  }
  // Only after the loop, because erasing the current entry would break the walk through the map.
  std::erase_if(actor.states, [](const auto& state) { return state.second.turns == 0; });
  return !stunned && actor.unit.hp() > 0;
}

void Field::use(World& world, size_t actor, uint32_t skill, PushBattleRound& round) {
  const Unit& self = units_[actor];
  // Changed before the skill is told, so the round names the one really used. If the usual skill
  // finds nobody either, the round passes without targets.
  if (targetsOf(actor, skill).empty()) skill = self.skill;  // a healer who is left alone
  round.set_skillid(skill);
  // The targets are found once, before the first blow, so a death on the way doesn't change who is
  // hit.
  for (const size_t index : targetsOf(actor, skill)) {
    Unit& target = units_[index];
    BoutTarget& told = addTarget(round, target.unit);
    if (heals(skill)) {
      addBlow(target.unit, int64_t{self.attack} * rowOfSkill(skill).number("Ratio1") / kWhole, false, false, told);
    } else {
      strike(world, self, skill, target, told);
    }
  }
}

// Of a hundred usual blows eight miss, twelve are critical and ten are blocked. Big skills always hit.
void Field::strike(World& world, const Unit& actor, uint32_t skill, Unit& target, BoutTarget& told) {
  const TableRow& row = rowOfSkill(skill);
  // One roll decides everything, so no blow is both critical and blocked. For a big skill the
  // numbers below 8 are plain hits.
  const uint32_t luck = world.roll(100);
  if (luck < 8 && skill != actor.bigSkill) return told.set_ishit(0);
  const bool critical = luck >= 88;
  const bool blocked = luck >= 8 && luck < 18;

  const uint32_t defence = actor.isMagic ? target.magicDefence : target.defence;
  // Attack 200 against defence 100 gives 40000 / 300 = 133; without defence the harm equals the
  // attack. The lower bound of 1 prevents a division by zero when both are 0.
  int64_t harm = int64_t{actor.attack} * actor.attack / std::max(1u, actor.attack + defence);
  // Chance moves the harm between 90 and 110 percent: if Ratio1 equals kWhole, 133 becomes 119 to
  // 146. Each division rounds down.
  harm = harm * row.number("Ratio1") / kWhole * (90 + world.roll(21)) / 100;
  if (!isMonster(actor.unit) && !isMonster(target.unit)) harm *= kDuelFactor;
  // From 133 a critical blow makes 199 and a blocked one 66. A blow that hits costs at least 1.
  harm = std::max<int64_t>(1, critical ? harm * 3 / 2 : blocked ? harm / 2 : harm);
  addBlow(target.unit, -harm, critical, blocked, told);
  enrage(target.unit, kRageOfBeingHit);

  const TableRow& state = table("State.pbd")[row.number("Effect2")];
  if (!state || target.unit.hp() == 0) return;
  // Taken from the final harm, so a critical blow also leaves a stronger state.
  const auto lasting = static_cast<uint32_t>(harm * state.number("Harm") / kWhole);
  // A state that the target already has starts again with new turns and harm, but only a new one
  // is told as begun.
  if (target.states.insert_or_assign(state.id, State{state.number("Turns"), lasting}).second) {
    addState(told, state.id, kBegins);
  }
}

}  // namespace practice
