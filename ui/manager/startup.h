#pragma once

#include <cstdint>

#include "platform/automation.h"
#include "platform/door.h"

/// The start and the end of the system inside its host. Each tells the user of its failures and throws nothing.
namespace gridman LU_DOOR {

constexpr std::int32_t startSucceeded = 0;
constexpr std::int32_t startFailed = 10;

/// Connects to `host`, or to the running host when that is null, loads the libraries and makes the standing windows.
/// A system that is started already is ended first. Without `haveHost` nothing is started.
std::int32_t initDll(bool haveHost, platform::Dispatch* host) noexcept;
/// Ends the system. It may be called at any time, also twice.
void clearDll() noexcept;

/// The same for the host's second component, which has no title, help or tool pad of its own.
std::int32_t initFenView(platform::Dispatch* host) noexcept;
void clearFenView() noexcept;

}  // namespace gridman
