/*
 * Forks a process that waits at a pipe until work() writes one byte, then does its task and tells
 * by its exit status how it went. A second pipe, whose far end only the child keeps, shows its
 * end.
 */
#include "harness/mishaps/neighbour.h"

#include <poll.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <cstdio>
#include <exception>
#include <stdexcept>
#include <utility>

namespace harness {
namespace {

std::array<int, 2> newPipe() {
    std::array<int, 2> ends{};
    if (pipe(ends.data()) != 0) throw std::runtime_error("no pipe");
    return ends;
}

[[noreturn]] void serve(int start, const std::function<void()>& task) {
    char go = 0;
    // When the parent closes the pipe without a word, read gives 0 and the task is never begun.
    if (read(start, &go, 1) != 1) _exit(1);
    try {
        task();
    } catch (const std::exception&) {
        _exit(1);
    }
    // Leaves without the destructors and exit handlers that were copied from the parent.
    _exit(0);
}

}  // namespace

Neighbour::Neighbour(const std::function<void()>& task) {
    const auto start = newPipe();
    const auto end = newPipe();
    process_ = fork();
    if (process_ == 0) {
        // If the child kept this end open, its own read could never see the pipe close.
        close(start[1]);
        close(end[0]);
        serve(start[0], task);
    }
    close(start[0]);
    close(end[1]);
    start_ = start[1];
    end_ = end[0];
}

void Neighbour::work() {
    constexpr int moment = 30;
    const char go = 1;
    begun_ = write(start_, &go, 1) == 1;
    // No events are asked for, as poll reports a hang-up anyway.
    pollfd ended{end_, 0, 0};
    poll(&ended, 1, moment);
}

bool Neighbour::finish() {
    if (process_ == 0) return done_;
    // Must come before waitpid, or a child that was never told to begin would wait forever, and we
    // for it.
    close(start_);
    int status = 0;
    waitpid(std::exchange(process_, 0), &status, 0);
    close(end_);
    return done_ = begun_ && WIFEXITED(status) && WEXITSTATUS(status) == 0;
}

}  // namespace harness
