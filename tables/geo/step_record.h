#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace tabrix::geo {

/// Long work that is done in steps.
struct StepRecord {
    /// Does a share of the work and tells whether it wants to be called again.
    std::function<bool(StepRecord&)> step;
    std::int64_t total = 0;
    std::int64_t current = 0;
    std::string text;
    bool firstCall = false;
    bool finished = false;   ///< set by the step that does the last of the work
    bool completed = false;  ///< the steps came to an end by themselves, without having finished
};

inline void RunStepCallback(StepRecord& record) {
    record.firstCall = true;
    while (record.step(record)) record.firstCall = false;
    record.completed = !record.finished;
}

}  // namespace tabrix::geo
