#pragma once

#include <sys/types.h>

#include <functional>

namespace harness {

/// Another program that works on the same files, at the moment when it is told to.
///
///     Neighbour neighbour([&] { save(path); });
///     const FileCallWatch watch(folder, [&](const FileCall&) { return ++calls == 7 ? neighbour.work(), 0 : 0; });
///     change(path);
///     if (neighbour.finish()) ...  // both have done what they wanted, whatever was first
class Neighbour {
public:
    /// The process is made now, as a copy of this one.
    explicit Neighbour(const std::function<void()>& task);
    Neighbour(const Neighbour&) = delete;
    Neighbour& operator=(const Neighbour&) = delete;
    ~Neighbour() { finish(); }

    /// Lets it begin its task and come to its end. When that takes long it is waiting for us, so this returns.
    void work();
    /// Waits for its end. False when the task has thrown, or was never begun.
    bool finish();

private:
    pid_t process_ = 0;
    int start_ = -1;  ///< A pipe that it reads.
    int end_ = -1;    ///< A pipe that closes with it.
    bool begun_ = false;
    bool done_ = false;
};

}  // namespace harness
