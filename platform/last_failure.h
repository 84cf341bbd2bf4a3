// What a thread's last failure said, for whoever gets only its number through a door and has to tell the user.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/file.h"

namespace platform LU_DOOR {

/// Keeps the words of a failure that goes on as a status code: the file, row or value that it speaks of.
void noteFailureText(std::uint32_t status, std::string_view text) noexcept;
/// Those words, with work files under the names of their places. Empty when the last failure had another status.
std::string failureText(std::uint32_t status);

/// Keeps the cause of a FileError, which may be caught on the way and end as a number that doesn't tell it.
void noteFileFailure(FileFailure cause) noexcept;
std::optional<FileFailure> lastFileFailure();

/// Forgets both. Call it before a piece of work, so that no older failure is taken for one of its own.
void forgetFailures() noexcept;

}  // namespace platform
