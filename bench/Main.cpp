/*
 * Runs the registered benchmarks with the engine's log silenced; an argument that nobody knows
 * ends it with 2.
 */
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "engine/base/Log.h"

int main(int count, char** arguments) {
  setenv("SDL_AUDIODRIVER", "dummy", 0);
  engine::setLogPrinted(false);  // the figures would drown in it
  benchmark::Initialize(&count, arguments);
  if (benchmark::ReportUnrecognizedArguments(count, arguments)) return 2;
  benchmark::RunSpecifiedBenchmarks();
}
