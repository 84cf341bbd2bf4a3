#pragma once

#include <cstdint>

#include "platform/door.h"

/// The clock from which files get their times, in nanoseconds since 1970. It goes on in ticks of some milliseconds: two
/// changes within one give a file the same time.
namespace platform LU_DOOR {

/// The time of a file that is changed now.
std::int64_t fileClock();

/// Whether a file of that time could be changed now without getting another.
bool isOfThisTick(std::int64_t changed);

/// What to allow for where a time is compared with one of a file that may lie on a server, whose clock ticks otherwise
/// and is a little off.
constexpr std::int64_t fileClockMargin = 20'000'000;

}  // namespace platform
