/*
 * Checks the table that ties codes to coordinate system clauses, in both directions: its texts are
 * parsed, written back and looked up, and clauses in other spellings are looked up by what they
 * mean. Its projected systems are also measured against PROJ, by projecting one point with both
 * and comparing the results. The last test covers the step that fills in a missing datum, on one
 * system that it changes and four that it must leave alone.
 */
#include "tables/geo/systems/srid_table.h"

#include <proj.h>

#include <memory>

#include "tables/geo/systems/coord_transform.h"
#include "tables/geo/systems/coordsys_clause.h"
#include "tables/geo/systems/coordsys_text.h"
#include "tables/geo/tests/geo_fixtures.h"

namespace tabrix::geo {
namespace {

using Srid = StartedLibrary;

CoordSysContext systemOf(std::string_view clause) {
    return ParseCoordSysText(clause, WithBounds::No).value();
}

/// A projected system as the EPSG dataset that comes with PROJ defines it.
class EpsgSystem {
public:
    // PROJ gives null for a code that it doesn't know, so `exists` has to be asked before the
    // other methods.
    explicit EpsgSystem(int code) : system_(owned(proj_create(nullptr, ("EPSG:" + std::to_string(code)).c_str()))) {}

    bool exists() const { return system_ != nullptr; }

    /// A point in the area for which the system is meant, in degrees from Greenwich.
    TbxlPoint corner() const {
        TbxlPoint point{};
        // Only the west and south limits are asked for, so the point is the south-west corner of
        // the area.
        proj_get_area_of_use(nullptr, system_.get(), &point.x, &point.y, nullptr, nullptr, nullptr);
        return point;
    }

    /// From degrees on the system's own datum.
    TbxlPoint project(TbxlPoint degrees) const {
        const Object base = owned(proj_crs_get_geodetic_crs(nullptr, system_.get()));
        const Object axes = owned(proj_crs_get_coordinate_system(nullptr, base.get()));
        double radiansPerUnit = 0;
        proj_cs_get_axis_info(nullptr, axes.get(), 0, nullptr, nullptr, nullptr, &radiansPerUnit, nullptr, nullptr,
                              nullptr);
        // The base system may count in grads: then the factor is 1 / 0.9, and 46.8 degrees go in
        // as 52. For degrees it is 1.
        const double scale = radiansPerDegree / radiansPerUnit;
        const Object way = owned(proj_create_crs_to_crs_from_pj(nullptr, base.get(), system_.get(), nullptr, nullptr));
        // Latitude goes first, since PROJ keeps to the axis order of the EPSG definition here.
        const PJ_XY result = proj_trans(way.get(), PJ_FWD, proj_coord(degrees.y * scale, degrees.x * scale, 0, 0)).xy;
        return {result.x, result.y};
    }

private:
    using Object = std::unique_ptr<PJ, decltype(&proj_destroy)>;
    static Object owned(PJ* object) { return {object, proj_destroy}; }

    Object system_;
};

TEST_F(Srid, EveryRowIsWrittenAsItsSystemWritesItself) {
    for (const auto& [code, text] : SridTable()) {
        if (text.starts_with("*******")) continue;
        const CoordSysContext system = systemOf(text);
        EXPECT_EQ(FormatCoordSysClause(system, 254, WithBounds::No), text);
        // A lookup gives one code, so two rows that described the same system would fail here for
        // one of them.
        EXPECT_EQ(FindSridForCoordSys(system), code);
    }
}

TEST_F(Srid, GridsAreThoseOfTheEpsgDataset) {
    int checked = 0;
    for (const auto& [code, text] : SridTable()) {
        if (code < 2000 || code > 32767) continue;
        const CoordSysContext grid = systemOf(text);
        // Longitude/latitude rows such as 8307 lie in the range too, but they have no grid to
        // compare.
        if (grid.projectionId == longLatProjection) continue;
        const EpsgSystem reference(code);
        ASSERT_TRUE(reference.exists()) << code;
        TbxlPoint point = reference.corner();
        const TbxlPoint expected = reference.project(point);
        // The source has the grid's own datum, as in `project`, so that no datum shift enters the
        // comparison.
        const CoordTransform transform(contextOf(earth("1, " + std::to_string(grid.params.datum.number))), grid);
        ASSERT_EQ(transform.convert({&point, 1}), 1U);
        EXPECT_THAT(point, IsNear(expected, 1e-3)) << code;
        ++checked;
    }
    // Without this count the test would also pass if the conditions above skipped every row.
    EXPECT_EQ(checked, 21);
}

TEST_F(Srid, FindsSystemsHoweverTheirClausesAreSpelt) {
    // Bounds and the number of decimals make no difference, and datums 33 and 74 share a code. The
    // unit does count: the clause in "ft" has the numbers of 2004 and still finds nothing.
    const std::pair<const char*, std::optional<int>> cases[] = {
        {"Earth Projection 1, 104", 8307},
        {"Earth Projection 1, 104 Bounds (0, 0) (10, 10)", 8307},
        {"Earth Projection 1, 999, 28, 0, 0, 0", 8307},
        {"Earth Projection 1, 12", 4202},
        {"Earth Projection 1, 33", 8265},
        {"Earth Projection 1, 74", 8265},
        {"Earth", 8192},
        {R"(Earth Projection 8, 137, "m", -62.000000, 0.000000, 0.999500, 400000.000000, 0.000000)", 2004},
        {R"(Earth Projection 8, 12, "m", 121.000000, 0.000000, 0.999900, 250000.000000, 0.000000)", 20000671},
        {R"(Earth Projection 3,1002,"m",0,46.8,45.898918964419,47.696014502038,600000,2200000)", 27582},
        {R"(Nonearth Units "m")", 262148},
        {R"(Earth Projection 8, 137, "ft", -62, 0, 0.9995, 400000, 0)", std::nullopt},
        {"Earth Projection 1, 5", std::nullopt},
    };
    for (const auto& [clause, code] : cases) EXPECT_EQ(FindSridForCoordSys(systemOf(clause)), code) << clause;
    EXPECT_EQ(FindSridForCoordSys(CoordSysContext()), std::nullopt);
}

TEST_F(Srid, OnlyLongitudeLatitudeWithoutADatumBecomesWgs84) {
    CoordSysContext plain = systemOf("Earth Projection 1, 0");
    EXPECT_TRUE(NormalizeSridEllipsoid(plain));
    EXPECT_EQ(FindSridForCoordSys(plain), 8307);

    // The last of these has datum 0 but projection 3, so a missing datum alone must not be enough.
    // A false result also promises that the system is unchanged, hence the comparison with a fresh
    // copy.
    for (const char* values : {"1, 104", "1, 62", "1, 999, 29, 0, 0, 1", "3, 0, 0, 25, 35, 40, 65, 0, 0"}) {
        CoordSysContext system = contextOf(earth(values));
        EXPECT_FALSE(NormalizeSridEllipsoid(system)) << values;
        EXPECT_TRUE(AreCoordSysIdentical(system, contextOf(earth(values)))) << values;
    }
}

}  // namespace
}  // namespace tabrix::geo
