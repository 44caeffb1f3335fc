#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

// For tests that play by dice: a run by hand may be longer than usual.
inline int setting(const char* name, int usual) {
  const char* text = std::getenv(name);
  return text ? std::atoi(text) : usual;
}

// One game each. QUEN_SEEDS tells how many, QUEN_FIRST_SEED where they begin.
inline auto seeds(int usual) {
  const int first = setting("QUEN_FIRST_SEED", 1);
  return testing::Range(first, first + setting("QUEN_SEEDS", usual));
}
