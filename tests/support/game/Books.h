#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "practice/server/Script.h"

// What the role that plays has and is, as the server knows it.
using Books = std::map<std::string, uint64_t>;
Books keepBooks(practice::World& world);

// Fails unless the game shows the role as the server knows it: what it has and is. Both say the same once the game has
// heard of everything.
void expectTheBooksToAgree(practice::Script& server);
