// The frame of the library's operations: their status codes, and what every one does with its arguments.
#pragma once

#include <string>
#include <string_view>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/status.h"
#include "platform/path.h"
#include "platform/progress.h"
#include "spatial/vkSpatial.h"
#include "tables/table_error.h"

namespace spatial {

using gridfile::require;
using gridfile::StatusError;
using platform::Progress;

namespace status {

using namespace gridfile::status;
using gridfile::errorCode;

constexpr LuErrorCode viewshedNeedsHeights = errorCode(0x051);
constexpr LuErrorCode tooFewNodes = errorCode(0x101);
constexpr LuErrorCode noSuchColumn = errorCode(0x119);
constexpr LuErrorCode columnNotNumeric = errorCode(0x11A);
constexpr LuErrorCode noPoints = errorCode(0x11B);
constexpr LuErrorCode badQueryLogic = errorCode(0x157);
constexpr LuErrorCode noRegion = errorCode(0x15A);
constexpr LuErrorCode numbersTooLong = errorCode(0x15B);
constexpr LuErrorCode noLine = errorCode(0x15C);
constexpr LuErrorCode badCoordSys = errorCode(0x179);
constexpr LuErrorCode noGridManager = errorCode(0x187);
constexpr LuErrorCode coordSysDiffer = errorCode(0x189);
constexpr LuErrorCode formatImpossible = errorCode(0x1C3);
constexpr LuErrorCode zUnitsDiffer = errorCode(0x396);

constexpr LuErrorCode noDistanceUnit(std::uint32_t unitCode) {
    return gridfile::noticeCode(0x186, unitCode);
}

// Callers compare these numbers as they are, without a class.
constexpr LuErrorCode plainFieldNotReplaced = 11;
constexpr LuErrorCode plainCancelled = 256;
constexpr LuErrorCode plainFieldMissing = 280;
constexpr LuErrorCode plainRowWithoutPoint = 286;
constexpr LuErrorCode plainNotContinuous = 373;
constexpr LuErrorCode plainStartRefused = 401;
constexpr LuErrorCode plainCoordSysDiffer = 781;
constexpr LuErrorCode plainBadLogarithm = 783;
constexpr LuErrorCode plainReprojectionTooLarge = 4300;

}  // namespace status

/// gridfile::guarded for work that may also fail in the table library.
template <class Work>
LuErrorCode runOperation(Work&& work) noexcept {
    return gridfile::guarded([&] {
        try {
            return work();
        } catch (const tabrix::TableError& error) {
            throw StatusError(error.status(), error.subject(), error.fileFailure());
        }
    });
}

/// The same for an operation that has a code of its own for a lack of memory.
template <class Work>
LuErrorCode runOperation(LuErrorCode outOfMemory, Work&& work) noexcept {
    return runOperation([&] { return gridfile::failingAs<std::bad_alloc>(outOfMemory, work); });
}

/// For work within one step of `outer`: it keeps the Cancel button alive and leaves the percentage alone.
inline Progress heartbeatOf(Progress& outer) {
    return Progress::calling([&outer](int /*percent*/) { return outer.keepAlive(); });
}

/// What a caller's pointer refers to.
template <class Argument>
Argument& given(Argument* argument) {
    if (argument == nullptr) throw StatusError(status::missingArgument);
    return *argument;
}

template <class Grid>
Grid& validGrid(Grid* grid) {
    if (grid == nullptr || gridfile::luValidateGrid(grid) == 0) throw StatusError(status::invalidGrid);
    return *grid;
}

/// Throws unless the grid is valid (status::invalidGrid) and continuous (`status`).
inline void requireContinuous(GridHeader* grid, LuErrorCode status) {
    if (!validGrid(grid).isContinuous()) throw StatusError(status, grid->gridPath);
}

/// A caller's text; null is empty.
inline std::string textOf(const char* text) {
    return text != nullptr ? text : "";
}

/// The table that a caller's path stands for, whatever its extension.
inline std::string tablePathOf(const char* path) {
    const std::string name = textOf(path);
    require(!platform::fileNameOf(name).empty(), status::cannotOpen, "a table needs a name");
    return platform::hasExtension(name, ".tab") ? name : platform::replaceExtension(name, ".tab");
}

}  // namespace spatial
