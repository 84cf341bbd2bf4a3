#pragma once

#include "gridfile/format/status.h"

/// The library's own codes beside the shared ones.
namespace demograph::status {

using namespace gridfile::status;
using gridfile::errorCode;
using gridfile::LuErrorCode;

constexpr LuErrorCode cancelled = errorCode(0x100);  ///< an error here, where others report a notice
constexpr LuErrorCode fieldMissing = errorCode(0x118);
constexpr LuErrorCode nothingInExtent = errorCode(0x15F);
constexpr LuErrorCode ERR_LATLONG = errorCode(0x188);
constexpr LuErrorCode ERR_COORDSYS_MISMATCH = errorCode(0x189);
constexpr LuErrorCode sumTooLarge = errorCode(0x18A);

}  // namespace demograph::status
