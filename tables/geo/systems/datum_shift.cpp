/*
 * Shifts points in degrees from one datum to another by way of WGS 84. The constructor does the
 * work that depends on the two datums alone: it settles whether a shift is needed and possible,
 * picks the method, and folds both frames into one origin and three axes. `apply` then handles
 * each point without changing the object, adding the source's prime meridian before the formulas
 * and taking off the target's afterwards. The formulas compute small turns from the given
 * longitude and latitude rather than new angles, which preserves precision and the turn of the
 * longitude.
 */
#include "tables/geo/systems/datum_shift.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace tabrix::geo {
namespace {

using Vector = std::array<double, 3>;

constexpr double degreesPerRadian = 1 / radiansPerDegree;
constexpr double radiansPerArcSecond = radiansPerDegree / 3600;
/// Molodensky's change of longitude grows without bound towards a pole.
constexpr double highestMolodenskyLatitude = 89.9;

// Atomic, so that threads may read it while another sets it. A DatumShift gets its method as a
// constructor argument, so a later change does not touch existing objects.
std::atomic<std::int16_t> shiftMode = 1;

struct Angle {
    explicit Angle(double degrees)
        : sin(std::sin(degrees * radiansPerDegree)), cos(std::cos(degrees * radiansPerDegree)) {}

    double sin;
    double cos;
};

Vector cross(const Vector& a, const Vector& b) {
    return {a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0]};
}

Vector difference(const Vector& a, const Vector& b) {
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}

double dot(const Vector& a, const Vector& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

double primeVerticalRadius(const Ellipsoid& figure, const Angle& latitude) {
    return figure.semiMajorAxis / std::sqrt(1 - figure.eccentricitySquared() * latitude.sin * latitude.sin);
}

/// `atan2` in degrees. A shift turns a point by seconds of arc, where the series is exact to the last digit and much
/// faster; only close to a pole is there more to do.
double degreesOfTurn(double across, double along) {
    constexpr double smallTangent = 1e-3;
    // Written as a negation so that a zero or negative `along`, and NaN, also go to `atan2`.
    if (!(std::abs(across) < smallTangent * along)) return std::atan2(across, along) * degreesPerRadian;
    const double tangent = across / along;
    const double square = tangent * tangent;
    // The arctangent series t - t³/3 + t⁵/5. The first term left out is t⁶/7 of the result, below
    // 1.5e-19 for tangents under 1e-3 and so lost in a double.
    return tangent * (1 - square * (1.0 / 3 - square * (1.0 / 5))) * degreesPerRadian;
}

/// To the first order, which is good to a millimetre within a kilometre of the surface.
double heightOf(const Vector& position, const Ellipsoid& figure) {
    // Stretching the polar axis turns the ellipsoid into a sphere of radius `semiMajorAxis`. The
    // excess over that radius, divided by its rate of change along the normal, is the height; at a
    // pole the factor undoes the stretch exactly.
    const double stretch = 1 / (1 - figure.flattening);
    const Vector onSphere{position[0], position[1], position[2] * stretch};
    const Vector normal{position[0], position[1], onSphere[2] * stretch};
    const double radius = std::sqrt(dot(onSphere, onSphere));
    return (radius - figure.semiMajorAxis) * radius / std::sqrt(dot(normal, normal));
}

/// How many degrees a position lies north of a latitude. By Bowring's formula (1976), whose one step is good to 1e-13
/// degrees within a kilometre of the surface.
double degreesNorthOf(const Angle& latitude, const Vector& position, const Ellipsoid& figure) {
    const double squash = 1 - figure.flattening;
    const double bulge = figure.eccentricitySquared() * figure.semiMajorAxis;
    const double fromAxisSquared = position[0] * position[0] + position[1] * position[1];
    const double fromAxis = std::sqrt(fromAxisSquared);
    const double perRadius = 1 / std::sqrt(position[2] * position[2] + squash * squash * fromAxisSquared);
    // Sine and cosine of the reduced latitude, obtained without calling a trigonometric function.
    // `up` and `out` below are then in the ratio of the tangent of the geodetic latitude.
    const double sin = position[2] * perRadius;
    const double cos = squash * fromAxis * perRadius;
    const double up = position[2] + bulge / squash * sin * sin * sin;
    const double out = fromAxis - bulge * cos * cos * cos;
    // The sine and cosine of a difference of angles, both times the same length. The small turn
    // comes out directly, without the digits that subtracting two full latitudes would lose.
    return degreesOfTurn(up * latitude.cos - out * latitude.sin, out * latitude.cos + up * latitude.sin);
}

}  // namespace

std::int16_t datumShiftMode() {
    return shiftMode;
}

void setDatumShiftMode(std::int16_t mode) {
    shiftMode = mode;
}

// Rotations are turns of the position vector: a positive third angle r takes the x axis (1, 0, 0)
// to (1, r, 0), towards y.
Vector DatumShift::Frame::turnToWgs84(const Vector& vector) const {
    const Vector turn = cross(rotation, vector);
    Vector result;
    for (std::size_t i = 0; i < result.size(); ++i) result[i] = scale * (vector[i] + turn[i]);
    return result;
}

/// The exact inverse of the small-angle rotation, which is not quite orthogonal.
Vector DatumShift::Frame::turnFromWgs84(const Vector& vector) const {
    const Vector turn = cross(rotation, vector);
    const double along = dot(rotation, vector);
    // For a turn K about r, K·K is r·rᵀ - |r|² and K·r is zero. So (1 + K)(1 - K + r·rᵀ) is 1 +
    // |r|², which has to be divided out along with the scale.
    const double norm = scale * (1 + dot(rotation, rotation));
    Vector result;
    for (std::size_t i = 0; i < result.size(); ++i) result[i] = (vector[i] - turn[i] + rotation[i] * along) / norm;
    return result;
}

DatumShift::DatumShift(const TbxlDatum& from, const TbxlDatum& to, bool sevenParameters)
    : fromMeridian_(from.primeMeridian), toMeridian_(to.primeMeridian) {
    const DatumMeaning source = meaningOf(from);
    const DatumMeaning target = meaningOf(to);
    const bool needed = !source.none && !target.none && !isSameDatum(from, to);
    // The figures must be known in any case, but an unknown shift matters only when there is
    // something to shift. The source is reported first if both datums are unknown.
    if (!source.figure || (needed && !source.shiftKnown)) {
        unknownDatum_ = from.number;
    } else if (!target.figure || (needed && !target.shiftKnown)) {
        unknownDatum_ = to.number;
    } else if (needed) {
        from_ = frameOf(from, source);
        to_ = frameOf(to, target);
        // Molodensky's formulas have no place for rotation or scale, so one datum with either
        // sends the pair to the seven-parameter way.
        const bool molodensky = !sevenParameters && from_.onlyShifted() && to_.onlyShifted();
        method_ = molodensky ? Method::Molodensky : Method::SevenParameters;
        // The longer shift marks the datum farther from WGS 84; comparing squares saves the roots.
        // On the way back the roles are swapped, so the same ellipsoid is chosen again.
        heightOnTarget_ = dot(to_.shift, to_.shift) > dot(from_.shift, from_.shift);
        // A source position p lies at to⁻¹(from(p) + from shift - to shift). That is linear in p,
        // so the image of the centre and those of the unit axes describe it completely.
        origin_ = to_.turnFromWgs84(difference(from_.shift, to_.shift));
        axes_ = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
        for (Vector& axis : axes_) axis = to_.turnFromWgs84(from_.turnToWgs84(axis));
    }
}

DatumShift::Frame DatumShift::frameOf(const TbxlDatum& datum, const DatumMeaning& meaning) {
    // Both figures have been checked by the constructor. The rotation comes from `meaning`, where
    // its sign is already settled, and a scale of 5 ppm becomes 1.000005.
    Frame frame{meaning.figure.value(), datum.shift, meaning.rotation, 1 + datum.scalePpm * 1e-6};
    for (double& angle : frame.rotation) angle *= radiansPerArcSecond;
    return frame;
}

bool DatumShift::apply(TbxlPoint& point) const {
    // Tests for presence, not value, so an unknown datum number 0 counts too.
    if (unknownDatum_) return false;
    if (method_ == Method::None) {
        point.x += fromMeridian_ - toMeridian_;
        return true;
    }
    // The negation refuses a NaN latitude as well.
    if (!(std::abs(point.y) <= 90)) return false;
    point.x += fromMeridian_;
    // Nearer to a pole than 0.1 degrees the seven-parameter way takes over, even for a pair set to
    // Molodensky.
    const bool molodensky = method_ == Method::Molodensky && std::abs(point.y) <= highestMolodenskyLatitude;
    point = molodensky ? byMolodensky(point) : bySevenParameters(point);
    point.x -= toMeridian_;
    return isFinite(point);
}

TbxlPoint DatumShift::byMolodensky(TbxlPoint point) const {
    const Angle longitude(point.x);
    const Angle latitude(point.y);
    const Ellipsoid& figure = from_.figure;
    const auto [dx, dy, dz] = difference(from_.shift, to_.shift);
    const double da = to_.figure.semiMajorAxis - figure.semiMajorAxis;
    const double df = to_.figure.flattening - figure.flattening;

    const double e2 = figure.eccentricitySquared();
    const double squash = 1 - figure.flattening;
    const double primeRadius = primeVerticalRadius(figure, latitude);
    const double meridianRadius = primeRadius * (1 - e2) / (1 - e2 * latitude.sin * latitude.sin);
    // What the change of axis and flattening adds to the northward move; `squash` is the ratio of
    // the polar to the equatorial axis.
    const double ofFigure =
        da * primeRadius * e2 / figure.semiMajorAxis + df * (meridianRadius / squash + primeRadius * squash);

    const double north = dz * latitude.cos - (dx * longitude.cos + dy * longitude.sin) * latitude.sin +
                         ofFigure * latitude.sin * latitude.cos;
    const double east = dy * longitude.cos - dx * longitude.sin;
    // Metres over a radius are radians: 31 m north on 6,370,000 m is 4.87e-6, or 0.00028 degrees.
    // Eastwards the radius is that of the parallel, which vanishes at the poles.
    return {point.x + east / (primeRadius * latitude.cos) / radiansPerDegree,
            point.y + north / meridianRadius / radiansPerDegree};
}

TbxlPoint DatumShift::bySevenParameters(TbxlPoint point) const {
    const Angle longitude(point.x);
    const Angle latitude(point.y);
    const double radius = primeVerticalRadius(from_.figure, latitude);
    const double belowCentre = radius * from_.figure.eccentricitySquared() * latitude.sin;
    const Vector normal{latitude.cos * longitude.cos, latitude.cos * longitude.sin, latitude.sin};

    // The point lies `radius` along its normal from where that meets the polar axis.
    Vector up;
    Vector end;
    for (std::size_t i = 0; i < end.size(); ++i) {
        up[i] = normal[0] * axes_[0][i] + normal[1] * axes_[1][i] + normal[2] * axes_[2][i];
        end[i] = origin_[i] - belowCentre * axes_[2][i] + radius * up[i];
    }
    if (heightOnTarget_) {
        const double height = heightOf(end, to_.figure);
        // Moves the point down its own normal onto the target ellipsoid. Otherwise it stays at
        // height 0 on the source, and the result ignores its height on the target.
        for (std::size_t i = 0; i < end.size(); ++i) end[i] -= height * up[i];
    }
    const double east =
        degreesOfTurn(end[1] * longitude.cos - end[0] * longitude.sin, end[0] * longitude.cos + end[1] * longitude.sin);
    // The clamp catches a sum that rounding has carried past a pole.
    return {point.x + east, std::clamp(point.y + degreesNorthOf(latitude, end, to_.figure), -90.0, 90.0)};
}

}  // namespace tabrix::geo
