#include "spatial/tests/spatial_test.h"

namespace spatial {
namespace {

constexpr double degrees = 180 / M_PI;

class SlopeTest : public SpatialTest {
protected:
    LuErrorCode run(GridHeader* source, int outputs = 3, int percent = 0, int trueNorth = 0) {
        return luCalcSlopeAspectVarA(source, output, aspectPath.c_str(), "slope", "aspect", trueNorth, percent, outputs,
                                     nullptr);
    }
    GridContent aspects() const { return testgrids::readGrid(aspectPath); }

    const std::string aspectPath = folder.path("aspect.tab");
};

/// Horn's gradient as the books give it, after filling the gaps among the eight neighbours.
Point slowGradient(const GridContent& ground, int row, int column) {
    const auto at = [&](int north, int east) -> double {
        return ground.lattice.contains({row - north, column + east, 1, 1}) ? ground.at(row - north, column + east)
                                                                           : null;
    };
    const double centre = at(0, 0);
    const std::function<double(int, int)> z = [&](int north, int east) {
        if (!isNull(at(north, east))) return at(north, east);
        if (!isNull(at(-north, -east))) return 2 * centre - at(-north, -east);
        return north != 0 && east != 0 ? z(north, 0) + z(0, east) - centre : centre;
    };
    const double run = 8 * ground.lattice.cellSize();
    return {(z(1, 1) + 2 * z(0, 1) + z(-1, 1) - z(1, -1) - 2 * z(0, -1) - z(-1, -1)) / run,
            (z(1, -1) + 2 * z(1, 0) + z(1, 1) - z(-1, -1) - 2 * z(-1, 0) - z(-1, 1)) / run};
}

TEST_F(SlopeTest, AgreesWithThePlainFormula) {
    for (const auto& [columns, rows] : {std::pair{2, 2}, {37, 21}, {4200, 40}}) {
        GridHeader* source = randomGrid(columns, rows, exact({.cellSize = 20}));
        const GridContent ground = testgrids::readGrid(source->gridPath);
        const auto expect = [&](const GridContent& found, double (*formula)(Point)) {
            expectCells(found, [&](int row, int column) {
                return ground.isNull(row, column) ? null : formula(slowGradient(ground, row, column));
            });
        };
        ASSERT_EQ(run(source), 0U);
        expect(result(), [](Point g) { return std::atan(std::hypot(g.x, g.y)) * degrees; });
        expect(aspects(), [](Point g) -> double {
            return g.x == 0 && g.y == 0 ? null : std::fmod(std::atan2(-g.x, -g.y) * degrees + 360, 360);
        });
        ASSERT_EQ(run(source, OutputSlope, 1), 0U);
        expect(result(), [](Point g) { return 100 * std::hypot(g.x, g.y); });
        EXPECT_EQ(result().header.zUnits, "% Grade");
    }
}

TEST_F(SlopeTest, APlaneIsTheSameUpToItsCorners) {
    ASSERT_EQ(run(grid(6, 5, [](double x, double) { return x; }, exact())), 0U);
    expectCells(result(), [](int, int) { return 45; });
    expectCells(aspects(), [](int, int) { return 270; });
    EXPECT_EQ(result().header.valueKind, GridUnitCode::UserDefined);
    EXPECT_EQ(result().header.zUnits, "Degrees");

    ASSERT_EQ(run(grid(6, 5, [](double, double y) { return -y; }, {.storage = StorageKind::Codes32})), 0U);
    expectCells(result(), [](int, int) { return 45; });
    expectCells(aspects(), [](int, int) { return 0; });

    ASSERT_EQ(run(grid(3, 3, [](double, double) { return 812.3; })), 0U);
    expectCells(result(), [](int, int) { return 0; });
    expectCells(aspects(), [](int, int) { return null; });
}

TEST_F(SlopeTest, AspectsInterpolateThroughNorth) {
    ASSERT_EQ(run(grid(4, 4, [](double x, double y) { return 1000 - 200 * y - 4 * std::abs(x - 1.5); }, exact())), 0U);
    EXPECT_NEAR(aspects().at(1, 1), 359.4, 0.1);
    EXPECT_NEAR(aspects().at(1, 2), 0.6, 0.1);
    EXPECT_NEAR(std::remainder(sampleOf(open(aspectPath), 1.5, 2), 360), 0, 0.01);
}

TEST_F(SlopeTest, MeasuresInMetres) {
    const auto eastward = [](double x, double) { return x; };
    ASSERT_EQ(run(grid(3, 3, eastward, exact({.valueKind = GridUnitCode::Feet})), OutputSlope, 1), 0U);
    EXPECT_NEAR(result().at(1, 1), 30.48, 1e-4);
    ASSERT_EQ(run(grid(3, 61, eastward, exact({.coordSys = longLat, .valueKind = GridUnitCode::Kilometres})), 1, 1),
              0U);
    expectCells(result(), [](int row, int) { return 100 / (6370.997 / degrees * std::cos((60 - row) / degrees)); });

    EXPECT_EQ(run(grid(3, 3, eastward, {.valueKind = GridUnitCode::UserDefined})), 0x28041186U);
    EXPECT_EQ(run(classGrid({{1, 1}, {1, 1}}, {"a"})), 0x20000174U);
    EXPECT_EQ(luCalcSlopeAspectVarA(grid(3, 3, eastward), output, output, "", "", 0, 0, 3, nullptr), outOfRange);
}

TEST_F(SlopeTest, APoleSpoilsNoOtherSlope) {
    for (const double south : {60, -90}) {
        // Rises by 500 m a degree from the pole, and a little to the east where there is an east.
        const auto cone = [](double x, double y) { return (90 - std::abs(y)) * (500 + x / 100); };
        ASSERT_EQ(run(grid(20, 31, cone, {.ymin = south, .coordSys = longLat}), OutputSlope, 1), 0U);
        EXPECT_LT(result().header.zmax, 0.46);
        expectCells(result(), [](int, int) { return 100 * 500 / (6370997 / degrees); }, 0.002);
    }
}

TEST_F(SlopeTest, TrueNorthAddsTheConvergenceOfTheMeridians) {
    GridHeader* source = grid(
        70, 34, [](double x, double) { return 900 - x / 1000; },
        exact({.xmin = 350000, .ymin = 6600000, .cellSize = 4000, .coordSys = utm32}));
    ASSERT_EQ(run(source, OutputAspect, 0, 1), 0U);
    const auto expected = [&](int row, int column) {
        const std::int32_t one = 1;
        double place[] = {source->lattice().x(column), source->lattice().y(row)};
        luReProjectPoints(&one, place, utm32, longLat, nullptr, nullptr);
        return 90 + std::atan(std::tan((place[0] - 9) / degrees) * std::sin(place[1] / degrees)) * degrees;
    };
    expectCells(aspects(), expected, 0.003);
}

}  // namespace
}  // namespace spatial
