#pragma once

#include <cstdint>
#include <string>

#include "gridfile/format/status.h"
#include "platform/progress.h"

namespace tin {

struct TriangulationSettings {
    std::string pointPath;
    std::string tinPath;
    double maxSide;
    double coincidentDistance;
    std::uint32_t method;
};

/// From a point file to a TIN file. Returns 0 or status::cancelled; failures are thrown.
gridfile::LuErrorCode triangulatePointFile(const TriangulationSettings& settings, platform::Progress& progress);

}  // namespace tin
