#pragma once

#include <string>

#include "platform/door.h"
#include "platform/host_link.h"

/// Calls to the host for a dialog that goes on after a failure: the user sees the host's own words, or
/// "Fatal OLE Exception!" when there is no host any more, and nothing is thrown.
namespace platform {
namespace ui LU_DOOR {

void RunHostCommandReported(const HostLink& host, const std::string& statement);
/// The host's answer; the empty text after a failure.
std::string EvaluateHostExpressionReported(const HostLink& host, const std::string& expression);

}  // namespace ui
}  // namespace platform
