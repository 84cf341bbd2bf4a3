#include "engines/natneigh/aggregation/free_points.h"

#include "platform/parallel.h"

namespace natneigh {
namespace {

constexpr std::size_t pointsPerShare = 2048;

std::vector<geometry::IndexedPoint> numberedPlaces(const Cloud& cloud) {
    std::vector<geometry::IndexedPoint> places;
    places.reserve(cloud.size());
    for (const CloudPoint& point : cloud) places.push_back({point.place, 0, static_cast<std::uint32_t>(places.size())});
    return places;
}

}  // namespace

FreePoints::FreePoints(const Cloud& cloud, double reach)
    : cloud_(cloud), reach_(reach), states_(cloud.size(), State::Alone) {
    if (reach == 0) return;
    index_.emplace(numberedPlaces(cloud));

    // Groups must be formed one after the other, but most points are usually alone, and all cores can find that out.
    const auto points = index_->points();
    platform::parallelFor(points.size(), pointsPerShare, [&](platform::Share share) {
        geometry::Neighbours nearest;
        for (std::size_t i = share.begin; i < share.end; ++i) {
            // A search meets all points that share one place, which the index keeps side by side.
            const bool repeats = i > 0 && points[i].place == points[i - 1].place;
            if (!repeats) index_->nearestUnsorted(points[i].place, 2, reach, nearest);
            if (repeats || nearest.size() > 1) states_[points[i].number] = State::InCompany;
        }
    });
}

}  // namespace natneigh
