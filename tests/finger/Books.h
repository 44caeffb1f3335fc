#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "practice/server/World.h"

// What the role that plays has and is. Both say the same once the game has heard of everything.
using Books = std::map<std::string, uint64_t>;

Books keepBooks(practice::World& world);  // as the server knows it
Books readBooks();                        // as the game shows it
