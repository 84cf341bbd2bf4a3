#pragma once

#include <QString>
#include <algorithm>
#include <cmath>

#include "engines/geometry/box.h"
#include "gridfile/format/units.h"
#include "platform/door.h"
#include "platform/ui/app.h"
#include "spatial/point_file.h"

namespace gridman LU_DOOR {

/// What the header of a file of points tells about them. Defaults and limits of the fields follow from it.
struct DataExtents {
    geometry::Box box{{0, 0}, {0, 0}};
    double zmin = 0;
    double zmax = 0;
    int pointCount = 0;
    QString distanceUnit = {};
    gridfile::GridUnitCode unitOfPlaces = gridfile::GridUnitCode::Unknown;  ///< the same as a code
    QString valueUnit = {};

    static DataExtents of(const spatial::PointFileHeader& header) {
        return {.box = {{header.xmin, header.ymin}, {header.xmax, header.ymax}},
                .zmin = header.zmin,
                .zmax = header.zmax,
                .pointCount = header.pointCount,
                .distanceUnit = platform::ui::fromAnsi(header.distanceUnit),
                .unitOfPlaces = gridfile::unitOfClauseName(header.distanceUnit),
                .valueUnit = platform::ui::fromAnsi(header.valueUnits)};
    }

    double diagonal() const { return box.diagonal(); }

    /// The mean distance between neighbouring points, also of points that lie in a line or nearly so.
    double spacing() const {
        return std::max(std::sqrt(box.width() * box.height() / pointCount), diagonal() / pointCount);
    }

    /// That share of the diagonal, or half a side that is shorter than this.
    double cellSizeFor(int cellsPerDiagonal) const {
        double size = diagonal() / cellsPerDiagonal;
        for (const double side : {box.width(), box.height()}) {
            if (side > 0 && side < size) size = side / 2;
        }
        return size;
    }
};

}  // namespace gridman
