#pragma once

#include <array>
#include <string>

#include "gridfile/format/status.h"
#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/progress.h"

namespace gridman LU_DOOR {

/// What the values of an older grid can be declared to be.
inline constexpr std::array conversionUnits{
    gridfile::GridUnitCode::UserDefined, gridfile::GridUnitCode::Metres,  gridfile::GridUnitCode::Centimetres,
    gridfile::GridUnitCode::Millimetres, gridfile::GridUnitCode::Feet,    gridfile::GridUnitCode::Inches,
    gridfile::GridUnitCode::Yards,       gridfile::GridUnitCode::Degrees,
};

/// Writes a continuous grid file from before version 2.0 as a new grid with its raster table. Such a file has the same
/// header and 16-bit cells, but neither colours nor a unit: `unitChoice` is a place in `conversionUnits`, and any other
/// number answers `status::stepFailed`. The input is never changed, and a failure or cancel leaves no file.
gridfile::LuErrorCode ConvertGridToVersion2(const std::string& input, const std::string& outputTable, int unitChoice,
                                            platform::ProgressCallback callback) noexcept;

}  // namespace gridman
