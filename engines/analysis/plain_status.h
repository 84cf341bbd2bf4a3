// The frame of operations that answer with a bare message number instead of a full status.
#pragma once

#include "gridfile/format/status.h"
#include "platform/last_failure.h"
#include "spatial/operation.h"

namespace analysis {

using gridfile::LuErrorCode;
using gridfile::require;

/// Runs an operation and answers with its bare number. A table's failure keeps its full status, which tells the cause.
template <class Work>
LuErrorCode plainStatusOf(Work&& work) noexcept {
    const LuErrorCode code = spatial::runOperation(work);
    const bool isOfTable = gridfile::messageNumber(code) == gridfile::messageNumber(gridfile::status::tableFailure(0));
    if (code == gridfile::status::ok || isOfTable) return code;
    platform::noteFailure(gridfile::messageNumber(code), platform::failureText(code), platform::failureCause(code));
    return gridfile::reported(gridfile::messageNumber(code));
}

/// Takes the answer of a report, and throws the status of a cancel when that is false.
inline void stopUnless(bool goesOn) {
    require(goesOn, gridfile::status::cancelled);
}

}  // namespace analysis
