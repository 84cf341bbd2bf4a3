#include "engines/estimators/kernel/adaptive_bandwidth.h"

#include <algorithm>
#include <cmath>

#include "gridfile/format/cell_interpolation.h"

namespace kernel {
namespace {

/// 0 where fewer than three corners of the cell have a value. Beyond the last nodes their heights hold.
double densityAt(const T_net_parm& pilot, geometry::Point2 place) {
    const double u = std::clamp((place.x - pilot.xmin) / pilot.dx, 0.0, 1.0 * pilot.nx - 1);
    const double v = std::clamp((place.y - pilot.ymin) / pilot.dy, 0.0, 1.0 * pilot.ny - 1);
    const int column = static_cast<int>(u);
    const int row = static_cast<int>(v);

    int validCorners = 0;
    const auto corner = [&](int east, int north) {
        const float height = pilot.heights[std::min(row + north, pilot.ny - 1)][std::min(column + east, pilot.nx - 1)];
        const bool valid = height != pilot.nullValue;
        validCorners += valid ? 1 : 0;
        return gridfile::CellNode{double(east), double(north), height, valid};
    };
    gridfile::CellNode point{u - column, v - row};
    gridfile::InterpolateCellValue(point, corner(0, 1), corner(1, 1), corner(0, 0), corner(1, 0));
    return validCorners >= 3 && point.valid ? point.z : 0;
}

}  // namespace

AdaptiveBandwidth::AdaptiveBandwidth(std::span<const geometry::IndexedPoint> points, const T_net_parm& pilot,
                                     double exponent)
    : exponent_(exponent), pilots_(points.size()) {
    for (const geometry::IndexedPoint& point : points) {
        const double density = densityAt(pilot, point.place);
        // Rounded as in levelOf: an only neighbour lies on the rim of its kernel, and needs a factor of exactly 1.
        if (density > 0) pilots_[point.number] = {std::log(density), std::exp(exponent * std::log(density))};
    }
}

double AdaptiveBandwidth::levelOf(std::span<const geometry::Neighbour> neighbours) const {
    double sum = 0;
    int count = 0;
    for (const geometry::Neighbour& neighbour : neighbours) {
        const Pilot& pilot = pilots_[neighbour.point->number];
        sum += pilot.logDensity;
        count += pilot.ownLevel > 0 ? 1 : 0;
    }
    return count > 0 ? std::exp(exponent_ * sum / count) : 1;
}

}  // namespace kernel
