#pragma once

#include <exception>

namespace tabrix {

/// Runs `work` and tells whether it went through: for what may fail without harm, and in destructors.
template <class Work>
bool attempt(Work&& work) noexcept {
    try {
        work();
        return true;
    } catch (...) {
        return false;
    }
}

/// Takes steps whatever becomes of each, and keeps the first failure until `finish` throws it.
class AllSteps {
public:
    template <class Step>
    void take(Step&& step) noexcept {
        try {
            step();
        } catch (...) {
            if (!failure_) failure_ = std::current_exception();
        }
    }
    void finish() const {
        if (failure_) std::rethrow_exception(failure_);
    }

private:
    std::exception_ptr failure_;
};

template <class... Steps>
void takeAll(Steps&&... steps) {
    AllSteps all;
    (all.take(steps), ...);
    all.finish();
}

}  // namespace tabrix
