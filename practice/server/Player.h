#pragma once

#include <cstdint>

#include "practice/server/Server.h"

// What happens to the role that plays. Handlers change its attributes through here, so that the game hears of it.
namespace practice {

// Adds to an attribute, never beyond 0 or what fits. Experience may bring new levels.
void gain(World& world, Reply& reply, Quen::Msg::ERoleAttrType attribute, int64_t amount);
// Takes the price; false when the role can't pay, which the game has been told then.
bool pay(World& world, Reply& reply, Quen::Msg::ERoleAttrType currency, uint32_t price);
// What leads from this level to the next.
uint32_t experienceFor(uint32_t level);
// Whether its VIP level allows that once more today.
bool hasTimesLeft(World& world, Quen::Msg::ECD_BUY_Type action, int64_t done);

}  // namespace practice
