#pragma once

#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <string_view>

#include "engines/estimators/kernel/luKernel.h"

namespace kernel {

struct KernelTraits {
    std::string_view name;
    double roughness;     ///< scales the variance
    double secondMoment;  ///< scales the bias
};

/// The traits of each `KernelShape`.
inline constexpr std::array<KernelTraits, 6> kernelTraits{{
    {"Unit", 0.101321176, 0.5},
    {"Gaussian", 0.050302535, 0.1804074},
    {"Triangular", 0.47746482, 0.3},
    {"Epanechnikov", 0.42441317, 0.33333334},
    {"Bi-Weight", 0.57295775, 0.16666667},
    {"Tri-weight", 0.7275654, 0.2},
}};

constexpr bool isKernelShape(int number) {
    return number >= Unit && number <= TriWeight;
}

/// The height of a kernel at a distance of 0 to 1 bandwidths.
inline double kernelHeight(KernelShape shape, double distance) {
    using std::numbers::inv_pi;
    const double bell = 1 - distance * distance;
    switch (shape) {
        case Unit: return inv_pi;
        case Gaussian: return inv_pi / 2 * std::exp(-distance * distance / 2);
        case Triangular: return 3 * inv_pi * (1 - std::abs(distance));
        case Epanechnikov: return 2 * inv_pi * bell;
        case BiWeight: return 3 * inv_pi * bell * bell;
        case TriWeight: return 4 * inv_pi * bell * bell * bell;
    }
    return 0;
}

/// For the kernels that are multiples of (1 - distance²)^power, the power.
inline std::optional<int> bellPower(KernelShape shape) {
    switch (shape) {
        case Unit: return 0;
        case Epanechnikov: return 1;
        case BiWeight: return 2;
        case TriWeight: return 3;
        default: return std::nullopt;
    }
}

/// Whether a sum of kernels is more than nothing.
constexpr bool isDensity(double sum) {
    return sum > 1e-35;
}

/// Adds up the kernels of the points around a place.
class KernelSum {
public:
    KernelSum(KernelShape shape, double bandwidth) : shape_(shape), bandwidth_(bandwidth) {}

    /// Adds one point's kernel, widened by `factor` at the same volume.
    void add(double distance, double value, double factor) {
        const double scaled = distance / (factor * bandwidth_);
        if (!(scaled <= 1)) return;
        sum_ += kernelHeight(shape_, scaled) * value / (factor * factor);
        ++count_;
    }

    bool hasValue() const { return isDensity(sum_); }
    double sum() const { return sum_; }
    int count() const { return count_; }

private:
    KernelShape shape_;
    double bandwidth_;
    double sum_ = 0;
    int count_ = 0;
};

}  // namespace kernel
