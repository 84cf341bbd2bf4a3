#pragma once

#include "engines/natneigh/agg_point_file.h"
#include "engines/natneigh/gridding/diagram.h"
#include "platform/progress.h"

namespace natneigh {

/// For each point with a value, its change along x and along y.
using Gradients = geometry::BulkVector<Point2>;

/// A weighted mean of the slopes of the triangles around each point. Where overshoot is restricted it is then scaled
/// down until it passes no neighbour's value within the point's cell. False after a cancel.
bool estimateGradients(const Diagram& diagram, const NatNeighParameterBlock& settings, Gradients& gradients,
                       platform::Progress& progress);

}  // namespace natneigh
