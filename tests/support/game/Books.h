#pragma once

#include "practice/server/Script.h"

// Fails unless the game shows the role as the server knows it: what it has and is. Both say the same once the game has
// heard of everything.
void expectTheBooksToAgree(practice::Script& server);
