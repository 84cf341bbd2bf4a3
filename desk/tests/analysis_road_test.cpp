#include <QSpinBox>
#include <QTableWidget>

#include "desk/tests/desk_fixture.h"
#include "gridfile/tests/test_grids.h"

namespace desk {
namespace {

using platform::ui::typeInto;
using testing::ElementsAre;

/// Two grids whose difference is a round hill: 100 high in the middle, 10 less for every 50 metres from there.
class AnalysisRoad : public StartedDesk {
protected:
    static constexpr Point summit{400, 300};

    void SetUp() override {
        StartedDesk::SetUp();
        showActive(desk.window);
        const auto lattice = gridfile::Lattice::fromCorner(0, 0, 5, 161, 121);
        const auto rock = [](double x, double y) { return 200 + x / 20 + 15 * std::sin(y / 60); };
        const auto ground = [&](double x, double y) {
            return rock(x, y) + 100 - std::hypot(x - summit.x, y - summit.y) / 5;
        };
        host.openAndMap(tableOf(testgrids::makeGrid(folder.path("ground.tab"), lattice, ground)));
        host.openAndMap(tableOf(testgrids::makeGrid(folder.path("rock.tab"), lattice, rock)));
    }

    static std::string tableOf(const std::string& grid) { return gridfile::rasterTablePath(grid); }

    void use(const char* entry, const char* gridName, const std::function<void(QDialog&)>& step) {
        user.willUse<QDialog>(step);
        desk.tools.call(entry, folder.path(gridName));
    }

    void nameOutputAndConfirm(QDialog& form, const char* field, const char* name) {
        showActive(form);
        typeInto(&controlOf<QLineEdit>(form, field), toQt(folder.path(name)));
        press(form, "OK");
    }

    void saveExpression() {
        use("callCalcGateMode", "rock.grd", [&](QDialog& calculator) {
            typeInto(&controlOf<QLineEdit>(calculator, "ExpressionEdit"), "Cover = ");
            for (const char* key : {"Grid", "-"}) press(calculator, key);
            QTest::keyClicks(&controlOf<QLineEdit>(calculator, "ExpressionEdit"), "grid2");
            user.willChooseFile(folder.path("mine.exp"));
            press(calculator, "Save As...");
            press(calculator, "Cancel");
        });
    }

    void calculateFromSavedExpression() {
        use("callCalcGateMode", "rock.grd", [&](QDialog& calculator) {
            user.willChooseFile(folder.path("mine.exp"));
            press(calculator, "Load...");
            for (QWidget* window : QApplication::topLevelWidgets()) {
                if (window->windowTitle() == "Grid Math Expression Viewer") press(*window, "Insert");
            }
            user.willUse<QDialog>([&](QDialog& save) { nameOutputAndConfirm(save, "NameEdit", "cover"); });
            press(calculator, "OK");
        });
    }

    /// Opens the desk's style dialog for a row.
    void chooseStyle(QDialog& contour, int row, const std::function<void(QDialog&)>& step) {
        auto& levels = controlOf<QTableWidget>(contour, "vaSpread1");
        levels.setCurrentCell(row, 2);
        user.willUse<QDialog>(step);
        QTest::keyClick(&levels, Qt::Key_Space);
    }

    void chooseColour(QDialog& style, const char* button, const QColor& colour) {
        user.willChooseColour(colour);
        press(style, button);
    }

    void contourAsRegionsAndSaveProfile() {
        use("callContourGateMode", "cover.grd", [&](QDialog& contour) {
            user.willUse<QDialog>([](QDialog& intervals) {
                enterInto(&controlOf<QLineEdit>(intervals, "MinimumEdit"), "10");
                enterInto(&controlOf<QLineEdit>(intervals, "MaximumEdit"), "100");
                enterInto(&controlOf<QLineEdit>(intervals, "ValueEdit"), "15");
                press(intervals, "OK");
            });
            press(contour, "Intervals...");
            chooseStyle(contour, 3, [&](QDialog& style) {
                chooseColour(style, "Foreground", Qt::magenta);
                controlOf<QSpinBox>(style, "PenWidth").setValue(2);
                press(style, "OK");
            });
            user.willChooseFile(folder.path("cover.pfc"));
            press(contour, "Save As...");
            savePicture(contour, "road-contour");
            nameOutputAndConfirm(contour, "Edit7", "bands");
        });
    }

    void contourAsLinesFromProfile() {
        use("callContourGateMode", "cover.grd", [&](QDialog& contour) {
            press(contour, "Polylines");
            user.willChooseFile(folder.path("cover.pfc"));
            press(contour, "Load...");
            chooseStyle(contour, 4, [&](QDialog& style) {
                chooseColour(style, "PenColour", Qt::black);
                controlOf<QSpinBox>(style, "PenWidth").setValue(5);
                press(style, "OK");
            });
            nameOutputAndConfirm(contour, "Edit7", "lines");
        });
    }

    /// Where the hill has that height.
    static Point placeOf(double height) { return {summit.x + 5 * (100 - height), summit.y}; }

    std::set<std::string> rowsOf(const char* table) const {
        const std::vector<std::string> rows = tabrix::samples::rowTexts(folder.path(table));
        return {rows.begin(), rows.end()};
    }

    void lookAtDesk(const QString& name) {
        QCoreApplication::processEvents();
        savePicture(desk.window, name);
    }
};

TEST_F(AnalysisRoad, TwoGridsAreCombinedAndContoured) {
    saveExpression();
    EXPECT_EQ(folder.read("mine.exp"), "Cover = Grid1-grid2\r\n");
    calculateFromSavedExpression();
    ASSERT_EQ(eval("TableInfo(0,1)"), "cover");
    EXPECT_GT(colourCount(frontMapPicture()), 50);
    const testgrids::GridContent cover = testgrids::readGrid(folder.path("cover.tab"));
    EXPECT_NEAR(cover.at(60, 80), 100, 0.01);
    EXPECT_NEAR(cover.at(60, 130), 50, 0.01);
    lookAtDesk("road-grid");

    contourAsRegionsAndSaveProfile();
    ASSERT_EQ(eval("TableInfo(0,1)"), "bands");
    EXPECT_THAT(rowsOf("bands.tab"),
                ElementsAre("10\t25", "25\t40", "40\t55", "55\t70", "70\t85", testing::StartsWith("85\t")));
    EXPECT_EQ(mapColourAt(placeOf(62)), Qt::magenta);
    EXPECT_NE(mapColourAt(placeOf(78)), Qt::magenta);
    EXPECT_THAT(folder.read("cover.pfc"), testing::HasSubstr("\r\n55.0000,2,2,0,2,16711935,-1,1,2,"));
    lookAtDesk("road-regions");

    contourAsLinesFromProfile();
    ASSERT_EQ(eval("TableInfo(0,1)"), "lines");
    EXPECT_THAT(rowsOf("lines.tab"), testing::IsSupersetOf({"10", "25", "40", "55", "70", "85"}));
    EXPECT_EQ(mapColourAt(placeOf(70)), Qt::black);
    EXPECT_EQ(mapColourAt(placeOf(62)), Qt::white);
    lookAtDesk("road-lines");
}

}  // namespace
}  // namespace desk
