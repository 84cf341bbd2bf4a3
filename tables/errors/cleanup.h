#pragma once

#include <exception>

namespace tabrix {

/// Whether `work` went through: for cleaning up where nothing depends on it, as in destructors.
template <class Work>
bool succeeds(Work&& work) noexcept {
    try {
        work();
        return true;
    } catch (...) {
        return false;
    }
}

/// Takes all of these steps whatever becomes of each, then throws the first failure.
template <class... Steps>
void takeAll(Steps&&... steps) {
    std::exception_ptr failure;
    const auto take = [&failure](auto& step) {
        try {
            step();
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    };
    (take(steps), ...);
    if (failure) std::rethrow_exception(failure);
}

}  // namespace tabrix
