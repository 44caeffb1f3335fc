/*
 * Lets a test play the server's part in a battle. The practice server sets up the field but leaves
 * the requests for rounds unanswered; the test then builds a round, adds blows, burning and rage
 * to it, and sends it to the client. The number of requests sent is the clock of these tests: one
 * more means that the client has finished a round and wants the next. Forgetting the sent messages
 * sets that count back to zero.
 */
#pragma once

#include "module/battle/field/QNBattleObject.h"
#include "module/role/data/OwnRole.h"
#include "practice/server/Fight.h"
#include "support/game/Fighting.h"

using namespace Quen::Msg;

// Battles of the practice server, and fields on which the test itself says what each round brings.
class BattleTest : public Fighting<PlayTest> {
 protected:
  static constexpr uint64_t kWolf = 70001;  // in front; its ids are those of `practice::monsterAt`
  static constexpr uint64_t kFox = 70004;   // a chieftain
  static constexpr uint64_t kGolem = 70007;
  static constexpr uint32_t kStab = 11001;
  static constexpr uint32_t kDead = 4;

  QNInstanceMgr& instances() const { return *model->getQNInstanceMgr(); }
  static QNBattleObject* unit(uint64_t id) { return battle()->getBattleUnitById(id); }
  static bool has(int tag) { return battle() && battle()->getChildByTag(tag); }
  size_t roundsAsked() { return sent(CS_MSG_UNIT_BATTLE_START).size(); }

  // The ids are 70000 plus the place, so 1, 4 and 7 make kWolf, kFox and kGolem. With another
  // place kGolem no longer names the third. The golem keeps its own life.
  static practice::Party wolfFoxAndGolem(int placeOfGolem = 7) {
    practice::Party foes{practice::monsterAt(10002, 1), practice::monsterAt(10005, 4),
                         practice::monsterAt(10004, placeOfGolem)};
    practice::setLife(foes[0], 120);
    practice::setLife(foes[1], 230);
    return foes;
  }
  // The advanced role against three monsters. Returns when the first round has been asked for; no round is answered.
  void enterSilentField(const practice::Party& foes = wolfFoxAndGolem()) {
    enterAdvanced();
    server.ignore(CS_MSG_UNIT_BATTLE_START);
    // The foes are captured by value, since the handler outlives this call.
    server.answer(CS_MSG_BATTLE_START, [foes](const CltMsg&, practice::World& world, practice::Reply& reply) {
      practice::beginBattle(world, reply, {.scenes = {foes}, .ended = {}});
    });
    startBattle(11006002, BATTLE_DIALOG);
    // A failed ASSERT ends just this helper; the calling test goes on.
    ASSERT_TRUE(await([&] { return roundsAsked() == 1; }, 5));
  }

  static PushBattleRound roundOf(uint64_t attacker, uint32_t skill) {
    PushBattleRound round;
    round.set_bout(1);
    round.set_uid(attacker);
    round.set_skillid(skill);
    round.set_sceneend(0);
    return round;
  }
  // A change of 0 adds no blow, so the target gets just its status; a negative one takes life. The
  // reference points into the round and is good while the round lives.
  static BoutTarget& hit(PushBattleRound& round, uint64_t target, int32_t change = 0, uint32_t status = 0) {
    BoutTarget& part = *round.add_targets();
    part.set_uid(target);
    part.set_ishit(1);
    part.set_status(status);
    if (change == 0) return part;
    OneAttack& blow = *part.add_attacks();
    blow.set_hpchg(change);
    for (const auto flag :
         {&OneAttack::set_iscri, &OneAttack::set_isblk, &OneAttack::set_isdsr, &OneAttack::set_isreb}) {
      (blow.*flag)(0);
    }
    return part;
  }
  static void burn(BoutTarget& part, StateChangeType news, int32_t change, uint32_t stateId = 1) {
    OneState& state = *part.add_states();
    state.set_stateid(stateId);
    state.set_type(news);
    state.add_attrs()->set_attrtype(ROLE_ATTR_HP);
    // The field is unsigned, so a loss travels wrapped around: -5 becomes 4294967291.
    state.mutable_attrs(0)->set_attrvalue(static_cast<uint32_t>(change));
  }
  static void tellRage(PushBattleRound& round, uint64_t unitId, uint32_t rage) {
    round.add_battleunitangerinfo()->set_uid(unitId);
    round.mutable_battleunitangerinfo()->rbegin()->set_angervalue(rage);
  }
  void push(const PushBattleRound& round) {
    receive(CS_MSG_BATTLE_ROUND, [&round](SvrMsgBody& body) { *body.mutable_battleround() = round; });
  }
  // True when it has been played and just one more was asked for.
  bool play(const PushBattleRound& round) {
    // Has to be read before the push, or a quick request would already be in the count.
    const size_t before = roundsAsked();
    push(round);
    return await([&] { return roundsAsked() > before; }, 6) && roundsAsked() == before + 1;
  }
  void pushResult(int winner) {
    receive(CS_MSG_BATTLE_RESULT, [winner](SvrMsgBody& body) {
      body.mutable_battleresult()->set_winparty(winner);
      body.mutable_battleresult()->set_grade(0);
    });
  }
};
