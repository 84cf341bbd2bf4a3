#pragma once

#include "gridfile/format/status.h"
#include "spatial/operation.h"

namespace contour {

/// The engine's own status codes. Their details name the places that callers know them by.
namespace failure {
constexpr gridfile::LuErrorCode noGrid = 0x2016E16E;
constexpr gridfile::LuErrorCode linesNeedContinuousGrid = 0x20174174;
constexpr gridfile::LuErrorCode linesCannotOpenGrid = 0x20323102;
constexpr gridfile::LuErrorCode linesOutOfMemory = 0x2032B105;

constexpr gridfile::LuErrorCode levelsMissGrid = 0x203B13B1;
constexpr gridfile::LuErrorCode bandsNeedContinuousGrid = 0x202D4104;
constexpr gridfile::LuErrorCode bandsCannotOpenGrid = 0x202BF102;
constexpr gridfile::LuErrorCode cannotCreateBandFile = 0x202BD102;
constexpr gridfile::LuErrorCode bandsOutOfMemory = 0x202C7105;

constexpr gridfile::LuErrorCode cannotOpenBandFile = 0x20A2A102;
constexpr gridfile::LuErrorCode noRings = 0x20A471DF;
constexpr gridfile::LuErrorCode regionsOutOfMemory = 0x20A32105;
constexpr gridfile::LuErrorCode regionTooLargeForOldHost = 0x2002814A;
constexpr gridfile::LuErrorCode regionTooLarge = 0x2002D14A;

constexpr gridfile::LuErrorCode numericClasses = 0x20A8D175;
constexpr gridfile::LuErrorCode classTextTooLong = 0x20A8E176;
constexpr gridfile::LuErrorCode areasOutOfMemory = 0x20A9F105;

constexpr gridfile::LuErrorCode reclassNeedsContinuousGrid = 0x201741DF;
constexpr gridfile::LuErrorCode reclassBadArgument = 0x2010B1DF;
constexpr gridfile::LuErrorCode reclassNoSpace = 0x201091DF;
constexpr gridfile::LuErrorCode reclassOutOfMemory = 0x201051DF;
constexpr gridfile::LuErrorCode reclassReadFailed = 0x201031DF;
constexpr gridfile::LuErrorCode reclassWriteFailed = 0x201061DF;
}  // namespace failure

using gridfile::failingAs;

inline void throwIfCancelled(bool goesOn) {
    gridfile::require(goesOn, gridfile::status::cancelled);
}

}  // namespace contour
