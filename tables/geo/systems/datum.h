#pragma once

// A datum record is judged by its number when it is the table's record of that number, else by its content. So a
// number of unknown meaning stays unknown, although its record holds the figure of WGS 84 and no shift.

#include <cstdint>
#include <optional>

#include "platform/door.h"
#include "tables/geo/systems/coordsys_table.h"

namespace tabrix LU_DOOR {
namespace geo {

inline constexpr std::uint8_t wgs84Ellipsoid = 28;
inline constexpr std::uint8_t noDatumEllipsoid = 29;
inline constexpr int lastClauseEllipsoid = 54;

inline constexpr int lastBuiltInDatum = 157;
inline constexpr int firstExtendedDatum = 1000;
inline constexpr int lastExtendedDatum = 1020;
/// In a clause these are followed by an ellipsoid and a shift, the latter also by rotations, scale and meridian.
inline constexpr std::int16_t shiftedDatum = 999;
inline constexpr std::int16_t rotatedDatum = 9999;

constexpr bool isDatumNumber(int number) {
    return (number >= 0 && number <= lastBuiltInDatum) || (number >= firstExtendedDatum && number <= lastExtendedDatum);
}

TbxlDatum LookupDatum(int number);
/// The record's own number when it is that number's record, else the first known datum with its figure and shift.
std::optional<std::int16_t> IdentifyDatum(const TbxlDatum& datum);
/// An ellipsoid by the low byte of its number. All zero for one of unknown meaning; WGS 84 for what is no number.
Ellipsoid LookupEllipsoid(int number);

/// Whether two numbers are equal to the twelve digits that a clause keeps.
bool nearlyEqual(double a, double b);
bool isSameDatum(const TbxlDatum& a, const TbxlDatum& b);

/// What is known of a datum.
struct DatumMeaning {
    std::optional<Ellipsoid> figure;
    bool shiftKnown = false;
    bool none = false;                 ///< coordinates are never shifted
    std::array<double, 3> rotation{};  ///< arc seconds, as turns of the position vector
};

DatumMeaning meaningOf(const TbxlDatum& datum, const CoordSysTable& table = coordSysTable());

}  // namespace geo
}  // namespace tabrix
