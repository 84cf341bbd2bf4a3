#pragma once

#include <cstddef>
#include <optional>
#include <span>
#include <vector>

#include "engines/geometry/search/nearest_walk.h"
#include "engines/geometry/search/point_index.h"

namespace interp {

using Candidates = std::span<const geometry::Neighbour>;

/// Which points a node draws on.
struct SearchRule {
    double searchRadius;    ///< only nearer points count
    double displayRadius;   ///< the nearest point must lie within it
    std::size_t minPoints;  ///< in every sector; at least 1
    std::size_t maxPoints;  ///< kept of each sector
    std::size_t sectorCount = 1;
    double orientation = 0;  ///< of the first sector, in degrees
};

/// Finds the candidates of one node after another, on one thread.
class Neighbourhood {
public:
    Neighbourhood(const geometry::PointIndex& index, const geometry::Sectors& sectors, const SearchRule& rule);

    /// A node's candidates, sector after sector; none when the node gets no value. Valid until the next call.
    Candidates at(geometry::Point2 node);

private:
    Candidates bySectors(geometry::Point2 node);

    const geometry::PointIndex& index_;
    const geometry::Sectors& sectors_;
    SearchRule rule_;
    double radius_;
    std::optional<geometry::NearestWalk> walk_;
    std::vector<geometry::Neighbours> perSector_;
    geometry::Neighbours joined_;
};

}  // namespace interp
