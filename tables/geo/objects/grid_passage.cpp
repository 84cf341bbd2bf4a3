/*
 * Converts points and rectangles between a caller's coordinates and the store's integer grid.
 * Without a working system one direct step does it; with one, the first step goes to geographic
 * coordinates and also sets the datum, which the second step reads, so the two can't change
 * places.
 */
#include "tables/geo/objects/grid_passage.h"

#include <algorithm>

#include "tables/geo/systems/geographic.h"
#include "tables/geo/systems/integer_grid.h"

namespace tabrix::geo {

bool GridPassage::in(std::span<const TbxlPoint> points, IntPoint* out) const {
    if (!working_) return CoordToMapPoints(points, out, store_);
    std::array<TbxlPoint, 256> geographic;
    TbxlDatum datum;
    // Geographic points need a buffer of doubles, so they go in batches: 600 points make runs of
    // 256, 256 and 88. After a failure the earlier batches are already in `out`.
    for (std::size_t done = 0; done < points.size(); done += geographic.size()) {
        const auto run = points.subspan(done, std::min(geographic.size(), points.size() - done));
        if (!CoordToGeoPoints(run, geographic.data(), *working_, datum) ||
            !GeoToMapPoints({geographic.data(), run.size()}, out + done, store_, datum)) {
            return false;
        }
    }
    return true;
}

bool GridPassage::in(const TbxlRect& rect, IntRect& out) const {
    if (!working_) return CoordToMapRect(rect, out, store_);
    TbxlRect geographic{};
    TbxlDatum datum;
    return CoordToGeoRect(rect, geographic, *working_, datum) && GeoToMapRect(geographic, out, store_, datum);
}

bool GridPassage::out(std::span<const IntPoint> points, TbxlPoint* out) const {
    if (!working_) {
        MapToCoordPoints(points, out, store_);
        return true;
    }
    TbxlDatum datum;
    // The caller's array holds the geographic points in between, and the second step overwrites
    // them in place.
    return MapToGeoPoints(points, out, store_, datum) && GeoToCoordPoints({out, points.size()}, out, *working_, datum);
}

bool GridPassage::out(const IntRect& rect, TbxlRect& out) const {
    if (!working_) {
        MapToCoordRect(rect, out, store_);
        return true;
    }
    TbxlDatum datum;
    return MapToGeoRect(rect, out, store_, datum) && GeoToCoordRect(out, out, *working_, datum);
}

/// The corners would not tell: a slight turn already changes their order in a slender rectangle.
std::optional<GridPassage::Mirror> GridPassage::mirrorAt(TbxlRect rect) const {
    // Puts the smaller x in the west and the smaller y in the south, without which the comparison
    // below would say nothing about the axes.
    NormalizeRect(rect);
    std::array<IntPoint, 4> middles;
    if (!in(middlesOf(rect), middles.data())) return std::nullopt;
    const auto [west, east, south, north] = middles;
    // If west lands at x 900 and east at 100, x is reversed. Equal values count as not reversed.
    return Mirror{west.x > east.x, south.y > north.y};
}

}  // namespace tabrix::geo
