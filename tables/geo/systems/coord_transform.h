#pragma once

#include <cstddef>
#include <span>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_context.h"

namespace tabrix LU_DOOR {
namespace geo {

/// Why points cannot be converted from one system to another.
enum class Obstacle { None, UnknownProjection, UnknownDatum, EarthAndNonEarth };

/// Converts points from one system to another, in doubles. It touches no state of the library, needs no started
/// library and pushes no errors: any number of threads may use one transform at once.
///
///     const CoordTransform transform(from, to);
///     if (!transform.possible()) ...          // CanConvert leaves the reason as the last error
///     transform.convertEach(rowOfPoints);     // give it runs, not single points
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

/// Whether points can be converted; if not, pushes the unknown projection (888), the unknown datum (889), or 644.
bool CanConvert(const CoordSysContext& from, const CoordSysContext& to);

}  // namespace geo
}  // namespace tabrix
