#pragma once

#include <optional>
#include <string>

#include "engines/estimators/interp/neighbourhood.h"
#include "engines/estimators/interp/node_rules.h"
#include "engines/estimators/node_layout.h"
#include "engines/estimators/source_points.h"
#include "engines/estimators/value_units.h"
#include "platform/progress.h"
#include "spatial/grid_history.h"

namespace interp {

/// All that tells one run from another.
struct InterpSettings {
    std::string outputPath;
    estimators::NodeLayout layout;
    geometry::Metric metric{};
    SearchRule search;
    NodeRule rule;
    std::optional<estimators::ValueUnits> units{};  ///< none: those of the point file
    spatial::GridHistory notes{};
    platform::ProgressCallback progress;
};

/// Estimates every node on all cores and writes the grid. Throws StatusError, for a cancel too.
void RunInterpolation(const InterpSettings& settings, estimators::SourcePoints source);

}  // namespace interp
