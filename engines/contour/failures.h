#pragma once

#include <new>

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

/// The wrapper of an operation that has its own code for a lack of memory.
template <class Work>
gridfile::LuErrorCode guarded(gridfile::LuErrorCode outOfMemory, Work work) noexcept {
    return spatial::runOperation([&] {
        try {
            return work();
        } catch (const std::bad_alloc&) {
            throw gridfile::StatusError(outOfMemory);
        }
    });
}

/// The result of `step`; whatever it throws becomes `code`, with the same text.
template <class Step>
auto failingAs(gridfile::LuErrorCode code, Step step) {
    try {
        return step();
    } catch (const std::runtime_error& error) {
        throw gridfile::StatusError(code, error.what());
    }
}

inline void throwIfCancelled(bool goesOn) {
    gridfile::require(goesOn, gridfile::status::cancelled);
}

}  // namespace contour
