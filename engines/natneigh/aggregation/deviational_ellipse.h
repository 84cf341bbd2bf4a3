#pragma once

#include "engines/geometry/ring.h"
#include "engines/natneigh/aggregation/cloud.h"

namespace natneigh {

/// The standard deviational ellipse of a group's places (Lefever, 1926).
struct DeviationalEllipse {
    static constexpr std::size_t leastMembers = 4;

    DeviationalEllipse(const Cloud& cloud, Group group);

    /// The ellipse as a ring, with a point for every degree.
    geometry::Ring outline() const;

    Point2 centre;
    double rotation;    ///< of its axes: clockwise, in radians, 0 to a right angle
    Point2 deviations;  ///< along its turned x and y axes
};

}  // namespace natneigh
