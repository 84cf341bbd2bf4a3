#include "platform/file_clock.h"

#include <ctime>

namespace platform {
namespace {

std::int64_t nanoseconds(const std::timespec& time) {
    return time.tv_sec * std::int64_t{1'000'000'000} + time.tv_nsec;
}

}  // namespace

std::int64_t fileClock() {
    std::timespec now{};
    clock_gettime(CLOCK_REALTIME_COARSE, &now);
    return nanoseconds(now);
}

bool isOfThisTick(std::int64_t changed) {
    std::timespec tick{};
    clock_getres(CLOCK_REALTIME_COARSE, &tick);
    // Some file systems read the clock more finely, so that the time may lie ahead of the tick's beginning.
    const std::int64_t begun = fileClock();
    return changed >= begun && changed - begun < nanoseconds(tick);
}

}  // namespace platform
