#pragma once

#include <cstdint>
#include <ctime>

namespace engine {

// The time as the game sees it. It runs with the machine's clock until somebody sets it: tests do, to stand
// at a chosen moment and to move on by hand with the frames they step.
namespace clock {

int64_t milliseconds();  // since 1970, never going back between two frames unless set
int64_t seconds();
std::tm localTime(std::time_t moment);  // in the time zone below
std::time_t fromLocalTime(std::tm local);

void set(int64_t milliseconds);  // stands still from now on
void advance(int64_t milliseconds);
void setTimeZone(int secondsEastOfGreenwich);
void reset();  // back to the machine's clock and zone

}  // namespace clock
}  // namespace engine
