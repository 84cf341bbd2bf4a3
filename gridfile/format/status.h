#pragma once

#include <cstdint>
#include <new>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>

#include "platform/door.h"
#include "platform/file.h"

namespace gridfile LU_DOOR {

/// The outcome of an operation: 0 for success, else class << 26 | detail << 12 | message number.
/// The message number selects a sentence of luMessages.msg.
using LuErrorCode = std::uint32_t;

constexpr std::uint32_t messageNumber(LuErrorCode code) {
    return code & 0xFFF;
}
constexpr std::uint32_t statusDetail(LuErrorCode code) {
    return (code >> 12) & 0x3FFF;
}
constexpr std::uint32_t statusClass(LuErrorCode code) {
    return code >> 26;
}

/// A code of class 8, an error. The detail is another library's own error number, or a location.
constexpr LuErrorCode errorCode(std::uint32_t message, std::uint32_t detail = 0) {
    return 8U << 26 | (detail & 0x3FFF) << 12 | messageNumber(message);
}

/// A code of class 10: a cancel, a place outside the grid, or a failure of the cell reader.
constexpr LuErrorCode noticeCode(std::uint32_t message, std::uint32_t detail = 0) {
    return 10U << 26 | (detail & 0x3FFF) << 12 | messageNumber(message);
}

/// The codes of the grid file library and those that several libraries share. Their sentences
/// stand in gridfile/messages.txt.
namespace status {

constexpr LuErrorCode ok = 0;
constexpr LuErrorCode cancelled = noticeCode(0x100);
constexpr LuErrorCode missingArgument = errorCode(0x101);
constexpr LuErrorCode cannotOpen = errorCode(0x102);
constexpr LuErrorCode readFailed = errorCode(0x103);
constexpr LuErrorCode wrongFileKind = errorCode(0x104);
constexpr LuErrorCode outOfMemory = errorCode(0x105);
constexpr LuErrorCode writeFailed = errorCode(0x106);
constexpr LuErrorCode noTemporarySpace = errorCode(0x107);
constexpr LuErrorCode noTemporaryFile = errorCode(0x108);
constexpr LuErrorCode noSpaceForGrid = errorCode(0x109);
constexpr LuErrorCode savedUnderOtherName = errorCode(0x10A);
constexpr LuErrorCode badArgument = errorCode(0x10B);
constexpr LuErrorCode seekFailed = errorCode(0x113);
constexpr LuErrorCode noDefaultColours = errorCode(0x140);
constexpr LuErrorCode gridTooLarge = errorCode(0x14F);
constexpr LuErrorCode onlyNullCells = errorCode(0x158);
constexpr LuErrorCode invalidGrid = errorCode(0x16E);
constexpr LuErrorCode versionTooOld = errorCode(0x16F);
constexpr LuErrorCode versionTooNew = errorCode(0x170);
constexpr LuErrorCode cellsNotSquare = errorCode(0x171);
constexpr LuErrorCode outsideZRange = errorCode(0x172);
constexpr LuErrorCode wrongGridType = errorCode(0x174);
constexpr LuErrorCode noSuchClass = errorCode(0x176);
constexpr LuErrorCode noHistogram = errorCode(0x177);
constexpr LuErrorCode nothingButFlatGround = noticeCode(0x181);
constexpr LuErrorCode nothingToShade = noticeCode(0x182);
constexpr LuErrorCode badCellSize = errorCode(0x183);
constexpr LuErrorCode outOfRange = errorCode(0x185);
constexpr LuErrorCode badColourProfile = errorCode(0x1C2);
constexpr LuErrorCode stepFailed = errorCode(0x1DF);
constexpr LuErrorCode outsideGrid = noticeCode(0, 0x17E);

/// A failure of the table library, with that library's own message id as the detail.
constexpr LuErrorCode tableFailure(std::uint32_t tableError) {
    return errorCode(0x191, tableError);
}

}  // namespace status

/// A failure on its way to a door, where it becomes its code. The text names the file, row or
/// value that it speaks of.
class StatusError : public std::runtime_error {
public:
    explicit StatusError(LuErrorCode code, std::string_view text = {}, std::optional<platform::FileFailure> cause = {});

    LuErrorCode code() const noexcept { return code_; }
    /// What was wrong with a file, if that is behind it.
    std::optional<platform::FileFailure> cause() const noexcept { return cause_; }

private:
    LuErrorCode code_;
    std::optional<platform::FileFailure> cause_;
};

/// The failure of a file behind an exception of the platform or of this library.
std::optional<platform::FileFailure> causeOf(const std::exception& error) noexcept;

/// Throws a status other than 0 as a StatusError: `throwIfFailed(luSetZRange(grid, 0, 1), path)`.
inline void throwIfFailed(LuErrorCode code, std::string_view text = {}) {
    if (code != status::ok) throw StatusError(code, text);
}

/// Throws `code` unless the condition holds: `require(cellSize > 0, status::badCellSize)`.
inline void require(bool condition, LuErrorCode code, std::string_view text = {}) {
    if (!condition) throw StatusError(code, text);
}

/// Throws status::missingArgument when one of the pointers that came through a door is null.
template <class... Pointees>
void requireArguments(const Pointees*... pointers) {
    require(((pointers != nullptr) && ...), status::missingArgument);
}

/// Stores a status other than 0 as the thread's last error, and returns it.
LuErrorCode reported(LuErrorCode code) noexcept;

/// The code of the exception being handled: a StatusError's own; for a platform file error
/// cannotOpen, readFailed or writeFailed; outOfMemory; else stepFailed.
LuErrorCode statusOfCurrentException() noexcept;

/// The result of `work`. A `Failure` that it throws goes on as a StatusError with the same text and with `code`; for
/// status::ok, with that of statusOfCurrentException.
///
///     failingAs(cannotReadPoints, [&] { return readPoints(path); });
///     failingAs<std::bad_alloc>(noMemoryForPoints, [&] { points.reserve(count); });
template <class Failure = std::runtime_error, class Work>
decltype(auto) failingAs(LuErrorCode code, Work&& work) {
    try {
        return work();
    } catch (const Failure& error) {
        const bool hasText = !std::is_same_v<Failure, std::bad_alloc>;
        throw StatusError(code != status::ok ? code : statusOfCurrentException(), hasText ? error.what() : "",
                          causeOf(error));
    }
}

/// `failingAs` for the failures of files, which without a `code` become cannotOpen, readFailed or writeFailed.
template <class Work>
decltype(auto) withFileStatus(Work&& work, LuErrorCode code = status::ok) {
    return failingAs<platform::FileError>(code, work);
}

/// The wrapper of every door that answers with a status. `work` returns nothing or a status. No
/// exception gets out, and a failure is also stored as the thread's last error.
///
///     LU_EXPORT LuErrorCode luSmooth(const char* path) {
///       return gridfile::guarded([&] { return smooth::run(path); });
///     }
template <class Work>
LuErrorCode guarded(Work&& work) noexcept {
    try {
        if constexpr (std::is_void_v<std::invoke_result_t<Work>>) {
            work();
            return status::ok;
        } else {
            return reported(static_cast<LuErrorCode>(work()));
        }
    } catch (...) {
        return reported(statusOfCurrentException());
    }
}

/// The wrapper of every door that answers with a pointer, count or truth value: the result of
/// `work`, or `failure` with the exception's code as the thread's last error.
template <class Work>
std::invoke_result_t<Work> guardedOr(std::invoke_result_t<Work> failure, Work&& work) noexcept {
    try {
        return work();
    } catch (...) {
        reported(statusOfCurrentException());
        return failure;
    }
}

}  // namespace gridfile
