// Tools and commands take what is in front of the user: a table, a grid or a
// map.
#include <QComboBox>

#include "desk/tests/manager_fixture.h"

namespace desk {
namespace {

using tabrix::samples::rectangleRing;
using tabrix::samples::Shape;
using testing::ElementsAre;
using testing::HasSubstr;

/// A road, a field and two wells on the same ground, opened in this order and
/// each on a map of its own.
class FrontRoad : public ManagedDesk {
protected:
    void openTables() {
        host.openAndMap(tabrix::samples::writeShapeTable(folder.path("roads.tab"),
                                                         {{Shape::polyline({{{0, 0}, {50, 60}, {100, 0}}})}}));
        host.openAndMap(tabrix::samples::writeShapeTable(folder.path("fields.tab"),
                                                         {{Shape::region({rectangleRing(0, 0, 60, 60)})}}));
        host.openAndMap(tabrix::samples::writePointTable(folder.path("wells.tab"), {{10, 10, 1}, {90, 40, 2}}));
        host.openAndMap(tabrix::samples::writePointTable(folder.path("towers.tab"), {{20, 20, 1}, {80, 30, 2}}));
    }

    /// A grid of that ground, 100 by 100, nearly level at a height.
    std::string flat(const std::string& name, double height) const {
        return testgrids::makeGrid(folder.path(name + ".tab"), gridfile::Lattice::fromCorner(0, 0, 10, 11, 11),
                                   [height](double x, double) { return height + x / 100; });
    }

    void bringToFront(const std::string& table) {
        for (const DocumentRef& document : std::vector(desk.session.windows.all())) {
            if (document->title == table + " Map") desk.session.windows.raise(document);
        }
    }

    /// The table with which a tool begins.
    std::string proposal(const char* entry, const char* list, bool isOnSecondPage, const std::string& grid) {
        std::string proposed;
        user.willUse<QDialog>([&](QDialog& form) {
            if (isOnSecondPage) press(form, "Next >>");
            const auto* combo = form.findChild<QComboBox*>(list);
            const QString table =
                combo ? combo->currentText() : controlOf<QListWidget>(form, list).currentItem()->text();
            proposed = table.toStdString();
        });
        grid.empty() ? desk.tools.call(entry) : desk.tools.call(entry, grid);
        return proposed;
    }
};

TEST_F(FrontRoad, AToolProposesTheTableInFrontOrElseTheFirstThatHasWhatItNeeds) {
    openTables();
    const std::string grid = flat("dem", 100);
    const struct {
        const char* entry;
        const char* list;
        bool isOnSecondPage;
        bool takesGrid;
        std::vector<std::string> proposals;  ///< with towers, fields, and a grid in front
    } cases[] = {
        {"callInterpolate", "ListBox1", true, false, {"towers", "wells", "wells"}},
        {"callSimplePointAgg", "ListBox1", false, false, {"towers", "wells", "wells"}},
        {"callVoronoi", "ListBox1", false, false, {"towers", "wells", "wells"}},
        {"callsvariAnalysis", "ListBox1", false, false, {"towers", "wells", "wells"}},
        {"callPointInspGateMode", "ListBox1", false, true, {"towers", "wells", "wells"}},
        {"callLineInspGateMode", "ListBox1", false, true, {"roads", "roads", "roads"}},
        {"callRegionInspGateMode", "ListBox1", false, true, {"fields", "fields", "fields"}},
        {"callRegiontoGrid", "ComboBox1", false, false, {"fields", "fields", "fields"}},
        {"callGridBuffer", "ListBox1", false, false, {"towers", "fields", "roads"}},
        {"callpoly2point", "ListBox1", false, false, {"towers", "fields", "roads"}},
    };
    for (std::size_t front = 0; front < 3; ++front) {
        front < 2 ? bringToFront(front == 0 ? "towers" : "fields") : static_cast<void>(show(grid));
        for (const auto& [entry, list, isOnSecondPage, takesGrid, proposals] : cases) {
            EXPECT_EQ(proposal(entry, list, isOnSecondPage, takesGrid ? grid : ""), proposals[front])
                << entry << " " << front;
        }
    }

    desk.session.tables.select(desk.session.tables.byName("wells"), {2});
    EXPECT_EQ(proposal("callInterpolate", "ListBox1", true, ""), "Selection");
}

TEST_F(FrontRoad, AnInspectionWithoutItsObjectsLeavesTheTableOpen) {
    openTables();
    run("Browse * From towers");
    const std::vector<TableRef> before = desk.session.tables.all();
    const std::size_t windows = desk.session.windows.all().size();
    const std::string grid = flat("dem", 100);
    for (const char* entry : {"callLineInspGateMode", "callRegionInspGateMode"}) {
        user.willUse<QDialog>([](QDialog& form) {
            auto& tables = controlOf<QListWidget>(form, "ListBox1");
            tables.setCurrentItem(tables.findItems("towers", Qt::MatchExactly).at(0));
            press(form, "OK");
            EXPECT_TRUE(form.isVisible());
        });
        desk.tools.call(entry, grid);
    }
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("has no lines"), HasSubstr("has no regions")));
    EXPECT_EQ(desk.session.tables.all(), before) << "no table was closed and opened again";
    EXPECT_EQ(desk.session.windows.all().size(), windows);
}

TEST_F(FrontRoad, AFailedInspectionTellsTheEnginesCause) {
    openTables();
    const std::string grid = flat("dem", 100);
    user.willUse<QDialog>([&](QDialog& form) {
        std::remove(grid.c_str());
        press(form, "OK");
    });
    QStringList causes;
    user.onMessage = [&](const QMessageBox& box) { causes << box.informativeText(); };
    desk.tools.call("callPointInspGateMode", grid);
    EXPECT_THAT(user.takeMessages(), ElementsAre(HasSubstr("cannot be opened")));
    ASSERT_EQ(causes.size(), 1);
    EXPECT_TRUE(causes.front().contains(toQt(grid))) << causes.front().toStdString();
}

}  // namespace
}  // namespace desk
