// Removes small spots from a classified grid.
//
// A spot is a set of cells of one class that are joined through edges or corners; null cells form spots too. One of at
// most `area` cells takes the class that is commonest along its outer outline, when that class holds more than `level`
// percent of the cells there. Null is never taken. Null spots come first, then the classes from the rarest up, and each
// sees what those before it have become.
//
// Nothing throws. A failure or a cancel leaves no file, and an older result as it was.
#pragma once

#include <cstdint>

#include "engines/analysis/classfilter/status.h"
#include "engines/estimators/grid_net.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace classfilter LU_DOOR {

using gridfile::LuErrorCode;

#pragma pack(push, 4)
struct ClassFilterParams {
    std::int32_t area;
    double level;
};
#pragma pack(pop)

/// The new grid has the input's classes. After a success `output` holds the name of its raster table, if it came with
/// an extension of three letters. The percentages run up twice: for counting, and after the text "Processing".
LuErrorCode luClassGridFilter(const gridfile::GridHeader* grid, char* output, int area, double level,
                              platform::ProgressCallback progress, platform::ProgressTextCallback progressText);

/// Returns 0 to cancel.
using StageCallback = int (*)(int percent, const char* stage);

/// The same for a grid that is not open. The callback may be null.
LuErrorCode ApplyFilter(const char* input, char* output, const ClassFilterParams* parameters, StageCallback progress);

/// Lets the user edit both numbers; after a cancel they are as they were.
void SetFilterParameters(ClassFilterParams* parameters);

/// The grid nets of this library, whose heights are class numbers.
struct NetVariant {
    using Coordinate = double;
    using Height = std::int16_t;
    using Range = std::int16_t;
    static constexpr bool nullsBeyondBounds = false;
    static constexpr bool hasFileHeader = false;
};

using T_net_head = estimators::T_net_head<NetVariant>;
using T_net_parm = estimators::T_net_parm<NetVariant>;

}  // namespace classfilter

extern template struct estimators::T_net_head<classfilter::NetVariant>;
extern template struct estimators::T_net_parm<classfilter::NetVariant>;
