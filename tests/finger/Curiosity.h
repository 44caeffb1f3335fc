#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "finger/Targets.h"

// Chooses where the finger goes next: to what it has touched least, or to what has once led to such a thing. So it
// stays in a panel until little is new there, and comes back for what it has missed.
class Curiosity {
 public:
  // Of the targets on the screen now, of which there is at least one. `luck` is from 0 up to 1.
  const Target& choose(const std::vector<Target>& targets, double luck);

 private:
  struct Memory {
    int touches = 0;
    double appeal = 1;                // as last worked out; 1 is that of something new
    std::set<const Memory*> leadsTo;  // what has appeared after a touch

    void reconsider();
  };

  std::map<std::string, Memory> memories_;  // by the target's name
  std::set<const Memory*> shownBefore_;
  Memory* touched_ = nullptr;
};
