#pragma once

#include <algorithm>
#include <cstdint>

#include "gridfile/format/status.h"

namespace tin {

using gridfile::failingAs;
using gridfile::LuErrorCode;

/// The engine's own codes beside the shared ones. Their detail is a number of a point or row, or tells the place.
namespace status {

using namespace gridfile::status;
using gridfile::errorCode;

constexpr std::uint32_t cappedDetail(std::uint64_t number) {
    return static_cast<std::uint32_t>(std::min<std::uint64_t>(number, 0x3FFF));
}
constexpr LuErrorCode at(std::uint32_t place, LuErrorCode code) {
    return code | place << 12;
}

/// Codes that name a point or a row; both count from 1.
constexpr LuErrorCode coincidentPoint(std::uint64_t number) {
    return gridfile::noticeCode(0x11C, cappedDetail(number));
}
constexpr LuErrorCode unreadableRow(std::uint64_t row) {
    return errorCode(0x119, cappedDetail(row));
}

constexpr LuErrorCode noPoints = errorCode(0x11B);
constexpr LuErrorCode tooFewPoints = 0x24148154;
constexpr LuErrorCode noTriangleFormed = 0x145;  ///< without a class
constexpr LuErrorCode noTriangleInFile = errorCode(0x15D);
constexpr LuErrorCode cannotCreateTin = at(0x12D, cannotOpen);
constexpr LuErrorCode areaColumnNotFloat = errorCode(0x11A);
constexpr LuErrorCode boundaryNotOnePolygon = errorCode(0x11D, 0x1AF);
constexpr LuErrorCode boundaryTooLong = errorCode(0x14A, 0x1B0);

constexpr LuErrorCode noMemoryToMerge = at(0x137, outOfMemory);
constexpr LuErrorCode noMemoryToTriangulate = at(0x13D, outOfMemory);
constexpr LuErrorCode noMemoryForPlanes = at(0x201, outOfMemory);
constexpr LuErrorCode noMemoryForSlopes = at(0x26C, outOfMemory);
constexpr LuErrorCode noMemoryForPatches = at(0x267, outOfMemory);
constexpr LuErrorCode noMemoryForRegions = at(0x1A0, outOfMemory);

}  // namespace status

}  // namespace tin
