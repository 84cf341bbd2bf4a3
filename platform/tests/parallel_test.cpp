/*
 * Drives parallelFor() with counts from none to a billion and checks that steps are neither lost
 * nor repeated, that reports and cancels pass through a Progress, and that an exception comes back
 * to the caller. Loop bodies may run on several threads at once, so what they share is atomic or
 * split by step. The progress callbacks change plain variables, which relies on their running on
 * the calling thread.
 */
#include "platform/parallel.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

namespace platform {
namespace {

using namespace std::chrono_literals;

TEST(Parallel, EveryStepRunsOnceAndNoWorkerTwiceAtATime) {
    for (const std::size_t count : {0, 1, 7, 1000}) {
        for (const bool watched : {false, true}) {
            std::vector<int> runs(count);
            std::vector<std::atomic<int>> busy(workerCount());
            Progress progress = watched ? Progress::calling([](int) { return true; }) : Progress();
            EXPECT_TRUE(parallelFor(count, 3, progress, [&](Share share) {
                // A second share running at the same time under this worker number would make it
                // 2. The access by at() also fails for a number not below workerCount().
                EXPECT_EQ(++busy.at(share.worker), 1);
                // Shares are cut at multiples of 3: of 7 steps, one can begin only at 0, 3 or 6.
                EXPECT_EQ(share.begin % 3, 0u);
                // A loop inside a loop must not wait for the threads that run the outer one.
                parallelFor(share.end - share.begin, 1, [&](Share inner) { ++runs[share.begin + inner.begin]; });
                --busy[share.worker];
            }));
            EXPECT_THAT(runs, testing::Each(1));
        }
    }
}

TEST(Parallel, ReportsRiseWithinTheStageOnTheCallersThread) {
    std::vector<int> percents;
    Progress progress = Progress::calling([&, caller = std::this_thread::get_id()](int percent) {
        EXPECT_EQ(std::this_thread::get_id(), caller);
        percents.push_back(percent);
        return true;
    });
    progress.setStage(20, 70);
    EXPECT_TRUE(parallelFor(200, 1, progress, [](Share) { std::this_thread::sleep_for(1ms); }));
    EXPECT_TRUE(std::is_sorted(percents.begin(), percents.end()));
    EXPECT_EQ(percents.front(), 20);
    EXPECT_EQ(percents.back(), 70);
}

TEST(Parallel, ACancelEndsTheLoopAndIsKept) {
    for (const std::size_t workers : {1, 8}) {
        const WorkerLimit limit(workers);
        int calls = 0;
        Progress progress = Progress::calling([&](int) { return ++calls < 2; });
        // It would run for days; the percentage never changes, so only the heartbeat can bring the second call.
        EXPECT_FALSE(parallelFor(1'000'000'000, 1, progress, [](Share) { std::this_thread::sleep_for(1ms); }));
        // The refusal is remembered: this report returns false without a third call.
        EXPECT_FALSE(progress.reportPercent(99));
        EXPECT_EQ(calls, 2);
    }
}

TEST(Parallel, AnExceptionReachesTheCaller) {
    const auto failing = [](Share share) {
        if (share.begin == 500) throw std::out_of_range("row 500");
    };
    Progress progress = Progress::calling([](int) { return true; });
    EXPECT_THROW(parallelFor(1000, 1, failing), std::out_of_range);
    EXPECT_THROW((void)parallelFor(1000, 1, progress, failing), std::out_of_range);
}

}  // namespace
}  // namespace platform
