#pragma once

#include "gridfile/format/status.h"
#include "spatial/operation.h"

namespace contour {

using gridfile::failingAs;

/// The engine's own codes beside the shared ones. Their details name the places that callers know them by.
namespace status {

using namespace gridfile::status;
using gridfile::errorCode;
using gridfile::LuErrorCode;

constexpr LuErrorCode noGrid = errorCode(0x16E, 0x16E);
constexpr LuErrorCode linesNeedContinuousGrid = errorCode(0x174, 0x174);
constexpr LuErrorCode linesCannotOpenGrid = errorCode(0x102, 0x323);
constexpr LuErrorCode linesOutOfMemory = errorCode(0x105, 0x32B);

constexpr LuErrorCode levelsMissGrid = errorCode(0x3B1, 0x3B1);
constexpr LuErrorCode bandsNeedContinuousGrid = errorCode(0x104, 0x2D4);
constexpr LuErrorCode bandsCannotOpenGrid = errorCode(0x102, 0x2BF);
constexpr LuErrorCode cannotCreateBandFile = errorCode(0x102, 0x2BD);
constexpr LuErrorCode bandsOutOfMemory = errorCode(0x105, 0x2C7);

constexpr LuErrorCode cannotOpenBandFile = errorCode(0x102, 0xA2A);
constexpr LuErrorCode noRings = errorCode(0x1DF, 0xA47);
constexpr LuErrorCode regionsOutOfMemory = errorCode(0x105, 0xA32);
constexpr LuErrorCode regionTooLargeForOldHost = errorCode(0x14A, 0x28);
constexpr LuErrorCode regionTooLarge = errorCode(0x14A, 0x2D);

constexpr LuErrorCode numericClasses = errorCode(0x175, 0xA8D);
constexpr LuErrorCode classTextTooLong = errorCode(0x176, 0xA8E);
constexpr LuErrorCode areasOutOfMemory = errorCode(0x105, 0xA9F);

constexpr LuErrorCode reclassNeedsContinuousGrid = errorCode(0x1DF, 0x174);
constexpr LuErrorCode reclassBadArgument = errorCode(0x1DF, 0x10B);
constexpr LuErrorCode reclassNoSpace = errorCode(0x1DF, 0x109);
constexpr LuErrorCode reclassOutOfMemory = errorCode(0x1DF, 0x105);
constexpr LuErrorCode reclassReadFailed = errorCode(0x1DF, 0x103);
constexpr LuErrorCode reclassWriteFailed = errorCode(0x1DF, 0x106);

/// How the conversion to a continuous grid reports a cancel.
constexpr LuErrorCode plainCancel = gridfile::messageNumber(cancelled);

}  // namespace status

inline void throwIfCancelled(bool goesOn) {
    gridfile::require(goesOn, status::cancelled);
}

}  // namespace contour
