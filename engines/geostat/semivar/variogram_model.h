#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <span>

#include "engines/geometry/search/metric.h"
#include "gridfile/format/vectorised.h"
#include "platform/door.h"

namespace semivar LU_DOOR {

constexpr int maxStructures = 6;
constexpr float maxPowerExponent = 2;

enum ModelType : std::int32_t {
    NoModel = 0,
    Spherical,
    Exponential,
    Gaussian,
    Power,  ///< its "range" is the exponent, its "sill" the slope
    HoleEffect,
    Quadratic,
    RationalQuadratic,
};

/// A variogram model as callers hand it over: a nugget and `count` nested structures.
struct VMD_Trans {
    std::int32_t count = 0;
    float nugget = 0;
    std::array<std::int32_t, maxStructures> type{};  ///< each a ModelType
    std::array<float, maxStructures> range{};
    std::array<float, maxStructures> sill{};
    std::array<float, maxStructures> angle{};  ///< degrees clockwise from north along which the range holds
    std::array<float, maxStructures> ratio{};  ///< the range across that direction, as a share of the range
    std::int32_t anisotropic = 0;              ///< 0: angles and ratios do not count

    bool operator==(const VMD_Trans&) const = default;
};

/// Whether the libraries accept a model.
bool isSound(const VMD_Trans& model);

/// exp(-x) for an x of 0 or more, right to 15 digits. Unlike std::exp it leaves a loop over many lags vector code.
LU_IN_LOOP double decay(double x) {
    // exp(-x) = 2^n exp(r). Adding `toWhole` rounds to a whole n, whose lowest bits then are those of the sum.
    constexpr double toWhole = 0x1.8p52;
    constexpr double least = -708;  // where 2^n is still a normal number
    const double exponent = std::max(-x, least);
    const double shifted = exponent * std::numbers::log2e + toWhole;
    const double n = shifted - toWhole;
    const double r = (exponent - n * 0x1.62e42feep-1) - n * 0x1.a39ef35793c76p-33;  // the two parts of ln 2
    constexpr double coefficients[] = {
        1.0 / 479001600, 1.0 / 39916800, 1.0 / 3628800, 1.0 / 362880, 1.0 / 40320, 1.0 / 5040, 1.0 / 720,
        1.0 / 120,       1.0 / 24,       1.0 / 6,       1.0 / 2,      1,           1};
    double series = 1.0 / 6227020800;
    for (const double coefficient : coefficients) series = series * r + coefficient;
    return std::bit_cast<double>(std::bit_cast<std::uint64_t>(series) + (std::bit_cast<std::uint64_t>(shifted) << 52));
}

/// The semivariance of a structure with sill 1. `scaled` is the distance in ranges; for a power structure the distance
/// itself, which alone uses the exponent.
LU_IN_LOOP double unitShape(std::int32_t type, double scaled, double exponent) {
    const double inRange = std::min(scaled, 1.0);
    switch (type) {
        case Spherical: return inRange * (3 - inRange * inRange) / 2;
        case Exponential: return 1 - decay(scaled);
        case Gaussian: return 1 - decay(scaled * scaled);
        case Power: return std::pow(scaled, std::min<double>(exponent, maxPowerExponent));
        case HoleEffect: return scaled < 1e-10 ? 0 : 1 - std::sin(scaled) / scaled;
        case Quadratic: return inRange * (2 - inRange);
        case RationalQuadratic: return scaled * scaled / (1 + scaled * scaled);
        default: return 0;
    }
}

/// One structure of a model, ready to be evaluated often.
class Structure {
public:
    /// Without `anisotropic` the structure's angle and ratio are ignored.
    Structure(const VMD_Trans& model, int index, bool anisotropic);

    /// Adds the structure's semivariance at each lag to a sum.
    void addTo(std::span<double> sums, std::span<const geometry::Point2> lags) const;

private:
    template <ModelType type>
    void addShape(std::span<double> sums, std::span<const geometry::Point2> lags) const;

    std::int32_t type_;
    double exponent_;
    double sill_;
    geometry::Point2 along_;  ///< Products with these two give a lag in ranges.
    geometry::Point2 across_;
};

enum class FitStatus : std::int32_t { Fitted = 0, NotTried = 1, Failed = 2 };

/// A model with its formulas. Evaluating changes nothing, so threads may share one.
class VariogramModel : public VMD_Trans {
public:
    FitStatus fitStatus = FitStatus::NotTried;

    VariogramModel() = default;
    /// Power exponents are limited to 2, here and in `SetStructure`.
    explicit VariogramModel(const VMD_Trans& record);

    /// These edit the structures. They refuse, changing nothing, to exceed six, remove the last or miss the index.
    bool AddStructure(std::int32_t newType);
    bool RemoveStructure(int index);
    bool SetStructure(int index, std::int32_t newType, float newRange, float newSill, float newAngle, float newRatio,
                      float newNugget);

    /// The value at a distance, whatever the angles and ratios; at 0 it is the nugget.
    float OmniDirVarModel(float distance) const;
    void OmniDirVarModelPoints(std::span<const float> distances, float* values) const;

    /// The value for a lag towards east and north, and for distances along an azimuth.
    float AnisVarModel(float east, float north) const;
    void AnisVarModelPoints(float azimuth, std::span<const float> distances, float* values) const;

private:
    float valueAt(geometry::Point2 lag, bool withAnisotropy) const;
    void limitExponents();
};

/// The unit vector, east and north, of an azimuth in degrees. Exact at the four main points of the compass.
geometry::Point2 directionOf(double azimuth);

}  // namespace semivar
