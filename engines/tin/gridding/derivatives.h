#pragma once

#include <optional>

#include "engines/tin/gridding/surface.h"
#include "platform/progress.h"

namespace tin {

/// How much a triangle counts for one of its vertices: ((b - d) / b) ^ exponent, with d the distance to its centroid
/// and b the largest such distance times the factor; and more the larger it is.
struct Weighting {
    double factor;
    double exponent;
};

/// The first and second derivatives of the normalised values at a vertex, by cells.
struct Derivatives {
    geometry::Point2 slope{0, 0};
    double xx = 0;
    double xy = 0;
    double yy = 0;
};

/// For every vertex the weighted mean of its triangles' gradients, reduced where it would carry the surface far from
/// the neighbours' values; and the same mean over the gradients of those slopes. Nothing after a cancel.
std::optional<geometry::BulkVector<Derivatives>> estimateDerivatives(const Surface& surface, Weighting weighting,
                                                                     platform::Progress& progress);

}  // namespace tin
