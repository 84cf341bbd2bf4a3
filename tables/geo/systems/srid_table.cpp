/*
 * Finds the number by which database servers know a coordinate system, in a fixed table of codes
 * and clause texts. The system is written out as a clause and compared with the rows as text, so
 * the two must agree to the last character. NormalizeSridEllipsoid is a separate step that the
 * search does not run itself: a caller who wants its effect must call it first.
 */
#include "tables/geo/systems/srid_table.h"

#include <algorithm>
#include <string>

#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/systems/datum.h"

namespace tabrix::geo {
namespace {

// The limit handed to FormatCoordSysClause; the texts in the table all stay below it.
constexpr std::size_t longestClause = 254;

/// In the servers' order. From 2000 to 32767 the codes are those of the EPSG dataset, but for 8192 to 8311.
constexpr SridRow rows[] = {
    {1, "*******Sinusoidal (WGS 84)"},
    {2004, R"(CoordSys Earth Projection 8, 137, "m", -62, 0, 0.9995, 400000, 0)"},
    {3920, R"(CoordSys Earth Projection 8, 83, "m", -63, 0, 0.9996, 500000, 0)"},
    {3991,
     R"(CoordSys Earth Projection 3, 83, "survey ft", -66.4333333333, 17.8333333333, 18.4333333333, 18.0333333333, 500000, 0)"},
    {3992,
     R"(CoordSys Earth Projection 3, 83, "survey ft", -66.4333333333, 17.8333333333, 18.4333333333, 18.0333333333, 500000, 100000)"},
    {4139, "CoordSys Earth Projection 1, 83"},
    {4202, "CoordSys Earth Projection 1, 12"},
    {4604, "CoordSys Earth Projection 1, 137"},
    {4807, "CoordSys Earth Projection 1, 1002"},
    {8192, "CoordSys Earth Projection 1, 0"},
    {8265, "CoordSys Earth Projection 1, 33"},
    {8265, "CoordSys Earth Projection 1, 74"},
    {8307, "CoordSys Earth Projection 1, 104"},
    {20248, R"(CoordSys Earth Projection 8, 12, "m", 105, 0, 0.9996, 500000, 10000000)"},
    {20249, R"(CoordSys Earth Projection 8, 12, "m", 111, 0, 0.9996, 500000, 10000000)"},
    {20250, R"(CoordSys Earth Projection 8, 12, "m", 117, 0, 0.9996, 500000, 10000000)"},
    {20251, R"(CoordSys Earth Projection 8, 12, "m", 123, 0, 0.9996, 500000, 10000000)"},
    {20252, R"(CoordSys Earth Projection 8, 12, "m", 129, 0, 0.9996, 500000, 10000000)"},
    {20253, R"(CoordSys Earth Projection 8, 12, "m", 135, 0, 0.9996, 500000, 10000000)"},
    {20254, R"(CoordSys Earth Projection 8, 12, "m", 141, 0, 0.9996, 500000, 10000000)"},
    {20255, R"(CoordSys Earth Projection 8, 12, "m", 147, 0, 0.9996, 500000, 10000000)"},
    {20256, R"(CoordSys Earth Projection 8, 12, "m", 153, 0, 0.9996, 500000, 10000000)"},
    {20257, R"(CoordSys Earth Projection 8, 12, "m", 159, 0, 0.9996, 500000, 10000000)"},
    {20258, R"(CoordSys Earth Projection 8, 12, "m", 165, 0, 0.9996, 500000, 10000000)"},
    {41001, R"(CoordSys Earth Projection 3, 0, "mi", 25, 35, 40, 65, 0, 0)"},
    {81989, R"(CoordSys Earth Projection 8, 79, "m", -2, 49, 0.9996012717, 400000, -100000)"},
    {262148, R"(CoordSys NonEarth Units "m")"},
    // Cones with one parallel and a scale factor, given here by the two parallels on which their scale is true.
    {27581, R"(CoordSys Earth Projection 3, 1002, "m", 0, 49.5, 48.5985265333, 50.3959079909, 600000, 1200000)"},
    {27582, R"(CoordSys Earth Projection 3, 1002, "m", 0, 46.8, 45.8989189644, 47.696014502, 600000, 2200000)"},
    {27583, R"(CoordSys Earth Projection 3, 1002, "m", 0, 44.1, 43.19928759, 44.9960974624, 600000, 3200000)"},
    {27591, R"(CoordSys Earth Projection 3, 1002, "m", 0, 49.5, 48.5985265333, 50.3959079909, 600000, 200000)"},
    {27592, R"(CoordSys Earth Projection 3, 1002, "m", 0, 46.8, 45.8989189644, 47.696014502, 600000, 200000)"},
    {27593, R"(CoordSys Earth Projection 3, 1002, "m", 0, 44.1, 43.19928759, 44.9960974624, 600000, 200000)"},

    {20000671, R"(CoordSys Earth Projection 8, 12, "m", 121, 0, 0.9999, 250000, 0)"},
};

}  // namespace

// The rows are static, so the span stays valid as long as the program runs. Code 8265 stands
// twice, for datums 33 and 74: a search by code meets datum 33 first, while a search by text tells
// them apart.
std::span<const SridRow> SridTable() {
    return rows;
}

std::optional<std::int32_t> FindSridForCoordSys(const CoordSysContext& context) {
    // Bounds are left out because no row has them, and with them no text would match. Transverse
    // Mercator on datum 12 in metres, with meridian 105, scale 0.9996 and false origin 500000,
    // 10000000, gives the text of code 20248.
    const std::string clause = FormatCoordSysClause(context, longestClause, WithBounds::No);
    // Texts are compared whole, so a parameter written with one more digit misses its row. The row
    // with asterisks is not a clause and so is not found this way.
    const SridRow* found = std::ranges::find(rows, clause, &SridRow::text);
    return found != std::end(rows) ? std::optional(found->code) : std::nullopt;
}

bool NormalizeSridEllipsoid(CoordSysContext& context) {
    TbxlDatum& datum = context.params.datum;
    // Both conditions are needed: a record without an ellipsoid of its own but with a shift does
    // carry datum information, and is left alone.
    const bool withoutDatum = datum.ellipsoid == noDatumEllipsoid && datum.shift == std::array<double, 3>{};
    if (context.projectionId != longLatProjection || !withoutDatum) return false;
    // Only the ellipsoid is replaced; the datum's number and the rest of the context stay as they
    // were.
    datum.ellipsoid = wgs84Ellipsoid;
    return true;
}

}  // namespace tabrix::geo
