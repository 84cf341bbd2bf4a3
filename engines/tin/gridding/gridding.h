#pragma once

#include <optional>
#include <string>

#include "engines/tin/gridding/derivatives.h"
#include "gridfile/format/status.h"
#include "platform/progress.h"

namespace tin {

struct GriddingSettings {
    std::string tinPath;
    std::string gridPath;
    double cellSize;
    std::optional<std::string> interchangePath;
    std::optional<Weighting> weighting;  ///< With it the surface is of the fifth order, without it linear.
};

/// From a TIN file to a grid. Returns 0 or status::cancelled; failures are thrown.
gridfile::LuErrorCode gridTinFile(const GriddingSettings& settings, platform::Progress& progress);

}  // namespace tin
