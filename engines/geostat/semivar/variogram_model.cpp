/*
 * Checks, edits and evaluates variogram models made of a nugget and nested structures. For an
 * evaluation, each structure of the record becomes a `Structure`, which turns a lag into a
 * distance in ranges, applies the shape of its type and adds the result to a running sum that
 * starts at the nugget. The public evaluators differ only in the lag they build and in whether
 * anisotropy counts.
 */
#include "engines/geostat/semivar/variogram_model.h"

#include <limits>

#include "engines/estimators/setting_checks.h"

namespace semivar {

using estimators::isPositive;
using estimators::isWithin;
using geometry::Point2;

// The record is 33 fields of four bytes without padding: count and nugget, five arrays of six, and
// the anisotropy flag.
static_assert(sizeof(VMD_Trans) == 132);

bool isSound(const VMD_Trans& model) {
    constexpr double largest = std::numeric_limits<float>::max();
    // The count is tested first because it bounds the loop over the fixed arrays.
    if (model.count < 1 || model.count > maxStructures || !isWithin(model.nugget, 0, largest)) return false;
    for (int i = 0; i < model.count; ++i) {
        if (!isWithin(model.type[i], NoModel, RationalQuadratic) || !isWithin(model.sill[i], 0, largest)) return false;
        if (!isPositive(model.range[i]) || (model.type[i] == Power && model.range[i] > maxPowerExponent)) return false;
        // Angles and ratios are checked only where they count, so an isotropic model may leave
        // them at 0.
        if (model.anisotropic && !(isWithin(model.angle[i], 0, 360) && isPositive(model.ratio[i]))) return false;
    }
    return true;
}

Point2 directionOf(double azimuth) {
    const Point2 direction{std::sin(geometry::radiansOf(azimuth)), std::cos(geometry::radiansOf(azimuth))};
    // Sine and cosine leave tiny remainders at multiples of 90 degrees; rounding makes 90 exactly
    // (1, 0).
    return std::fmod(azimuth, 90) == 0 ? Point2{std::round(direction.x), std::round(direction.y)} : direction;
}

Structure::Structure(const VMD_Trans& model, int index, bool anisotropic)
    : type_(model.type[index]), exponent_(model.range[index]), sill_(model.sill[index]) {
    // A power structure keeps its exponent in the range field, so its lags must stay unscaled.
    const double range = type_ == Power ? 1 : model.range[index];
    const Point2 direction = directionOf(anisotropic ? model.angle[index] : 0);
    along_ = (1 / range) * direction;
    // With angle 0, range 100 and ratio 0.5, `along_` is (0, 0.01) and `across_` is (-0.02, 0). A
    // lag of 50 to the east then has length 1, just as one of 100 to the north.
    across_ = (1 / (range * (anisotropic ? model.ratio[index] : 1))) * Point2{-direction.y, direction.x};
}

template <ModelType type>
LU_IN_LOOP void Structure::addShape(std::span<double> sums, std::span<const Point2> lags) const {
    const Structure own = *this;  // The sums cannot alias a copy, so the loop keeps it in registers.
    // `sums` needs at least as many entries as `lags`, since only the lags set the loop's length.
    for (std::size_t i = 0; i < lags.size(); ++i) {
        const Point2 scaled{dot(lags[i], own.along_), dot(lags[i], own.across_)};
        sums[i] += own.sill_ * unitShape(type, std::sqrt(dot(scaled, scaled)), own.exponent_);
    }
}

// Choosing the type once here makes it a constant inside each loop, instead of a choice repeated
// at every lag.
LU_VECTORISED void Structure::addTo(std::span<double> sums, std::span<const Point2> lags) const {
    switch (type_) {
        case Spherical: return addShape<Spherical>(sums, lags);
        case Exponential: return addShape<Exponential>(sums, lags);
        case Gaussian: return addShape<Gaussian>(sums, lags);
        case Power: return addShape<Power>(sums, lags);
        case HoleEffect: return addShape<HoleEffect>(sums, lags);
        case Quadratic: return addShape<Quadratic>(sums, lags);
        case RationalQuadratic: return addShape<RationalQuadratic>(sums, lags);
        default: return;
    }
}

VariogramModel::VariogramModel(const VMD_Trans& record) : VMD_Trans(record) {
    // Keeps every later loop over the structures inside the arrays, whatever count the caller's
    // record holds.
    count = std::clamp(count, 0, maxStructures);
    limitExponents();
}

void VariogramModel::limitExponents() {
    for (int i = 0; i < count; ++i) {
        if (type[i] == Power) range[i] = std::min(range[i], maxPowerExponent);
    }
}

bool VariogramModel::AddStructure(std::int32_t newType) {
    if (count == maxStructures || !isWithin(newType, NoModel, RationalQuadratic)) return false;
    // The count grows first, because `SetStructure` refuses an index that is not below it.
    ++count;
    return SetStructure(count - 1, newType, 1, 1, 0, 1, nugget);
}

bool VariogramModel::RemoveStructure(int index) {
    if (index < 0 || index >= count || count == 1) return false;
    // One index names a structure in all five arrays, so they must shift together: removing index
    // 1 from types 1, 2, 3 leaves 1, 3.
    const auto closeGap = [index](auto&... fields) { (std::shift_left(fields.begin() + index, fields.end(), 1), ...); };
    closeGap(type, range, sill, angle, ratio);
    --count;
    return true;
}

bool VariogramModel::SetStructure(int index, std::int32_t newType, float newRange, float newSill, float newAngle,
                                  float newRatio, float newNugget) {
    if (index < 0 || index >= count) return false;
    type[index] = newType;
    range[index] = newRange;
    sill[index] = newSill;
    angle[index] = newAngle;
    ratio[index] = newRatio;
    // The nugget belongs to the whole model, so setting any one structure replaces it.
    nugget = newNugget;
    limitExponents();
    return true;
}

float VariogramModel::valueAt(Point2 lag, bool withAnisotropy) const {
    double sum = nugget;
    for (int i = 0; i < count; ++i) Structure(*this, i, withAnisotropy).addTo({&sum, 1}, {&lag, 1});
    return static_cast<float>(sum);
}

float VariogramModel::OmniDirVarModel(float distance) const {
    // Without anisotropy the direction has no influence, so a lag due north serves for all.
    return valueAt({0, distance}, false);
}

void VariogramModel::OmniDirVarModelPoints(std::span<const float> distances, float* values) const {
    for (std::size_t i = 0; i < distances.size(); ++i) values[i] = OmniDirVarModel(distances[i]);
}

float VariogramModel::AnisVarModel(float east, float north) const {
    return valueAt({east, north}, true);
}

void VariogramModel::AnisVarModelPoints(float azimuth, std::span<const float> distances, float* values) const {
    const Point2 direction = directionOf(azimuth);
    for (std::size_t i = 0; i < distances.size(); ++i) values[i] = valueAt(distances[i] * direction, true);
}

}  // namespace semivar
