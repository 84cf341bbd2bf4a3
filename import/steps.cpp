#include "import/steps.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/cell_coding.h"

namespace gridimport {
namespace {

/// In this form the result never leaves the range of its ends, where it would be stored as null.
float between(float from, float to, int step, int steps) {
    if (gridfile::isNull(from) || gridfile::isNull(to)) return gridfile::readNullValue;
    return static_cast<float>(from + (double{to} - from) * step / steps);
}

}  // namespace

bool nearlyEqual(double a, double b) {
    return a == b || std::abs(a - b) < 1e-10 * std::max(std::abs(a), std::abs(b));
}

std::optional<double> ReconcileSteps(double a, double b) {
    if (nearlyEqual(a, b)) return a;
    const auto [smaller, larger] = std::minmax(a, b);
    if (smaller <= 0) return std::nullopt;
    if (smaller == 2 && larger == 3) return 6;
    return std::fmod(larger, smaller) == 0 ? std::optional(larger) : std::nullopt;
}

void spreadSamples(std::span<const float> samples, int factor, std::span<float> row) {
    if (factor == 1) {
        std::ranges::copy(samples, row.begin());
        return;
    }
    auto cell = row.begin();
    for (std::size_t i = 0; i < samples.size(); ++i) {
        for (int step = 1; i > 0 && step < factor; ++step) *cell++ = between(samples[i - 1], samples[i], step, factor);
        *cell++ = samples[i];
    }
}

void blendRows(std::span<const float> from, std::span<const float> to, int step, int steps, std::span<float> row) {
    for (std::size_t i = 0; i < row.size(); ++i) row[i] = between(from[i], to[i], step, steps);
}

}  // namespace gridimport
