/*
 * Builds coordinate system contexts, compares them and turns them into records and back. Set-up
 * has a fixed order: describe stores projection, parameters and units, and only then is the
 * integer grid laid, because the fallback bounds are computed from those stored values. Bounds
 * that allow no grid give way to the projection's defaults, and these to a fixed square, so a
 * set-up context has a grid. Comparison comes in two strengths, one by meaning and one by exact
 * fields.
 */
#include "tables/geo/systems/coordsys_context.h"

#include <algorithm>
#include <cmath>

#include "tables/geo/systems/datum.h"
#include "tables/geo/systems/units.h"
#include "tables/table_error.h"

namespace tabrix::geo {
namespace {

// With the longer side reaching 1e9 steps either way from the centre, points within the bounds
// stay inside the range of a 32-bit integer.
constexpr double gridHalfSpan = 1e9;
constexpr TbxlRect nonEarthBounds{0, 0, 10, 10};
constexpr TbxlRect longLatBounds{-1000, -1000, 1000, 1000};  // a step of the grid is then a millionth of a degree
constexpr TbxlRect customaryLongLatBounds{-360, -90, 360, 90};
constexpr double knownReachMetres = 1e7;
constexpr double unknownReachMetres = 2e7;

/// The smallest of 1, 2, 5 times a power of ten that is at least `value`.
double roundUpNicely(double value) {
    // For 1e7 metres in feet, about 32808399, the search passes 1e7 and 2e7 and ends at 5e7.
    // Values below 1 give 1; NaN fails every comparison and comes back as it is.
    for (double power = 1; std::isfinite(power); power *= 10) {
        for (const double factor : {1, 2, 5}) {
            if (factor * power >= value) return factor * power;
        }
    }
    return value;
}

TbxlRect projectedBounds(std::int16_t projectionId, const CoordSysParams& params) {
    const double unitMetres = GetUnitKind(params.units) == UnitKind::Distance ? metresPerUnit(params.units) : 1;
    const ProjectionEntry& projection = coordSysTable().projection(projectionId);
    if (projection.known()) {
        // A projection without such a role has its origin at 0. In metres with x_0 = 500000 the x
        // bounds run from -9500000 to 10500000.
        const TbxlPoint origin{projection.valueOf("x_0", params), projection.valueOf("y_0", params)};
        const double reach = roundUpNicely(knownReachMetres / unitMetres);
        return {origin.x - reach, origin.y - reach, origin.x + reach, origin.y + reach};
    }
    // Any parameter may be a false origin.
    double reach = unknownReachMetres / unitMetres;
    // In metres a parameter of 8000000 raises the reach from 2e7 to 2.4e7, which is then rounded
    // up to 5e7.
    for (const double parameter : params.parameters) reach = std::max(reach, 3 * std::abs(parameter));
    reach = roundUpNicely(reach);
    return {-reach, -reach, reach, reach};
}

// All four corners are needed, since a turned box may have its extremes at any of them. With the
// coefficients 1, -1, 0, 1, 1, 0 the box (0, 0) (10, 10) becomes (-10, 0) (10, 20), while the two
// ends of its diagonal alone would both give x = 0.
TbxlRect transformedBox(const TbxlRect& rect, const std::array<double, 6>& affine) {
    const TbxlPoint a = applyAffine(affine, {rect.xMin, rect.yMin});
    const TbxlPoint b = applyAffine(affine, {rect.xMax, rect.yMin});
    const TbxlPoint c = applyAffine(affine, {rect.xMax, rect.yMax});
    const TbxlPoint d = applyAffine(affine, {rect.xMin, rect.yMax});
    return {std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y}), std::max({a.x, b.x, c.x, d.x}),
            std::max({a.y, b.y, c.y, d.y})};
}

/// Leaves the context as it is when no grid can be laid over the bounds.
bool layGrid(CoordSysContext& context, TbxlRect bounds) {
    NormalizeRect(bounds);
    const TbxlPoint centre{(bounds.xMin + bounds.xMax) / 2, (bounds.yMin + bounds.yMax) / 2};
    // One scale serves both axes, so the longer side sets it: a side of 10 units gives 1e9 / 5 =
    // 2e8 steps per unit.
    const double scale = gridHalfSpan / (std::max(bounds.xMax - bounds.xMin, bounds.yMax - bounds.yMin) / 2);
    // Bounds without extent make the scale infinite, and isnormal refuses it. The context is
    // written only after this test, so a refusal leaves it whole.
    if (!std::isfinite(centre.x) || !std::isfinite(centre.y) || !std::isnormal(scale)) return false;
    context.bounds = bounds;
    context.grid = {centre, scale};
    return true;
}

void layDefaultGrid(CoordSysContext& context) {
    if (!layGrid(context, GetProjectionDefaultBounds(context.projectionId, context.params))) {
        // Reached, for example, when affine coefficients of 0 shrink the default box to a point.
        // These bounds always give a grid.
        layGrid(context, nonEarthBounds);
    }
}

void describe(CoordSysContext& context, std::int16_t projectionId, const CoordSysParams& params) {
    context.projectionId = projectionId;
    context.params = params;
    context.units = params.hasAffine() ? params.affineUnits : baseUnits(projectionId, params);
}

bool haveSameAffine(const CoordSysParams& a, const CoordSysParams& b) {
    if (!a.hasAffine() || !b.hasAffine()) return a.hasAffine() == b.hasAffine();
    return a.affineUnits == b.affineUnits && std::ranges::equal(a.affine, b.affine, nearlyEqual);
}

}  // namespace

void InitCoordSysProjection(CoordSysContext& context, std::int16_t projectionId, const CoordSysParams& params) {
    describe(context, projectionId, params);
    layDefaultGrid(context);
}

void InitCoordSys(CoordSysContext& context, std::int16_t projectionId, const CoordSysParams& params,
                  const TbxlRect& bounds) {
    describe(context, projectionId, params);
    SetCoordSysBounds(context, bounds);
}

void SetCoordSysBounds(CoordSysContext& context, const TbxlRect& bounds) {
    if (!layGrid(context, bounds)) layDefaultGrid(context);
}

CoordSysContext contextOf(const TbxlCoordSys& record) {
    CoordSysContext context;
    InitCoordSys(context, record.projectionId, record.params, record.bounds);
    return context;
}

CoordSysContext CoordSysFromTbxl(const TbxlCoordSys& record) {
    require(IsValidProjectionId(record.projectionId), error::badArgument);
    const bool customary = record.projectionId == longLatProjection && record.bounds == customaryLongLatBounds;
    CoordSysContext context;
    InitCoordSys(context, record.projectionId, record.params, customary ? longLatBounds : record.bounds);
    return context;
}

TbxlCoordSys recordOf(const CoordSysContext& context) {
    return {
        GetRecordKind(context), {}, GetCoordSysParams(context), GetCoordSysBounds(context, GetCoordSysUnits(context))};
}

bool IsValidProjectionId(int projectionId) {
    return static_cast<std::uint16_t>(projectionId) <= lastProjection;
}

TbxlRect GetCoordSysBounds(const CoordSysContext& context, int units) {
    const TbxlRect& bounds = context.bounds;
    // The early return also keeps degrees, which are no distance, away from metresPerUnit.
    if (units == context.units) return bounds;
    const double factor = metresPerUnit(context.units) / metresPerUnit(units);
    return {bounds.xMin * factor, bounds.yMin * factor, bounds.xMax * factor, bounds.yMax * factor};
}

TbxlRect GetProjectionDefaultBounds(std::int16_t projectionId, const CoordSysParams& params) {
    TbxlRect bounds = projectionId == nonEarthProjection ? nonEarthBounds : longLatBounds;
    if (projectionId > longLatProjection) bounds = projectedBounds(projectionId, params);
    return params.hasAffine() ? transformedBox(bounds, params.affine) : bounds;
}

bool CompareCoordSysParams(std::int16_t idA, const CoordSysParams& a, std::int16_t idB, const CoordSysParams& b) {
    if (idA != idB || baseUnits(idA, a) != baseUnits(idB, b) || !haveSameAffine(a, b)) return false;
    // The units of a NonEarth system, kept in its datum, were compared through baseUnits; the rest
    // of the datum has no meaning here.
    if (idA == nonEarthProjection) return true;
    if (!isSameDatum(a.datum, b.datum)) return false;
    return idA == longLatProjection ||
           (a.parameterCount == b.parameterCount && std::ranges::equal(a.parameters, b.parameters, nearlyEqual));
}

bool IsSameCoordSys(const CoordSysContext& a, const CoordSysContext& b) {
    return CompareCoordSysParams(a.projectionId, a.params, b.projectionId, b.params);
}

bool AreCoordSysIdentical(const CoordSysContext& a, const CoordSysContext& b) {
    return a.projectionId == b.projectionId && a.params == b.params && a.bounds == b.bounds;
}

void ClearCoordSysParams(CoordSysParams& params) {
    params = {};
}

void InitDefaultCoordSysParams(CoordSysParams& params) {
    ClearCoordSysParams(params);
    params.datum = LookupDatum(0);
    params.units = unit::degree;
}

CoordSysParams nonEarthParams(std::int16_t units) {
    CoordSysParams params;
    params.datum.ellipsoid = 1;
    // The marks count in the exact comparison: with others here, AreCoordSysIdentical would tell
    // these systems from equal ones that carry the present marks.
    params.datum.marksBefore = {0, 1, 0};
    params.datum.nonEarthUnits = units;
    params.datum.marksAfter = {1, 0};
    return params;
}

std::int16_t baseUnits(std::int16_t projectionId, const CoordSysParams& params) {
    if (projectionId == nonEarthProjection) return params.datum.nonEarthUnits;
    return projectionId == longLatProjection ? unit::degree : params.units;
}

bool InvertAffine(CoordSysParams& params) {
    const auto [a, b, c, d, e, f] = params.affine;
    const double determinant = a * e - b * d;
    if (!std::isnormal(determinant)) return false;
    // Solves the two affine equations for x and y. With A = 2, C = 10, E = 4, F = 20 and B = D = 0
    // the determinant is 8, and the inverse gives x = 0.5 x' - 5 and y = 0.25 y' - 5.
    params.inverseAffine = {e / determinant,  -b / determinant, (b * f - c * e) / determinant,
                            -d / determinant, a / determinant,  (c * d - a * f) / determinant};
    return true;
}

}  // namespace tabrix::geo
