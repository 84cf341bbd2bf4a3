/*
 * Converts points and rectangles between a system's own coordinates, or its integer grid, and
 * geographic ones. Towards geographic, a Projector does the work and the datum is reported beside
 * the result; on the way back a DatumShift first moves each point from the given datum to that of
 * the target. The grid versions add one step at the system's end. Rectangles are reduced to four
 * side middles, sent through the point conversions and rebuilt by rectOf. A run stops at its first
 * failing point, with the results before it already written.
 */
#include "tables/geo/systems/geographic.h"

#include "tables/geo/systems/datum_shift.h"
#include "tables/geo/systems/integer_grid.h"
#include "tables/geo/systems/projection.h"

namespace tabrix::geo {
namespace {

constexpr std::int16_t planeMetresDatum = -1;

/// Hands each point, in the coordinates of the context, to `take`, which tells whether to go on.
template <class Take>
bool fromGeographic(std::span<const TbxlPoint> in, const CoordSysContext& context, const TbxlDatum& datum, Take take) {
    // Either both sides are plane or neither is: metres must not be taken for degrees, so a mixed
    // pair fails before any point is read.
    if ((datum.number == planeMetresDatum) != (context.projectionId == nonEarthProjection)) return false;
    const DatumShift shift(datum, geographicDatum(context), datumShiftMode() != 0);
    const Projector projector(context);
    for (TbxlPoint point : in) {
        // The shift comes before the projection, which expects degrees on the system's own datum.
        if (!shift.apply(point) || !projector.fromGeographic(point) || !take(point)) return false;
    }
    return true;
}

// Compares the extents along the expected axes with those along the exchanged ones. With west (5,
// 0), east (5, 10), south (0, 5) and north (10, 5) the products are 0 and 100, so the rectangle
// counts as turned and becomes (0, 0, 10, 10).
TbxlRect rectOf(const SideMiddles& middles) {
    const auto [west, east, south, north] = middles;
    // Where the conversion turns the axes by about a quarter, the sides have changed their roles.
    const bool turned = std::abs(east.x - west.x) * std::abs(north.y - south.y) <
                        std::abs(north.x - south.x) * std::abs(east.y - west.y);
    TbxlRect rect = turned ? TbxlRect{south.x, west.y, north.x, east.y} : TbxlRect{west.x, south.y, east.x, north.y};
    // A conversion that mirrors an axis hands the ends over in reverse.
    NormalizeRect(rect);
    return rect;
}

}  // namespace

// The order west, east, south, north is the one that rectOf unpacks. For (0, 0, 10, 4) the centre
// is (5, 2) and the middles are (0, 2), (10, 2), (5, 0) and (5, 4).
SideMiddles middlesOf(const TbxlRect& rect) {
    const TbxlPoint centre{(rect.xMin + rect.xMax) / 2, (rect.yMin + rect.yMax) / 2};
    return {{{rect.xMin, centre.y}, {rect.xMax, centre.y}, {centre.x, rect.yMin}, {centre.x, rect.yMax}}};
}

TbxlDatum geographicDatum(const CoordSysContext& context) {
    if (context.projectionId != nonEarthProjection) return context.params.datum;
    TbxlDatum plane;
    plane.ellipsoid = noDatumEllipsoid;
    plane.number = planeMetresDatum;
    return plane;
}

bool CoordToGeoPoints(std::span<const TbxlPoint> in, TbxlPoint* out, const CoordSysContext& context, TbxlDatum& datum) {
    datum = geographicDatum(context);
    const Projector projector(context);
    for (TbxlPoint point : in) {
        if (!projector.toGeographic(point)) return false;
        *out++ = point;
    }
    return true;
}

bool MapToGeoPoints(std::span<const IntPoint> in, TbxlPoint* out, const CoordSysContext& context, TbxlDatum& datum) {
    // The output array holds the coordinates in between, and is then converted in place.
    MapToCoordPoints(in, out, context);
    return CoordToGeoPoints({out, in.size()}, out, context, datum);
}

bool GeoToCoordPoints(std::span<const TbxlPoint> in, TbxlPoint* out, const CoordSysContext& context,
                      const TbxlDatum& datum) {
    return fromGeographic(in, context, datum, [&](TbxlPoint point) {
        *out++ = point;
        return true;
    });
}

bool GeoToMapPoints(std::span<const TbxlPoint> in, IntPoint* out, const CoordSysContext& context,
                    const TbxlDatum& datum) {
    return fromGeographic(in, context, datum,
                          [&](TbxlPoint point) { return CoordToMapPoints({&point, 1}, out++, context); });
}

bool CoordToGeoRect(const TbxlRect& in, TbxlRect& out, const CoordSysContext& context, TbxlDatum& datum) {
    SideMiddles middles = middlesOf(in);
    if (!CoordToGeoPoints(middles, middles.data(), context, datum)) return false;
    if (context.projectionId > longLatProjection) {
        // A rectangle across the 180th meridian must not come out round the rest of the world.
        const double meridian = middles.back().x;
        // Each longitude moves by whole turns to within half a turn of the north middle. If that
        // is 179, then -179 gives round(-358 / 360) = -1 and becomes 181, so the width stays 2
        // instead of 358.
        for (TbxlPoint& middle : middles) middle.x -= 360 * std::round((middle.x - meridian) / 360);
    }
    out = rectOf(middles);
    return true;
}

bool MapToGeoRect(const IntRect& in, TbxlRect& out, const CoordSysContext& context, TbxlDatum& datum) {
    MapToCoordRect(in, out, context);
    // Input and output may be the same rectangle, because the middles are copied out before the
    // result is written.
    return CoordToGeoRect(out, out, context, datum);
}

bool GeoToCoordRect(const TbxlRect& in, TbxlRect& out, const CoordSysContext& context, const TbxlDatum& datum) {
    SideMiddles middles = middlesOf(in);
    if (!GeoToCoordPoints(middles, middles.data(), context, datum)) return false;
    out = rectOf(middles);
    return true;
}

bool GeoToMapRect(const TbxlRect& in, IntRect& out, const CoordSysContext& context, const TbxlDatum& datum) {
    TbxlRect coordinates{};
    return GeoToCoordRect(in, coordinates, context, datum) && CoordToMapRect(coordinates, out, context);
}

}  // namespace tabrix::geo
