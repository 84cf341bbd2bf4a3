#pragma once

#include <cstdint>
#include <string>

#include "engines/tin/luTIN.h"
#include "platform/progress.h"

namespace tin {

/// The arguments of `luVoronoi`, checked.
struct VoronoiSettings {
    double width;
    double smoothness;  ///< degrees
    bool groupEqualValues;
    std::int16_t widthMode;
    std::int16_t areaMode;  ///< 0 makes regions, 1 areas, anything else a table without rows
    std::string tinPath;
    std::string regionTablePath;
    std::string pointTablePath;
    std::string boundaryTablePath;
    std::int32_t boundaryRow;
    RegionStyle style;

    bool hasBoundary() const { return boundaryRow > 0 && !boundaryTablePath.empty(); }
};

/// From a TIN file to regions or their areas. Returns 0 or status::cancelled; failures are thrown.
LuErrorCode RunVoronoi(const VoronoiSettings& settings, platform::Progress& progress);

}  // namespace tin
