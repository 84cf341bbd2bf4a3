#pragma once

#include <string>

#include "gridfile/format/units.h"
#include "spatial/point_file.h"

namespace estimators {

/// What the values of a new grid are counted in.
struct ValueUnits {
    gridfile::GridUnitCode kind = gridfile::GridUnitCode::UserDefined;
    std::string name{};

    /// Those of the points' values.
    static ValueUnits of(const spatial::PointFileHeader& points) {
        return {gridfile::GridUnitCode{points.valueKind}, points.valueUnits};
    }
};

}  // namespace estimators
