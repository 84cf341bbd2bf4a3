// From a table of points to a grid on a map, by the wizard's own buttons.
#include <QComboBox>
#include <QFile>
#include <cmath>
#include <random>

#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/system.h"
#include "samples/town.h"

namespace desk {
namespace {

using tabrix::samples::Shape;
using testing::ElementsAre;

using Buttons = std::vector<const char*>;

constexpr const char* zone32 = R"(CoordSys Earth Projection 8, 104, "m", 9, 0, 0.9996, 500000, 0)";
constexpr Point corner{500000, 5500000};
constexpr double side = 2000;

// Turns metres east and north of the corner into map coordinates, so the tests can speak in small
// offsets: at(600, 1300) is {500600, 5501300}.
constexpr Point at(double east, double north) {
    return {corner.x + east, corner.y + north};
}

constexpr Point summit = at(600, 1300);
constexpr Point hollow = at(1400, 600);

// The true surface from which the points are sampled and against which the grids are judged. A
// bell is 1 at its centre and falls to 1/e at 450 m. Summit and hollow lie about 1063 m apart,
// where a bell is worth only 0.004, so they hardly disturb each other: about 319.8 at the summit
// and 140.5 in the hollow.
double heightAt(Point place) {
    const auto bell = [&](Point centre) {
        return std::exp(-std::pow(std::hypot(place.x - centre.x, place.y - centre.y) / 450, 2));
    };
    return 200 + 120 * bell(summit) - 60 * bell(hollow);
}

/// The desk, but for the folder in which it says that the libraries lie.
class HostWithLibrariesIn : public platform::Dispatch {
public:
    // Both handlers capture the link by value, so they don't depend on the caller's reference
    // staying alive.
    HostWithLibrariesIn(const platform::HostLink& desk, const std::string& folder) {
        offer("Do", platform::HostLink::doId, 1, [desk](platform::Arguments arguments) {
            desk.run(arguments[0].toText());
            return platform::Value();
        });
        // Only this exact expression gets the other folder as its answer; the rest goes on to the
        // real desk, so the tools still see its tables and maps.
        offer("Eval", platform::HostLink::evalId, 1, [desk, folder](platform::Arguments arguments) {
            const std::string expression = arguments[0].toText();
            return platform::Value(expression == "ApplicationDirectory$()" ? folder : desk.eval(expression));
        });
    }
};

// Starts each test with a mapped table of points sampled from heightAt, so that a finished grid
// can be compared with a known surface. Tests drive the wizard through interpolate and then check
// the table in front.
class InterpolationRoad : public StartedDesk {
protected:
    void SetUp() override {
        StartedDesk::SetUp();
        // The fixed seed repeats the same sequence in each run. A jitter of at most 15 m on a
        // spacing of 50 m makes the points irregular, yet keeps neighbours at least 20 m apart.
        std::mt19937 random(7);
        std::uniform_real_distribution<double> jitter(-15, 15);
        std::vector<tabrix::samples::PointRow> points;
        // Both ends are included, which gives 41 by 41, or 1681, points.
        for (double north = 0; north <= side; north += 50) {
            for (double east = 0; east <= side; east += 50) {
                const Point place = at(east + jitter(random), north + jitter(random));
                points.push_back({place.x, place.y, heightAt(place)});
                // Row numbers count from 1, so the size after push_back is the number of the row
                // just added. Heights over 250 lie within about 421 m of the summit.
                if (heightAt(place) > 250) rowsNearSummit.push_back(static_cast<int>(points.size()));
            }
        }
        host.openAndMap(tabrix::samples::writePointTable(folder.path("heights.tab"), points, zone32));
        // Listed after the table is open and mapped, so that files the desk itself needed for this
        // don't count as left behind by a test.
        temporaryAtStart_ = temporaryFiles();
    }

    void TearDown() override { EXPECT_EQ(temporaryFiles(), temporaryAtStart_); }

    static std::vector<std::string> temporaryFiles() { return platform::findFiles(platform::tempFolder() + "*"); }

    /// Presses the buttons, lets `lastPage` do the rest, and by default finishes.
    void interpolate(const Buttons& buttons, const std::function<void(QDialog&)>& lastPage = finish) {
        // The handler must be in place before the call below opens the wizard. It refers to the
        // parameters of this method, so it has to run before the method returns.
        user.willUse<QDialog>([&](QDialog& wizard) {
            for (const char* button : buttons) press(wizard, button);
            lastPage(wizard);
        });
        desk.tools.call("callInterpolate");
    }

    // Closes the points first, so that the town is the table the wizard finds. All files of the
    // table are copied, and the tests work on the copies in the scratch folder.
    void openTown() {
        run("Close Table heights");
        for (const std::string& path : platform::findFiles(platform::applicationFolder() + "samples/town.*")) {
            platform::copyFile(path, folder.path(platform::fileNameOf(path)));
        }
        open(folder.path("town.tab"));
    }

    static void finish(QDialog& wizard) {
        press(wizard, "Finish");
        EXPECT_FALSE(wizard.isVisible());
    }

    /// The height in the grid that was opened last, at the node nearest to a place.
    float gridValueAt(Point place) const {
        const testgrids::GridContent grid = testgrids::readGrid(eval("TableInfo(0,19)"));
        const gridfile::Lattice& nodes = grid.lattice;
        // xmin and xmax are positions of nodes, hence one interval fewer than columns. The same
        // size serves for the rows, so cells must be square and there must be at least two
        // columns.
        const double cellSize = (nodes.xmax - nodes.xmin) / (nodes.ncols - 1);
        // Rows count from the north and columns from the west. With nodes every 50 m from 0 to
        // 2000, the summit at (600, 1300) is row 14, column 12.
        return grid.at(qRound((nodes.ymax - place.y) / cellSize), qRound((place.x - nodes.xmin) / cellSize));
    }

    void expectLandscapeOnTheMap(const QString& pictureName, double tolerance) {
        // A failed ASSERT leaves only this helper, before it tries to read a grid from a table of
        // another kind; the calling test goes on.
        ASSERT_EQ(eval("TableInfo(0,3)"), "4");
        EXPECT_NEAR(gridValueAt(summit), heightAt(summit), tolerance);
        EXPECT_NEAR(gridValueAt(hollow), heightAt(hollow), tolerance);
        EXPECT_NE(mapColourAt(summit), mapColourAt(hollow));
        expectColourfulMap(pictureName);
    }

    void expectColourfulMap(const QString& pictureName) {
        const QImage picture = frontMapPicture();
        EXPECT_GT(colourCount(picture), 50);
        // Pictures are kept only if the variable names a folder. The folder must exist already,
        // since saving an image doesn't create it.
        const QString pictures = qEnvironmentVariable("LUMATRA_PICTURES");
        if (!pictures.isEmpty()) picture.save(pictures + "/road-" + pictureName + ".png");
    }

    /// A region around the summit and the hollow, laid over the map of the points.
    void openBoundary(const std::string& clause, const std::vector<tabrix::TbxlPoint>& ring) {
        open(tabrix::samples::writeShapeTable(folder.path("estate.tab"), {{Shape::region({ring})}}, clause));
        run("Add Map Layer estate");
    }

    // Expects the points and the boundary as the two open tables. The region must cover (1000,
    // 1000), the summit and the hollow, but neither (-900, -900) nor (1700, 1700).
    void pickBoundary(const QString& pictureName) {
        EXPECT_THAT(user.takeMessages(), ElementsAre("Use the Pick Tool to pick the Hull Boundary"));
        EXPECT_EQ(desk.session.controls.activeTool().id, command::pick);
        // A click beside the region must change nothing: the table count stays at 2. Only the
        // click inside starts the gridding, which adds the third table.
        clickMap(at(-900, -900));
        EXPECT_EQ(eval("NumTables()"), "2");
        clickMap(at(1000, 1000));
        EXPECT_EQ(desk.session.controls.activeTool().id, command::select);
        EXPECT_EQ(eval("NumTables()"), "3");
        expectLandscapeOnTheMap(pictureName, 1);
        // This place lies among the points but outside the region, so a null here shows that the
        // boundary really cut the grid.
        EXPECT_TRUE(gridfile::isNull(gridValueAt(at(1700, 1700))));
    }

    std::vector<int> rowsNearSummit;
    const Buttons inverseDistance{"Inverse distance weighting", "Next >>", "Next >>"};

private:
    std::vector<std::string> temporaryAtStart_;
};

// The name serves both as the test's name and in the picture's file name, so it must be unique and
// consist of letters and digits. The tolerance is in the units of heightAt.
struct Road {
    const char* name;
    Buttons buttons;
    double tolerance;
};

class EachRoad : public InterpolationRoad, public testing::WithParamInterface<Road> {};

TEST_P(EachRoad, EndsWithTheGridOnAMap) {
    interpolate(GetParam().buttons);
    expectLandscapeOnTheMap(GetParam().name, GetParam().tolerance);
}

// No true values are compared here. It checks that a method's defaults also suit a table in
// degrees, where a cell size meant for metres would be useless.
TEST_P(EachRoad, ServesATownInDegreesWithItsDefaults) {
    openTown();
    interpolate(GetParam().buttons);
    ASSERT_EQ(eval("TableInfo(0,3)"), "4");
    expectColourfulMap(QString("town-") + GetParam().name);
}

TEST_F(InterpolationRoad, DefaultKrigingFindsTheTownsTrueTemperatures) {
    openTown();
    interpolate({"Kriging", "Next >>", "Next >>", "Next >>"});
    expectColourfulMap("town-Kriging");
    const testgrids::GridContent grid = testgrids::readGrid(eval("TableInfo(0,19)"));
    double worst = 0;
    for (int row = 0; row < grid.lattice.nrows; ++row) {
        for (int column = 0; column < grid.lattice.ncols; ++column) {
            const auto [x, y] = ::samples::town::kilometresTo({grid.lattice.x(column), grid.lattice.y(row)});
            // Only nodes within 2 km of the town's origin are judged; beyond that the grid isn't
            // held to the true temperatures.
            if (std::hypot(x, y) > 2) continue;
            worst = std::max(worst, std::abs(grid.at(row, column) - ::samples::town::temperatureAt(x, y)));
        }
    }
    EXPECT_LT(worst, 1) << "of the 5.3 degrees that the stations span";
}

// The tolerances follow how closely a method keeps to the points: averaging ones flatten the
// summit and fill the hollow. Even 12 is small beside the 179 between the two. The blank at the
// end of "Rectangular (Bilinear) " belongs to the text by which the button is found.
INSTANTIATE_TEST_SUITE_P(
    Interpolation, EachRoad,
    testing::Values(
        Road{"fifthOrder", {"Next >>", "Next >>", "Next >>"}, 0.5},
        Road{"linear", {"Next >>", "Next >>", "Next >>", "Linear solution"}, 1.5},
        Road{"inverseDistance", {"Inverse distance weighting", "Next >>", "Next >>"}, 6},
        Road{"rectangular", {"Rectangular (Bilinear) ", "Next >>", "Next >>"}, 2},
        Road{"custom", {"Custom Point Estimation", "Next >>", "Next >>", "Average value"}, 12},
        Road{"simpleNatural", {"Natural Neighbour", "Next >>", "Next >>"}, 1},
        Road{"advancedNatural", {"Natural Neighbour", "Advanced", "Next >>", "Next >>", "Next >>", "Next >>"}, 1}),
    [](const auto& road) { return road.param.name; });

TEST_F(InterpolationRoad, TheSimpleNaturalRoadTakesARegionPickedOnTheMap) {
    // A square with its north-east corner cut off along east + north = 2600. The summit (1900) and
    // the hollow (2000) lie inside, (1700, 1700) with 3400 outside.
    openBoundary(zone32, {at(100, 100), at(1900, 100), at(1900, 700), at(700, 1900), at(100, 1900)});
    interpolate({"Natural Neighbour", "Next >>", "Next >>", "CheckBox4"});
    pickBoundary("pickedRegion");
}

TEST_F(InterpolationRoad, ARegionFarFromAllPointsCallsForAnother) {
    const auto square = [](Point low, double length) {
        return Shape::region({tabrix::samples::rectangleRing(low.x, low.y, low.x + length, low.y + length)});
    };
    // The first square starts 7 km beyond the points in both directions; the second, from 200 to
    // 1700, holds both summit and hollow.
    open(tabrix::samples::writeShapeTable(folder.path("estates.tab"),
                                          {{square(at(9000, 9000), 900)}, {square(at(200, 200), 1500)}}, zone32));
    run("Add Map Layer estates");
    interpolate({"Natural Neighbour", "Next >>", "Next >>", "CheckBox4"});
    // Drops the prompt to pick, so that the next check sees only the message about the wrong
    // region.
    user.takeMessages();
    clickMap(at(9400, 9400));
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("outside the area of the points")));
    EXPECT_EQ(desk.session.controls.activeTool().id, command::pick) << "the wait goes on";
    clickMap(at(1000, 1000));
    EXPECT_EQ(desk.session.controls.activeTool().id, command::select);
    expectLandscapeOnTheMap("secondRegion", 1);
}

TEST_F(InterpolationRoad, TheAdvancedNaturalRoadTakesARegionInAnotherSystem) {
    openBoundary(tabrix::samples::longLatClause,
                 {{9.002, 49.654}, {9.026, 49.654}, {9.026, 49.659}, {9.010, 49.669}, {9.002, 49.669}});
    interpolate({"Natural Neighbour", "Advanced", "Next >>", "Next >>", "Next >>", "Next >>",
                 "Pick region from Kestova table (Tool enabled after clicking FINISH.)"});
    pickBoundary("convertedRegion");
}

TEST_F(InterpolationRoad, ASelectionIsGriddedAloneAlsoAfterGoingBack) {
    desk.session.tables.select(desk.session.tables.all().front(), rowsNearSummit);
    // Goes back one page and on again before finishing, to show that the selection isn't lost on
    // the way.
    interpolate({"Next >>", "Next >>", "<< Back", "Next >>", "Next >>"}, [&](QDialog& wizard) {
        controlOf<QLineEdit>(wizard, "Edit14").setText(toQt(folder.path("top")));
        finish(wizard);
    });
    const gridfile::Lattice nodes = testgrids::readGrid(folder.path("top.tab")).lattice;
    // The selected points span at most about 842 m, whereas a grid of the whole table would span
    // about 2000.
    EXPECT_LT(nodes.xmax - nodes.xmin, side / 2);
    EXPECT_NEAR(gridValueAt(summit), heightAt(summit), 0.5);
}

TEST_F(InterpolationRoad, WhatIsTypedForASelectionStaysOnTheWayBackAndOn) {
    struct CellSize {
        Buttons method;
        int page;  ///< counted from that of the table
        const char* field;
    };
    desk.session.tables.select(desk.session.tables.all().front(), rowsNearSummit);
    for (const auto& [method, page, field] : std::initializer_list<CellSize>{
             {{"Triangulation with smoothing"}, 2, "DoubleEdit11"},
             {{"Inverse distance weighting"}, 1, "DoubleEdit3"},
             {{"Natural Neighbour"}, 1, "DoubleEdit24"},
             {{"Natural Neighbour", "Advanced"}, 3, "DoubleEdit19"},
             {{"Rectangular (Bilinear) "}, 1, "DoubleEdit1"},
             {{"Kriging"}, 2, "DoubleEdit14"},
             {{"Custom Point Estimation"}, 1, "DoubleEdit27"},
         }) {
        // The init-captures copy page and field because a lambda can't capture structured bindings
        // before C++20.
        interpolate(method, [&, page = page, field = field](QDialog& wizard) {
            const auto turn = [&](const char* button) {
                for (int turned = 0; turned < page; ++turned) press(wizard, button);
                showActive(wizard);
            };
            // Leads from the choice of method to the page of the table, from which turn counts.
            // Advanced natural neighbour thus takes 1 + 3 presses to reach its cell size.
            press(wizard, "Next >>");
            turn("Next >>");
            auto& cellSize = controlOf<QLineEdit>(wizard, field);
            enterInto(&cellSize, "17");
            // The unit is changed on the table's page, so the wizard passes through it with a new
            // unit each time. The typed 17 must neither be converted nor replaced by a new
            // default.
            for (const char* unit : {"User Defined", "Feet"}) {
                turn("<< Back");
                controlOf<QComboBox>(wizard, "ComboBox2").setCurrentText(unit);
                turn("Next >>");
                EXPECT_EQ(cellSize.text(), "17.0000") << field << " " << unit;
            }
            press(wizard, "Cancel");
        });
    }
}

TEST_F(InterpolationRoad, AFailingEngineIsReportedAndTheDeskWorksOn) {
    const std::vector<std::string> before = folder.names();
    interpolate({"Rectangular (Bilinear) ", "Next >>", "Next >>"}, [](QDialog& wizard) {
        // A radius of 0.01 is so small that no node finds a point within reach, which makes the
        // engine fail.
        platform::ui::typeInto(&controlOf<QLineEdit>(wizard, "DoubleEdit2"), "0.01");
        press(wizard, "Finish");
        EXPECT_TRUE(wizard.isVisible()) << "so that the radius can be changed";
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::StartsWith("No cell of the grid received a value.")));
    // Neither a file nor a table may remain of the failed run, and the next run must succeed in
    // the same session.
    EXPECT_EQ(folder.names(), before);
    EXPECT_EQ(eval("NumTables()"), "1");
    interpolate(inverseDistance);
    expectLandscapeOnTheMap("afterFailure", 6);
}

TEST_F(InterpolationRoad, ACancelLeavesNothingAndTheWizardWorksOn) {
    const std::vector<std::string> before = folder.names();
    interpolate(inverseDistance, [&](QDialog& wizard) {
        // Queued before Finish is pressed, because that press returns only when the run is over.
        // The timer fires in the event loop that runs meanwhile, when the active modal widget is
        // the one that offers the Cancel.
        QTimer::singleShot(0, [] { press(*QApplication::activeModalWidget(), "Cancel"); });
        press(wizard, "Finish");
        EXPECT_EQ(folder.names(), before);
        EXPECT_EQ(eval("NumTables()"), "1");
        // The same wizard, still open after the cancel, must now complete the run.
        finish(wizard);
    });
    expectLandscapeOnTheMap("afterCancel", 6);
}

TEST_F(InterpolationRoad, AMissingLibraryIsNamedAndOtherMethodsWork) {
    const harness::ScratchFolder libraries;
    for (const std::string& path : platform::findFiles(platform::applicationFolder() + "*")) {
        const std::string name = platform::fileNameOf(path);
        // Links the application's files into another folder, leaving out the one library that
        // inverse distance weighting needs. The message below names it with the ending .dll,
        // although the file ends in .so.
        if (name != "luInterp.so") QFile::link(toQt(path), toQt(libraries.path(name)));
    }
    HostWithLibrariesIn incomplete(host, libraries.path());
    const platform::Module tools = platform::findModule("luGridMan.dll");
    // Hands the tools the other host, so that they look for their libraries in the incomplete
    // folder from here on.
    ASSERT_EQ(tools.proc<int(std::int32_t, std::int8_t, platform::Dispatch*)>("initDll")(0, 1, &incomplete), 0);

    interpolate(inverseDistance, [](QDialog& wizard) { press(wizard, "Finish"); });
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error loading luInterp.dll"));
    interpolate({"Next >>", "Next >>", "Next >>"});
    expectLandscapeOnTheMap("afterMissingLibrary", 0.5);
    // The tools hold a pointer to incomplete, a local of this test, so they must end before it is
    // destroyed.
    desk.tools.end();
}

}  // namespace
}  // namespace desk
