#pragma once

// The library's operations on coordinate systems and geometry. One that fails leaves its reason for TbxlGetLastError.
// Those marked "at any time" also work before the library is started, and leave the last error alone.

#include <cstddef>
#include <cstdint>
#include <span>

#include "platform/door.h"
#include "tables/geo/records.h"

namespace tabrix LU_DOOR {

inline constexpr std::size_t coordSysTextSize = 255;         ///< for TbxlCoordSysToText and TbxlFindProjectionName
inline constexpr std::size_t checkedCoordSysTextSize = 301;  ///< for TbxlCoordSysToTextChecked

/// Reads a clause, with or without the word CoordSys. A NonEarth clause needs its Bounds.
bool TbxlParseCoordSys(const char* text, TbxlCoordSys* out);
/// The clause with its Bounds; false and an empty text when it does not fit. At any time.
bool TbxlCoordSysToText(const TbxlCoordSys* system, char* text);
bool TbxlCoordSysToTextChecked(const TbxlCoordSys* system, char* text);
/// The system's name in the projection list file. At any time.
bool TbxlFindProjectionName(const TbxlCoordSys* system, char* name);
bool TbxlCompareCoordSys(const TbxlCoordSys* a, const TbxlCoordSys* b, bool ignoreBounds);
/// Gives a system the default bounds of its projection. At any time.
void TbxlSetDefaultBounds(TbxlCoordSys* system);

void TbxlGetDatum(int number, TbxlDatum* out);
/// Finds the number of a datum record. At any time.
bool TbxlFindDatumNumber(const TbxlDatum* datum, std::int16_t* number);
/// Gives an ellipsoid's semi-major axis, eccentricity squared and flattening.
void TbxlGetEllipsoid(int number, double parameters[3]);
/// How datums are shifted: nonzero, as at first, by seven parameters, 0 by Molodensky's formulas. At any time.
std::int16_t TbxlGetDatumShiftMode();
std::int16_t TbxlSetDatumShiftMode(std::int16_t mode);

/// Reprojects an object; `in` and `out` may be one record. Its vertices need not lie within either system's bounds.
bool TbxlTransformObject(const TbxlObject* in, const TbxlCoordSys* from, TbxlObject* out, const TbxlCoordSys* to);
/// Measures between two point objects, in a distance unit: a projected system in its plane in mode 0, in any other on
/// the sphere.
bool TbxlPointDistance(double* distance, const TbxlObject* a, const TbxlObject* b, const TbxlCoordSys* system,
                       int units, std::int16_t mode);
/// Whether two objects share a point; false also when the call fails.
bool TbxlObjectsIntersect(const TbxlObject* a, const TbxlObject* b, const TbxlCoordSys* system);

/// Whether points can be converted: 888 for a projection and 889 for a datum of unknown meaning, 644 between Earth and
/// NonEarth. Loops on several threads ask this first and then share a geo::CoordTransform.
bool CanConvert(const TbxlCoordSys& from, const TbxlCoordSys& to);
/// Converts in place, up to the first point that fails; returns how many were converted.
std::size_t TransformPoints(const TbxlCoordSys& from, const TbxlCoordSys& to, std::span<TbxlPoint> points);

}  // namespace tabrix
