#include <numbers>
#include <numeric>

#include "engines/analysis/pc/luPC.h"
#include "engines/analysis/tests/engine_test.h"

namespace pc {
namespace {

using gridfile::messageNumber;
using tabrix::samples::rowTexts;
using testing::DoubleNear;
using testing::Each;
using testing::ElementsAre;
using testing::SizeIs;
using Matrix = std::vector<std::vector<double>>;

Matrix matrixOf(std::size_t size, const std::function<double(std::size_t, std::size_t)>& besideDiagonal) {
    Matrix matrix(size, std::vector<double>(size, 1));
    for (std::size_t i = 0; i < size; ++i)
        for (std::size_t j = i + 1; j < size; ++j) matrix[i][j] = matrix[j][i] = besideDiagonal(i, j);
    return matrix;
}

class Components : public analysis::EngineTest {
protected:
    Components() : EngineTest("luPC.dll") {}

    /// The grids are named g0, g1 ...
    void writeMatrix(const Matrix& matrix) {
        std::vector fields{tabrix::makeFieldInfo("#", tabrix::FieldType::Char, 21)};
        for (std::size_t i = 0; i < matrix.size(); ++i)
            fields.push_back(tabrix::makeFieldInfo("g" + std::to_string(i), tabrix::FieldType::Float));
        tabrix::RowWriter writer(correlation, {fields});
        for (const std::vector<double>& row : matrix) {
            std::vector<tabrix::Cell> cells{"a \"row\"\tname"};
            cells.insert(cells.end(), row.begin(), row.end());
            writer.add(cells);
        }
        writer.finish();
    }

    LuErrorCode find(double percent, int count, double cut) {
        return EXPORTED(pc, luFindPC)(correlation.c_str(), &names, percent, count, cut, 0, 100, nullptr);
    }

    /// Two grids that mirror each other but for a ripple, and one that has nothing to do with them.
    void addThreeGrids() {
        addGrid("up", 20, 20, [](double x, double) { return x; });
        addGrid("down hill", 20, 20, [](double x, double y) { return -x + 2 * (std::lround(x + y) % 2); });
        addGrid("across", 20, 20, [](double, double y) { return y; });
    }

    const std::string correlation = folder.path("cor.tab"), eigen = folder.path("eigen.tab"),
                      loadings = folder.path("loadings.tab"), variance = folder.path("variance.tab");
    PcTableNames names{eigen.c_str(), loadings.c_str(), variance.c_str(), correlation.c_str()};
};

TEST_F(Components, ChainOfFortyHasItsKnownEigenvalues) {
    // With r between neighbours only, the eigenvalues are 1 + 2 r cos(k pi / (n + 1)).
    const Matrix chain = matrixOf(40, [](std::size_t i, std::size_t j) { return j == i + 1 ? 0.45 : 0; });
    writeMatrix(chain);
    ASSERT_EQ(find(100, 40, 0), 0u);
    const Matrix vectors = numbersOf(eigen, 2), loads = numbersOf(loadings, 2);
    ASSERT_THAT(vectors, SizeIs(41));
    for (int k = 0; k < 40; ++k) {
        EXPECT_NEAR(vectors[40].at(k), 1 + 0.9 * std::cos((k + 1) * std::numbers::pi / 41), 1e-7);
        EXPECT_NEAR(std::abs(vectors[0][k]), std::sqrt(2.0 / 41) * std::sin((k + 1) * std::numbers::pi / 41), 1e-6);
    }
    // The loadings on all components give the correlations back.
    for (int i = 0; i < 40; ++i)
        for (int j = 0; j < 40; ++j)
            ASSERT_NEAR(std::inner_product(loads[i].begin(), loads[i].end(), loads[j].begin(), 0.0), chain[i][j], 1e-6);
}

TEST_F(Components, CountOrElseVarianceDecidesWhatIsKept) {
    // Two pairs, of r = 0.8 and 0.2, explain 45, 30, 20 and 5 percent.
    writeMatrix(matrixOf(4, [](std::size_t i, std::size_t j) { return j != i + 2 ? 0 : i == 0 ? 0.8 : 0.2; }));
    const struct {
        double percent;
        int count;
        std::size_t kept;
    } cases[] = {{90, 4, 3}, {70, 4, 2}, {0, 4, 1}, {100, 4, 4}, {10, 3, 3}, {99, 1, 1}, {50, 0, 0}};
    for (const auto& choice : cases) {
        ASSERT_EQ(find(choice.percent, choice.count, 0), 0u);
        for (const std::string& table : {eigen, loadings, variance})
            EXPECT_THAT(numbersOf(table, 2), Each(SizeIs(choice.kept))) << choice.percent;
    }

    ASSERT_EQ(find(70, 4, 0.8), 0u);
    EXPECT_THAT(fieldNames(eigen), ElementsAre("_#", "EVec#0", "EVec#1"));
    EXPECT_THAT(fieldNames(loadings), ElementsAre("_#", "PC#0", "PC#1"));
    EXPECT_THAT(rowTexts(variance), ElementsAre("\"Exp_Var\"\t45\t30", "\"Cum_Var\"\t45\t75"));
    EXPECT_THAT(rowTexts(loadings),
                ElementsAre("\"g0\"\t0.9486833\t0", "\"g1\"\t0\t0", "\"g2\"\t0.9486833\t0", "\"g3\"\t0\t0"));
    EXPECT_EQ(rowTexts(eigen).front(), "\"elem#0\"\t0.70710678\t0");
    EXPECT_EQ(rowTexts(eigen).back(), "\"Eigen_Value\"\t1.8\t1.2");
    ASSERT_EQ(find(70, 4, 1), 0u);
    EXPECT_NEAR(numbersOf(loadings, 2)[1][1], std::sqrt(0.6), 1e-7) << "a cut of 1 cuts nothing";
}

TEST_F(Components, OneCallGivesWhatTheTwoGive) {
    addThreeGrids();
    ASSERT_EQ(EXPORTED(pc, luPrincipalComponents)(3, grids.data(), nullptr, &names, 0, 99.9, 3, 0.1, 0, 100, nullptr),
              0u);
    const auto tables = [&] { return std::tuple(rowTexts(eigen), rowTexts(loadings), rowTexts(variance)); };
    const auto inOneCall = tables();
    ASSERT_EQ(find(99.9, 3, 0.1), 0u);
    EXPECT_EQ(tables(), inOneCall);
    for (const std::string name : {"luCorrelationGRD", "luFindPC", "luPrincipalComponents", "luGridSignificance"})
        EXPECT_EQ(engine.proc((name + "StdCall").c_str()), engine.proc(name.c_str()));
}

TEST_F(Components, RefusalsLeaveAllOlderTables) {
    EXPECT_EQ(find(90, 2, 0), status::correlationUnreadable);
    writeMatrix({{1, 0}, {0, 1}});
    EXPECT_EQ(find(90, 2, 0), status::alreadyDiagonal);
    writeMatrix({{1, 1e200}, {1e200, 1}});
    EXPECT_EQ(find(90, 2, 0), status::correlationUnreadable);
    tabrix::samples::writePointTable(correlation, {{0, 0, 1}, {1, 1, 2}});
    EXPECT_EQ(find(90, 2, 0), status::correlationUnreadable);

    writeMatrix({{1, 0.5}, {0.5, 1}});
    ASSERT_EQ(find(90, 2, 0), 0u);
    addThreeGrids();
    const auto before = files();
    EXPECT_EQ(find(100.1, 2, 0), status::badVariance);
    EXPECT_EQ(find(90, 3, 0), status::badComponentCount);
    EXPECT_EQ(find(90, 2, -0.1), status::badLoadingCut);
    const std::pair<std::string, LuErrorCode> badNames[] = {{folder.path("none/loadings.tab"), status::tableNotCreated},
                                                            {correlation, messageNumber(status::outOfRange)},
                                                            {eigen, messageNumber(status::outOfRange)},
                                                            {grids[0]->tablePath, messageNumber(status::outOfRange)}};
    for (const auto& [path, status] : badNames) {
        names.loadings = path.c_str();
        EXPECT_EQ(luPrincipalComponents(3, grids.data(), nullptr, &names, 0, 90, 3, 0, 0, 100, nullptr), status);
    }
    EXPECT_EQ(files(), before);
}

TEST_F(Components, SignificanceIgnoresTheSignOfALoading) {
    addThreeGrids();
    const auto before = files();
    const auto rate = [&](double cut, std::vector<double> entries) {
        EXPECT_EQ(EXPORTED(pc, luGridSignificance)(3, grids.data(), cut, entries.data(), nullptr), 0u);
        return entries;
    };
    // The first two have r = -sqrt(33.25 / 34.25), and load with sqrt((1 + |r|) / 2) on their common component.
    const auto loading = DoubleNear(std::sqrt((1 + std::sqrt(33.25 / 34.25)) / 2), 1e-6);
    EXPECT_THAT(rate(0.8, {-1, -1, -1}), ElementsAre(loading, loading, 1));
    EXPECT_THAT(rate(0.999, {-1, -1, 5}), ElementsAre(-1, -1, 5));
    EXPECT_THAT(rate(1, {-1, -1, -1}), Each(-1));
    double entry = 0;
    EXPECT_EQ(luGridSignificance(3, grids.data(), 1.5, &entry, nullptr), status::badLoadingCut);
    EXPECT_EQ(luGridSignificance(1, grids.data(), 0.5, &entry, nullptr), status::tooFewGrids);
    EXPECT_EQ(files(), before);
}

TEST_F(Components, GroupsHoldOnlyGridsThatAllReachTheThreshold) {
    const struct {
        std::size_t grids;
        std::map<std::pair<std::size_t, std::size_t>, double> strong;
        std::vector<std::string> rows;
    } cases[] = {
        {3, {}, {"g0", "g1", "g2"}},
        {3, {{{0, 2}, -0.8}}, {"g0|g1", "g2|"}},
        {4, {{{0, 1}, 0.9}, {{0, 2}, 0.85}, {{1, 2}, 0.8}, {{1, 3}, 0.82}}, {"g0|g3|", "g1||", "g2||"}},
        {5, {{{1, 2}, 0.95}, {{3, 4}, 0.9}, {{0, 2}, 0.85}}, {"g1|g3|g0|", "g2|g4||"}},
        {4, {{{0, 1}, 0.9}, {{2, 3}, 0.9}}, {"g2|g0|", "g3|g1|"}},
    };
    for (const auto& example : cases) {
        writeMatrix(matrixOf(example.grids, [&](std::size_t i, std::size_t j) {
            return example.strong.contains({i, j}) ? example.strong.at({i, j}) : 0.1;
        }));
        ASSERT_EQ(EXPORTED(pc, luGroupGRD)(correlation.c_str(), 0.8, output.c_str()), 0u);
        std::vector<std::string> rows = rowTexts(output);
        for (std::string& row : rows) std::erase(row, '"'), std::ranges::replace(row, '\t', '|');
        EXPECT_EQ(rows, example.rows);
    }
    EXPECT_THAT(fieldNames(output), ElementsAre("Group#1", "Group#2", "Non_grouped"));
    EXPECT_EQ(luGroupGRD(eigen.c_str(), 0.8, output.c_str()), status::correlationUnreadable);
    EXPECT_EQ(luGroupGRD(correlation.c_str(), 0.8, folder.path("none/groups.tab").c_str()), status::tableNotCreated);
    EXPECT_EQ(luGroupGRD(correlation.c_str(), 0.8, correlation.c_str()), messageNumber(status::outOfRange));
}

}  // namespace
}  // namespace pc
