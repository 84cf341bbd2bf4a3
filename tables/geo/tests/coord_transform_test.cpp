/*
 * Tests the conversion of points between systems, and the distances measured in them, against
 * fixed check values, PROJ's own pipelines and round trips. Most tests send single points through
 * converted, which also expects the conversion to succeed; others call the transform directly to
 * see how it fails. The datum shift mode is a setting of the library and not of a call, so tests
 * that switch to mode 0 go back to 1 afterwards.
 */
#include "tables/geo/systems/coord_transform.h"

#include <proj.h>

#include <memory>
#include <random>

#include "tables/errors/export_frame.h"
#include "tables/geo/systems/distance.h"
#include "tables/geo/systems/units.h"
#include "tables/geo/tests/geo_fixtures.h"

namespace tabrix::geo {
namespace {

using Conversion = StartedLibrary;
using samples::coordSysOf;
using samples::pointAt;

constexpr const char* utm33 = R"(8, 104, "m", 15, 0, 0.9996, 500000, 0)";
constexpr const char* british = R"(8, 79, "m", -2, 49, 0.9996012717, 400000, -100000)";

// The parameter is a copy, so the caller's point survives the conversion in place.
TbxlPoint converted(const TbxlCoordSys& from, const TbxlCoordSys& to, TbxlPoint point) {
    EXPECT_EQ(TransformPoints(from, to, {&point, 1}), 1U);
    return point;
}

/// PROJ's own way from degrees to degrees through these steps.
TbxlPoint byProj(const std::string& steps, TbxlPoint point) {
    const std::unique_ptr<PJ, decltype(&proj_destroy)> way(proj_create(nullptr, ("+proj=pipeline " + steps).c_str()),
                                                           proj_destroy);
    // The pipelines used here take and give radians, hence the factor on both sides.
    const PJ_COORD in = proj_coord(point.x * radiansPerDegree, point.y * radiansPerDegree, 0, 0);
    const PJ_XY out = proj_trans(way.get(), PJ_FWD, in).xy;
    return {out.x / radiansPerDegree, out.y / radiansPerDegree};
}

/// A millimetre, or a thousand-millionth of a degree.
double toleranceOf(const TbxlCoordSys& system) {
    // The millimetre is expressed in the system's own unit: 1e-3 for metres, but about 6.2e-7 for
    // miles.
    return system.projectionId == longLatProjection ? 1e-9 : 1e-3 / metresPerUnit(system.params.units);
}

TEST_F(Conversion, MeetsTheCheckValuesBothWays) {
    const struct {
        const char* from;
        const char* to;
        TbxlPoint in;
        TbxlPoint out;
        double lastDigit;  // of `out`, in its own units
    } cases[] = {
        {"1, 104", utm33, {15.5, 52}, {534325.1675, 5761156.2357}, 1e-4},
        {"1, 104", british, {-1, 52}, {468748.5557, 233978.3388}, 1e-4},
        {"1, 79", british, {1.717921583, 52.657570306}, {651409.903, 313177.270}, 1e-3},
        {"1, 62", "1, 104", {-100, 40}, {-100.000417622, 40.000009483}, 1e-9},
        {"1, 103", "1, 104", {10, 50}, {10.000153889, 50.000027785}, 1e-9},
        {"1, 112", "1, 104", {17.666666, 59.33}, {17.663275833, 59.329506214}, 1e-9},
        {R"(3, 1002, "m", 0, 46.8, 45.898918964419, 47.696014502038, 600000, 2200000)",
         "1, 104",
         {600000, 2428688.0756},
         {2.336505577, 48.856530642},
         1e-9},
        {"1, 0", R"(3, 0, "mi", 25, 35, 40, 65, 0, 0)", {10, 50}, {-648.4771, 1097.6881}, 1e-4},
        {R"(8, 62, "m", -81, 0, 0.9996, 500000, 0)",
         R"(8, 74, "m", -81, 0, 0.9996, 500000, 0)",
         {500000, 5316500},
         {500017.1213, 5316718.3262},
         1e-4},
    };
    for (const auto& [fromValues, toValues, in, out, lastDigit] : cases) {
        SCOPED_TRACE(std::string(fromValues) + " to " + toValues);
        const TbxlCoordSys from = earth(fromValues);
        const TbxlCoordSys to = earth(toValues);
        const TbxlPoint there = converted(from, to, in);
        // The expected value is only as good as its last digit. For the system in miles, half of
        // 1e-4 is far more than a millimetre and decides; for metres with four decimals the
        // millimetre does.
        EXPECT_THAT(there, IsNear(out, std::max(toleranceOf(to), lastDigit / 2)));
        // This way back starts from the unrounded result, so it is held to the full tolerance.
        EXPECT_THAT(converted(to, from, there), IsNear(in, toleranceOf(from)));

        // A grid's printed digits are coarser than 1e-9 degrees, so from them the way back is judged on the ground.
        const TbxlPoint back = converted(to, from, out);
        if (from.projectionId == longLatProjection && to.projectionId != longLatProjection) {
            // One last digit of a metre grid is less than the millimetre allowed here, while 1e-4
            // miles allow about 0.16 metres.
            EXPECT_LE(sphereDistanceMetres(back, in), std::max(1e-3, lastDigit * metresPerUnit(to.params.units)));
        } else {
            EXPECT_THAT(back, IsNear(in, toleranceOf(from)));
        }
    }
}

TEST_F(Conversion, ThereAndBackEndsWhereItBeganBetweenAnyDatums) {
    // Each datum is paired with each, itself included, which makes 144 ordered pairs.
    const int numbers[] = {12, 62, 66, 74, 77, 79, 83, 103, 104, 112, 137, 1002};
    for (const int a : numbers) {
        for (const int b : numbers) {
            const TbxlCoordSys from = earth("1, " + std::to_string(a));
            const TbxlCoordSys to = earth("1, " + std::to_string(b));
            // Datum 1002 counts from a meridian 2.33722917 degrees to the east, so 179.9999 passes
            // 180 on the way to the others and must come back as the same number, not a turn away.
            for (const TbxlPoint point : {TbxlPoint{-62, 16.7}, {179.9999, -45}, {0, 0}, {20, 70}}) {
                EXPECT_THAT(converted(to, from, converted(from, to, point)), IsNear(point, 1e-9)) << a << " to " << b;
            }
        }
    }
}

TEST_F(Conversion, ShiftsDatumsAsProjDoesAllOverTheWorld) {
    // Finishes the Helmert step that the text before it has opened, then leads from geocentric
    // coordinates back to degrees on WGS84.
    const std::string toWgs84 = " +convention=position_vector +step +inv +proj=cart +ellps=WGS84";
    const struct {
        const char* from;
        std::int16_t mode;
        std::string steps;
    } cases[] = {
        {"1, 62", 1, "+step +proj=cart +ellps=clrk66 +step +proj=helmert +x=-8 +y=160 +z=176" + toWgs84},
        {"1, 112", 1,
         "+step +proj=cart +ellps=bessel +step +proj=helmert +x=414.1 +y=41.3 +z=603.1 +rx=-0.855 +ry=2.141 "
         "+rz=-7.023" +
             toWgs84},
        {"1, 79", 1,
         "+step +proj=cart +a=6377563.396 +rf=299.3249646 +step +proj=helmert +x=446.448 +y=-125.157 +z=542.06 "
         "+rx=0.15 +ry=0.247 +rz=0.842 +s=-20.489" +
             toWgs84},
        {"1, 62", 0, "+step +proj=molodensky +ellps=clrk66 +da=-69.4 +df=-3.726463918128e-5 +dx=-8 +dy=160 +dz=176"},
    };
    for (const auto& [from, mode, steps] : cases) {
        TbxlSetDatumShiftMode(mode);
        // The latitudes go close to the poles without touching them, since at a pole the longitude
        // is not determined.
        for (const double y : {-89.8, -85.0, -33.3, 0.0, 40.0, 71.0, 89.0}) {
            for (const double x : {-170.0, -100.0, 0.0, 17.5, 95.0}) {
                // A tolerance of 1e-11 degrees is about a thousandth of a millimetre on the
                // ground.
                EXPECT_THAT(converted(earth(from), earth("1, 104"), {x, y}), IsNear(byProj(steps, {x, y}), 1e-11))
                    << from << " in mode " << mode << " at " << x << ", " << y;
            }
        }
    }
    // The loop ended in mode 0, but the steps compared next are the geocentric ones of the first
    // case.
    TbxlSetDatumShiftMode(1);
    // The pole itself moves by 160 m, and so may turn by any angle.
    EXPECT_THAT(converted(earth("1, 62"), earth("1, 104"), {0, 90}), IsNear(byProj(cases[0].steps, {0, 90}), 1e-9));
}

TEST_F(Conversion, UsesMolodenskyOnlyWhereItServes) {
    // Computed before the mode changes, as the reference for the exact comparison below.
    const TbxlPoint bySeven = converted(earth("1, 79"), earth("1, 104"), {-1, 52});
    TbxlSetDatumShiftMode(0);
    // The reference was computed with a difference of flattening cut to six digits, which is worth 2.2e-9 degrees.
    EXPECT_THAT(converted(earth("1, 62"), earth("1, 104"), {-100, 40}),
                IsNear(TbxlPoint{-100.000417609, 40.000009470}, 3e-9));
    // Datum 79 has rotations and a scale, which Molodensky's three shifts cannot express. Mode 0
    // must therefore leave its result exactly as it was.
    EXPECT_EQ(converted(earth("1, 79"), earth("1, 104"), {-1, 52}), bySeven);
    // A shift at the pole must not push the latitude beyond 90.
    EXPECT_LE(converted(earth("1, 62"), earth("1, 104"), {0, 90}).y, 90);
    TbxlSetDatumShiftMode(1);
}

TEST_F(Conversion, KeepsTurnsMeridiansUnitsAndAffineParts) {
    // A longitude of 260 stays near 260 instead of coming back as about -100: whole turns are
    // kept.
    EXPECT_THAT(converted(earth("1, 62"), earth("1, 104"), {260, 40}),
                IsNear(TbxlPoint{259.999582378, 40.000009483}, 1e-9));
    // Datum 0 takes no shift, so the coordinates must be equal and not merely near.
    EXPECT_EQ(converted(earth("1, 62"), earth("1, 0"), {-100, 40}), (TbxlPoint{-100, 40}));
    // The prime meridian counts even where no datum shift takes place: 0 on datum 1002 is
    // 2.33722917.
    EXPECT_EQ(converted(earth("1, 1002"), earth("1, 0"), {0, 40}), (TbxlPoint{2.33722917, 40}));
    EXPECT_THAT(converted(earth("1, 104"), earth(R"(8, 104, "km", 15, 0, 0.9996, 500, 0)"), {15.5, 52}),
                IsNear(TbxlPoint{534.3251675, 5761.1562357}, 1e-6));

    const TbxlCoordSys turned =
        coordSysOf(R"(NonEarth Units "km" Affine Units "m", 0, -2, 10, 2, 0, 20 Bounds (0, 0) (1, 1))");
    // 3000 and 4000 metres are 3 and 4 kilometres; the affine part then gives 0 * 3 - 2 * 4 + 10 =
    // 2 and 2 * 3 + 0 * 4 + 20 = 26.
    EXPECT_EQ(converted(coordSysOf(), turned, {3000, 4000}), (TbxlPoint{2, 26}));
    EXPECT_EQ(converted(turned, coordSysOf(), {2, 26}), (TbxlPoint{3000, 4000}));
}

TEST_F(Conversion, NeverGuesses) {
    // Error 888 names an unknown projection and 889 a datum whose shift is not known. The cases
    // with error 0 show that such a number does no harm where it isn't needed, as between two
    // systems that are the same or lie on the same datum.
    const struct {
        const char* from;
        const char* to;
        int error;
        const char* number;
    } cases[] = {
        {"1, 104", "10, 104, 7, 0", 888, "10"},
        {"1, 5", "1, 104", 889, "5"},
        {"1, 5", "1, 0", 889, "5"},
        {"1, 5", "8, 5, 7, 15, 0, 1, 0, 0", 889, "5"},
        {"1, 101", "1, 104", 889, "101"},
        {"1, 999, 7, 1, 2, 3", "1, 104", 889, "999"},
        {"1, 9999, 28, 0, 0, 0, 1, 0, 0, 0, 0", "1, 104", 889, "9999"},
        {"1, 101", "8, 101, 7, 15, 0, 1, 0, 0", 0, ""},
        {"1, 101", "1, 0", 0, ""},
        {"10, 5, 7, 0", "10, 5, 7, 0", 0, ""},
        {"1, 9999, 28, 1, 2, 3, 0, 0, 0, 4, 5", "1, 104", 0, ""},
    };
    for (const auto& [a, b, error, number] : cases) {
        // Each pair runs both ways, and must fail with the same error and number whichever side is
        // at fault.
        for (const auto& [from, to] : {std::pair{earth(a), earth(b)}, std::pair{earth(b), earth(a)}}) {
            SCOPED_TRACE(std::string(a) + " and " + b);
            TbxlPoint point{10, 10};
            EXPECT_EQ(CanConvert(from, to), error == 0);
            EXPECT_EQ(TransformPoints(from, to, {&point, 1}), error == 0 ? 1U : 0U);
            // An assertion that ends the test, because the next line looks into the last failure
            // and needs one to be there.
            ASSERT_EQ(TbxlGetLastError(), error);
            // A refused conversion leaves the point as it was.
            EXPECT_TRUE(error == 0 || (lastFailure()->subject() == number && point == TbxlPoint{10, 10}));
        }
    }
    // Plane metres and degrees have no common ground, so this pair is refused whatever the datum.
    EXPECT_FALSE(CanConvert(coordSysOf(), earth("1, 0")));
    EXPECT_EQ(TbxlGetLastError(), 644);

    TbxlPoint point{10, 10};
    EXPECT_EQ(TransformPoints(earth("1, 104"), earth("3, 104, 7, 0, 0, 30, -30, 0, 0"), {&point, 1}), 0U);  // no cone
}

TEST_F(Conversion, StopsAtTheFirstFailureOnAnyNumberOfThreads) {
    // The fixed seed gives the same points on each run.
    std::mt19937 random(5);
    std::uniform_real_distribution<double> within(0, 5);
    std::vector<TbxlPoint> points(300'000);
    for (TbxlPoint& point : points) point = {within(random) - 4, within(random) + 50};
    const std::size_t bad = 270'001;
    // Latitude 91 makes this the first point without a result. The second bad one, 9000 places on,
    // may be met earlier by another thread but must not change the answer.
    points[bad].y = 91;
    points[bad + 9000].x = 1e300;

    const CoordTransform transform(earth("1, 104"), earth(british));
    // Both copies are taken before the points are converted in place further down.
    auto expected = points;
    auto each = points;
    // The result is the number of points before the failure, which equals the index of the bad
    // one.
    ASSERT_EQ(transform.convert(expected), bad);
    // Points behind the failure keep their input values.
    EXPECT_EQ(expected.back(), points.back());
    EXPECT_EQ(TransformPoints(earth("1, 104"), earth(british), points), bad);
    EXPECT_EQ(TbxlGetLastError(), 644);
    EXPECT_TRUE(points == expected);

    // Three points with the bad one in the middle: convertEach goes on past it, marks it with NaN
    // and counts the other two. A y above 1000 can only be metres, as the latitudes lie between 50
    // and 55.
    const auto around = std::span(each).subspan(bad - 1, 3);
    EXPECT_EQ(transform.convertEach(around), 2U);
    EXPECT_TRUE(around[0] == expected[bad - 1] && std::isnan(around[1].x) && around[2].y > 1000);
}

TEST_F(Conversion, WorksWithMoreSystemsThanAreKeptPrepared) {
    // Forty meridians against a cache of sixteen, so entries are dropped along the way. Each point
    // lies half a degree east of its own meridian, which is why all share one expected result.
    for (int meridian = -100; meridian < 100; meridian += 5) {
        const TbxlCoordSys zone = earth("8, 104, 7, " + std::to_string(meridian) + ", 0, 0.9996, 500000, 0");
        EXPECT_THAT(converted(earth("1, 104"), zone, {meridian + 0.5, 52}),
                    IsNear(TbxlPoint{534325.1675, 5761156.2357}, 1e-3));
    }
}

TEST_F(Conversion, MeasuresDistances) {
    // Failures come back as the negative error code, which no distance can be mistaken for.
    const auto distance = [](const TbxlCoordSys& system, TbxlPoint a, TbxlPoint b, int units, std::int16_t mode) {
        const TbxlObject first = pointAt(a.x, a.y);
        const TbxlObject second = pointAt(b.x, b.y);
        double result = 0;
        return TbxlPointDistance(&result, &first, &second, &system, units, mode) ? result : -TbxlGetLastError();
    };
    EXPECT_NEAR(distance(earth("1, 104"), {0, 50}, {1, 50}, unit::metre, 0), 71474.155, 1e-3);
    EXPECT_NEAR(distance(earth("1, 5"), {0, 50}, {1, 50}, unit::kilometre, 1), 71.474155, 1e-6);
    EXPECT_NEAR(distance(earth("1, 104"), {0, 0}, {180, 0}, unit::degree, 0), 180, 1e-9);
    // The sides 3 and 4 give 5 metres, or 500 centimetres.
    EXPECT_EQ(distance(coordSysOf(), {0, 0}, {3, 4}, unit::centimetre, 1), 500);
    // Measured in the plane, five units of a kilometre each need neither the unknown projection 10
    // nor datum 5. In mode 1 the same projection gives 888 below.
    EXPECT_EQ(distance(earth("10, 5, 1, 0"), {0, 0}, {3, 4}, unit::metre, 0), 5000);
    // Mode 1 takes grid coordinates back to degrees first, so the result is the distance on the
    // sphere and not the one in the grid.
    EXPECT_NEAR(distance(earth(utm33), {500000, 0}, {534325.1675, 5761156.2357}, unit::metre, 1),
                sphereDistanceMetres({15, 0}, {15.5, 52}), 1e-3);
    EXPECT_EQ(distance(earth("10, 104, 7, 0"), {0, 0}, {3, 4}, unit::metre, 1), -888);
    EXPECT_EQ(distance(earth("8, 5, 7, 0, 0, 1, 0, 0"), {0, 0}, {3, 4}, unit::metre, 1), -889);
    // An acre is a known unit but has no length, so the call fails rather than returning NaN.
    EXPECT_EQ(distance(coordSysOf(), {0, 0}, {3, 4}, *LookupUnitName("acre"), 0), -644);

    TbxlObject line;
    // Only points have a distance here; another type of object is refused with the general error.
    line.type = TbxlObjectType::Line;
    const TbxlCoordSys system = coordSysOf();
    double result = 0;
    EXPECT_FALSE(TbxlPointDistance(&result, &line, &line, &system, unit::metre, 0));
    EXPECT_EQ(TbxlGetLastError(), 644);
}

}  // namespace
}  // namespace tabrix::geo
