#include "practice/server/Feature.h"

namespace practice {

namespace handlers {

extern const Feature account;
extern const Feature arena;
extern const Feature attributes;
extern const Feature auction;
extern const Feature battles;
extern const Feature chat;
extern const Feature editions;
extern const Feature copies;
extern const Feature equipment;
extern const Feature escort;
extern const Feature formation;
extern const Feature friends;
extern const Feature guildBattle;
extern const Feature guildLife;
extern const Feature guilds;
extern const Feature cultivation;
extern const Feature equipment;
extern const Feature battles;
extern const Feature copies;
extern const Feature formation;
extern const Feature items;
extern const Feature mail;
extern const Feature mall;
extern const Feature occult;
extern const Feature pets;
extern const Feature recharge;
extern const Feature ranks;
extern const Feature roles;
extern const Feature rooms;
extern const Feature scene;
extern const Feature shops;
extern const Feature tasks;
extern const Feature tower;
extern const Feature gifts;
extern const Feature dailyHelper;
extern const Feature shrines;
extern const Feature farm;
extern const Feature teamCopy;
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
    // clang-format on
};

}  // namespace handlers

const Handlers& gameServer() {
  static const Handlers all = [] {
    Handlers sum;
    for (const Feature* feature : handlers::features) sum.insert(feature->answers.begin(), feature->answers.end());
    return sum;
  }();
  return all;
}

void announceEntry(World& world, Reply& reply) {
  for (const Feature* feature : handlers::features) {
    if (feature->entered) feature->entered(world, reply);
  }
}

void announce(World& world, Reply& reply, const Deed& deed) {
  for (const Feature* feature : handlers::features) {
    if (feature->noticed) feature->noticed(world, reply, deed);
  }
}

uint64_t addAdvancedRole(World& world) {
  const uint64_t id = addRole(world, "顾清影", 1, 1);
  const uint64_t playing = std::exchange(world.roles.playing, id);
  for (const Feature* feature : handlers::features) {
    if (feature->advanced) feature->advanced(world);
  }
  world.roles.playing = playing;
  return id;
}

}  // namespace practice
