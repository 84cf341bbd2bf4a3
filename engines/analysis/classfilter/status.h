#pragma once

#include "gridfile/format/status.h"

/// The filter's own codes beside the shared ones: bare message numbers, without class and detail.
namespace classfilter::status {

using namespace gridfile::status;
using gridfile::LuErrorCode;

constexpr LuErrorCode filterCancelled = gridfile::messageNumber(cancelled);
constexpr LuErrorCode inputNotOpened = gridfile::messageNumber(cannotOpen);
constexpr LuErrorCode filterFailed = 5000;

}  // namespace classfilter::status
