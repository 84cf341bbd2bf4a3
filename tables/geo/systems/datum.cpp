/*
 * Decides what a datum record means and when two records mean the same. Nearly all of it rests on
 * `isJudgedByNumber`, which compares a record with what the table, or the fallback in
 * `recordOfNumber`, gives for its number. Lookups, identification and `meaningOf` build on that
 * test, and comparisons by content allow for the rounding of clause text.
 */
#include "tables/geo/systems/datum.h"

#include <algorithm>
#include <cmath>

namespace tabrix::geo {
namespace {

TbxlDatum recordOfNumber(int number, const CoordSysTable& table) {
    if (const DatumEntry* entry = table.datum(number)) return entry->record;
    TbxlDatum record;
    record.ellipsoid = wgs84Ellipsoid;
    // Only a valid datum number is kept; a record for any other keeps its default number.
    if (isDatumNumber(number)) record.number = static_cast<std::int16_t>(number);
    return record;
}

bool isJudgedByNumber(const TbxlDatum& datum, const CoordSysTable& table) {
    // The comparison is exact: a record whose shift differs in the last bit is judged by content.
    return datum == recordOfNumber(datum.number, table);
}

/// Whether the record's content says less than its number.
bool hasHiddenShift(const TbxlDatum& datum) {
    const DatumEntry* entry = coordSysTable().datum(datum.number);
    return !(entry && entry->shiftKnown) && isJudgedByNumber(datum, coordSysTable());
}

// The numbers are left out on purpose, so that a spelt-out datum can match a numbered one.
bool haveEqualContent(const TbxlDatum& a, const TbxlDatum& b) {
    return a.ellipsoid == b.ellipsoid && std::ranges::equal(a.shift, b.shift, nearlyEqual) &&
           std::ranges::equal(a.rotation, b.rotation, nearlyEqual) && nearlyEqual(a.scalePpm, b.scalePpm) &&
           nearlyEqual(a.primeMeridian, b.primeMeridian);
}

}  // namespace

TbxlDatum LookupDatum(int number) {
    return recordOfNumber(number, coordSysTable());
}

std::optional<std::int16_t> IdentifyDatum(const TbxlDatum& datum) {
    if (isJudgedByNumber(datum, coordSysTable())) return datum.number;
    // The map runs in ascending order, so the lowest matching key wins. Entries of unknown shift
    // are passed over, as their content proves nothing.
    for (const auto& [number, entry] : coordSysTable().datums()) {
        if (entry.shiftKnown && haveEqualContent(datum, entry.record)) return entry.record.number;
    }
    return std::nullopt;
}

Ellipsoid LookupEllipsoid(int number) {
    // Takes 284 as 28. A number from 0 to 54 without an entry gives zeros, a higher one WGS 84.
    const auto lowByte = static_cast<std::uint8_t>(number);
    const Ellipsoid* figure = coordSysTable().ellipsoid(lowByte);
    if (!figure && lowByte > lastClauseEllipsoid) figure = coordSysTable().ellipsoid(wgs84Ellipsoid);
    return figure ? *figure : Ellipsoid{};
}

bool nearlyEqual(double a, double b) {
    constexpr double relativeTolerance = 1e-11;
    constexpr double absoluteTolerance = 1e-12;
    const double difference = std::abs(a - b);
    // The absolute limit serves values near zero, where the relative one shrinks to nothing. 1000
    // and 1000.000000005 are equal, as 5e-9 is below 1e-8; NaN equals nothing.
    return difference <= absoluteTolerance || difference <= relativeTolerance * std::min(std::abs(a), std::abs(b));
}

bool isSameDatum(const TbxlDatum& a, const TbxlDatum& b) {
    if (a == b) return true;
    // Two numbers without entries both hold WGS 84 and no shift, yet must not count as one datum.
    return haveEqualContent(a, b) && !hasHiddenShift(a) && !hasHiddenShift(b);
}

DatumMeaning meaningOf(const TbxlDatum& datum, const CoordSysTable& table) {
    const bool byNumber = isJudgedByNumber(datum, table);
    const DatumEntry* entry = table.datum(datum.number);
    const Ellipsoid* figure = table.ellipsoid(datum.ellipsoid);
    if (!figure || (byNumber && !entry)) return {};

    DatumMeaning meaning{*figure, true, datum.ellipsoid == noDatumEllipsoid, datum.rotation};
    // Here `entry` cannot be null, as the return above covers that case. The table's rotations are
    // taken as they stand; the sign rule is for spelt-out ones.
    if (byNumber) {
        meaning.shiftKnown = entry->shiftKnown;
    } else if (datum.rotation != std::array<double, 3>{}) {
        meaning.shiftKnown = table.rotationSign() != RotationSign::Refuse;
        if (table.rotationSign() == RotationSign::CoordinateFrame) {
            for (double& angle : meaning.rotation) angle = -angle;
        }
    }
    return meaning;
}

}  // namespace tabrix::geo
