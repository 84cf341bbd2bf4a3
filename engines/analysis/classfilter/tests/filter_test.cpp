/*
 * Tests the filter through the functions that its library exports. Small drawn grids fix the
 * single rules, and random grids are compared with a second, plain implementation made of flood
 * fills. Further tests cover grids read in several bands, the metadata and names of the result,
 * failures and cancels that must leave the files alone, the dialog, the grid net and the numbers
 * of the status codes. Most of them build a grid with addClasses(), run the filter and read the
 * result back from its file.
 */
#include <numeric>
#include <random>
#include <set>

#include "engines/analysis/classfilter/luClassFilter.h"
#include "engines/analysis/tests/engine_test.h"
#include "platform/ui/tests/scripted_user.h"

namespace classfilter {
namespace {

using testgrids::ClassRows;
using testing::ElementsAre;

class SpotFiltering : public analysis::EngineTest {
protected:
    SpotFiltering() : EngineTest("luClassFilter.dll") {}

    // Classes are numbered from 1, and `classes` must reach the highest number in the rows; 0 is
    // null and gets no text.
    const gridfile::GridHeader* addClasses(const std::string& name, const ClassRows& rows, int classes = 4,
                                           gridfile::StorageKind storage = gridfile::StorageKind::Classes8) {
        std::vector<std::string> texts;
        for (int number = 1; number <= classes; ++number) texts.push_back("class " + std::to_string(number));
        return addGrid(testgrids::makeClassGrid(folder.path(name + ".tab"), rows, texts, {.storage = storage}));
    }

    // The name is taken by value, because the filter may write into its buffer.
    LuErrorCode run(const gridfile::GridHeader* grid, std::string name, int area = 10, double level = 0,
                    platform::ProgressCallback progress = nullptr) const {
        return EXPORTED(classfilter, luClassGridFilter)(grid, name.data(), area, level, progress, nullptr);
    }

    // Goes through files both ways: the rows are saved as a grid, filtered, and read again from
    // the result.
    ClassRows filtered(const ClassRows& rows, int area, double level) {
        const std::string name = "grid" + std::to_string(gridCount());
        const std::string result = folder.path(name + "_filter.tab");
        EXPECT_EQ(run(addClasses(name, rows), result, area, level), 0U);
        return testgrids::readGrid(result).classRows();
    }
};

/// "12 34" has two rows.
ClassRows drawn(std::string_view picture) {
    // Starts with one empty row; a space opens the next. Each cell is one digit, so pictures can
    // show the classes up to 9.
    ClassRows rows(1);
    for (const char cell : picture) cell == ' ' ? void(rows.emplace_back()) : rows.back().push_back(cell - '0');
    return rows;
}

TEST_F(SpotFiltering, RecoloursExactlyTheCellsOfSmallSpots) {
    // In the first case the outline of the 2 counts nine 1s and three 3s, so it becomes 1. In the
    // case with level 25 the 2 sees three 1s among 12 cells; that is exactly 25 percent and not
    // more, so it stays.
    const struct {
        const char* what;
        int area;
        double level;
        const char *before, *after;
    } cases[] = {
        {"one cell, and not its neighbours", 1, 0, "1111 1233 1133", "1111 1133 1133"},
        {"in the last corner", 1, 0, "111 111 112", "111 111 111"},
        {"cells that meet at a corner are one spot", 1, 0, "1111 1211 1121 1111", "1111 1211 1121 1111"},
        {"a spot as large as the area", 2, 0, "1111 1211 1121 1111", "1111 1111 1111 1111"},
        {"null is filled", 1, 0, "111 101 111", "111 111 111"},
        {"null is never taken", 1, 0, "000 020 000", "000 020 000"},
        {"nor stands in the way", 1, 0, "000 020 011", "000 010 011"},
        {"but counts against the share", 1, 25, "000 020 011", "000 020 011"},
        {"nothing is more than all", 1, 100, "111 121 111", "111 121 111"},
        {"a spot that has grown too large", 2, 0, "11111 13311 14311", "11111 13311 13311"},
        {"a grid of one spot", 10, 0, "22 22", "22 22"},
    };
    for (const auto& c : cases) EXPECT_EQ(filtered(drawn(c.before), c.area, c.level), drawn(c.after)) << c.what;
}

using Place = std::pair<int, int>;

/// All that can be reached from `start` through places that `isOpen` accepts.
std::set<Place> flooded(Place start, bool throughCorners, const std::function<bool(Place)>& isOpen) {
    // The start counts as reached without being asked for. A place joins the waiting list only
    // when it is new in the set, which ends the loop.
    std::set<Place> reached{start};
    for (std::vector<Place> waiting{start}; !waiting.empty();) {
        const auto [row, column] = waiting.back();
        waiting.pop_back();
        for (int r = row - 1; r <= row + 1; ++r)
            for (int c = column - 1; c <= column + 1; ++c)
                if ((throughCorners || r == row || c == column) && isOpen({r, c}) && reached.emplace(r, c).second)
                    waiting.emplace_back(r, c);
    }
    return reached;
}

/// The filter by flood fills of whole spots. The outer outline has one corner for each edge towards the outside.
ClassRows filteredPlainly(ClassRows rows, int area, double level) {
    const int height = int(rows.size()), width = int(rows[0].size());
    // Places outside the grid have class -1, which matches no class and is left out of the tally.
    const auto classAt = [&](Place p) {
        return p.first >= 0 && p.first < height && p.second >= 0 && p.second < width ? rows[p.first][p.second] : -1;
    };
    const auto cells = testgrids::flattened(rows);
    std::vector<int> order{0, 1, 2, 3, 4};
    // Null sorts as -1 and so comes first; the stable sort leaves equally rare classes in the
    // order of their numbers. The counts come from a copy of the cells as they were before any
    // recolouring.
    std::ranges::stable_sort(order, {}, [&](int n) { return n == 0 ? -1 : std::ranges::count(cells, n); });
    for (const int number : order) {
        std::set<Place> seen;
        for (int index = 0; index < height * width; ++index) {
            const Place start{index / width, index % width};
            if (classAt(start) != number || seen.contains(start)) continue;
            const auto spot = flooded(start, true, [&](Place p) { return classAt(p) == number; });
            seen.insert(spot.begin(), spot.end());
            if (int(spot.size()) > area) continue;

            // The flood starts in a rim one cell wide around the grid, so it gets around a spot
            // that touches the border. It moves through edges only, since cells that meet at a
            // corner close a ring; holes inside a spot are not reached.
            const auto outside = flooded({-1, -1}, false, [&](Place p) {
                return p.first >= -1 && p.first <= height && p.second >= -1 && p.second <= width && !spot.contains(p);
            });
            int tally[5] = {};
            for (const auto& [r, c] : spot) {
                // Each edge is paired with one of its two ends, going around the cell: the upper
                // edge with the upper left corner, the right edge with the upper right one, and so
                // on. A single cell thus gives each of its corners once.
                const std::pair<Place, Place> edges[] = {{{r - 1, c}, {r, c}},
                                                         {{r, c + 1}, {r, c + 1}},
                                                         {{r + 1, c}, {r + 1, c + 1}},
                                                         {{r, c - 1}, {r + 1, c}}};
                for (const auto& [beyond, corner] : edges) {
                    // An edge towards a hole or another cell of the spot adds nothing. For the
                    // others, k runs through the four cells that meet at the corner.
                    for (int k = 0; k < 4 && outside.contains(beyond); ++k) {
                        const Place near{corner.first - k / 2, corner.second - k % 2};
                        if (classAt(near) >= 0 && !spot.contains(near)) ++tally[classAt(near)];
                    }
                }
            }
            // The search leaves out null and returns the first of equal maxima, which is the
            // rarest class, as in SpotFilter.
            const int best =
                *std::ranges::max_element(order.begin() + 1, order.end(), {}, [&](int n) { return tally[n]; });
            // If only null or nothing lies around the spot, the best tally is 0 and the spot stays
            // at every level from 0 up.
            if (100.0 * tally[best] <= level * std::accumulate(tally, tally + 5, 0)) continue;
            for (const auto& [r, c] : spot) rows[r][c] = std::uint16_t(best);
        }
    }
    return rows;
}

TEST_F(SpotFiltering, AgreesWithFloodFills) {
    // The fixed seed gives the generator the same sequence in each run, so a failing round can be
    // repeated.
    std::mt19937 random(3);
    for (int round = 0; round < 24; ++round) {
        // The weights change with the round, so the order of the classes by count varies too. The
        // areas below go from 1 to 67 cells in a grid of 143, and the levels are 0, 20 and 40.
        std::discrete_distribution<int> pick({1.0, 1.0 + round % 5, 2.0, 1.0 + round % 3, 1.0});
        ClassRows rows(11, std::vector<std::uint16_t>(13));
        for (auto& row : rows) std::ranges::generate(row, [&] { return std::uint16_t(pick(random)); });
        const int area = 1 + round * round / 8;
        const double level = round % 3 * 20;
        ASSERT_EQ(filtered(rows, area, level), filteredPlainly(rows, area, level)) << round;
    }
}

TEST_F(SpotFiltering, SpotsAreWholeAcrossTheBandsOfAWideGrid) {
    // With 50000 columns a band has two rows, so the six rows make three bands and both diagonals
    // cross their borders.
    ClassRows rows(6, std::vector<std::uint16_t>(50000, 1));
    // These six cells are one more than the area and must stay. Cut at the bands they would be
    // three spots of two cells, and would vanish.
    for (int row = 0; row < 6; ++row) rows[row][49999 - row] = 2;
    const ClassRows expected = rows;
    // This diagonal has exactly five cells, so it is removed whole; the expected rows were copied
    // before it was drawn.
    for (int row = 1; row < 6; ++row) rows[row][40000 + row] = 2;
    EXPECT_TRUE(filtered(rows, 5, 0) == expected);
}

TEST_F(SpotFiltering, TheResultHasTheClassesItsHistoryAndItsTablesName) {
    // A class number above 32767 does not fit a signed number of 16 bits, so it must be handled as
    // unsigned all the way.
    const std::uint16_t high = 40000;
    const auto* grid = addClasses("many", {{high, high, 22222}, {high, 7, 22222}, {high, high, 22222}}, high,
                                  gridfile::StorageKind::NumericClasses16);
    // Static, because the callback is a plain function pointer and its lambda can capture nothing.
    static std::set<std::string> stages;
    // The name goes in with the extension of the cell file and must come back as that of the
    // table, which is equally long.
    std::string name = folder.path("result.grc");
    const ClassFilterParams parameters{1, 12.5};
    const auto listen = [](int, const char* stage) { return stages.emplace(stage), 1; };
    ASSERT_EQ(EXPORTED(classfilter, ApplyFilter)(grid->gridPath, name.data(), &parameters, listen), 0U);
    EXPECT_EQ(name, output);
    // The set sorts its texts, so this is their alphabetical order and not the order in which they
    // were sent.
    EXPECT_THAT(stages, ElementsAre("Filtering Best Server Grid", "Find Distribution of Classes"));

    const testgrids::GridContent result = testgrids::readGrid(output);
    // The 7 has eight counts of 40000 and four of 22222 around it. That is 67 percent, above the
    // level of 12.5, so it becomes 40000.
    EXPECT_EQ(result.classRows(), ClassRows(3, {high, high, 22222}));
    EXPECT_TRUE(result.entries == testgrids::readGrid(grid->gridPath).entries);
    EXPECT_EQ(result.metadataValue(R"(\BestServer Filtered Grid\Maximal Removed Spot (in cells)=)"), "1");
    EXPECT_EQ(result.metadataValue(R"(\BestServer Filtered Grid\Uniformity Level (in %)=)"), "12.500000");
}

TEST_F(SpotFiltering, FailuresAndCancelsChangeNoFile) {
    const ClassRows rows = drawn("1111 1211 1111 1111");
    const auto* good = addClasses("good", rows);
    const auto* cut = addClasses("cut", rows);
    const auto* heights = addGrid("heights", 3, 3, [](double x, double) { return x; });
    // A first result is put in place, so that the failing calls below have an older file which
    // they must leave as it was.
    ASSERT_EQ(run(good, output), 0U);
    cutShort(*cut);
    const auto before = files();

    EXPECT_EQ(run(cut, output), status::filterFailed);
    EXPECT_EQ(run(heights, output), status::filterFailed);
    EXPECT_EQ(run(nullptr, output), status::filterFailed);
    // The output would replace the input itself.
    EXPECT_EQ(run(good, good->tablePath), status::filterFailed);
    EXPECT_EQ(run(good, folder.path("nowhere/result.tab")), status::filterFailed);
    // Each of these limits is too small for the result, so writing fails although the input is
    // good.
    for (const int bytes : {0, 1030, 1045}) {
        const harness::FileSizeLimit fullDisk(bytes);
        EXPECT_EQ(run(good, output), status::filterFailed);
    }
    EXPECT_EQ(run(good, output, 1, 0, analysis::cancelFrom<0>), status::filterCancelled);
    // The progress callback goes on until the text callback has heard "Processing". The cancel
    // therefore falls into the filtering stage, after all of the counting.
    static bool isProcessing = false;
    std::string name = output;
    EXPECT_EQ(engine.proc<decltype(luClassGridFilter)>("luClassGridFilterStdCall")(
                  good, name.data(), 1, 0, [](int) { return int(!isProcessing); },
                  [](const char* text) { return int(isProcessing = text == std::string("Processing")); }),
              status::filterCancelled);
    const ClassFilterParams parameters{1, 0};
    EXPECT_EQ(EXPORTED(classfilter, ApplyFilter)(folder.path("none.grc").c_str(), name.data(), &parameters, nullptr),
              status::inputNotOpened);
    EXPECT_EQ(files(), before);
}

/// The result then stands under the next free name, which is no failure.
TEST_F(SpotFiltering, TellsThatItsNameWasTakenMeanwhile) {
    static std::string taken;
    taken = folder.path("out.tab");
    // The file appears at a progress report, when the run has already begun; the name was free
    // when the filter was called.
    const auto takeName = [](int) {
        platform::writeWholeFile(taken, "!table");
        return 1;
    };
    const ClassRows rows = drawn("111 121 111");
    EXPECT_EQ(run(addClasses("spots", rows), taken, 1, 0, takeName), gridfile::status::savedUnderOtherName);
    EXPECT_EQ(testgrids::readGrid(folder.path("out_2.tab")).classRows(), drawn("111 111 111"));
}

TEST_F(SpotFiltering, TheDialogHandsBackOnlyConfirmedNumbersInRange) {
    using namespace platform::ui;
    ScriptedUser user;
    ClassFilterParams parameters{10, 50};
    // With a packing of 4 the level follows the area directly; by its natural alignment it would
    // stand at 8 on many platforms.
    static_assert(offsetof(ClassFilterParams, level) == 4);
    // The cancelled round comes first. The second one finds 10 in the field again, which shows
    // that the cancel left the numbers alone.
    for (const char* button : {"Cancel", "OK"}) {
        user.willUse<QDialog>([&](QDialog& dialog) {
            EXPECT_EQ(controlOf<QLineEdit>(dialog, "Area").text(), "10");
            savePicture(dialog, "filter-parameters");
            const auto enter = [&](const char* area, const char* level, const char* then) {
                typeInto(&controlOf<QLineEdit>(dialog, "Area"), area);
                typeInto(&controlOf<QLineEdit>(dialog, "Level"), level);
                press(dialog, then);
            };
            // Two entries out of range are refused with a message each, and the dialog stays open
            // for the next. Only the third is ended by the button under test.
            enter("0", "5", "OK");
            enter("3", "101", "OK");
            enter("3", "62.5", button);
        });
        EXPORTED(classfilter, SetFilterParameters)(&parameters);
        EXPECT_THAT(user.takeMessages(), ElementsAre("Please enter an integer between 1 and 1000000.",
                                                     "Please enter a number between 0 and 100."));
    }
    // The casts make copies, since EXPECT_EQ takes references and the packed level may not be
    // aligned for a double.
    EXPECT_EQ(int(parameters.area), 3);
    EXPECT_EQ(double(parameters.level), 62.5);
}

TEST(ClassNet, SkipsItsMarkWhichIsZeroAtFirst) {
    T_net_parm net;
    net.UpbH(3, 1, 1, 1);
    net.InitHeight();
    net.minZmax();
    // Nothing but zeros is in the net, and these are skipped, so the range stays reversed: the
    // lowest is the largest 16-bit number and the highest the smallest.
    EXPECT_EQ(std::pair(int(net.zmin), int(net.zmax)), std::pair(32767, -32768));
    net.heights[0][1] = 5;
    net.SetInputMould(-32768);
    // The 5 leaves two of the three heights at 0, which is the count expected here.
    EXPECT_EQ(net.Substitute(0, 2), 2U);
    net.minZmax();
    net.InitClassArea(2);
    net.InitZone();
    EXPECT_THAT(net.heights[0], ElementsAre(3, 5, 3));
    // Init must also bring the null value back to 0, after another number was passed to
    // SetInputMould.
    net.Init();
    EXPECT_TRUE(net.nullValue == 0 && net.heights.empty() && net.mask.empty());
}

TEST(Status, CallersKnowTheCodesByTheseNumbers) {
    // The numbers are written out, because the first two constants are derived from shared codes;
    // a change there would otherwise go unnoticed here.
    const std::pair<LuErrorCode, LuErrorCode> codes[] = {
        {status::filterCancelled, 256}, {status::inputNotOpened, 258}, {status::filterFailed, 5000}};
    for (const auto& [code, number] : codes) EXPECT_EQ(code, number);
}

}  // namespace
}  // namespace classfilter
