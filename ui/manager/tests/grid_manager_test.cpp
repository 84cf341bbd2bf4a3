/*
 * Works the grid manager window as a host and a user would, through library entries, keys, buttons
 * and commands, and compares it with the list of open grids. The fixture runs on a started
 * session, lists small grid files and renders the list box as one line of text. A test has to take
 * the messages it causes, since the base fixture fails on any left over. Statements to the
 * scripted host are compared as a whole, so an extra one fails as well.
 */
#include "ui/manager/grid_manager.h"

#include <filesystem>

#include "gridfile/tests/test_grids.h"
#include "platform/file.h"
#include "platform/path.h"
#include "ui/frame/session/picks.h"
#include "ui/manager/map_point.h"
#include "ui/manager/preferences_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using testing::ElementsAre;

// The window is looked up on each call, because `clearDll` destroys it and the next start makes
// another. A reference kept across an end would dangle.
class GridManager : public StartedSession {
protected:
    static TGridManager& window() { return *gridManager.get(); }
    static TCheckNListBox& list() { return *window().CheckNListBox1; }

    GridHeader* listDem(const std::string& name) {
        return listGrid(testgrids::makeGrid(folder.path(name + ".tab"), {{1, 2, 3}, {4, 5, 6}}));
    }
    GridHeader* listCover() {
        return listGrid(testgrids::makeClassGrid(folder.path("cover.tab"), {{1, 1}, {1, 1}}, {"Rock"}));
    }

    /// Each row as its text and its boxes, "x" ticked, "o" unticked, "-" grey; the selected row has a "*".
    static QString rows() {
        QStringList texts;
        for (int row = 0; row < list().count(); ++row) {
            QString text = list().item(row)->text() + ' ';
            for (int box = 1; box <= 3; ++box) {
                // The tick is asked first, so a ticked box shows as "x" even when disabled. In
                // "a.grd xx-" two boxes are ticked and the third is neither ticked nor enabled.
                text += list().GetChecked(row, box) ? 'x' : list().GetCheckEnabled(row, box) ? 'o' : '-';
            }
            texts << (list().item(row)->isSelected() ? text + '*' : text);
        }
        return texts.join(", ");
    }

    static bool offers(const char* name) { return window().command(name).isEnabled(); }
};

TEST_F(GridManager, TheListIsAViewOfTheOpenGrids) {
    GridHeader* a = listDem("a");
    GridHeader* cover = listCover();
    GridHeader* b = listDem("b");
    EXPECT_EQ(rows(), "a.grd xx-*, cover.grc x--, b.grd xx-");

    // The entry counts from 1, so 2 is the cover in the second row. Space then clears its first
    // box and Alt+Down swaps it with b, which must change `openGrids()` as well as the list.
    entry<int(std::uint32_t)>("luSetCurrentGrid")(2);
    showActive(window());
    QTest::keyClick(&list(), Qt::Key_Space);
    QTest::keyClick(&list(), Qt::Key_Down, Qt::AltModifier);
    EXPECT_EQ(rows(), "a.grd xx-, b.grd xx-, cover.grc o--*");
    EXPECT_THAT(openGrids().all(), ElementsAre(a, b, cover));

    std::int32_t count = 0;
    GridHeader** active = nullptr;
    // The cover has just lost its first tick, so it is missing from the active grids although it
    // is still open.
    entry<int(std::int32_t*, GridHeader***)>("luGetActiveGridStructs")(&count, &active);
    EXPECT_THAT(std::vector(active, active + count), ElementsAre(a, b));

    QTest::keyClick(&list(), Qt::Key_Up);
    EXPECT_EQ(CurrentGrid(), b);
    openGrids().remove(a);
    EXPECT_EQ(rows(), "b.grd xx-*, cover.grc o--");
    // The current grid itself goes here, so the selection has to pass to the cover.
    openGrids().remove(b);
    setPreferences({.showsPathNames = true});
    EXPECT_EQ(rows(), toQt(cover->gridPath) + " o--*");
}

TEST_F(GridManager, CommandsAreGreyWithoutTheirKindOfGrid) {
    const auto offered = [] {
        QStringList names;
        for (const char* name : {"ToolButton20", "ToolButton21", "ReProject1", "Calculator1", "ToolButton4"}) {
            if (offers(name)) names << name;
        }
        for (const char* name : {"ReClassGRD", "ReclassGRC"}) {
            if (window().command(name).isVisible()) names << name;
        }
        return names.join(' ');
    };
    EXPECT_EQ(offered(), "ToolButton20 ReClassGRD");
    listCover();
    EXPECT_EQ(offered(), "ToolButton20 ToolButton21 ReProject1 ReclassGRC");
    // The cover stays current when the dem joins it. Calculator1 and ToolButton4 become available,
    // yet ReclassGRC stays visible and the 3D command still refuses.
    listDem("dem");
    EXPECT_EQ(offered(), "ToolButton20 ToolButton21 ReProject1 Calculator1 ToolButton4 ReclassGRC");
    window().command("Run3DViewer1").trigger();
    EXPECT_THAT(user.takeMessages(), ElementsAre("Cannot view a Classified Grid in 3D"));
    openGrids().clear();
    EXPECT_EQ(offered(), "ToolButton20 ReClassGRD");
}

TEST_F(GridManager, ItShowsAndHidesAndTellsTheHostsMenu) {
    listDem("a");
    EXPECT_FALSE(window().isVisible());
    setPreferences({.showsGridManagerOnOpen = true});
    listDem("b");
    EXPECT_TRUE(window().isVisible());
    window().close();
    entry("callGridManager")();
    entry("callGridManager")();
    // The menu text names the next action, not the present state. The four statements come from
    // the opening of b, the close, and two calls of the entry, the first showing the window and
    // the second hiding it.
    const std::string hide = R"(Alter Menu Item ID 120997 Text "H&ide Grid Manager")";
    const std::string show = R"(Alter Menu Item ID 120997 Text "&Show Grid Manager")";
    EXPECT_THAT(host.statements, ElementsAre(hide, show, hide, show));
}

TEST_F(GridManager, TheCurrentGridStaysInSightWhateverSizeTheListGets) {
    for (int number = 10; number < 30; ++number) listDem("dem " + std::to_string(number));
    showActive(window());
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the pages show", [] { press(window(), "Info"); }},
        {"the pages hide", [] { press(window(), "Info"); }},
        {"the window grows", [] { window().resize(window().width(), 500); }},
        {"the window shrinks", [] { window().resize(window().width(), 200); }},
    };
    // These are the first row, one in the middle and the last of twenty. The changes build on each
    // other: the second press of Info undoes the first, and the next row starts with a window 200
    // high.
    for (const int row : {0, 11, 19}) {
        openGrids().setCurrent(row);
        for (const auto& [change, make] : changes) {
            make();
            // Layout work may still wait in the event queue, so it is run before the row is
            // measured.
            QCoreApplication::processEvents();
            const QRect place = list().visualItemRect(list().item(row));
            EXPECT_TRUE(list().viewport()->rect().contains(place)) << "row " << row << " when " << change;
        }
    }
}

TEST_F(GridManager, ItsPlaceIsKeptByOkAndTheEndAndPutBackByCancel) {
    const auto endPreferencesWith = [&](const char* button) {
        user.willUse<TPreferences>([button](TPreferences& form) { press(form, button); });
        entry("callPreferences")();
    };
    window().showModeless();
    window().move(30, 40);
    endPreferencesWith("OK");
    window().move(50, 60);
    endPreferencesWith("Cancel");
    EXPECT_EQ(window().pos(), QPoint(30, 40));

    window().move(70, 80);
    const QPoint inside = window().geometry().topLeft();
    listDem("a");
    clearDll();
    EXPECT_FALSE(gridManager.get());
    ASSERT_EQ(initFenView(&host), startSucceeded);
    EXPECT_EQ(window().geometry().topLeft(), inside) << "a hidden window has no frame yet";
    EXPECT_EQ(rows(), "");
}

TEST_F(GridManager, TheViewerGetsAPathAsOneArgument) {
    const auto view = entry<void(const char*)>("call3DViewGateMode");
    ApplicationDirectory = folder.path("");
    view("/maps/my \"hill\".grd");
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error loading terrascope"));

    // The script writes its argument count and first argument to a side file and then renames it,
    // so the wait below cannot meet a half-written file. A path split at its space would give the
    // count 2.
    platform::writeWholeFile(folder.path("terrascope"),
                             "#!/bin/sh\nprintf %s \"$# $1\" >\"$0.new\"; mv \"$0.new\" \"$0.txt\"\n");
    std::filesystem::permissions(folder.path("terrascope"), std::filesystem::perms::owner_all);
    view("/maps/my \"hill\".grd");
    ASSERT_TRUE(QTest::qWaitFor([&] { return platform::fileExists(folder.path("terrascope.txt")); }, 60'000));
    EXPECT_EQ(platform::readWholeFile(folder.path("terrascope.txt")), "1 /maps/my \"hill\".grd");
}

TEST_F(GridManager, MissingHelpIsNoSuccessAndTheAboutBoxNeedsTheStart) {
    platform::ui::setHelpFile("");
    EXPECT_FALSE(entry<bool()>("callVoronoiHelp")());
    entry("callLU2Help")();
    user.willCancel();
    entry("callluAbout")();
    clearDll();
    entry("callluAbout")();
    EXPECT_THAT(user.takeMessages(), ElementsAre("Error loading lu.chm", "Error loading luGui.dll"));
}

TEST_F(GridManager, TheLongerSideIsMeasuredInTheGridsSystem) {
    // The dem has three columns and two rows, so its longer side runs from x 0 to x 2. The
    // scripted answer is tied to this expression text.
    host.answer(R"x(format$(Distance (2, 1, 0, 1, "m"), "###############.###############"))x", "2");
    const GridHeader& grid = *listDem("dem");
    EXPECT_EQ(longerSideOf(grid), 2);
    EXPECT_THAT(host.statements, ElementsAre(std::string("Set ") + grid.coordSys));
}

TEST(AngleText, IsRoundedFirstAndKeepsItsSign) {
    // Rounding has to come before the split: -33.999999 is 0.0036 seconds short of -34, and
    // splitting first would end in 59' 60.0". The sign must survive the 0 whole degrees of -0.25,
    // but go when everything rounds to zero, as for -1e-9.
    const std::pair<double, const char*> cases[] = {
        {12.5, "12° 30' 0.0\""},       {-0.25, "-0° 15' 0.0\""}, {10.1, "10° 6' 0.0\""},
        {-33.999999, "-34° 0' 0.0\""}, {-1e-9, "0° 0' 0.0\""},   {151.208361, "151° 12' 30.1\""},
    };
    for (const auto& [degrees, text] : cases) EXPECT_EQ(angleText(degrees), text);
}

}  // namespace
}  // namespace gridman
