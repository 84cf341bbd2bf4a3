#include "engines/geostat/kriging/external_drift.h"

#include <algorithm>
#include <cmath>

#include "engines/estimators/setting_checks.h"

namespace kriging {

std::optional<ExternalDrift> ExternalDrift::of(const float* const* rows, const geostat::T_net_head& nodes) {
    if (!rows) return std::nullopt;
    ExternalDrift drift(rows, nodes);
    Range& range = drift.range_;
    for (int row = 0; row < nodes.ny; ++row) {
        for (const float value : std::span(rows[row], nodes.nx)) {
            if (value > geostat::loadedNull) range = {std::min(range.low, value), std::max(range.high, value)};
        }
    }
    return range.low <= range.high ? std::optional(drift) : std::nullopt;
}

std::optional<double> ExternalDrift::at(geometry::Point2 place) const {
    constexpr double rounding = 1e-9;
    const double u = (place.x - nodes_->xmin) / nodes_->dx;
    const double v = (place.y - nodes_->ymin) / nodes_->dy;
    if (!estimators::isWithin(u, -rounding, nodes_->nx - 1 + rounding)) return std::nullopt;
    if (!estimators::isWithin(v, -rounding, nodes_->ny - 1 + rounding)) return std::nullopt;

    const int column = std::min(static_cast<int>(u), nodes_->nx - 2);
    const int row = std::min(static_cast<int>(v), nodes_->ny - 2);
    const auto alongRow = [&](int own) {
        const std::optional<double> west = atNode(own, column);
        const std::optional<double> east = atNode(own, column + 1);
        return west && east ? std::optional(std::lerp(*west, *east, u - column)) : std::nullopt;
    };
    const std::optional<double> south = alongRow(row);
    const std::optional<double> north = alongRow(row + 1);
    return south && north ? std::optional(std::lerp(*south, *north, v - row)) : std::nullopt;
}

}  // namespace kriging
