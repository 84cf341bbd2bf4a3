// The ways of dividing a cloud into groups. Each hands every point to `sink` exactly once, those that stay single as
// groups of one, and returns false after a cancel. With a distance of 0 all points stay single.
#pragma once

#include <functional>

#include "engines/natneigh/aggregation/cloud.h"
#include "platform/progress.h"

namespace natneigh {

using GroupSink = std::function<void(Group)>;

/// Squares of one side, counted from a corner of the bucket grid.
struct Squares {
    Point2 origin;
    double side;

    /// The south-west corner of the square that holds a place.
    Point2 cornerOf(Point2 place) const;
};

/// These three take the points as seeds in their order, and report over the present stage.
bool groupCoincident(const Cloud& cloud, double distance, const GroupSink& sink, platform::Progress& progress);
bool groupByStepping(const Cloud& cloud, double distance, const GroupSink& sink, platform::Progress& progress);
bool groupBySquares(const Cloud& cloud, const Squares& squares, const GroupSink& sink, platform::Progress& progress);

struct DensitySettings {
    double distance;
    double exponent;
    double scale;  ///< of the frame in which densities are measured
    double fromPercent;
    double toPercent;
};

/// The seed is always the point with the densest group, the first of equals. Single points come last.
bool groupByDensity(const Cloud& cloud, const DensitySettings& settings, const GroupSink& sink,
                    platform::Progress& progress);

}  // namespace natneigh
