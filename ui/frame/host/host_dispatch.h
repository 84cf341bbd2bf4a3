#pragma once

#include <string>

#include "platform/door.h"
#include "platform/host_link.h"

/// This room speaks the host's language: whatever a form asks or tells the host has a function here.
namespace gridman LU_DOOR {

/// The line to the host, unconnected before `initDll` and after `clearDll`. Values go into its texts only through
/// `platform::hostText` and its siblings.
extern platform::HostLink HostDispatch;

/// What the host answers with the number of its main window.
inline constexpr const char* hostMainWindow = "SystemInfo(9)";

/// Runs a statement without the host's progress bars. They come back even when it fails.
void runQuietly(const std::string& statement);

/// The value of a numeric expression, with all the digits that the host has.
double evalAllDigits(const std::string& expression);

/// The host's version, times a hundred.
int hostVersion();

/// An unused file name of the host's, which ends in ".tmp".
std::string hostTempFileName();

}  // namespace gridman
