#pragma once

#include <optional>

#include "engines/geometry/predicates.h"
#include "engines/geostat/support/nets.h"

namespace kriging {

/// A template grid on the nodes of a net, the southern row first. It borrows both.
class ExternalDrift {
public:
    struct Range {
        float low;
        float high;
    };

    /// The drift that these rows give; nothing without rows, or when all their cells are null.
    static std::optional<ExternalDrift> of(const float* const* rows, const geostat::T_net_head& nodes);

    Range range() const { return range_; }

    std::optional<double> atNode(int row, int column) const {
        const float value = rows_[row][column];
        return value > geostat::loadedNull ? std::optional<double>(value) : std::nullopt;
    }

    /// The drift at a place, bilinear; nothing outside the nodes or next to a null one.
    std::optional<double> at(geometry::Point2 place) const;

private:
    ExternalDrift(const float* const* rows, const geostat::T_net_head& nodes) : rows_(rows), nodes_(&nodes) {}

    const float* const* rows_;
    const geostat::T_net_head* nodes_;
    Range range_{INFINITY, -INFINITY};
};

}  // namespace kriging
