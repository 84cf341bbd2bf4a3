#pragma once

#include <cstddef>
#include <vector>

#include "platform/progress.h"

namespace potfunc {

/// Examples to learn from.
struct Samples {
    static constexpr int unlabelled = -1;

    std::size_t featureCount = 0;
    std::vector<int> classes{};
    std::vector<double> features{};  ///< Sample after sample

    std::size_t size() const { return classes.size(); }
    const double* featuresOf(std::size_t sample) const { return &features[sample * featureCount]; }
};

/// Mixes the classes by twice as many exchanges as there are samples, the same way on every run. Where nearly all
/// samples are of one class, it makes do with those that a fixed number of draws for each sample finds. A cancel is
/// thrown.
void ShuffleSamples(Samples& samples, platform::Progress& progress);

}  // namespace potfunc
