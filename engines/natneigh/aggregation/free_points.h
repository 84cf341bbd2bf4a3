#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engines/geometry/search/point_index.h"
#include "engines/natneigh/aggregation/cloud.h"

namespace natneigh {

/// The points of a cloud that no group has taken yet. Any number of threads may search between two takings.
class FreePoints {
public:
    /// `reach` is the radius of `forEachNear`; with 0 no point is near another.
    FreePoints(const Cloud& cloud, double reach);

    const Cloud& cloud() const { return cloud_; }
    bool isFree(Index point) const { return states_[point] != State::Taken; }
    /// Whether there never was another point within reach.
    bool isAlone(Index point) const { return states_[point] == State::Alone; }

    void take(Group group) {
        for (const Index member : group) states_[member] = State::Taken;
    }

    /// Calls `visit(point)` for the free points within a radius, in no particular order. Needs a reach above 0.
    template <class Visit>
    void forEachWithin(Point2 place, double radius, geometry::Neighbours& scratch, Visit visit) const {
        index_->within(place, radius, scratch);
        for (const geometry::Neighbour& found : scratch) {
            const auto point = static_cast<Index>(found.point->number);
            if (isFree(point)) visit(point);
        }
    }

    /// The same for those within reach of a seed, which is left out.
    template <class Visit>
    void forEachNear(Index seed, geometry::Neighbours& scratch, Visit visit) const {
        if (isAlone(seed)) return;
        forEachWithin(cloud_[seed].place, reach_, scratch, [&](Index point) {
            if (point != seed) visit(point);
        });
    }

private:
    enum class State : std::uint8_t { Alone, InCompany, Taken };

    const Cloud& cloud_;
    double reach_;
    std::optional<geometry::PointIndex> index_;
    std::vector<State> states_;
};

}  // namespace natneigh
