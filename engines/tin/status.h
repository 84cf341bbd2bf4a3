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

/// Codes that name a point or a row; both count from 1.
constexpr LuErrorCode coincidentPoint(std::uint64_t number) {
    return gridfile::noticeCode(0x11C, cappedDetail(number));
}
constexpr LuErrorCode unreadableRow(std::uint64_t row) {
    return errorCode(0x119, cappedDetail(row));
}

constexpr LuErrorCode noPoints = errorCode(0x11B);
constexpr LuErrorCode tooFewPoints = errorCode(0x154, 0x148) | 1U << 26;  ///< of class 9
constexpr LuErrorCode noTriangleFormed = 0x145;                           ///< without a class
constexpr LuErrorCode noTriangleInFile = errorCode(0x15D);
constexpr LuErrorCode cannotCreateTin = errorCode(0x102, 0x12D);
constexpr LuErrorCode areaColumnNotFloat = errorCode(0x11A);
constexpr LuErrorCode boundaryNotOnePolygon = errorCode(0x11D, 0x1AF);
constexpr LuErrorCode boundaryWithoutPoints = errorCode(0x146, 0x1B1);
constexpr LuErrorCode boundaryTooLong = errorCode(0x14A, 0x1B0);

constexpr LuErrorCode noMemoryToMerge = errorCode(0x105, 0x137);
constexpr LuErrorCode noMemoryToTriangulate = errorCode(0x105, 0x13D);
constexpr LuErrorCode noMemoryForPlanes = errorCode(0x105, 0x201);
constexpr LuErrorCode noMemoryForSlopes = errorCode(0x105, 0x26C);
constexpr LuErrorCode noMemoryForPatches = errorCode(0x105, 0x267);
constexpr LuErrorCode noMemoryForRegions = errorCode(0x105, 0x1A0);

/// The linear solution, Akima's and the regions fail to read a network under codes of their own.
namespace linear {
constexpr LuErrorCode cannotOpenTin = errorCode(0x102, 0x1F5);
constexpr LuErrorCode damagedTin = errorCode(0x104, 0x1F4);
constexpr LuErrorCode noMemoryForVertices = errorCode(0x105, 0x1FF);
constexpr LuErrorCode noMemoryForTriangles = errorCode(0x105, 0x200);
constexpr LuErrorCode cannotCreateGeometry = errorCode(0x102, 0x1F6);
constexpr LuErrorCode cannotCreateData = errorCode(0x102, 0x1F7);
}  // namespace linear

namespace akima {
constexpr LuErrorCode cannotOpenTin = errorCode(0x102, 0x259);
constexpr LuErrorCode damagedTin = errorCode(0x104, 0x26F);
constexpr LuErrorCode noMemoryForVertices = errorCode(0x105, 0x263);
constexpr LuErrorCode noMemoryForTriangles = errorCode(0x105, 0x264);
constexpr LuErrorCode cannotCreateGeometry = errorCode(0x102, 0x25A);
constexpr LuErrorCode cannotCreateData = errorCode(0x102, 0x25B);
}  // namespace akima

namespace regions {
constexpr LuErrorCode cannotOpenTin = errorCode(0x102, 0x191);
constexpr LuErrorCode damagedTin = errorCode(0x104, 0x190);
constexpr LuErrorCode noMemoryForVertices = errorCode(0x105, 0x19A);
constexpr LuErrorCode noMemoryForTriangles = errorCode(0x105, 0x19B);
}  // namespace regions

}  // namespace status

}  // namespace tin
