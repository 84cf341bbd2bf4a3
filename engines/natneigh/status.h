/*
 * Defines the engine's error codes through errorCode, which puts the first number in the low 12
 * bits and the second from bit 12 up: errorCode(0x102, 0x6A6) is 0x206A6102.
 */
#pragma once

#include <algorithm>
#include <cstdint>

#include "gridfile/format/status.h"

/// The engine's own codes beside the shared ones. Their detail tells the place, unless it is a row.
namespace natneigh::status {

using namespace gridfile::status;
using gridfile::errorCode;
using gridfile::LuErrorCode;

constexpr LuErrorCode fewerThanTwoPoints = errorCode(0x154, 0x399) | 1U << 26;  ///< of class 9
constexpr LuErrorCode cannotCreateAggFile = errorCode(0x102, 0x6A6);
constexpr LuErrorCode noMemoryToRead = errorCode(0x105, 0x391);
constexpr LuErrorCode noMemoryToAggregate = errorCode(0x105, 0x6AF);

constexpr LuErrorCode apiNotLoaded = errorCode(0x1DF, 0x270);
constexpr LuErrorCode cannotOpenProject = errorCode(0x102, 0x270);
constexpr LuErrorCode fewerThanThreePoints = errorCode(0x1DF, 0x7AD);
constexpr LuErrorCode pointsOnOneLine = errorCode(0x1DF, 0x7BF);
constexpr LuErrorCode pointWithoutNeighbour = errorCode(0x1DF, 0x7B2);
constexpr LuErrorCode noMemoryToInterpolate = errorCode(0x105, 0x781);

constexpr LuErrorCode boundaryNotRegion = errorCode(0x11D, 0x1AF);
constexpr LuErrorCode boundaryOutsidePoints = errorCode(0x147, 0x1B0);
constexpr LuErrorCode badCoordSys = errorCode(0x179);
constexpr LuErrorCode cannotCreateHullTable = errorCode(0x102, 0x7CE);

constexpr LuErrorCode unreadableBoundaryRow(std::int32_t row) {
    // The row fills the 14 bits from 12 to 25. The clamp keeps a large row out of bit 26, which
    // fewerThanTwoPoints sets: row 70,000 is given as 16,383, and a negative one as 0.
    return errorCode(0x11E, static_cast<std::uint32_t>(std::clamp(row, 0, 0x3FFF)));
}

}  // namespace natneigh::status
