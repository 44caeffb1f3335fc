#include "finger/Curiosity.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kDetour = 0.6;  // what is left of a target's appeal one touch before it
constexpr double kChoosiness = 3;

}  // namespace

const Target& Curiosity::choose(const std::vector<Target>& targets, double luck) {
  std::set<const Memory*> shown;
  std::vector<double> sums;  // of the weights up to each target
  for (const Target& target : targets) {
    Memory& memory = memories_[target.name];
    if (touched_ && !shownBefore_.contains(&memory)) touched_->leadsTo.insert(&memory);
    shown.insert(&memory);
    memory.reconsider();
    sums.push_back((sums.empty() ? 0 : sums.back()) + std::pow(memory.appeal, kChoosiness));
  }
  shownBefore_ = std::move(shown);

  const Target& chosen = targets[std::ranges::lower_bound(sums, luck * sums.back()) - sums.begin()];
  touched_ = &memories_[chosen.name];
  ++touched_->touches;
  return chosen;
}

// What was seen once and never again must not lure for ever: the promise fades too, but slowly.
void Curiosity::Memory::reconsider() {
  double promise = 0;
  for (const Memory* next : leadsTo) promise = std::max(promise, next->appeal);
  appeal = std::max(1.0 / (1 + touches), kDetour * promise / (1 + touches / 10.0));
}
