#pragma once

#include <string>

#include "engines/tin/points/merging.h"
#include "gridfile/format/status.h"
#include "platform/progress.h"

namespace tin {

struct AggregationSettings {
    std::string pointPath;
    MergeSettings merge;
    bool toPointFile;
    std::string metadataSource;  ///< may be empty
};

/// From a point file to a point file or table without coincident points. An empty `outputPath` receives a temporary
/// name when all went well. Returns 0 or status::cancelled; failures are thrown.
gridfile::LuErrorCode aggregatePointFile(const AggregationSettings& settings, char* outputPath,
                                         platform::Progress& progress);

}  // namespace tin
