#pragma once

// The records in which coordinate systems cross the library's door. They hold no pointers and keep an exact layout.

#include <array>
#include <cstddef>
#include <cstdint>

#include "tables/geo/systems/plane.h"

namespace tabrix {

inline constexpr std::int16_t nonEarthProjection = 0;
inline constexpr std::int16_t longLatProjection = 1;
inline constexpr std::int16_t lastProjection = 32;

/// A figure of the earth and its place relative to WGS 84.
struct TbxlDatum {
    std::uint8_t ellipsoid = 0;
    /// The rest of the first eight bytes is zero in a datum. A NonEarth system has no datum and keeps its units here,
    /// between marks that nothing reads.
    std::array<std::uint8_t, 3> marksBefore{};
    std::int16_t nonEarthUnits = 0;
    std::array<std::uint8_t, 2> marksAfter{};
    std::array<double, 3> shift{};     ///< metres
    std::array<double, 3> rotation{};  ///< arc seconds about x, y, z
    double scalePpm = 0;
    double primeMeridian = 0;  ///< degrees, added to the longitudes of this datum
    std::int16_t number = 0;   ///< 0-157 and 1000-1020; 999 or 9999 for a datum spelt out in a clause
    std::array<std::uint8_t, 6> unused{};

    friend bool operator==(const TbxlDatum&, const TbxlDatum&) = default;
};

/// The parameter block: all that defines a system besides its projection id and its bounds.
struct CoordSysParams {
    TbxlDatum datum;
    std::int16_t units = 0;           ///< of a projected system
    std::int16_t parameterCount = 0;  ///< only for the projections that take as many parameters as are given
    std::array<std::uint8_t, 4> unused{};
    std::array<double, 6> parameters{};  ///< in the order of the clause
    std::array<double, 6> inverseAffine{};
    std::array<double, 6> affine{};  ///< A..F: x' = A x + B y + C, y' = D x + E y + F
    std::int32_t affineFlags = 0;
    std::int16_t affineUnits = 0;
    std::int16_t supportMZ = 0;
    std::array<std::uint8_t, 8> spare{};

    bool hasAffine() const { return (affineFlags & 1) != 0; }

    friend bool operator==(const CoordSysParams&, const CoordSysParams&) = default;
};

struct TbxlCoordSys {
    std::int16_t projectionId = nonEarthProjection;
    std::array<std::uint8_t, 6> unused{};
    CoordSysParams params;
    TbxlRect bounds{};  ///< in the system's units

    friend bool operator==(const TbxlCoordSys&, const TbxlCoordSys&) = default;
};

static_assert(sizeof(TbxlDatum) == 80 && offsetof(TbxlDatum, nonEarthUnits) == 4 && offsetof(TbxlDatum, number) == 72);
static_assert(sizeof(CoordSysParams) == 248 && offsetof(CoordSysParams, parameters) == 88 &&
              offsetof(CoordSysParams, affineFlags) == 232);
static_assert(sizeof(TbxlCoordSys) == 288 && offsetof(TbxlCoordSys, bounds) == 256);

}  // namespace tabrix
