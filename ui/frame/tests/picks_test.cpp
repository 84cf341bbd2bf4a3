#include "ui/frame/session/picks.h"

#include "gridfile/tests/test_grids.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using testing::ElementsAre;

/// The grid's nodes lie from 0 to 20 both ways, 10 apart.
class Picks : public StartedSession {
protected:
    void SetUp() override {
        StartedSession::SetUp();
        grid =
            listGrid(testgrids::makeGrid(folder.path("dem.tab"), {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}}, {.cellSize = 10}));
        host.statements.clear();
    }

    void answerNumber(const std::string& expression, const std::string& number) {
        host.answer("format$(" + expression + R"(, "###############.###############"))", number);
    }
    void toolDrew(const char* x1, const char* y1, const char* x2, const char* y2) {
        for (const auto& [item, number] : {std::pair("1", x1), {"2", y1}, {"5", x2}, {"6", y2}}) {
            answerNumber("CommandInfo(" + std::string(item) + ")", number);
        }
    }
    void objectIs(const std::string& object, const std::vector<std::string>& coordinates) {
        int item = 0;
        for (const std::string& number : coordinates) {
            answerNumber("ObjectGeography(" + object + "," + std::to_string(++item) + ")", number);
        }
    }

    GridHeader* grid = nullptr;
};

TEST_F(Picks, ADrawnLineIsConvertedByTheHostAndMustEndAmongTheNodes) {
    toolDrew("100", "101", "102", "103");
    objectIs("Point1", {".5", "2."});
    objectIs("Point2", {"20", "0"});
    const PickedLine line = GetPickedLineInGrid(PickMode::MapTool, *grid);
    EXPECT_THAT((std::vector{line.x1, line.y1, line.x2, line.y2}), ElementsAre(0.5, 2, 20, 0));
    EXPECT_THAT(host.statements,
                ElementsAre("Set CoordSys Window FrontWindow()", "Dim Point1 As Object", "Dim Point2 As Object",
                            "Point1 = CreatePoint(100,101)", "Point2 = CreatePoint(102,103)",
                            std::string("Set ") + grid->coordSys, "UnDim Point1", "UnDim Point2"));

    objectIs("Point2", {"20.01", "0"});
    EXPECT_EQ(GetPickedLineInGrid(PickMode::MapTool, *grid).status, PickStatus::OutsideGrid);
    EXPECT_THAT(user.takeMessages(), ElementsAre("Ends of Line do not lie within grid." + folder.path("dem.grd")));
}

TEST_F(Picks, AClickMeansTheLineUnderIt) {
    const std::string search = "SearchPoint(FrontWindow(),1,2)";
    toolDrew("1", "2", "1", "2");
    host.answer(search, "0");
    EXPECT_EQ(GetPickedLineInGrid(PickMode::MapTool, *grid).status, PickStatus::NothingThere);
    host.answer(search, "1");
    host.answer("SearchInfo(1,1)", "roads");
    host.answer("SearchInfo(1,2)", "7");
    host.answer("str$(roads.obj)", "Region");
    EXPECT_EQ(GetPickedLineInGrid(PickMode::MapTool, *grid).status, PickStatus::NoLineThere);
    EXPECT_THAT(user.takeMessages(), ElementsAre("Please draw a line.", "Please select a Line object."));

    host.answer("str$(roads.obj)", "Line");
    objectIs("roads.obj", {"51", "52", "53", "54"});
    objectIs("Point1", {"1", "2"});
    objectIs("Point2", {"3", "4"});
    EXPECT_TRUE(GetPickedLineInGrid(PickMode::MapTool, *grid));
    EXPECT_THAT(host.statements, testing::IsSupersetOf({"Fetch Rec 7 From roads", "Set CoordSys Table roads",
                                                        "Point2 = CreatePoint(53,54)"}));
}

TEST_F(Picks, APointMayLieHalfACellBeyondTheNodes) {
    host.answer("SelectionInfo(2)", "");
    EXPECT_EQ(GetPickedPointInGrid(PickMode::Selection, *grid).status, PickStatus::WrongSelection);
    host.answer("SelectionInfo(2)", "Query1");
    host.answer("str$(Query1.obj)", "Point");
    objectIs("Query1.obj", {"1", "2"});
    objectIs("Point1", {"25", "-5"});
    EXPECT_EQ(GetPickedPointInGrid(PickMode::Selection, *grid).y, -5);
    EXPECT_EQ(GetPickedLineInGrid(PickMode::Selection, *grid).status, PickStatus::WrongSelection);
    objectIs("Point1", {"25.001", "0"});
    EXPECT_EQ(GetPickedPointInGrid(PickMode::Selection, *grid).status, PickStatus::OutsideGrid);
    EXPECT_THAT(user.takeMessages(), ElementsAre("Please select a Point object.", "Please select a Line object.",
                                                 "Point does not lie within grid " + folder.path("dem.grd")));
}

TEST_F(Picks, AClauseThatSaysMoreIsNeverSent) {
    platform::copyText(grid->coordSys, gridfile::coordSysBufferSize, "CoordSys Earth Drop Table X");
    toolDrew("1", "2", "1", "2");
    EXPECT_EQ(GetPickedPointInGrid(PickMode::MapTool, *grid).status, PickStatus::Unreadable);
    EXPECT_THAT(host.statements, testing::Not(testing::Contains(testing::HasSubstr("Drop"))));
    EXPECT_EQ(host.statements.back(), "UnDim Point1");
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error Getting ends of line."));
}

TEST_F(Picks, ThePickToolServesTheFirstWhoWaits) {
    PickPending.set(PickWaiter::NaturalNeighbour, [] {
        PickPending.clear(PickWaiter::NaturalNeighbour);
        throw std::runtime_error("second");
    });
    PickPending.set(PickWaiter::PointDensity, [] { PickPending.clear(PickWaiter::PointDensity); });
    for (int click = 0; click < 3; ++click) entry("callLUPickTool")();
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error in Region Select Tool: second"));
    EXPECT_THAT(host.statements, ElementsAre("Alter Button ID 1118 Disable Run Menu Command 1701"));
}

}  // namespace
}  // namespace gridman
