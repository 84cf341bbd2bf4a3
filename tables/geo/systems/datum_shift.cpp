#include "tables/geo/systems/datum_shift.h"

#include <atomic>
#include <cmath>

namespace tabrix::geo {
namespace {

using Vector = std::array<double, 3>;

constexpr double radiansPerArcSecond = radiansPerDegree / 3600;
/// Molodensky's change of longitude grows without bound towards a pole.
constexpr double highestMolodenskyLatitude = 89.9;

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

double dot(const Vector& a, const Vector& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

double primeVerticalRadius(const Ellipsoid& figure, const Angle& latitude) {
    return figure.semiMajorAxis / std::sqrt(1 - figure.eccentricitySquared() * latitude.sin * latitude.sin);
}

/// To the first order, which is good to a millimetre within a kilometre of the surface.
double heightOf(const Vector& position, const Ellipsoid& figure) {
    const double squash = 1 - figure.flattening;
    const Vector onSphere{position[0], position[1], position[2] / squash};
    const Vector normal{position[0], position[1], onSphere[2] / squash};
    const double radius = std::sqrt(dot(onSphere, onSphere));
    return (radius - figure.semiMajorAxis) * radius / std::sqrt(dot(normal, normal));
}

/// Bowring's formula (1976); within a kilometre of the surface its one step is good to 1e-13 degrees.
double latitudeOf(const Vector& position, const Ellipsoid& figure) {
    const double squash = 1 - figure.flattening;
    const double bulge = figure.eccentricitySquared() * figure.semiMajorAxis;
    const double fromAxis = std::sqrt(position[0] * position[0] + position[1] * position[1]);
    const double radius = std::sqrt(position[2] * position[2] + squash * squash * fromAxis * fromAxis);
    const double sin = position[2] / radius;
    const double cos = squash * fromAxis / radius;
    return std::atan2(position[2] + bulge / squash * sin * sin * sin, fromAxis - bulge * cos * cos * cos) /
           radiansPerDegree;
}

}  // namespace

std::int16_t datumShiftMode() {
    return shiftMode;
}

void setDatumShiftMode(std::int16_t mode) {
    shiftMode = mode;
}

Vector DatumShift::Frame::toWgs84(const Vector& position) const {
    const Vector turn = cross(rotation, position);
    Vector result;
    for (std::size_t i = 0; i < result.size(); ++i) result[i] = shift[i] + scale * (position[i] + turn[i]);
    return result;
}

Vector DatumShift::Frame::fromWgs84(const Vector& position) const {
    Vector result;
    for (std::size_t i = 0; i < result.size(); ++i) result[i] = (position[i] - shift[i]) / scale;
    // The exact inverse of the small-angle rotation, which is not quite orthogonal.
    const Vector turn = cross(rotation, result);
    const double along = dot(rotation, result);
    const double norm = 1 + dot(rotation, rotation);
    for (std::size_t i = 0; i < result.size(); ++i) result[i] = (result[i] - turn[i] + rotation[i] * along) / norm;
    return result;
}

DatumShift::DatumShift(const TbxlDatum& from, const TbxlDatum& to, bool sevenParameters)
    : fromMeridian_(from.primeMeridian), toMeridian_(to.primeMeridian) {
    const DatumMeaning source = meaningOf(from);
    const DatumMeaning target = meaningOf(to);
    const bool needed = !source.none && !target.none && !isSameDatum(from, to);
    if (!source.figure || (needed && !source.shiftKnown)) {
        unknownDatum_ = from.number;
    } else if (!target.figure || (needed && !target.shiftKnown)) {
        unknownDatum_ = to.number;
    } else if (needed) {
        from_ = frameOf(from, source);
        to_ = frameOf(to, target);
        const bool molodensky = !sevenParameters && from_.onlyShifted() && to_.onlyShifted();
        method_ = molodensky ? Method::Molodensky : Method::SevenParameters;
        heightOnTarget_ = dot(to_.shift, to_.shift) > dot(from_.shift, from_.shift);
    }
}

DatumShift::Frame DatumShift::frameOf(const TbxlDatum& datum, const DatumMeaning& meaning) {
    Frame frame{meaning.figure.value(), datum.shift, meaning.rotation, 1 + datum.scalePpm * 1e-6};
    for (double& angle : frame.rotation) angle *= radiansPerArcSecond;
    return frame;
}

bool DatumShift::apply(TbxlPoint& point) const {
    if (unknownDatum_) return false;
    if (method_ == Method::None) {
        point.x += fromMeridian_ - toMeridian_;
        return true;
    }
    if (!(std::abs(point.y) <= 90)) return false;
    point.x += fromMeridian_;
    const bool molodensky = method_ == Method::Molodensky && std::abs(point.y) <= highestMolodenskyLatitude;
    point = molodensky ? byMolodensky(point) : bySevenParameters(point);
    point.x -= toMeridian_;
    return isFinite(point);
}

TbxlPoint DatumShift::byMolodensky(TbxlPoint point) const {
    const Angle longitude(point.x);
    const Angle latitude(point.y);
    const Ellipsoid& figure = from_.figure;
    const double dx = from_.shift[0] - to_.shift[0];
    const double dy = from_.shift[1] - to_.shift[1];
    const double dz = from_.shift[2] - to_.shift[2];
    const double da = to_.figure.semiMajorAxis - figure.semiMajorAxis;
    const double df = to_.figure.flattening - figure.flattening;

    const double e2 = figure.eccentricitySquared();
    const double squash = 1 - figure.flattening;
    const double primeRadius = primeVerticalRadius(figure, latitude);
    const double meridianRadius = primeRadius * (1 - e2) / (1 - e2 * latitude.sin * latitude.sin);
    const double ofFigure =
        da * primeRadius * e2 / figure.semiMajorAxis + df * (meridianRadius / squash + primeRadius * squash);

    const double north = dz * latitude.cos - (dx * longitude.cos + dy * longitude.sin) * latitude.sin +
                         ofFigure * latitude.sin * latitude.cos;
    const double east = dy * longitude.cos - dx * longitude.sin;
    return {point.x + east / (primeRadius * latitude.cos) / radiansPerDegree,
            point.y + north / meridianRadius / radiansPerDegree};
}

TbxlPoint DatumShift::bySevenParameters(TbxlPoint point) const {
    const Angle longitude(point.x);
    const Angle latitude(point.y);
    const double radius = primeVerticalRadius(from_.figure, latitude);
    const auto shiftedFrom = [&](double height) {
        const double fromAxis = (radius + height) * latitude.cos;
        const double z = (radius * (1 - from_.figure.eccentricitySquared()) + height) * latitude.sin;
        return to_.fromWgs84(from_.toWgs84({fromAxis * longitude.cos, fromAxis * longitude.sin, z}));
    };
    Vector end = shiftedFrom(0);
    if (heightOnTarget_) end = shiftedFrom(-heightOf(end, to_.figure));
    const double turn =
        std::atan2(end[1] * longitude.cos - end[0] * longitude.sin, end[0] * longitude.cos + end[1] * longitude.sin);
    return {point.x + turn / radiansPerDegree, latitudeOf(end, to_.figure)};
}

}  // namespace tabrix::geo
