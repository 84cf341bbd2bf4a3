// The interpolation wizard in a scripted host, with the real engines behind it.
#pragma once

#include <algorithm>

#include "gridfile/tests/test_grids.h"
#include "platform/path.h"
#include "tables/tests/sample_tables.h"
#include "ui/frame/session/picks.h"
#include "ui/frame/session/progress_window.h"
#include "ui/interpolation/wizard/method_page.h"
#include "ui/interpolation/wizard/table_page.h"
#include "ui/tests/started_session.h"

namespace gridman {

using tabrix::samples::PointRow;
using testing::ElementsAre;
using testing::IsEmpty;

class WizardTest : public StartedSession {
protected:
    using Steps = std::function<void(TInterpolateWizard&)>;

    static double plane(double x, double y) { return 100 + 0.1 * x + 0.2 * y; }

    /// 21 x 16 points of the plane, 20 apart: the diagonal is 500.
    static std::vector<PointRow> planePoints() {
        std::vector<PointRow> points;
        for (double y = 0; y <= 300; y += 20) {
            for (double x = 0; x <= 400; x += 20) points.push_back({x, y, plane(x, y)});
        }
        return points;
    }

    /// The host has these points open, with their values in the column "Value".
    void openPoints(const std::string& name, const std::vector<PointRow>& points = planePoints(),
                    const std::string& clause = tabrix::samples::planeClause) {
        describe({.name = name,
                  .path = tabrix::samples::writePointTable(folder.path(name + ".tab"), points, clause),
                  .columns = {{"Value", 8}}});
    }

    /// One call of the entry. Afterwards the wizard must have left no temporary file, unless it waits for a pick.
    void useWizard(const Steps& steps) {
        const std::vector<std::string> before = temporaryFiles();
        host.statements.clear();
        user.willUse<TInterpolateWizard>(steps);
        entry("callInterpolate")();
        if (PickPending.isSet(PickWaiter::NaturalNeighbour)) return;
        EXPECT_EQ(temporaryFiles(), before);
    }

    /// The same from the first page of a method on, for the first table.
    void useMethod(const QString& method, const Steps& steps) {
        useWizard([&](TInterpolateWizard& wizard) {
            if (method == "Advanced") press(wizard, "Natural Neighbour");
            press(wizard, method);
            press(wizard, "Next >>");
            press(wizard, "Next >>");
            steps(wizard);
        });
    }

    static std::vector<std::string> temporaryFiles() { return platform::findFiles(platform::tempFolder() + "*"); }

    static TDoubleEdit& field(QWidget& wizard, const QString& name) { return controlOf<TDoubleEdit>(wizard, name); }

    /// Types and moves on. Off screen nobody hands the keyboard back after a message or a run, so this does.
    static void enter(QWidget& wizard, const QString& name, const QString& text) {
        showActive(wizard);
        enterInto(&field(wizard, name), text);
    }

    static void expectMetadata(const testgrids::GridContent& grid,
                               std::initializer_list<std::pair<std::string, std::string>> entries) {
        for (const auto& [key, value] : entries) EXPECT_EQ(grid.metadataValue("\\Lu\\" + key), value) << key;
    }

    /// What the page that shows says of the grid's size.
    static QString shownDimensions(TInterpolateWizard& wizard) {
        return dynamic_cast<GridPage&>(*wizard.currentPage()).Dimensions->text();
    }

    struct Limit {
        const char* field;
        const char* refused;
        const char* message;  ///< empty: none
        const char* accepted;
    };

    void expectLimits(QWidget& wizard, std::initializer_list<Limit> limits) {
        for (const Limit& limit : limits) {
            SCOPED_TRACE(std::string(limit.field) + " " + limit.refused);
            TDoubleEdit& edit = field(wizard, limit.field);
            const double before = edit.Value();
            typeInto(&edit, limit.refused);
            EXPECT_EQ(edit.Value(), before);
            EXPECT_THAT(user.takeMessages(), testing::ElementsAreArray(&limit.message, *limit.message ? 1 : 0));
            typeInto(&edit, limit.accepted);
            EXPECT_EQ(edit.Value(), QString(limit.accepted).toDouble());
            edit.setValue(before);
            EXPECT_THAT(user.takeMessages(), IsEmpty());
        }
    }

    /// The grid that the host was last told to open and map.
    testgrids::GridContent mappedGrid(const std::string& name = "Value.tab") {
        const std::vector<std::string> wanted{"Open Table \"" + folder.path(name) + '"', "Map from TableInfo(0,1)"};
        EXPECT_TRUE(
            std::mismatch(wanted.rbegin(), wanted.rend(), host.statements.rbegin(), host.statements.rend()).first ==
            wanted.rend())
            << testing::PrintToString(host.statements);
        return testgrids::readGrid(folder.path(name));
    }

    static QString dimensionsOf(const testgrids::GridContent& grid) {
        return GridDimensions{grid.lattice.ncols, grid.lattice.nrows}.text();
    }

    /// At the nearest node.
    static float valueAt(const testgrids::GridContent& grid, double x, double y) {
        const gridfile::Lattice& nodes = grid.lattice;
        const double cellSize = (nodes.xmax - nodes.xmin) / (nodes.ncols - 1);
        return grid.at(qRound((nodes.ymax - y) / cellSize), qRound((x - nodes.xmin) / cellSize));
    }

    /// Presses the button, and Cancel in the progress window as soon as that shows.
    static void pressAndCancel(QWidget& wizard, const QString& button) {
        QTimer::singleShot(0, &wizard, [] { progressWindow().Button1->click(); });
        press(wizard, button);
    }
};

}  // namespace gridman
