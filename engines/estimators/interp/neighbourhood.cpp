/*
 * Selects the points that decide a node's value. Plane straight-line searches with a single sector
 * use a walk that is kept from node to node; all others query the index sector by sector. Both
 * ways return an empty span when a node fails the minimum count or the display radius.
 */
#include "engines/estimators/interp/neighbourhood.h"

#include <algorithm>

namespace interp {

// The index and sectors are kept by reference and must outlive this object. The radius is moved
// just below the limit so that points exactly at it don't count.
Neighbourhood::Neighbourhood(const geometry::PointIndex& index, const geometry::Sectors& sectors,
                             const SearchRule& rule)
    : index_(index), sectors_(sectors), rule_(rule), radius_(geometry::justBelow(rule.searchRadius)) {
    const bool straight = !index.metric().onSphere() && !index.metric().cityBlock;
    if (straight && sectors.count() == 1) walk_.emplace(index, rule.maxPoints, radius_);
}

Candidates Neighbourhood::at(geometry::Point2 node) {
    if (!walk_) return bySectors(node);
    const Candidates found = walk_->at(node);
    const auto isShown = [this](const geometry::Neighbour& candidate) {
        return candidate.distance <= rule_.displayRadius;
    };
    return found.size() >= rule_.minPoints && std::any_of(found.begin(), found.end(), isShown) ? found : Candidates();
}

Candidates Neighbourhood::bySectors(geometry::Point2 node) {
    // One nearest point settles the display radius before the dearer search by sectors.
    if (rule_.displayRadius < radius_) {
        index_.nearestUnsorted(node, 1, rule_.displayRadius, joined_);
        if (joined_.empty()) return {};
    }
    index_.perSector(node, sectors_, rule_.maxPoints, radius_, perSector_);
    // The display check left its point in this buffer.
    joined_.clear();
    for (const geometry::Neighbours& sector : perSector_) {
        if (sector.size() < rule_.minPoints) return {};
        joined_.insert(joined_.end(), sector.begin(), sector.end());
    }
    return joined_;
}

}  // namespace interp
