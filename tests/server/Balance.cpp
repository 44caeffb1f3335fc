// The practice world's numbers fit each other: who should win does, and a fight is neither one blow nor endless.
#include <gtest/gtest.h>

#include "practice/server/Feature.h"
#include "practice/server/Field.h"
#include "practice/server/Formation.h"
#include "practice/server/Others.h"
#include "practice/server/handlers/Guilds.h"
#include "practice/server/handlers/Weapon.h"

using namespace practice;

namespace {

// Plays fights directly on the practice world, without the game, and holds their outcome and
// length to bounds. `fight` repeats a list of scenes and returns wins and average length. The
// role's values do not follow a change of level or equipment by themselves, so the tests call
// `update` between the change and the fight or the look at the power.
constexpr int kTries = 10;

struct Score {
  int wins = 0;   // of `kTries`
  int turns = 0;  // of a scene, on average
};

// The role's side uses its big skills as soon as it can.
Score fight(World& world, const std::vector<Party>& scenes) {
  // One party serves all attempts, and each scene builds a new field from it, so wounds from one
  // scene are not carried into the next.
  const Party own = partyOfPlayer(world);
  Score score;
  int played = 0;
  for (int attempt = 0; attempt < kTries; ++attempt) {
    // Stops at the first scene that is lost, so an attempt counts as won only if all its scenes
    // are.
    score.wins += std::ranges::all_of(scenes, [&](const Party& foes) {
      Field field(own, foes);
      while (!field.isWon() && !field.isLost()) {
        for (const Fighter& fighter : own) field.orderBigSkill(fighter.unit.uid());
        field.playRound(world);
      }
      ++played;
      score.turns += static_cast<int>(field.getRounds());
      return field.isWon();
    });
  }
  // Divides by the scenes really played: with two scenes and three attempts lost in the first,
  // that is 7 * 2 + 3 = 17. The list of scenes must not be empty.
  score.turns /= played;
  return score;
}

void update(World& world) {
  Reply unheard;
  updateValues(world, unheard);
}

TEST(Balance, TheStoryIsWonByEveryJobWithTheSwordAndTheCoatThatItGives) {
  const std::pair<uint32_t, uint32_t> copiesAndLevels[] = {{1006001, 2},   {11006002, 4},  {11006003, 6}, {11006004, 8},
                                                           {11006005, 10}, {12006001, 13}, {12006002, 14}};
  for (uint32_t job = 1; job <= 4; ++job) {
    World world;
    const uint64_t role = world.roles.playing = addRole(world, "阿明", job, 1);
    dress(world.things(), role, 10031 + job * 100, 0);
    for (const auto& [copy, level] : copiesAndLevels) {
      SCOPED_TRACE(testing::Message() << "job " << job << ", copy " << copy);
      world.role().set_level(level);
      update(world);
      const Score score = fight(world, partiesOfCopy(copy));
      EXPECT_GE(score.wins, 9);
      EXPECT_GE(score.turns, 5);
      EXPECT_LE(score.turns, 25);
      // Comes after the fight, so the first copy is fought with the first item alone. For job 1
      // that is 10131, joined by 10141 from the second copy on.
      dress(world.things(), role, 10041 + job * 100, 0);
    }
    EXPECT_EQ(fight(world, partiesOfCopy(101006001)).wins, 0) << "an elite copy, job " << job;
  }
}

TEST(Balance, TheAdvancedRoleWinsMuchButNotAtTheTop) {
  World world;
  world.roles.playing = addAdvancedRole(world);
  const auto rival = [&world](const char* name) {
    return std::vector<Party>{partyOfRival(world, *findOther(world, name))};
  };
  for (const auto& scenes : {partiesOfCopy(101006003), partiesOfFloor(18), partiesOfFloor(45), rival("温如玉")}) {
    const Score score = fight(world, scenes);
    EXPECT_GE(score.wins, 8);
    EXPECT_GE(score.turns, 10);
    EXPECT_LE(score.turns, 40);
  }
  // Two lucky wins in ten are allowed, so that chance does not fail the test.
  for (const auto& scenes : {partiesOfFloor(70), rival("独孤寒")}) EXPECT_LE(fight(world, scenes).wins, 2);
}

TEST(Balance, EveryWayOfGrowingShowsInThePower) {
  const std::pair<const char*, void (*)(World&)> ways[] = {
      {"level", [](World& world) { world.role().set_level(61); }},
      {"wash", [](World& world) { world.role().set_wash(world.role().wash() + 1000); }},
      {"strengthening", [](World& world) { dress(world.things(), world.roles.playing, 20132, 4); }},
      {"better sword", [](World& world) { dress(world.things(), world.roles.playing, 30133, 3); }},
      {"magic weapon", [](World& world) { ++world.ofRole<Weapon>().id; }},
      {"formation", [](World& world) { ++formationOf(world).level; }},
      {"girl pet", [](World& world) { findGuild(world, "听雨楼")->members.push_back({world.roles.playing}); }},
  };
  for (const auto& [name, grow] : ways) {
    // A new world for each way, or the gains would add up.
    World world;
    world.roles.playing = addAdvancedRole(world);
    const uint32_t before = world.role().power();
    grow(world);
    update(world);
    // The gain has to be noticeable but modest, between a thousandth and a twentieth. From a power
    // of 20000, the new one must lie between 20021 and 20999.
    EXPECT_GT(world.role().power(), before + before / 1000) << name;
    EXPECT_LT(world.role().power(), before + before / 20) << name;
  }
}

}  // namespace
