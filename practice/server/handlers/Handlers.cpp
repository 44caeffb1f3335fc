/*
 * Merges the tables of the game server's features into one on first use, and hands every caller
 * that same table.
 */
#include "practice/server/handlers/Handlers.h"

namespace practice::handlers {

const Handlers& game() {
  static const Handlers all = [] {
    Handlers sum;
    for (const Handlers* feature : {&account, &roles, &attributes, &vip, &items, &pets, &scene, &tasks})
      sum.insert(feature->begin(), feature->end());
    return sum;
  }();
  return all;
}

}  // namespace practice::handlers
