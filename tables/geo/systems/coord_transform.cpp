/*
 * Converts points between two coordinate systems: from the source to geographic coordinates,
 * through the datum shift, then into the target. The constructor finds out once whether a way
 * exists and keeps the obstacle, which `requireConversion` turns into an error. `convert` and
 * `convertOnAllCores` stop at the first point that fails and leave it and those behind it
 * unchanged, while `convertEach` goes on and marks failures with NaN.
 */
#include "tables/geo/systems/coord_transform.h"

#include <algorithm>
#include <limits>
#include <string>
#include <vector>

#include "platform/parallel.h"
#include "tables/geo/systems/datum_shift.h"
#include "tables/geo/systems/geo_errors.h"
#include "tables/geo/systems/geographic.h"
#include "tables/geo/systems/projection.h"

namespace tabrix::geo {
namespace {

/// The whole way of a point, made ready on the thread that converts.
class Route {
public:
    Route(const CoordSysContext& from, const CoordSysContext& to, bool sevenParameters)
        : from_(from), shift_(geographicDatum(from), geographicDatum(to), sevenParameters), to_(to) {}

    /// Leaves the point as it is when it fails.
    bool convert(TbxlPoint& point) const {
        TbxlPoint moved = point;
        if (!from_.toGeographic(moved) || !shift_.apply(moved) || !to_.fromGeographic(moved)) return false;
        point = moved;
        return true;
    }

private:
    Projector from_;
    DatumShift shift_;
    Projector to_;
};

}  // namespace

// The shift mode is taken once, so every route of this transform uses the same one. Obstacles are
// tried in order, and only the first is kept; if both projections are unknown, the number of the
// source is told.
CoordTransform::CoordTransform(const CoordSysContext& from, const CoordSysContext& to)
    : from_(from), to_(to), identity_(IsSameCoordSys(from, to)), sevenParameters_(datumShiftMode() != 0) {
    // Equal systems need no way, so they pass even with a projection or datum that is unknown.
    if (identity_) return;
    if ((from.projectionId == nonEarthProjection) != (to.projectionId == nonEarthProjection)) {
        obstacle_ = Obstacle::EarthAndNonEarth;
    } else if (!isProjectionKnown(from.projectionId) || !isProjectionKnown(to.projectionId)) {
        obstacle_ = Obstacle::UnknownProjection;
        unknownNumber_ = isProjectionKnown(from.projectionId) ? to.projectionId : from.projectionId;
    } else if (const auto datum = DatumShift(geographicDatum(from), geographicDatum(to), true).unknownDatum()) {
        obstacle_ = Obstacle::UnknownDatum;
        unknownNumber_ = *datum;
    }
}

CoordTransform::CoordTransform(const TbxlCoordSys& from, const TbxlCoordSys& to)
    : CoordTransform(contextOf(from), contextOf(to)) {}

std::size_t CoordTransform::convert(std::span<TbxlPoint> points) const {
    if (identity_) return points.size();
    if (!possible()) return 0;
    const Route route(from_, to_, sevenParameters_);
    std::size_t count = 0;
    while (count < points.size() && route.convert(points[count])) ++count;
    return count;
}

std::size_t CoordTransform::convertOnAllCores(std::span<TbxlPoint> points) const {
    constexpr std::size_t shareSize = 2048;
    constexpr std::size_t batchSize = 128 * shareSize;
    // Up to 4096 points, two shares, are converted on the calling thread.
    if (identity_ || points.size() <= 2 * shareSize) return convert(points);

    // A batch is converted aside, since the points behind a failure must stay as they are.
    std::vector<TbxlPoint> batch;
    // Batches of 262144 points bound the extra memory: 600000 points make two full ones and one of
    // 75712. Only finished points go back to the caller before the next batch starts.
    for (std::size_t done = 0; done < points.size(); done += batch.size()) {
        const auto source = points.subspan(done, std::min(batchSize, points.size() - done));
        batch.assign(source.begin(), source.end());
        platform::parallelFor(batch.size(), shareSize, [&](platform::Share share) {
            // Each share builds a route of its own in `convertEach` and writes only its own part
            // of the batch.
            convertEach(std::span(batch).subspan(share.begin, share.end - share.begin));
        });
        const auto failure = std::ranges::find_if_not(batch, isFinite);
        std::copy(batch.begin(), failure, source.begin());
        // NaN marks the first failure. If it is at index 10 of the second batch, the result is
        // 262144 + 10 = 262154, and the caller's points from there on are untouched. Without a
        // possible way the first point fails, which gives 0.
        if (failure != batch.end()) return done + (failure - batch.begin());
    }
    return points.size();
}

std::size_t CoordTransform::convertEach(std::span<TbxlPoint> points) const {
    if (identity_) return points.size();
    constexpr double nowhere = std::numeric_limits<double>::quiet_NaN();
    const Route route(from_, to_, sevenParameters_);
    std::size_t count = 0;
    for (TbxlPoint& point : points) {
        // Without a possible way every point becomes NaN and the count stays 0.
        if (possible() && route.convert(point)) {
            ++count;
        } else {
            point = {nowhere, nowhere};
        }
    }
    return count;
}

void requireConversion(const CoordSysContext& from, const CoordSysContext& to) {
    // Building a transform is enough to learn the obstacle; no point is converted.
    const CoordTransform transform(from, to);
    const std::string number = std::to_string(transform.unknownNumber());
    switch (transform.obstacle()) {
        case Obstacle::None: return;
        case Obstacle::UnknownProjection: throw TableError(error::unknownProjection, number);
        case Obstacle::UnknownDatum: throw TableError(error::unknownDatum, number);
        case Obstacle::EarthAndNonEarth: throw TableError(error::badArgument);
    }
}

}  // namespace tabrix::geo
