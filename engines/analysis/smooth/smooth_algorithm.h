#pragma once

#include <cstdint>
#include <string>

#include "engines/analysis/smooth/moving_mean.h"
#include "platform/progress.h"

namespace smooth {

struct TableGridNameValidator {
    /// Whether the name ends in ".tab", lies in a folder that exists and has no illegal character; else `message` tells
    /// what is wrong.
    static bool Check(const std::string& name, std::string& message);
};

/// What is wrong with a name or a number, in words; empty when nothing is. `role` is "input" or "output".
std::string faultOfName(const std::string& name, const char* role);
std::string faultOfWindowSize(int size);
std::string faultOfWeight(int centralWeight);

/// One smoothing, from the check of its arguments to the finished grid.
class luSmoothAlgorithm {
public:
    /// False after a failure or a cancel, which leave no file.
    bool run(const std::string& inputTable, const std::string& outputTable, Window window,
             platform::ProgressCallback progress);

    const std::string& errorText() const { return errorText_; }
    /// The file that a failure of the grid file library speaks of.
    const std::string& errorDetail() const { return errorDetail_; }
    bool wasCancelled() const;
    /// The grid is there after all, under the name that errorDetail() gives: somebody had taken its own meanwhile.
    bool hasOtherName() const;

private:
    std::string errorText_;
    std::string errorDetail_;
    std::uint32_t lastErrorNumber_ = 0;
};

}  // namespace smooth
