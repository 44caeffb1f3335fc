// How the units play what a round says.

#include "BattleTest.h"
#include "Pt/ActiveSkill.pb.h"
#include "Pt/QNPbDict.pb.h"
#include "engine/services/Files.h"
#include "module/battle/field/QNFloatText.h"
#include "module/battle/field/QNSkillName.h"
#include "module/common/widgets/QNCommonObject.h"

namespace {

// Plays rounds built by hand and checks what the units show and how much life they keep. A round
// starts with roundOf(), gets its targets from hit() and their states from burn(). Tests that only
// need the outcome use play(), while those that look at a unit in the middle of a blow use push()
// and run() for part of the time. Life carries over from round to round within a test, so expected
// numbers build on the rounds before.
class Rounds : public BattleTest {
 protected:
  // Gathers the texts of the number labels found under the unit. With no label the list is empty,
  // which is how a miss is told from a blow.
  static std::vector<std::string> numbersOver(uint64_t id) {
    std::vector<std::string> texts;
    for (const auto* number : findAll<engine::NumberLabel>(unit(id))) texts.push_back(number->getText());
    return texts;
  }
  // How wide one point of the node is in the window; negative when it is mirrored.
  static float stretchOf(const engine::Node* node) { return node->toWindow({1, 0}).x - node->toWindow({0, 0}).x; }
};

TEST_F(Rounds, ABlowWalksThereShowsItsNumbersAndWalksBack) {
  enterSilentField();
  const engine::Vec2 home = unit(kRole)->getPosition();
  PushBattleRound round = roundOf(kRole, kStab);
  // The reference points into the round itself, so the two flags set through it are part of what
  // push() hands over.
  OneAttack& blow = *hit(round, kFox, -30).mutable_attacks(0);
  blow.set_iscri(1);
  blow.set_isblk(1);
  push(round);
  // Stops in the middle of the blow, while the role stands at its target and the number and words
  // are still up. The fox has gone from 230 to 200 by then.
  run(0.75);
  EXPECT_GT(unit(kRole)->getPosition().x, 750);
  EXPECT_EQ(unit(kFox)->getHp(), 200);
  EXPECT_EQ(numbersOver(kFox), std::vector<std::string>{"/30"});
  EXPECT_TRUE(shows(panel<QNSkillName>(), "影刺"));
  const std::vector<QNFloatText*> words = findAll<QNFloatText>(unit(kFox));
  ASSERT_EQ(words.size(), 2u);
  // The critical and the blocked flag bring up one word each, and the second stands 50 higher than
  // the first.
  EXPECT_EQ(words[1]->getPosition().y - words[0]->getPosition().y, 50);

  EXPECT_FLOAT_EQ(unit(kFox)->getScaleX(), -1.3f);
  EXPECT_EQ(unit(kGolem)->getScaleX(), 1) << "it has frames that look left";
  // The fox is drawn at -1.3, so whatever hangs on it would be mirrored and enlarged too. Its name
  // and float layers must cancel that, about -0.77 times -1.3, to come out at 1 in the window. The
  // golem is not mirrored, and its name must measure 1 as well.
  for (const engine::Node* upright :
       {unit(kFox)->getChildByTag(QNBattleObject::kNameTag), unit(kFox)->getChildByTag(QNBattleObject::kFirstFloatTag),
        unit(kFox)->getChildByTag(QNBattleObject::kBigFloatTag),
        unit(kGolem)->getChildByTag(QNBattleObject::kNameTag)}) {
    EXPECT_NEAR(stretchOf(upright), 1, 0.01);
  }
  // The request for a second round marks the end of the first, so the role has to be back at its
  // exact starting place by then.
  ASSERT_TRUE(await([&] { return roundsAsked() == 2; }, 1));
  EXPECT_EQ(unit(kRole)->getPosition(), home);
  EXPECT_FALSE(unit(kRole)->isFlipX());
}

TEST_F(Rounds, TheGroundFillsTheWindowWhileABlowShakesIt) {
  for (const engine::Size window : {engine::Size{1280, 960}, engine::Size{1280, 720}}) {
    setWindowSize(window);
    enterSilentField();
    const engine::Node* ground = battle()->getChildByTag(Battle::kBackground);
    const float rest = ground->getPosition().y;
    battle()->shockField();
    float highest = rest;
    for (int frame = 0; frame < 40; ++frame) {
      const engine::Size size = ground->getContentSize();
      const engine::Vec2 corner = ground->toWindow({}), end = ground->toWindow({size.width, size.height});
      // Checked on every frame: the lower corner may not move inside the window, nor the upper one
      // fall short of its far edge. The 0.01 leaves room for float rounding.
      EXPECT_TRUE(corner.x <= 0 && corner.y <= 0) << frame;
      EXPECT_TRUE(end.x > window.width - 0.01f && end.y > window.height - 0.01f) << frame;
      highest = std::max(highest, ground->getPosition().y);
      step();
    }
    // Proves that the ground really moved. Without this, ground that never shook would pass the
    // checks in the loop.
    EXPECT_GT(highest, rest + 20);
    EXPECT_EQ(ground->getPosition().y, rest);
  }
}

TEST_F(Rounds, AMissShowsItsWordAndHurtsNobody) {
  enterSilentField();
  PushBattleRound round = roundOf(kRole, kStab);
  // The target still carries -30 although it is marked as missed, so the life of 230 shows that
  // the change is ignored.
  hit(round, kFox, -30).set_ishit(0);
  push(round);
  run(0.75);
  EXPECT_TRUE(shows(unit(kFox), text("battle_miss")));
  EXPECT_EQ(numbersOver(kFox), std::vector<std::string>());
  EXPECT_EQ(unit(kFox)->getHp(), 230);
}

TEST_F(Rounds, LifeStaysBetweenNothingAndFullWhateverTheKindOfSkill) {
  struct Case {
    uint32_t skill;
    int32_t change;
    int64_t left;
  };
  enterSilentField();
  // The cases build on each other and must keep this order. The wolf starts at 120 and drops to
  // 100, 80, 60 and 40, then +500 stops at its full 120. INT32_MIN ends at 0, and it has no
  // positive counterpart in 32 bits, so simply negating it would overflow.
  for (const Case& one : {Case{21001, -20, 100}, Case{41001, -20, 80}, Case{23001, -20, 60}, Case{33001, -20, 40},
                          Case{53001, 500, 120}, Case{13001, INT32_MIN, 0}}) {
    // Healing comes from the fox and harm from the role, so the sign of the change picks who acts.
    PushBattleRound round = roundOf(one.change > 0 ? kFox : kRole, one.skill);
    hit(round, kWolf, one.change, one.left == 0 ? kDead : 0);
    EXPECT_TRUE(play(round)) << one.skill;
    EXPECT_EQ(unit(kWolf)->getHp(), one.left) << one.skill;
  }
  skip(1);
  EXPECT_TRUE(unit(kWolf)->isDead());
  // The dead wolf can still be looked up, but nothing hangs on it any more.
  EXPECT_TRUE(unit(kWolf)->getChildren().empty());
  EXPECT_EQ(battle()->getChildByTag(Battle::kBackground)->getOpacity(), 255);
  EXPECT_EQ(log.getTroubles(), std::vector<std::string>());
}

// A change to the attacker itself is treated in two ways. In the role's blow its own -1 leaves its
// life alone, while the healing fox does get its share: 230 - 50 + 30 = 210.
TEST_F(Rounds, AHealerGetsItsOwnShareButAFightersOwnBlowsAreNotShown) {
  enterSilentField();
  const int64_t life = unit(kRole)->getHp();
  PushBattleRound blow = roundOf(kRole, kStab);
  hit(blow, kFox, -50);
  hit(blow, kRole, -1);
  ASSERT_TRUE(play(blow));
  EXPECT_EQ(unit(kRole)->getHp(), life);

  PushBattleRound heal = roundOf(kFox, 53001);
  hit(heal, kWolf, 30);
  hit(heal, kFox, 30);
  ASSERT_TRUE(play(heal));
  EXPECT_EQ(unit(kFox)->getHp(), 210);
}

// In the role's round the state only puts up its icon and the wolf keeps its 120. In the wolf's
// own round the same state takes 10 and leaves 110. The last one takes those 110, so the wolf dies
// before its blow and the role loses nothing.
TEST_F(Rounds, AStateShowsItsIconFirstThenWorksOnceARoundAndMayKill) {
  constexpr int kFlame = QNBattleObject::kFirstBuffTag + 2;
  enterSilentField();
  PushBattleRound first = roundOf(kRole, kStab);
  burn(hit(first, kWolf), STATE_CHANGE_TYPE_3, -10);
  ASSERT_TRUE(play(first));
  EXPECT_TRUE(unit(kWolf)->getChildByTag(kFlame));
  EXPECT_EQ(unit(kWolf)->getHp(), 120);

  PushBattleRound second = roundOf(kWolf, 91001);
  // The wolf is the first target in its own round, just to carry the state. The walk must
  // therefore pick the role, which comes second.
  burn(hit(second, kWolf), STATE_CHANGE_TYPE_3, -10);
  hit(second, kRole, -1);
  push(second);
  run(1.15);
  EXPECT_LT(unit(kWolf)->getPosition().x, 500) << "it goes for the role, not for itself";
  ASSERT_TRUE(await([&] { return roundsAsked() == 3; }, 2));
  EXPECT_EQ(unit(kWolf)->getHp(), 110);

  PushBattleRound last = roundOf(kWolf, 91001);
  burn(hit(last, kWolf, 0, kDead), STATE_CHANGE_TYPE_3, -110);
  // Read only now, since the round before also aimed a blow at the role.
  const int64_t life = unit(kRole)->getHp();
  hit(last, kRole, -1);
  ASSERT_TRUE(play(last));
  EXPECT_TRUE(unit(kWolf)->isDead());
  EXPECT_EQ(unit(kRole)->getHp(), life);
}

TEST_F(Rounds, AStateWorksOnWhenAnotherOfTheSameIconEnds) {
  constexpr int kFlame = QNBattleObject::kFirstBuffTag + 2;
  QNPbDict states;
  // Both states get the same type and so share one icon tag, kFirstBuffTag + 2. The table is
  // written before the field is entered, so that the battle finds it.
  for (const char* id : {"1", "2"}) {
    QNPbElement& row = *states.add_elements();
    row.set_key(id);
    QNPbElement& type = *row.mutable_value()->add_elements();
    type.set_key("Type");
    type.set_text("2");
  }
  write("xml/State.pbd", states.SerializeAsString());
  enterSilentField();
  PushBattleRound first = roundOf(kRole, kStab);
  for (const uint32_t state : {1, 2}) burn(hit(first, kWolf), STATE_CHANGE_TYPE_1, 0, state);
  ASSERT_TRUE(play(first));

  // State 1 ends while state 2 takes its 10, from 120 to 110. The shared icon has to stay, since
  // state 2 still needs it, and goes only when the last round ends that one too.
  PushBattleRound second = roundOf(kWolf, 0);
  BoutTarget& part = hit(second, kWolf);
  burn(part, STATE_CHANGE_TYPE_2, 0, 1);
  burn(part, STATE_CHANGE_TYPE_3, -10, 2);
  ASSERT_TRUE(play(second));
  EXPECT_EQ(unit(kWolf)->getHp(), 110);
  EXPECT_TRUE(unit(kWolf)->getChildByTag(kFlame));

  PushBattleRound last = roundOf(kWolf, 0);
  burn(hit(last, kWolf), STATE_CHANGE_TYPE_2, 0, 2);
  ASSERT_TRUE(play(last));
  EXPECT_FALSE(unit(kWolf)->getChildByTag(kFlame));
}

TEST_F(Rounds, AnEffectOnTheOwnSideIsTurnedAsItsSkillSays) {
  ActiveSkillDict skills;
  ASSERT_TRUE(skills.ParseFromString(engine::files::read(QUEN_PACK "/xml/ActiveSkill.cfg").value()));
  // The last digit of the skill id decides the turn: 11001 gets 0, 11002 gets 1 and 11003 gets 2,
  // matching the three cases below.
  for (auto& skill : *skills.mutable_elements()) skill.set_roll_type(skill.skillid() % 10 - 1);
  write("xml/ActiveSkill.cfg", skills.SerializeAsString());
  enterSilentField();
  // Gives null as long as no "hitCut" effect is on the field, so await() can poll it. It searches
  // afresh on each call and keeps no pointer to an effect that may be gone.
  const auto find = [] {
    const auto effects = findAll<QNCommonObject>(battle());
    const auto cut = std::ranges::find(effects, "hitCut", &QNCommonObject::getPicId);
    return cut == effects.end() ? nullptr : *cut;
  };
  const struct {
    uint32_t skill;
    bool toTheLeft, upsideDown;
  } cases[] = {{11001, true, false}, {11002, false, true}, {11003, true, true}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.skill);
    PushBattleRound round = roundOf(kWolf, one.skill);
    hit(round, kRole, -1);
    push(round);
    ASSERT_TRUE(await([&] { return find() != nullptr; }, 2));
    // Follows the diagonal of the effect into the window. A negative x means it is mirrored to the
    // left, a negative y that it stands on its head.
    const engine::Vec2 way = find()->toWindow({1, 1}) - find()->toWindow({0, 0});
    EXPECT_EQ(way.x < 0, one.toTheLeft);
    EXPECT_EQ(way.y < 0, one.upsideDown);
    // Lets this effect run out, so that find() does not pick it up again in the next case.
    skip(4);
  }
}

TEST_F(Rounds, NothingThatIsUnknownOrMissingStallsTheBattle) {
  // The three files are emptied before the field is entered, so that the battle meets them in this
  // state when it loads.
  write("battleObject/huilang.plist", "");
  write("battleField/effect/boltFire.plist", "");
  write("gameUI/battle/enterSceneEffect.plist", "");
  enterSilentField(wolfFoxAndGolem(77));
  EXPECT_EQ(findAll<QNBattleObject>(battle()).size(), 5u) << "four own units and the fox";

  struct Case {
    const char* what;
    uint64_t attacker;
    uint32_t skill;
    uint64_t target;
  };
  // Each case lacks the one thing it is named after. The wolf has no unit on this field, so it
  // serves as the missing attacker and the missing target.
  for (const Case& one : {Case{"attacker", kWolf, kStab, kRole}, Case{"target", kRole, 13001, kWolf},
                          Case{"skill", kRole, 999, kFox}, Case{"effect", kRole, 21001, kFox}}) {
    PushBattleRound round = roundOf(one.attacker, one.skill);
    burn(hit(round, one.target, -10), STATE_CHANGE_TYPE_1, 0);
    // Swaps the state put in by burn() for an id meant to be unknown, so every case tests that as
    // well.
    round.mutable_targets(0)->mutable_states(0)->set_stateid(999);
    EXPECT_TRUE(play(round)) << one.what;
  }
  // Only the last two cases aim at the fox, and both blows count in spite of the missing skill or
  // effect: 230 - 10 - 10 = 210.
  EXPECT_EQ(unit(kFox)->getHp(), 210);
  EXPECT_EQ(battle()->getChildByTag(Battle::kBackground)->getOpacity(), 255);
}

}  // namespace
