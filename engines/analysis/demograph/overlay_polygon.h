#pragma once

#include <initializer_list>
#include <span>
#include <vector>

#include "engines/geometry/ring.h"
#include "tables/row_writer.h"

namespace demograph {

/// An outer ring of a region with all the rings inside it: lakes, their islands and so on.
struct OverlayPolygon {
    std::vector<geometry::Ring> rings;  ///< The outer one first
    double netArea = 0;
    /// The part of its region's value that falls to it, 0 to 1.
    double share = 0;
    /// 4π × area / perimeter² of the outer ring: 1 for a circle, near 0 for a sliver.
    double compactness = 0;
};

/// The polygons of a region, the largest outer ring first. Their shares follow their areas and add up to 1.
std::vector<OverlayPolygon> polygonsOf(std::vector<geometry::Ring> rings);

/// Appends a row with a region, whose centre is the mean of its points.
void addRegionRow(tabrix::RowWriter& table, std::initializer_list<tabrix::Cell> cells,
                  std::span<const geometry::Ring> rings, std::uint32_t fillColour);

}  // namespace demograph
