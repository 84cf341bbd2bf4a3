/*
 * Checks how a session starts, fails to start, restarts and ends, beginning from a prepared host
 * with nothing running. Failed starts must return 10, give the right message and leave no window
 * or library binding behind. Starting again while a session runs is also covered, for the list of
 * grids and for the place of the tool pad. The base fixture ends whatever session a test leaves
 * open.
 */
#include <unistd.h>

#include <map>

#include "gridfile/tests/test_grids.h"
#include "platform/path.h"
#include "rasterhandler/luGrid.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/picks.h"
#include "ui/manager/preferences_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using platform::findModule;
using testing::ElementsAre;
using testing::IsEmpty;

class Startup : public BeforeStart {
protected:
    /// An application folder in which one library is missing, or is really another.
    void spoilInstallation(const std::string& library, const std::string& standIn) {
        // A new folder each time, since the loader remembers what a path once led to.
        const std::string place = folder.path(library + standIn + "/");
        platform::makeFolders(place);
        for (const std::string name : {"Tabrix", "VKGridApi", "vkSpatial", "luApi", "luGui"}) {
            const std::string link = place + name + ".so";
            const std::string target = platform::applicationFolder() + (name == library ? standIn : name) + ".so";
            if (name == library && standIn.empty()) continue;
            ASSERT_EQ(symlink(target.c_str(), link.c_str()), 0);
        }
        host.answer("ApplicationDirectory$()", place);
    }

    // Returns the newest statement the host has run, so it needs at least one to be there.
    std::string padStatement() {
        entry("callInitToolPad")();
        return host.statements.back();
    }
};

TEST_F(Startup, ManyStartsAndEndsLeaveNothingBehind) {
    // The list is taken before the first start, so files left by other programs do not count as
    // leftovers.
    const std::vector<std::string> temporaryFiles = platform::findFiles(platform::tempFolder() + "*");
    for (int round = 0; round < 10; ++round) {
        ASSERT_EQ((entry<int(int, char, platform::Dispatch*)>("initDll")(0, 1, &host)), 0);
        EXPECT_EQ(platform::ui::applicationTitle(), "Lumatra");
        EXPECT_TRUE(platform::isSameFile(LastOutputDirectory, std::getenv("HOME")));
        entry("clearDll")();
        // A second end finds nothing started and has to pass without a message or a crash.
        entry("clearDll")();
        EXPECT_THAT(QApplication::topLevelWidgets(), IsEmpty());
        EXPECT_FALSE(findModule("luApi") || EngineBindings.luInit || HostDispatch);
    }
    EXPECT_EQ(platform::findFiles(platform::tempFolder() + "*"), temporaryFiles);
}

TEST_F(Startup, AGridThatTheHostShowsIsListedOnceAfterEveryStart) {
    namespace handler = rasterhandler;
    const std::string path = testgrids::makeGrid(folder.path("dem.tab"), {{1, 2}, {3, 4}});
    const platform::Module library = platform::loadModule("luGrid.rhl");
    handler::RhlHostLayer layer{};
    ASSERT_EQ(initDll(true, &host), 0);
    ASSERT_EQ(library.proc<decltype(handler::RhlOpenLayer)>(handler::hostEntry::openLayer)(&layer, path.c_str(), 0), 1);
    for (int round = 0; round < 3; ++round) {
        ASSERT_EQ(openGrids().count(), 1);
        EXPECT_EQ(CurrentGrid()->gridPath, path);
        // This starts again without an end in between. The layer is still open in the host's
        // library, so the grid has to be found again and listed once, not added to an older entry.
        ASSERT_EQ(initDll(true, &host), 0);
    }
    library.proc<decltype(handler::RhlCloseLayer)>(handler::hostEntry::closeLayer)(&layer);
    EXPECT_EQ(openGrids().count(), 0);
    EXPECT_EQ(gridfile::luGetNumGridsOpen(), 0);
}

TEST_F(Startup, EntriesOnlySayWhyWhileNothingIsStarted) {
    entry("callPreferences")();
    entry<void(const char*)>("callReprojectGateMode")("dem.grd");
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("not running"), testing::HasSubstr("not running")));
    // These two entries answer by number alone. A message from them would fail the test in the
    // base fixture, because the earlier messages have already been taken.
    EXPECT_EQ(entry<int()>("luRefreshKv")(), 0);
    EXPECT_EQ(entry<int(int)>("luUpdateProgress")(50), 1);
}

TEST_F(Startup, NeedsAHostThatAnswers) {
    platform::ScriptedHost mute;
    EXPECT_EQ(initDll(true, &mute), 10);
    EXPECT_EQ(initDll(true, nullptr), 10);
    // The host is good here, but the flag is false, and that alone makes the start fail.
    EXPECT_EQ(initDll(false, &host), 10);
    EXPECT_EQ(initFenView(nullptr), 10);
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Error Connecting to Kestova Dispatch", "Error Connecting to Kestova",
                            "Error Connecting to Kestova", "Error Connecting to Kestova Dispatch"));
}

TEST_F(Startup, FindsTheRunningHostAndLeavesARunningSessionAlone) {
    platform::registerObject("Kestova.Runtime", host);
    ASSERT_EQ(initDll(true, nullptr), 0);
    listGrid(testgrids::makeGrid(folder.path("dem.tab"), {{1, 2}, {3, 4}}));
    // The refused start must leave the session as it is, so the grid listed before is still
    // counted below.
    EXPECT_EQ(initDll(false, nullptr), 10);
    EXPECT_THAT(user.takeMessages(), ElementsAre("Lumatra is already running."));
    EXPECT_EQ(openGrids().count(), 1);
    EXPECT_EQ(entry<int()>("luRefreshKv")(), 1);
    EXPECT_THAT(host.menuCommands, testing::Contains(610));
}

TEST_F(Startup, NamesWhatIsMissingAndStartsOnceItIsThere) {
    const struct {
        const char* library;
        const char* standIn;
        const char* message;
    } cases[] = {
        {"Tabrix", "", "Error loading Tabrix.DLL"},
        {"VKGridApi", "", "Error loading VKGridApi.DLL"},
        {"vkSpatial", "", "Error loading vkSpatial.DLL (126)"},
        {"luApi", "", "Error loading luApi.DLL (126)"},
        {"luGui", "", "Error loading luGui.dll"},
        {"luGui", "Tabrix", "Error finding luDisplaySplashScreen"},
        {"vkSpatial", "Tabrix", "Error finding luSetHillShadeDisplay"},
    };
    // Each round starts after a failed one, so it also shows that the failure left nothing in the
    // way. Libraries bound before the faulty one must be let go too, which is why `luOpenGrid` is
    // checked even when luGui is the one missing.
    for (const auto& [library, standIn, message] : cases) {
        spoilInstallation(library, standIn);
        EXPECT_EQ(initDll(true, &host), 10) << message;
        EXPECT_THAT(user.takeMessages(), ElementsAre(message));
        EXPECT_THAT(QApplication::topLevelWidgets(), IsEmpty()) << message;
        EXPECT_FALSE(isStarted() || EngineBindings.luOpenGrid) << message;
    }
    host.answer("ApplicationDirectory$()", platform::applicationFolder());
    EXPECT_EQ(initDll(true, &host), 0);
}

TEST_F(Startup, AHostErrorOnTheWayEndsAllThatWasBegun) {
    platform::ScriptedHost forgetful;
    // This host answers enough to get the start going but not SystemInfo(5), so the failure comes
    // after work that has to be undone.
    forgetful.answer("SystemInfo(9)", "0");
    forgetful.answer("ApplicationDirectory$()", platform::applicationFolder());
    EXPECT_EQ(initDll(true, &forgetful), 10);
    EXPECT_EQ(initFenView(&forgetful), 10);
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Unable to start Lumatra \nCannot evaluate Systeminfo(5)",
                            "Unable to start ZezIrizuv LU Component\nCannot evaluate Systeminfo(5)"));
    EXPECT_THAT(QApplication::topLevelWidgets(), IsEmpty());
}

TEST_F(Startup, TheEndFreesToolsThenWizardsAndForgetsTheirWaits) {
    // Declared before the slots and so destroyed after them, because the handlers below write to
    // it whenever a window is destroyed.
    std::vector<std::string> freed;
    WindowSlot<QWidget> wizard(WindowRole::Wizard);
    WindowSlot<QWidget> tool(WindowRole::GridTool);
    ASSERT_EQ(initFenView(&host), 0);
    QObject::connect(&wizard.open(), &QObject::destroyed, [&] { freed.emplace_back("wizard"); });
    QObject::connect(&tool.open(), &QObject::destroyed, [&] { freed.emplace_back("tool"); });
    PickPending.set(PickWaiter::Voronoi, [] {});
    clearFenView();
    EXPECT_THAT(freed, ElementsAre("tool", "wizard"));
    EXPECT_FALSE(PickPending.isSet(PickWaiter::Voronoi) || preferencesWindow.get());
}

TEST_F(Startup, TheToolPadComesBackWhereItWas) {
    ASSERT_EQ(initDll(true, &host), 0);
    EXPECT_EQ(padStatement(), R"(Alter ButtonPad "LU"  ToolbarPosition(0,0) Fixed Show)");

    // Items 1, 2, 4 and 5 are floating, width, x and y. The answer " t" has to count as true
    // despite its space and small letter. The next start ends the running session, which stores
    // this place.
    for (const auto& [item, answer] :
         std::map<std::string, std::string>{{"1", " t"}, {"2", "3"}, {"4", "1.5"}, {"5", "2"}}) {
        host.answer(R"(ButtonPadInfo("LU", )" + item + ")", answer);
    }
    ASSERT_EQ(initDll(true, &host), 0);
    EXPECT_EQ(padStatement(), R"(Alter ButtonPad "LU" Width 3Position(1.5,2) Float Show)");

    host.answer(R"(ButtonPadInfo("LU", 1))", "F");
    // The stored x is no number, so 0 takes its place in the statement. The pad is now fixed,
    // which puts y first and leaves the width out: ToolbarPosition(2,0).
    host.answer(R"(ButtonPadInfo("LU", 4))", "0) Drop Table X (");
    ASSERT_EQ(initDll(true, &host), 0);
    EXPECT_EQ(padStatement(), R"(Alter ButtonPad "LU"  ToolbarPosition(2,0) Fixed Show)");

    host.refuse("Alter ButtonPad");
    padStatement();
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::StartsWith("Error Initializing Toolpad\nCannot run")));
}

}  // namespace
}  // namespace gridman
