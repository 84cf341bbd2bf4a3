/*
 * Carries the exported calls on coordinate systems, datums and objects to the geometry code. A
 * call checks its pointers, turns the caller's records into contexts, does the work and writes its
 * result. The work runs as a lambda inside `runStep`, `runExport` or `runAtAnyTime`, and a failed
 * `require` ends it at once, so statements after one may rely on its condition. Conversions pass
 * through `convertibleSystems`, which refuses an impossible pair before any point is touched.
 */
#include "tables/geo/operations.h"

#include <algorithm>
#include <string>

#include "platform/text.h"
#include "tables/errors/export_frame.h"
#include "tables/geo/objects/object_intersection.h"
#include "tables/geo/objects/object_transform.h"
#include "tables/geo/systems/coord_transform.h"
#include "tables/geo/systems/coordsys_clause.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/datum_shift.h"
#include "tables/geo/systems/distance.h"
#include "tables/geo/systems/geo_errors.h"
#include "tables/geo/systems/projection.h"
#include "tables/geo/systems/projection_list.h"
#include "tables/geo/systems/units.h"
#include "tables/text/charset.h"

namespace tabrix {
namespace {

using geo::CoordSysContext;

bool writeClause(const TbxlCoordSys& system, char* text, std::size_t size) {
    // One character is kept back for the terminator: a buffer of 255 takes a clause of up to 254.
    // A clause that does not fit comes back empty, and copying it still leaves the caller a valid
    // empty text.
    const std::string clause = geo::FormatCoordSysClause(geo::contextOf(system), size - 1, geo::WithBounds::Yes);
    platform::copyText(text, size, clause);
    return !clause.empty();
}

/// Fails when that is what keeps the points of a system from being taken to degrees.
void requireKnownNumbers(const CoordSysContext& context) {
    require(geo::isProjectionKnown(context.projectionId), error::unknownProjection,
            std::to_string(context.projectionId));
    const TbxlDatum& datum = context.params.datum;
    // Projection numbers up to `longLatProjection` pass whatever their datum; above that the datum
    // must have a known figure.
    require(context.projectionId <= longLatProjection || geo::meaningOf(datum).figure, error::unknownDatum,
            std::to_string(datum.number));
}

/// The contexts of two systems between which points can be converted.
std::pair<CoordSysContext, CoordSysContext> convertibleSystems(const TbxlCoordSys& from, const TbxlCoordSys& to) {
    const std::pair systems(geo::CoordSysFromTbxl(from), geo::CoordSysFromTbxl(to));
    geo::requireConversion(systems.first, systems.second);
    return systems;
}

}  // namespace

bool TbxlParseCoordSys(const char* text, TbxlCoordSys* out) {
    return runStep([&] {
        // A null pointer and an unreadable text both end as an empty optional, and so as the same
        // error. `out` is written only after the check, so a failed call leaves it as it was.
        const auto system = text && out ? geo::ParseCoordSysText(text, geo::WithBounds::Yes) : std::nullopt;
        require(system.has_value(), error::badArgument);
        *out = geo::recordOf(*system);
    });
}

bool TbxlCoordSysToText(const TbxlCoordSys* system, char* text) {
    return runAtAnyTime([&] { return system && text && writeClause(*system, text, coordSysTextSize); });
}

bool TbxlCoordSysToTextChecked(const TbxlCoordSys* system, char* text) {
    return runStep([&] {
        // Emptied before the checks, so that a call refused for a null system or a bad projection
        // number does not leave old text behind.
        if (text) *text = '\0';
        require(system && text && geo::IsValidProjectionId(system->projectionId) &&
                    writeClause(*system, text, checkedCoordSysTextSize),
                error::badArgument);
    });
}

bool TbxlFindProjectionName(const TbxlCoordSys* system, char* name) {
    return runAtAnyTime([&] {
        if (!system || !name) return false;
        const auto found = geo::LookupProjectionName(geo::contextOf(*system));
        // A name that is not found empties the buffer; one that is too long is cut to 254
        // characters and still counts as found.
        platform::copyText(name, coordSysTextSize, CutText(found.value_or(""), coordSysTextSize - 1));
        return found.has_value();
    });
}

bool TbxlCompareCoordSys(const TbxlCoordSys* a, const TbxlCoordSys* b, bool ignoreBounds) {
    return runExport(false, [&] {
        require(a && b, error::badArgument);
        // The bounds are compared for exact equality, and only when the caller asks for it.
        return geo::CompareCoordSysParams(a->projectionId, a->params, b->projectionId, b->params) &&
               (ignoreBounds || a->bounds == b->bounds);
    });
}

void TbxlSetDefaultBounds(TbxlCoordSys* system) {
    runAtAnyTime([&] {
        if (system) system->bounds = geo::GetProjectionDefaultBounds(system->projectionId, system->params);
        return true;
    });
}

void TbxlGetDatum(int number, TbxlDatum* out) {
    // The default datum is the fallback of `runExport`, so a failed lookup overwrites `out` with
    // it rather than leaving the old contents.
    if (out) *out = runExport(TbxlDatum{}, [&] { return geo::LookupDatum(number); });
}

bool TbxlFindDatumNumber(const TbxlDatum* datum, std::int16_t* number) {
    return runAtAnyTime([&] {
        const auto found = datum && number ? geo::IdentifyDatum(*datum) : std::nullopt;
        // `number` is written only on success; a null argument gives false, like a datum without a
        // number.
        if (found) *number = *found;
        return found.has_value();
    });
}

void TbxlGetEllipsoid(int number, double parameters[3]) {
    if (!parameters) return;
    const geo::Ellipsoid figure = runExport(geo::Ellipsoid{}, [&] { return geo::LookupEllipsoid(number); });
    std::ranges::copy(std::array{figure.semiMajorAxis, figure.eccentricitySquared(), figure.flattening}, parameters);
}

std::int16_t TbxlGetDatumShiftMode() {
    return geo::datumShiftMode();
}

std::int16_t TbxlSetDatumShiftMode(std::int16_t mode) {
    geo::setDatumShiftMode(mode);
    // Returns the mode just passed in, not the one before it. A caller who wants to restore the
    // old mode must read it first with `TbxlGetDatumShiftMode`.
    return mode;
}

bool TbxlTransformObject(const TbxlObject* in, const TbxlCoordSys* from, TbxlObject* out, const TbxlCoordSys* to) {
    return runStep([&] {
        require(in && from && out && to, error::badArgument);
        const auto [source, target] = convertibleSystems(*from, *to);
        // `in` and `out` may be the same record, so `out` cannot be relied on to hold the old
        // object after a failure.
        require(geo::transformObject(*in, source, *out, target, geo::sharedObjectBuffers()), error::badArgument);
    });
}

bool TbxlPointDistance(double* distance, const TbxlObject* a, const TbxlObject* b, const TbxlCoordSys* system,
                       int units, std::int16_t mode) {
    return runStep([&] {
        require(distance && a && b && system && a->isPoint() && geo::GetUnitKind(units) == geo::UnitKind::Distance,
                error::badArgument);
        const CoordSysContext context = geo::CoordSysFromTbxl(*system);
        const geo::Measure measure = mode == 0 ? geo::Measure::Plane : geo::Measure::Sphere;
        const auto result = geo::GetPointDistance(a->point.position, b->point.position, context, units, measure);
        // Asked only after a failure on the sphere, to report an unknown projection or datum by
        // its number. If both are known, the general error below follows.
        if (!result && measure == geo::Measure::Sphere) requireKnownNumbers(context);
        require(result.has_value(), error::badArgument);
        *distance = *result;
    });
}

bool TbxlObjectsIntersect(const TbxlObject* a, const TbxlObject* b, const TbxlCoordSys* system) {
    return runExport(false, [&] {
        require(a && b && system, error::badArgument);
        const CoordSysContext context = geo::CoordSysFromTbxl(*system);
        geo::MapObject first;
        geo::MapObject second;
        // Both objects are read under the same context, so their integer coordinates share one
        // grid and can be compared directly.
        require(geo::ObjectFromTbxl(*a, first, nullptr, context) && geo::ObjectFromTbxl(*b, second, nullptr, context),
                error::badArgument);
        return geo::TestObjectsIntersect(first, second);
    });
}

bool CanConvert(const TbxlCoordSys& from, const TbxlCoordSys& to) {
    // Building the two contexts is the whole test; the pair itself is dropped.
    return runStep([&] { convertibleSystems(from, to); });
}

std::size_t TransformPoints(const TbxlCoordSys& from, const TbxlCoordSys& to, std::span<TbxlPoint> points) {
    // Kept outside the step so that the count survives a failure: if the third of ten points
    // fails, the call reports an error and still returns 2. Systems that cannot be converted give
    // 0.
    std::size_t count = 0;
    runStep([&] {
        const auto [source, target] = convertibleSystems(from, to);
        count = geo::CoordTransform(source, target).convertOnAllCores(points);
        require(count == points.size(), error::badArgument);
    });
    return count;
}

}  // namespace tabrix
