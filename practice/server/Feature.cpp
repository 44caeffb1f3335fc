/*
 * Holds the list of the game server's features and walks through it whenever something happens
 * that they may hear of: an entry, a deed, a new day, a new role, a question for added values.
 * Steps that a feature leaves null are skipped. The list's order is the order of the calls, so a
 * later feature finds what an earlier one has done. Requests take another way: the handlers of all
 * features are merged once into a single collection.
 */
#include "practice/server/Feature.h"

#include <optional>
#include <utility>

namespace practice {

namespace handlers {

// A const object belongs to its own file unless it is declared extern, so without these lines the
// list below couldn't point to features defined elsewhere.
extern const Feature account;
extern const Feature arena;
extern const Feature attributes;
extern const Feature auction;
extern const Feature battles;
extern const Feature chat;
extern const Feature copies;
extern const Feature cultivation;
extern const Feature dailyHelper;
extern const Feature editions;
extern const Feature equipment;
extern const Feature escort;
extern const Feature farm;
extern const Feature formation;
extern const Feature friends;
extern const Feature gifts;
extern const Feature guildBattle;
extern const Feature guildLife;
extern const Feature guilds;
extern const Feature items;
extern const Feature mail;
extern const Feature mall;
extern const Feature notOffered;
extern const Feature occult;
extern const Feature pets;
extern const Feature ranks;
extern const Feature recharge;
extern const Feature roles;
extern const Feature rooms;
extern const Feature scene;
extern const Feature shops;
extern const Feature shrines;
extern const Feature tasks;
extern const Feature teamCopy;
extern const Feature tower;
extern const Feature vip;
extern const Feature weapon;
extern const Feature worldBoss;

// In the order in which they hear of things.
const Feature* const features[] = {
    // clang-format off
    &roles,
    &account,
    &editions,
    &attributes,
    &items,
    &equipment,
    &cultivation,
    &mall,
    &shops,
    &auction,
    &pets,
    &recharge,
    &arena,
    &tower,
    &worldBoss,
    &escort,
    &formation,
    &battles,
    &copies,
    &weapon,
    &occult,
    &ranks,
    &scene,
    &chat,
    &mail,
    &friends,
    &guilds,
    &guildLife,
    &rooms,
    &teamCopy,
    &guildBattle,
    &tasks,
    &gifts,
    &dailyHelper,
    &shrines,
    &farm,
    &vip,
    &notOffered,
    // clang-format on
};

}  // namespace handlers

namespace {

// The last day on which a role has been in the game.
struct LastDay {
  // Empty until the first check; a role without a last day has no new day to begin.
  std::optional<int64_t> number;
};

bool beginDayIfDue(World& world, Reply& reply) {
  const int64_t day = world.day();
  // Stores today and compares it with what stood there. From 41 to 42 the day begins; a second
  // call on 42 finds 42 and stops, and so does the first call for a new role, whose empty number
  // counts as today.
  if (std::exchange(world.ofRole<LastDay>().number, day).value_or(day) == day) return false;
  // Cleared before the features are called, so that what they note for the new day stays.
  world.today() = {};
  for (const Feature* feature : handlers::features) {
    if (feature->newDay) feature->newDay(world, reply);
  }
  return true;
}

// Of the waits of several logins only the first finds the day new, and goes on.
void awaitMidnight(World& world, Reply& reply) {
  reply.after(static_cast<int>(world.millisecondsUntil(0)), [](World& then, Reply& later) {
    if (beginDayIfDue(then, later)) awaitMidnight(then, later);
  });
}

void prepare(World& world, uint64_t roleId, void (*Feature::*step)(World&)) {
  // The steps work on the role that plays, so the new one takes that place for a while. Every way
  // out must put the former back.
  const uint64_t playing = std::exchange(world.roles.playing, roleId);
  for (const Feature* feature : handlers::features) {
    if (feature->*step) (feature->*step)(world);
  }
  Reply unheard;
  // Only after all features have given their share, as the values depend on it.
  updateValues(world, unheard);
  world.roles.playing = playing;
}

}  // namespace

const Handlers& gameServer() {
  // Merged at the first call and not at the program's start, because the order in which globals of
  // different files are built isn't fixed.
  static const Handlers all = [] {
    Handlers sum;
    for (const Feature* feature : handlers::features) sum.insert(feature->answers.begin(), feature->answers.end());
    return sum;
  }();
  return all;
}

void announceEntry(World& world, Reply& reply) {
  Reply unheard;  // the game asks for all this when it is in the town
  // The day turns before the features hear of the entry, so they find today's record already
  // fresh.
  beginDayIfDue(world, unheard);
  updateValues(world, unheard);
  // This needs the real reply; a wait left with unheard would not outlast this function.
  awaitMidnight(world, reply);
  for (const Feature* feature : handlers::features) {
    if (feature->entered) feature->entered(world, reply);
  }
}

void announce(World& world, Reply& reply, const Deed& deed) {
  for (const Feature* feature : handlers::features) {
    if (feature->noticed) feature->noticed(world, reply, deed);
  }
}

Values addedByFeatures(World& world, uint64_t unitId) {
  Values values;
  for (const Feature* feature : handlers::features) {
    if (feature->adds) feature->adds(world, unitId, values);
  }
  return values;
}

uint64_t addRole(World& world, const std::string& name, uint32_t job, uint32_t sex) {
  const uint64_t id = world.roles.nextId++;
  // The role must be in the list before prepare lets it play.
  world.roles.all.push_back(makeRole(id, name, job, sex));
  prepare(world, id, &Feature::created);
  return id;
}

uint64_t addAdvancedRole(World& world) {
  const uint64_t id = addRole(world, "顾清影", 1, 1);
  prepare(world, id, &Feature::advanced);
  return id;
}

}  // namespace practice
