#include "platform/parallel.h"

#include <pthread.h>
#include <sched.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <cstdlib>
#include <exception>
#include <mutex>
#include <thread>

#include "platform/numbers.h"

namespace platform {
namespace {

/// How often a waiting caller reports. Well below the heartbeat, so that percentages and cancels pass at once.
constexpr std::chrono::milliseconds reportInterval{5};

std::size_t usableCores() {
    if (const char* wish = std::getenv("LUMATRA_THREADS"); wish && leadingInteger(wish) > 0)
        return std::size_t(std::min<std::int64_t>(leadingInteger(wish), CPU_SETSIZE));
    cpu_set_t cores;
    return sched_getaffinity(0, sizeof cores, &cores) == 0 ? std::size_t(CPU_COUNT(&cores)) : 1;
}

std::atomic<std::size_t> workerLimit = SIZE_MAX;

/// One call of parallelFor: the shares that are left, and what went wrong.
class Loop {
public:
    Loop(std::size_t count, std::size_t grain, const std::function<void(Share)>& body)
        : count_(count), grain_(std::clamp<std::size_t>(grain, 1, std::max<std::size_t>(count, 1))), body_(body) {}

    std::size_t shares() const { return (count_ + grain_ - 1) / grain_; }

    /// False when no share was left.
    bool runShare(std::size_t worker) noexcept {
        if (stopped_) return false;
        const std::size_t begin = next_.fetch_add(grain_);
        if (begin >= count_) return false;
        const std::size_t end = std::min(begin + grain_, count_);
        guarded([&] {
            body_({begin, end, worker});
            done_ += end - begin;
        });
        return true;
    }

    void report(Progress& progress) noexcept {
        guarded([&] {
            if (!stopped_ && !progress.report(done_, count_)) stopped_ = true;
        });
    }

    /// For the caller, when all threads have left the loop.
    void throwFailure() const {
        if (failure_) std::rethrow_exception(failure_);
    }

private:
    template <class Step>
    void guarded(Step step) noexcept {
        try {
            step();
        } catch (...) {
            stopped_ = true;
            if (!failed_.exchange(true)) failure_ = std::current_exception();
        }
    }

    const std::size_t count_;
    const std::size_t grain_;
    const std::function<void(Share)>& body_;
    std::atomic<bool> stopped_ = false;
    std::atomic<bool> failed_ = false;
    std::exception_ptr failure_;
    alignas(64) std::atomic<std::size_t> next_ = 0;
    std::atomic<std::size_t> done_ = 0;
};

/// Threads that sleep between loops and serve one loop at a time. They end with the process.
class Pool {
public:
    static Pool& instance() {
        // A forked child has none of the parent's threads, so it begins with a pool of its own.
        static Pool* pool = [] {
            pthread_atfork(nullptr, nullptr, [] { new (pool) Pool; });
            return new Pool;
        }();
        return *pool;
    }

    /// Sets up to `helpers` threads to the loop, as workers 1 and higher or, when the caller only watches, from 0.
    /// False when another loop has the pool, or no thread can be had.
    bool begin(Loop& loop, std::size_t firstWorker, std::size_t helpers) {
        std::unique_lock lock(mutex_);
        if (loop_) return false;
        startThreads(helpers);
        if (threads_ == 0) return false;
        loop_ = &loop;
        nextWorker_ = firstWorker;
        openPlaces_ = helpers;
        drained_ = false;
        lock.unlock();
        wake_.notify_all();
        return true;
    }

    /// Whether a helper has found the loop empty, after waiting a moment for that.
    bool drainsWithin(std::chrono::milliseconds time) {
        std::unique_lock lock(mutex_);
        return left_.wait_for(lock, time, [&] { return drained_ && working_ == 0; });
    }

    /// Waits for the helpers that are at work; those that haven't woken yet no longer join.
    void end() {
        std::unique_lock lock(mutex_);
        openPlaces_ = 0;
        left_.wait(lock, [&] { return working_ == 0; });
        loop_ = nullptr;
    }

private:
    void startThreads(std::size_t wanted) {
        try {
            for (; threads_ < wanted; ++threads_) std::thread([this] { serve(); }).detach();
        } catch (const std::system_error&) {
            // The machine grants no more threads: those there are do the work.
        }
    }

    [[noreturn]] void serve() {
        std::unique_lock lock(mutex_);
        for (;;) {
            wake_.wait(lock, [&] { return openPlaces_ > 0; });
            --openPlaces_;
            ++working_;
            Loop& loop = *loop_;
            const std::size_t worker = nextWorker_++;
            lock.unlock();
            while (loop.runShare(worker)) continue;
            lock.lock();
            openPlaces_ = 0;
            drained_ = true;
            if (--working_ == 0) left_.notify_one();
        }
    }

    std::mutex mutex_;
    std::condition_variable wake_;
    std::condition_variable left_;
    Loop* loop_ = nullptr;
    std::size_t threads_ = 0;
    std::size_t openPlaces_ = 0;
    std::size_t nextWorker_ = 0;
    std::size_t working_ = 0;
    bool drained_ = false;
};

std::size_t workersFor(const Loop& loop) {
    return std::min({workerCount(), workerLimit.load(), loop.shares()});
}

}  // namespace

std::size_t workerCount() {
    static const std::size_t cores = usableCores();
    return cores;
}

void parallelFor(std::size_t count, std::size_t grain, const std::function<void(Share)>& body) {
    Loop loop(count, grain, body);
    const std::size_t workers = workersFor(loop);
    const bool helped = workers > 1 && Pool::instance().begin(loop, 1, workers - 1);
    while (loop.runShare(0)) continue;
    if (helped) Pool::instance().end();
    loop.throwFailure();
}

bool parallelFor(std::size_t count, std::size_t grain, Progress& progress, const std::function<void(Share)>& body) {
    if (!progress.hasListener()) {
        parallelFor(count, grain, body);
        return true;
    }
    if (!progress.report(0, count)) return false;

    // The caller only watches, so that a long share cannot hold up the reports.
    Loop loop(count, grain, body);
    const std::size_t workers = workersFor(loop);
    Pool& pool = Pool::instance();
    if (workers > 1 && pool.begin(loop, 0, workers)) {
        while (!pool.drainsWithin(reportInterval)) loop.report(progress);
        pool.end();
    } else {
        while (loop.runShare(0)) loop.report(progress);
    }
    loop.throwFailure();
    return progress.report(count, count);
}

WorkerLimit::WorkerLimit(std::size_t workers) : before_(workerLimit.exchange(workers)) {}

WorkerLimit::~WorkerLimit() {
    workerLimit = before_;
}

}  // namespace platform
