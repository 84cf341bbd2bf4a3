// Loops over rows or tiles on all cores.
//
//     std::vector<Scratch> scratch(workerCount());
//     const bool done = parallelFor(rows, 8, progress, [&](Share share) {
//         for (std::size_t row = share.begin; row < share.end; ++row) fill(row, scratch[share.worker]);
//     });
//
// The shares are the same whatever the number of threads, so sums kept per share and added in order give the same bits
// on every machine.
#pragma once

#include <cstddef>
#include <functional>

#include "platform/door.h"
#include "platform/progress.h"

namespace platform LU_DOOR {

/// The steps from `begin` up to `end`. No two shares with the same `worker` run at once.
struct Share {
    std::size_t begin;
    std::size_t end;
    std::size_t worker;
};

/// One more than the highest Share::worker: the cores that the process may use, or LUMATRA_THREADS.
std::size_t workerCount();

/// Runs `body` over 0..count in shares of `grain` steps, handed out in rising order. The first exception of a body
/// ends the loop and is thrown on to the caller. A loop begun while another runs stays on its caller's thread.
void parallelFor(std::size_t count, std::size_t grain, const std::function<void(Share)>& body);

/// The same, reported as the present stage of `progress`, on the caller's thread only. After a cancel no further share
/// begins and the result is false, so keep a share below some ten milliseconds.
[[nodiscard]] bool parallelFor(std::size_t count, std::size_t grain, Progress& progress,
                               const std::function<void(Share)>& body);

/// While it lives, loops use at most so many threads.
class WorkerLimit {
public:
    explicit WorkerLimit(std::size_t workers);
    ~WorkerLimit();
    WorkerLimit(const WorkerLimit&) = delete;
    WorkerLimit& operator=(const WorkerLimit&) = delete;

private:
    std::size_t before_;
};

}  // namespace platform
