#pragma once

#include <chrono>
#include <thread>

#include "platform/file.h"

namespace platform {

/// How long a file that is in use is waited for: whoever only reads or saves it has let go by then.
inline constexpr std::chrono::seconds patience{3};

/// The result of `attempt`, which is repeated while a file that it needs is in use. Not for what is only to be looked
/// at or cleared when it happens to be free.
///
///     const File rows = patiently([&] { return File(path, OpenMode::Update, Sharing::DenyAll); });
template <class Attempt>
decltype(auto) patiently(Attempt&& attempt) {
    constexpr std::chrono::milliseconds pause{5};
    const auto deadline = std::chrono::steady_clock::now() + patience;
    while (true) {
        try {
            return attempt();
        } catch (const FileError& failure) {
            if (failure.cause() != FileFailure::InUse || std::chrono::steady_clock::now() >= deadline) throw;
        }
        std::this_thread::sleep_for(pause);
    }
}

}  // namespace platform
