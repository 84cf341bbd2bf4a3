#pragma once

#include <cstddef>
#include <span>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// Why points cannot be converted from one system to another.
enum class Obstacle { None, UnknownProjection, UnknownDatum, EarthAndNonEarth };

/// Converts points from one system to another, in doubles. It touches no state of the library, which need not be
/// started, so any number of threads may use one transform at once.
///
///     const CoordTransform transform(from, to);
///     if (!transform.possible()) ...          // requireConversion throws the reason
///     transform.convertEach(rowOfPoints);     // give it runs, not single points
///
/// A change of datum is as good as its parameters in coordsys.def. By EPSG's account they place a point to 1 or 2 m in
/// Sweden, Britain and France, to 4 to 20 m in Australia, Puerto Rico and North America, and to some 40 m in Hawaii and
/// on Montserrat. In France they were found up to 5 m off the official grid of shifts, and 2 m as a rule.
///
/// The formulas add next to nothing. Their greatest differences from exact results, computed with thirty digits:
///
///     transverse Mercator, up to 40 degrees from its meridian   0.00001 mm
///     Lambert's conic, over France, Europe and the USA          0.00001 mm
///     seven parameters, between WGS 84 and a datum in its area  0.00003 mm
///     Molodensky's formulas in their place                      25 mm, and up to 8 m beside a pole
class CoordTransform {
public:
    /// Takes the datum-shift mode as it is now.
    CoordTransform(const CoordSysContext& from, const CoordSysContext& to);
    CoordTransform(const TbxlCoordSys& from, const TbxlCoordSys& to);

    bool possible() const { return obstacle_ == Obstacle::None; }
    Obstacle obstacle() const { return obstacle_; }
    /// The projection or datum whose meaning is unknown.
    int unknownNumber() const { return unknownNumber_; }
    /// Whether both systems are the same, so that coordinates are not touched.
    bool isIdentity() const { return identity_; }

    /// Converts in place up to the first point that fails, which stays as it is with all behind it. Returns how many
    /// were converted.
    std::size_t convert(std::span<TbxlPoint> points) const;

    /// The same with the same result, for long runs.
    std::size_t convertOnAllCores(std::span<TbxlPoint> points) const;

    /// Converts all that can be converted; the others become (NaN, NaN). Returns how many were converted.
    std::size_t convertEach(std::span<TbxlPoint> points) const;

private:
    CoordSysContext from_;
    CoordSysContext to_;
    bool identity_;
    bool sevenParameters_;
    Obstacle obstacle_ = Obstacle::None;
    int unknownNumber_ = 0;
};

/// Throws when no points can be converted: 888 with the unknown projection, 889 with the unknown datum, or 644.
void requireConversion(const CoordSysContext& from, const CoordSysContext& to);

}  // namespace geo
}  // namespace tabrix
