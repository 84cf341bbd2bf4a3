/*
 * Converts points between a system's coordinates and geographic ones with the help of PROJ. A
 * Projector collects the affine part, the length of the unit and, where a projection is needed, a
 * PROJ object borrowed from a cache that each thread has for itself. Towards geographic, a point
 * passes the inverse affine, the change to metres and the inverse projection; the other way runs
 * the opposite steps in reverse order. Longitude/latitude and NonEarth systems do without PROJ.
 */
#include "tables/geo/systems/projection.h"

#include <proj.h>

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "platform/numbers.h"
#include "tables/geo/systems/datum.h"
#include "tables/geo/systems/units.h"

namespace tabrix::geo {
namespace {

/// Explicit axes only, so that PROJ needs neither its database nor any grid.
std::string definitionOf(const ProjectionEntry& entry, const Ellipsoid& figure, const CoordSysParams& params) {
    std::string text = "+proj=" + entry.method + " +a=" + platform::formatExact(figure.semiMajorAxis) +
                       " +f=" + platform::formatExact(figure.flattening);
    for (std::size_t i = 0; i < entry.roles.size(); ++i) {
        const std::string& role = entry.roles[i];
        // PROJ takes the false origin in metres, but the parameters give it in the system's units:
        // 500 in kilometres becomes 500000. The other roles pass unscaled.
        const double factor = role == "x_0" || role == "y_0" ? metresPerUnit(params.units) : 1;
        text += " +" + role + "=" + platform::formatExact(params.parameters[i] * factor);
    }
    for (const std::string& constant : entry.constants) text += " +" + constant;
    return text;
}

/// The projections that one thread used last. Preparing one costs as much as converting five hundred points.
class PreparedProjections {
public:
    PreparedProjections() : context_(proj_context_create(), proj_context_destroy) {
        proj_log_level(context_.get(), PJ_LOG_NONE);
        proj_context_set_enable_network(context_.get(), 0);
    }

    /// Null when the system is not known, or PROJ refuses its parameters.
    PJ* find(const CoordSysContext& system) {
        // The grid is not compared, as it has no part in the definition, so systems that differ
        // only there share one entry.
        auto found = std::ranges::find_if(entries_, [&](const Entry& entry) {
            return entry.projectionId == system.projectionId && entry.params == system.params;
        });
        if (found == entries_.end()) {
            // Drops the entry that was used longest ago. This destroys its PROJ object, so a
            // pointer from an earlier call to find must not be kept while further systems are
            // looked up.
            if (entries_.size() == capacity) entries_.erase(std::ranges::min_element(entries_, {}, &Entry::lastUse));
            // A null projection is stored like any other, so a system that PROJ refuses isn't
            // prepared again on each call.
            found = entries_.insert(entries_.end(), {system.projectionId, system.params, prepare(system), 0});
        }
        found->lastUse = ++uses_;
        return found->projection.get();
    }

private:
    using Prepared = std::unique_ptr<PJ, decltype(&proj_destroy)>;

    struct Entry {
        std::int16_t projectionId;
        CoordSysParams params;
        Prepared projection;
        std::uint64_t lastUse;
    };

    Prepared prepare(const CoordSysContext& system) const {
        const ProjectionEntry& entry = coordSysTable().projection(system.projectionId);
        const auto figure = meaningOf(system.params.datum).figure;
        if (!entry.known() || !figure) return {nullptr, proj_destroy};
        return {proj_create(context_.get(), definitionOf(entry, *figure, system.params).c_str()), proj_destroy};
    }

    static constexpr std::size_t capacity = 16;

    // Declared before the entries so that it is destroyed after them: their PROJ objects were
    // created in this context.
    std::unique_ptr<PJ_CONTEXT, decltype(&proj_context_destroy)> context_;
    std::vector<Entry> entries_;
    std::uint64_t uses_ = 0;
};

/// Radians on one side, metres on the other. A failure gives a point that is not finite.
TbxlPoint project(PJ* projection, PJ_DIRECTION direction, TbxlPoint point) {
    const PJ_XY result = proj_trans(projection, direction, proj_coord(point.x, point.y, 0, 0)).xy;
    // The error would otherwise stay on the cached object, which later points and later Projectors
    // use too.
    if (!isFinite({result.x, result.y})) proj_errno_reset(projection);
    return {result.x, result.y};
}

TbxlPoint times(TbxlPoint point, double factor) {
    return {point.x * factor, point.y * factor};
}

// Dividing directly rounds once, where multiplying by a reciprocal would round twice.
TbxlPoint over(TbxlPoint point, double divisor) {
    return {point.x / divisor, point.y / divisor};
}

}  // namespace

Projector::Projector(const CoordSysContext& context) : hasAffine_(context.params.hasAffine()) {
    if (hasAffine_) {
        // A caller's record may lack the inverse.
        CoordSysParams params = context.params;
        // Without an inverse the projector is unusable in both directions.
        usable_ = InvertAffine(params);
        affine_ = params.affine;
        inverseAffine_ = params.inverseAffine;
    }
    // The unit length stays 1 here, so degrees pass through with at most the affine part applied.
    if (context.projectionId == longLatProjection) return;
    unitMetres_ = metresPerUnit(baseUnits(context.projectionId, context.params));
    if (context.projectionId == nonEarthProjection) return;

    // One cache for each thread, because a PROJ context must not be used by two threads at once.
    thread_local PreparedProjections prepared;
    projection_ = prepared.find(context);
    usable_ = usable_ && projection_ != nullptr;
}

bool Projector::toGeographic(TbxlPoint& point) const {
    if (!usable_) return false;
    // The affine part lies outermost, so it is undone before the units. A unit of unknown length
    // is NaN, which makes the point not finite and the result false.
    point = times(hasAffine_ ? applyAffine(inverseAffine_, point) : point, unitMetres_);
    if (projection_ && isFinite(point)) point = over(project(projection_, PJ_INV, point), radiansPerDegree);
    return isFinite(point);
}

bool Projector::fromGeographic(TbxlPoint& point) const {
    if (!usable_ || !isFinite(point)) return false;
    if (projection_) point = project(projection_, PJ_FWD, times(point, radiansPerDegree));
    // Units come before the affine part: 3000 metres in a system of kilometres are 3 when
    // applyAffine sees them.
    point = over(point, unitMetres_);
    if (hasAffine_) point = applyAffine(affine_, point);
    return isFinite(point);
}

bool isProjectionKnown(std::int16_t projectionId) {
    return projectionId == nonEarthProjection || projectionId == longLatProjection ||
           coordSysTable().projection(projectionId).known();
}

}  // namespace tabrix::geo
