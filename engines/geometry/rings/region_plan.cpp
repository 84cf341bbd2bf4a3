/*
 * Sorts areas into regions and holes in one pass, which works because a parent comes before its
 * children and so is already resolved.
 */
#include "engines/geometry/rings/region_plan.h"

#include <algorithm>

namespace geometry {

RegionPlan::RegionPlan(std::span<const CellArea> areas) : drawnAs_(areas.size()) {
    for (std::uint32_t area = 0; area < areas.size(); ++area) {
        const std::uint32_t around =
            areas[area].parent == CellArea::none ? CellArea::none : drawnAs_[areas[area].parent];
        // If areas of classes 2 and 3 together ring off a piece of class 1 inside class 1, the
        // piece's parent is the outer area; it joins that and becomes neither row nor hole.
        const bool joins = around != CellArea::none && areas[around].classNumber == areas[area].classNumber;
        drawnAs_[area] = joins ? around : area;
        if (joins) continue;
        if (around != CellArea::none) holes_.emplace_back(around, area);
        if (areas[area].classNumber != 0) rows_.push_back(area);
    }
    std::sort(holes_.begin(), holes_.end());
    std::stable_sort(rows_.begin(), rows_.end(),
                     [&](std::uint32_t a, std::uint32_t b) { return areas[a].classNumber < areas[b].classNumber; });
}

std::vector<std::uint32_t> RegionPlan::ringsOf(std::uint32_t area) const {
    std::vector<std::uint32_t> rings{area};
    // No hole pair for this area sorts before (area, 0).
    auto hole = std::lower_bound(holes_.begin(), holes_.end(), std::pair(area, std::uint32_t(0)));
    for (; hole != holes_.end() && hole->first == area; ++hole) rings.push_back(hole->second);
    return rings;
}

}  // namespace geometry
