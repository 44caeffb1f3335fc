#pragma once

#include <cstdint>

#include "module/role/data/QNRoleConfig.h"

// What washing may bring a role or a pet. An aptitude is a whole number, a hundred times the factor that it stands for.
namespace cultivation {

struct Values {
  int64_t hp = 0, attack = 0, pdef = 0, mdef = 0;
  friend Values operator-(const Values& a, const Values& b) {
    return {a.hp - b.hp, a.attack - b.attack, a.pdef - b.pdef, a.mdef - b.mdef};
  }
  friend bool operator==(const Values&, const Values&) = default;
};

// How one value grows with the aptitude: by itself, and through the stat that is converted into it.
struct Growth {
  int64_t own = 0;
  int64_t stat = 0;
  float conversion = 0;
};

struct Talent {
  Growth hp, attack, pdef, mdef;
  float stars = 1;                 // a pet's factor
  double lowest = 0, highest = 0;  // of the aptitude, as factors
};

// A row of "xml/Wash.cfg".
struct Wash {
  uint32_t itemId = 0;
  double value = 0;
  double firstChance = 0;
  double chanceFactor = 0;
};

EROLEATTRIBUTE attackOf(uint32_t job);
Values valuesOf(uint64_t unitId);  // as they are
Talent talentOf(uint64_t unitId);  // what the tables lack is 0
Wash washAt(uint32_t level);

Values previewWash(const Talent& talent, int64_t aptitude, double washValue);  // what a success adds
bool isFullyWashed(const Talent& talent, int64_t wash);  // in ten-thousandths, as the server tells it
int getChancePercent(const Talent& talent, const Wash& wash, int64_t aptitude);

}  // namespace cultivation
