// How a failure gets through a C door that answers with a number.
//
// A status has no room for words. So whoever turns an exception into a status (gridfile::guarded does it for all
// libraries) notes here what the exception said and which failure of a file was behind it, and a dialog that got the
// status asks for them. Both are kept for the thread's last status only. Inside a library failures are exceptions,
// which carry these themselves.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/file.h"

namespace platform LU_DOOR {

/// Keeps the words of a failure that goes on as a status, the file, row or value that it speaks of, and its cause when
/// that was a file.
void noteFailure(std::uint32_t status, std::string_view text, std::optional<FileFailure> cause = {}) noexcept;

/// Those words, with work files under the names of their places. Empty when the last failure had another status.
std::string failureText(std::uint32_t status);
/// What was wrong with a file. Nothing when it was something else, or the last failure had another status.
std::optional<FileFailure> failureCause(std::uint32_t status);

/// Call it before a piece of work, so that no older failure is taken for one of its own.
void forgetFailures() noexcept;

}  // namespace platform
