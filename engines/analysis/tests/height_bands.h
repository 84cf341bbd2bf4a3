#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "harness/workload.h"

namespace analysis {

constexpr int bandCount = 12;

/// The input of the workloads on classes: the run's heights in twelve bands, numbered from 1. One cell in fifty takes
/// the next class.
inline std::vector<std::uint16_t> heightBands(const harness::Run& run) {
    const std::vector<float> heights = run.heights();
    const auto [low, high] = std::ranges::minmax(heights);
    std::vector<std::uint16_t> classes(heights.size());
    for (std::uint32_t i = 0; i < classes.size(); ++i) {
        const int band = 1 + int((heights[i] - low) / (high - low) * (bandCount - 0.001));
        classes[i] = std::uint16_t((i * 2654435761U >> 8) % 50 == 0 ? 1 + band % bandCount : band);
    }
    return classes;
}

}  // namespace analysis
