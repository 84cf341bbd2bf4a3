/*
 * Checks the equation solver, the vector operators, the pattern search, the number formatting and
 * the loading of points and grids, on inputs small enough to work out by hand. The first tests
 * call plain functions and share nothing. Those on `Support` write point or grid files into the
 * fixture's folder, load them back and compare the derived extents, counts and nulls. Refused
 * input is checked by its exact status where there is one.
 */
#include <gmock/gmock.h>

#include "engines/estimators/status.h"
#include "engines/estimators/tests/point_runs.h"
#include "engines/geostat/support/luSupport.h"
#include "platform/module.h"

namespace geostat {
namespace {

namespace status = estimators::status;
using testing::DoubleNear;
using testing::ElementsAre;

// The first row sets the width, so there must be at least one row and none may be longer than the
// first.
matrNl_Nc matrixOf(const std::vector<std::vector<double>>& rows) {
    matrNl_Nc matrix(rows.size(), rows[0].size());
    for (std::size_t i = 0; i < rows.size(); ++i) std::ranges::copy(rows[i], matrix.row(i).begin());
    return matrix;
}

TEST(GaussJordan, SolvesBadlyScaledSystemsThatNeedPivoting) {
    // The first pivot is zero and the coefficients run from 1e-9 to 1e8. The fourth column is
    // solved by 1, 2, 3, as in 2e-9 * 2 + 1e-9 * 3 = 7e-9, and the fifth by 1, 0, 0.
    matrNl_Nc system = matrixOf({{0, 2e-9, 1e-9, 7e-9, 0}, {1e8, 0, 1e8, 4e8, 1e8}, {3, 1, 0, 5, 3}});
    ASSERT_EQ(GaussJordan(system), Solved);
    for (std::size_t i = 0; i < 3; ++i) {
        EXPECT_NEAR(system.e(i, 3), 1.0 + i, 1e-14);
        EXPECT_NEAR(system.e(i, 4), i == 0, 1e-14);
    }
}

TEST(GaussJordan, TellsWhyItCannot) {
    // Each system has one defect. In the last, no row or column is zero, but the second equation
    // is twice the first, so elimination leaves nothing to divide by.
    for (auto [system, result] : {std::pair{matrixOf({{1}}), NoRightHandSide},
                                  {matrNl_Nc(0, 1), NoEquation},
                                  {matrixOf({{1, 1, 1}, {0, 0, 1}}), RowOfZeros},
                                  {matrixOf({{1, 0, 1}, {2, 0, 1}}), ColumnOfZeros},
                                  {matrixOf({{1, 2, 3}, {2, 4, 6}}), NoPivot}}) {
        EXPECT_EQ(GaussJordan(system), result);
    }
}

TEST(Vectors, CombineElementByElement) {
    // The steps give 4, 6, then 3, 5, then 6, 10. The matrix turns that into 10 and 6 + 10 = 16,
    // and the product of two vectors is the scalar 10 - 16 = -6.
    vectN vector{1, 2};
    (vector += {3, 4}) -= {1, 1};
    (vector *= 2) *= matrixOf({{0, 1}, {1, 1}});
    EXPECT_THAT(vector, ElementsAre(10, 16));
    EXPECT_EQ((vector * vectN{1, -1}), -6);
}

TEST(HookeJeeves, FollowsACurvedValleyAndStopsAtBounds) {
    // The value is zero at (1, 1) alone, at the end of a narrow valley along y = x * x.
    const Objective valley = [](const vectN& p) {
        return 100 * std::pow(p[1] - p[0] * p[0], 2) + std::pow(1 - p[0], 2);
    };
    EXPECT_THAT(HookeJeeves(valley, {-1.2, 1}, {0.3, 0.3}, {-2, -2}, {2, 2}, 1e-8, 30).value().point,
                ElementsAre(DoubleNear(1, 1e-3), DoubleNear(1, 1e-3)));
    // The second coordinate is fixed by a step of 0 and equal bounds. Along the first the value
    // still falls at 0.4, as the valley's floor is near 0.5, so the search must end on the bound
    // itself.
    EXPECT_THAT(HookeJeeves(valley, {0, 0.25}, {0.1, 0}, {-2, 0.25}, {0.4, 0.25}, 1e-3, 4).value().point,
                ElementsAre(0.4, 0.25));
}

TEST(HookeJeeves, RefusesWhatItCannotSearch) {
    int calls = 0;
    const Objective failsLater = [&](const vectN& p) { return ++calls < 3 ? std::optional(p[0]) : std::nullopt; };
    // In turn a start outside the bounds, a step wider than their range and one step too many. All
    // three are refused before the objective is called, which the count of 0 proves.
    EXPECT_FALSE(HookeJeeves(failsLater, {2}, {0.1}, {0}, {1}, 1e-3, 4));
    EXPECT_FALSE(HookeJeeves(failsLater, {0.5}, {2}, {0}, {1}, 1e-3, 4));
    EXPECT_FALSE(HookeJeeves(failsLater, {0.5}, {0.1, 0.1}, {0}, {1}, 1e-3, 4));
    EXPECT_EQ(calls, 0);
    // These arguments are valid, so the search starts; the third call yields no value and must end
    // it without a fourth.
    EXPECT_FALSE(HookeJeeves(failsLater, {0.5}, {0.1}, {0}, {1}, 1e-3, 4));
    EXPECT_EQ(calls, 3);
}

TEST(NumberText, LosesDecimalsButNeverWholeDigits) {
    // A space or a minus takes the first place, and a zero before the point is dropped.
    EXPECT_EQ(ftoa(3.14159, 10, 3), " 3.142");
    EXPECT_EQ(ftoa(-0.05, 10, 3), "-.050");
    EXPECT_EQ(ftoa(0, 10, 4), " .0000");
    EXPECT_EQ(ftoa(2.0005, 10, 3), " 2.001");
    // Sign, six digits and point leave room for two of the four decimals in a width of 10; the
    // rest is cut, not rounded. The next number has no room for decimals and overruns the width
    // rather than lose a digit.
    EXPECT_EQ(ftoa(123456.789, 10, 4), " 123456.78");
    EXPECT_EQ(ftoa(25000000000, 10, 4), " 25000000000");
    // A width of 10 less the sign, the three digits of 123 and the point leaves 5 decimals.
    // Without whole digits 8 are left.
    EXPECT_EQ(def_precision(10, 5.5F, -123.4F), 5);
    EXPECT_EQ(def_precision(10, 0.5F, 0), 8);
}

TEST(Series, InterpolatesBetweenEntriesThatAreNotNull) {
    const std::vector<float> table{10, 20, -1, 40};
    // At 130 the last entry is met exactly, so the null before it doesn't matter; 115 lies between
    // 20 and the null and gives null.
    for (const auto& [x, value] : {std::pair{105.0F, 15.0F}, {100, 10}, {115, -1}, {130, 40}, {131, -1}, {99, -1}}) {
        EXPECT_EQ(LinearInterpolation(table, 100, x, 10, -1), value);
    }
}

class Support : public estimators::PointRun {
protected:
    T_point_data dataOf(const estimators::Points& points) {
        T_point_data data;
        // The loaded table is a temporary that ends with this statement, so the returned set has
        // to do without it.
        data.AcceptTable(LoadedTable(write(points)).table());
        return data;
    }
};

TEST_F(Support, PointFilesAreReadByPlainNames) {
    const platform::Module library = platform::loadModule("luSupport.dll");
    auto* const arrange = library.proc<gridfile::LuErrorCode(const char*, char*, TTable*)>("ArrangeData");
    std::string header(698, ' ');
    TTable table{};
    // The last point holds the null value, so the mean expected below is (1 + 2 + 6) / 3 = 3.
    ASSERT_EQ(arrange(write({{0, 0, 1}, {10, 0, 2}, {0, 20, 6}, {10, 20, -999999}}), header.data(), &table), 0U);
    EXPECT_EQ(header, folder.read("points.tmp").substr(0, 698));

    KrigControl control;
    control.trendTerms[TrendY] = control.blockKriging = 1;
    SetKrigControl(control, table);
    EXPECT_THAT(control.searchRadius, ElementsAre(7.5, 7.5));
    EXPECT_THAT(control.mean, ElementsAre(3, 3));
    // For flags of 0 and 1, a difference of 1 means that the trend term stayed set while block
    // kriging was cleared.
    EXPECT_EQ(control.trendTerms[TrendY] - control.blockKriging, 1);
    library.proc<void(TTable*)>("DeleteTable")(&table);

    // In turn a path where nothing has been written yet, a file that ends right after its header,
    // and one that is long enough but of another kind.
    EXPECT_EQ(arrange(output(), header.data(), &table), status::cannotOpen);
    EXPECT_EQ(arrange(folder.write("cut", header).c_str(), header.data(), &table), status::readFailed);
    EXPECT_EQ(arrange(folder.write("other", std::string(800, 'x')).c_str(), header.data(), &table),
              status::wrongFileKind);
    EXPECT_EQ(LoadedTable(write({})).table().count, 0);
}

TEST_F(Support, APointSetHasANetAndCountsItsPoints) {
    const T_point_data data = dataOf({{0, 0, 1}, {99, 10.5, 5}, {60, 0, 3}, {1, 1, -999999}});
    // A width of 99 takes 100 columns at a step of 1. The height of 10.5 holds ten whole steps, so
    // the 11 rows end at 10, below the highest point.
    EXPECT_EQ(std::tie(data.nx, data.ny, data.dx, data.ymax, data.zmin, data.zmax), std::tuple(100, 11, 1, 10, 1, 5));
    EXPECT_FLOAT_EQ(data.DefineVarXlag(), std::hypot(99.0F, 10.0F) / 500);
    // Counts run from the lower left to the right, then upwards. The null point at (1, 1) is left
    // out of the first cell.
    EXPECT_THAT(data.ArealDistribution(2, 2), ElementsAre(1, 1, 0, 1));

    // Without any width the net is a single column, and the height alone sets the step: 198 / 99 =
    // 2.
    const T_point_data meridian = dataOf({{5, 0, 1}, {5, 198, 2}});
    EXPECT_EQ(std::tie(meridian.nx, meridian.ny, meridian.dy), std::tuple(1, 100, 2));
    EXPECT_THAT(meridian.ArealDistribution(2, 2), ElementsAre(1, 0, 1, 0));
}

TEST_F(Support, SharedPlacesOutliveTheirFirstSet) {
    T_point_data first = dataOf({{10.8, 10.1, 1}, {11.4, 10.1, 2}, {20, 20, 3}});
    T_point_data second;
    // The second set takes its places from the first but has its own values, where -1 is null;
    // hence the smallest is 4.
    second.Init("copper", 7, -1, first, {4, -1, 9});
    first.Done();
    // A second release must do no harm, and the places must still be there for the thinning below.
    first.Done();
    EXPECT_EQ(second.zmin, 4);
    BlkArr<T_ps> marks;
    // The first two places are 0.6 apart: a distance of 1 keeps one of them and the far point,
    // while 0.5 keeps all three.
    EXPECT_EQ(second.ThinOut_init(1, marks), 2);
    EXPECT_EQ(second.ThinOut_init(0.5, marks), 3);
}

TEST_F(Support, AWindowOfAGridIsLoadedWithItsOwnExtent) {
    const std::string path =
        testgrids::makeGrid(output(), {{1, 2, 3}, {4, testgrids::null, 6}, {7, 8, 9}, {0, 0, 65534}});
    const gridfile::OpenGrid grid(path);
    T_net_parm net;
    // Columns 1 to the last and rows 0 to 1, counted from the top, hold 2, 3 and null, 6. A last
    // index of -1 means the grid's end.
    ASSERT_EQ(AllocateVKDGrid(grid.get(), &net, 1, 0, -1, 1), 0);
    EXPECT_EQ(std::tie(net.xmin, net.ymin, net.ymax, net.zmax, net.zUnits), std::tuple(1, 2, 3, 6, "metres"));
    EXPECT_EQ(net.heights[1][0], loadedNull);
    // Reverses the order of the rows, so that `heights[1]` is now the top one, with 2 and 3.
    net.XReflect();
    EXPECT_EQ(net.BilinInterpolation(2, 3), 3);
    // In the middle of the four cells the null is left out and the others share its weight: (2 + 3
    // + 6) / 3.
    EXPECT_FLOAT_EQ(net.BilinInterpolation(1.5, 2.5), 11.0F / 3);
    net.SetHeightBounds(2.5, 6);
    // This cell held 2 after the reflection, which is below the lower bound of 2.5 and so became
    // null.
    EXPECT_EQ(net.heights[1][0], loadedNull);
    // The last column asked for is 3, but the grid has columns 0 to 2.
    EXPECT_EQ(AllocateVKDGrid(grid.get(), &net, 0, 0, 3, 1), 1);

    const gridfile::OpenGrid classes(
        testgrids::makeClassGrid(folder.path("classes.tab"), {{1, 0}, {2, 2}}, {"a", "b"}));
    ASSERT_EQ(AllocateVKDGrid(classes.get(), &net, 0, 0, -1, -1), 0);
    // One bit for each cell, row by row from the highest bit: classes 1, 0, 2, 2 give 1011, and
    // only class 0 leaves its bit clear.
    EXPECT_THAT(net.mask, ElementsAre(0xB0));
}

}  // namespace
}  // namespace geostat
