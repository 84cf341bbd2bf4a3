// From the items of the desk's menus and of the Grid Manager to the window or document that each stands for.
#include <unistd.h>

#include <QDesktopServices>
#include <QScopeGuard>

#include "desk/session/tool_catalogue.h"
#include "desk/tests/manager_fixture.h"
#include "platform/file.h"

namespace desk {
namespace {

using testing::ElementsAre;

class MenuRoad : public ManagedDesk {
protected:
    /// 1000 by 500 metres, as high as it is far from its western edge.
    void showSlope() const {
        show(testgrids::makeGrid(folder.path("slope.tab"), gridfile::Lattice::fromCorner(0, 0, 50, 21, 11),
                                 [](double x, double) { return x; }));
    }

    void showCover() const {
        show(testgrids::makeClassGrid(folder.path("cover.tab"), {{1, 1, 2}, {3, 0, 2}}, {"Oak", "Pine", "Water"},
                                      {.cellSize = 100}));
    }

    /// Chooses the item of the desk's menus that calls this entry.
    void choose(const char* entry) {
        auto* item = desk.window.findChild<QAction*>(entry);
        ASSERT_TRUE(item && item->isVisible() && item->isEnabled()) << entry << " is missing or grey";
        item->trigger();
    }

    void willCancelForm(const char* caption) {
        user.willUse<QDialog>([caption](QDialog& form) { EXPECT_EQ(form.windowTitle(), caption); });
    }
};

TEST_F(MenuRoad, ResizeAndClassesToRegionsWorkOnTheGridThatSuitsThem) {
    showSlope();
    user.willUse<QDialog>([](QDialog& form) {
        enterInto(&controlOf<QLineEdit>(form, "DoubleEdit1"), "25");
        press(form, "OK");
    });
    choose("callResizeGateMode");
    const testgrids::GridContent resized = testgrids::readGrid(folder.path("slope_Resized.tab"));
    EXPECT_EQ(resized.lattice, gridfile::Lattice::fromCorner(0, 0, 25, 41, 21));
    EXPECT_NEAR(resized.at(19, 3), 75, 2 * resized.step);

    showCover();
    show(testgrids::makeGrid(folder.path("later.tab"), {{1, 2}, {3, 4}}));
    user.willUse<QFileDialog>([](QDialog& dialog) { dialog.accept(); });
    choose("callContourGRCGateMode");
    EXPECT_EQ(eval("TableInfo(cover_contour,8)"), "3");

    for (const char* name : {"cover.tab", "again.tab"}) user.willChooseFile(folder.path(name));
    choose("callContourGRCGateMode");
    EXPECT_THAT(user.takeMessages(), testing::ElementsAre("A table using that filename is already open"));
    EXPECT_EQ(eval("TableInfo(again,8)"), "3");
}

/// The viewer inherits the tests' lack of a display, says so and ends.
TEST_F(MenuRoad, TheDeskAndTheManagerStartTheViewer) {
    showSlope();
    const platform::File said(folder.path("said.txt"), platform::OpenMode::CreateNew);
    const int ownErrors = dup(STDERR_FILENO);
    const auto restore = qScopeGuard([ownErrors] {
        dup2(ownErrors, STDERR_FILENO);
        close(ownErrors);
    });
    dup2(said.descriptor(), STDERR_FILENO);
    const auto hasStarted = [this](int times) {
        return QTest::qWaitFor(
            [&] { return toQt(folder.read("said.txt")).count("Terrascope needs a display.") == times; }, 60'000);
    };

    choose("call3DViewGateMode");
    EXPECT_TRUE(hasStarted(1));
    command("Run3DViewer1");
    EXPECT_TRUE(hasStarted(2));
}

TEST_F(MenuRoad, TheManagersItemsOpenTheirWindows) {
    showSlope();
    const auto plot = tabrix::samples::Shape::polyline({tabrix::samples::rectangleRing(100, 100, 300, 200)});
    open(tabrix::samples::writeShapeTable(folder.path("fences.tab"), {{plot}}));
    for (const auto& [item, caption] :
         {std::pair{"Calculator1", "Calculator"}, std::pair{"LineInspection1", "Line Inspection"}}) {
        willCancelForm(caption);
        command(item);
    }

    EXPECT_FALSE(shownWindow("Grid Legends"));
    command("Legend1");
    EXPECT_TRUE(shownWindow("Grid Legends"));
}

TEST_F(MenuRoad, MakeDrapeFileLeadsToAClickOnTheMap) {
    showSlope();
    command("MakeDrape1");
    EXPECT_THAT(user.takeMessages(), ElementsAre("Click in map window to create a Drape File"));
    ASSERT_EQ(desk.session.controls.activeTool().id, command::drape);
    user.willUse<QDialog>([](QDialog& form) { EXPECT_TRUE(form.findChild<QWidget*>("ComboBox2")); });
    clickMap({500, 250});
}

TEST_F(MenuRoad, TheHelpMenuOpensTheDocumentsThatComeWithTheProgram) {
    // Without a path to search no browser is found, and Qt hands each document to this object's signal.
    QFileDialog receiver;
    std::vector<std::string> opened;
    QObject::connect(&receiver, &QFileDialog::urlSelected,
                     [&](const QUrl& document) { opened.push_back(document.toLocalFile().toStdString()); });
    QDesktopServices::setUrlHandler("file", &receiver, "urlSelected");
    const auto restore = qScopeGuard([path = qgetenv("PATH")] {
        qputenv("PATH", path);
        QDesktopServices::unsetUrlHandler("file");
    });
    qputenv("PATH", folder.path("").c_str());

    const std::pair<const char*, const char*> cases[] = {
        {"callLU2Help", "lu.chm/index.html"},      {"callLUTutorial", "tutorial/Lumatra Tutorial.pdf"},
        {"callGridCreateHelp", "lu.chm/100.html"}, {"callDataAggHelp", "lu.chm/335.html"},
        {"callVoronoiHelp", "lu.chm/370.html"},
    };
    for (const auto& [entry, document] : cases) {
        choose(entry);
        EXPECT_THAT(std::exchange(opened, {}), ElementsAre(testing::EndsWith(document))) << entry;
    }

    willCancelForm("About Lumatra");
    choose("callluAbout");
}

}  // namespace
}  // namespace desk
