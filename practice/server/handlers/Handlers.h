#pragma once

#include "practice/server/Server.h"

// Who answers what: one file a feature, with a table from the request's id to the function that answers it.
namespace practice::handlers {

extern const Handlers center;      // the center server: list, queue, pass
extern const Handlers account;     // the game server: channel check, registration, login, logout
extern const Handlers roles;       // query, names, creation, removal, entering the game
extern const Handlers attributes;  // all about the role that plays: stamina, skills, training; other players
extern const Handlers vip;
extern const Handlers items;  // bag, depot, equipment, shops
extern const Handlers pets;
extern const Handlers scene;  // where the role is and walks, and who else is there
extern const Handlers tasks;  // story, branches, daily tasks; what belongs to the new player's guide

// Tells a role that has entered the game what there is to do.
void goOnWithTasks(World& world, Reply& reply);

// All that the game server answers.
const Handlers& game();

}  // namespace practice::handlers
