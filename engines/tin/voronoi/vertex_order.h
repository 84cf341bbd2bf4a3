#pragma once

#include <span>
#include <vector>

#include "engines/geometry/mesh/delaunay.h"

// The order in which vertices get their regions.
namespace tin {

/// The vertices by ascending value, then by number.
std::vector<geometry::Index> SortVerticesByValue(std::span<const float> values);

/// Reorders each run of equal values: first the vertex nearest to `corner`, then always the one nearest to any that
/// went before. The places lie in the normalised box, whose lower left corner that is.
void GroupEqualValues(std::span<geometry::Index> order, std::span<const float> values,
                      std::span<const geometry::Point2> places, geometry::Point2 corner);

}  // namespace tin
