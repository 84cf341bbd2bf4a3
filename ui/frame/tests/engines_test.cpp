#include "ui/frame/session/engines.h"

#include <QLabel>
#include <QProgressBar>
#include <QSystemTrayIcon>

#include "gridfile/grid_creation.h"
#include "platform/last_failure.h"
#include "tables/tests/sample_tables.h"
#include "ui/frame/forms/tool_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using testing::ElementsAre;

using Engines = StartedSession;

TEST_F(Engines, AStatusBecomesItsSentence) {
    const struct {
        LuErrorCode status;
        std::vector<std::string> messages;
    } cases[] = {
        {0x28000100, {}},
        {256, {}},
        {0x20000102, {gridfile::errorText(0x102)}},
        {0x20003000, {gridfile::errorText(gridfile::status::outsideGrid) + "\nExtended Error Value: 3"}},
        {0x20003105, {gridfile::errorText(0x105) + "\nExtended Error Value: 3"}},
        {0x10000105, {"Corrupt Error Message"}},
        {gridfile::status::tableFailure(tabrix::error::changedMeanwhile),
         {"Another program has changed the table meanwhile, so it was left as it is. Run the tool again."}},
        {9999, {"The operation ended unexpectedly.\nExtended Error Value: 2"}},
    };
    for (const auto& [status, messages] : cases) {
        LastEngineResult = status;
        EXPECT_EQ(ShowEngineError(), !messages.empty());
        EXPECT_EQ(user.takeMessages(), messages);
        EXPECT_EQ(LastEngineResult, 0U);
    }
}

TEST_F(Engines, AFullDiskIsNamedAsSuch) {
    const std::string path = folder.path("wells.TAB");
    const auto write = [&]() -> LuErrorCode {
        const harness::FileSizeLimit fullDisk(60);
        try {
            tabrix::samples::writePointTable(path, {{1, 2, 3}});
        } catch (const tabrix::TableError& failure) {
            platform::noteFailure(failure.status(), failure.subject(), failure.fileFailure());
            return failure.status();
        }
        return 0;
    };
    QString detail;
    user.onMessage = [&detail](QMessageBox& box) { detail = box.informativeText(); };
    EXPECT_EQ(runEngine("Writing", write), RunOutcome::Failed);
    EXPECT_THAT(user.takeMessages(), ElementsAre("The disk is full. Free some space and try again."));
    EXPECT_EQ(detail, toQt(path));
}

TEST_F(Engines, EveryFailureOfARunIsToldAfterTheWindowIsGone) {
    user.onMessage = [](QMessageBox& box) {
        savePicture(box, "notice");
        EXPECT_FALSE(progressWindow().isVisible());
    };
    const auto call = [](auto* procedure) { return procedure() > 0 ? 0 : 1; };
    EXPECT_EQ(runEngine<double()>("VKGridApi.dll", "luGetRevision", "Asking", call), RunOutcome::Done);
    EXPECT_EQ(runEngine<double()>("luNone.dll", "luGetRevision", "Asking", call), RunOutcome::Failed);
    EXPECT_EQ(runEngine<double()>("VKGridApi.dll", "luNone", "Asking", call), RunOutcome::Failed);
    EXPECT_EQ(runEngine("Raising", []() -> LuErrorCode { throw 1; }), RunOutcome::Failed);
    EXPECT_THAT(user.takeMessages(),
                ElementsAre("Error loading luNone.dll", "Error finding luNone", testing::HasSubstr("unexpectedly")));
}

TEST_F(Engines, TheFileOfAFailureComesThroughTheDoor) {
    QStringList details;
    user.onMessage = [&](QMessageBox& box) { details << box.informativeText(); };
    const auto failingAt = [](const char* file) {
        return [file] {
            return gridfile::guarded([file] { gridfile::require(false, gridfile::status::cannotOpen, file); });
        };
    };
    runEngine("Failing", failingAt("/maps/hills.~new.grd"));
    runEngine("Failing", failingAt(""));
    EXPECT_THAT(user.takeMessages(), testing::Each(gridfile::errorText(0x102)));
    EXPECT_EQ(details, QStringList({"/maps/hills.grd", ""}));
}

/// A form that does nothing but run an engine.
class BareTool : public ToolForm {
public:
    BareTool(const EngineCall& call, const std::string& output) {
        bindOk(Button1, [this, call, output] { finishRun(runEngine("Creating Slope", call), output); });
    }

    QPushButton* Button1 = control<QPushButton>("Button1", "OK");
};

/// Somebody else's grid stands where the caller would look for the new one.
TEST_F(Engines, AGridThatGotAnotherNameIsToldAndMappedAndEndsItsTool) {
    const std::string path = folder.path("slope.tab");
    QString detail;
    user.onMessage = [&detail](QMessageBox& box) { detail = box.informativeText(); };
    const auto run = [&] {
        return gridfile::guarded([&] {
            gridfile::GridCreation grid({.tablePath = path, .lattice = {0, 1, 0, 1, 2, 2}});
            folder.write("slope.tab", "!table");
            grid.finish();
        });
    };
    user.willUse<BareTool>([](BareTool& form) { press(form, "OK"); });
    EXPECT_EQ(BareTool(run, path).showModal(), ModalResult::Ok);
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("Both are kept")));
    EXPECT_EQ(detail, toQt(folder.path("slope_2.tab")));
    EXPECT_THAT(host.statements, testing::Contains("Open Table \"" + folder.path("slope_2.tab") + '"'));
    EXPECT_THAT(host.statements, testing::Not(testing::Contains("Open Table \"" + path + '"')));
    EXPECT_EQ(folder.read("slope.tab"), "!table");
}

using Progress = StartedSession;

TEST_F(Progress, AClickReachesCancelWhileTheEngineWorks) {
    TProgress& window = progressWindow();
    const RunOutcome outcome = runEngine("Creating IDW Interpolation", [&] {
        EXPECT_EQ(luUpdateProgress(42), 1);
        EXPECT_EQ(QApplication::activeModalWidget(), &window);
        savePicture(window, "progress");
        QTimer::singleShot(0, window.Button1, &QPushButton::click);
        EXPECT_EQ(luUpdateProgress(43), 0);
        EXPECT_FALSE(window.isVisible());
        return gridfile::status::cancelled;
    });
    EXPECT_EQ(outcome, RunOutcome::Cancelled);
    EXPECT_EQ(runEngine("Again", [] { return luUpdateProgress(1) == 1 ? 0 : 1; }), RunOutcome::Done);
}

TEST_F(Progress, ServesOtherLibrariesThroughItsEntries) {
    const auto init = entry<int(const char*, int)>("luInitProgress");
    const platform::ProgressCallback update = entry<platform::ProgressCallback()>("luGetProgressCallback")();
    TProgress& window = progressWindow();
    EXPECT_EQ(update(10), 1);
    EXPECT_FALSE(window.isVisible());

    EXPECT_EQ(init("Shading", 2), 1);
    EXPECT_EQ(update(150), 1);
    EXPECT_EQ(window.Gauge1->value(), 100);
    EXPECT_EQ(window.TBNArea1->toolTip(), "150%");
    EXPECT_EQ(entry<platform::ProgressTextCallback()>("luGetProgressTextCallback")()("H\xF6he"), 1);
    EXPECT_EQ(window.Label1->text(), "Höhe");
    window.Button1->click();
    EXPECT_EQ(update(50), 0);

    init("Again", 7);
    EXPECT_TRUE(window.Image3->isVisible() && !window.Image1->isVisible());
    EXPECT_EQ(update(50), 1);
    EXPECT_EQ(entry<int()>("luDestroyProgress")(), 1);
    EXPECT_FALSE(window.isVisible());
}

TEST_F(Progress, StaysAtItsEndAndBeginsAnewWithTheNextUse) {
    const TProgress& window = progressWindow();
    runEngine("First", [] { return luUpdateProgress(100) - 1; });
    EXPECT_EQ(window.Gauge1->value(), 100);
    runEngine("Second", [&window] {
        EXPECT_EQ(window.Gauge1->value(), 0);
        return 0;
    });
}

TEST_F(Progress, AnInnerUseRestoresTheTextAndPassesItsCancelOn) {
    TProgress& window = progressWindow();
    const ProgressScope outer("Outer");
    luInitProgress("Inner", 0);
    luDestroyProgress();
    EXPECT_TRUE(window.isVisible());
    EXPECT_EQ(window.Label1->text(), "Outer");

    luInitProgress("Inner", 0);
    QTimer::singleShot(0, window.Button1, &QPushButton::click);
    EXPECT_EQ(luUpdateProgress(5), 0);
    luDestroyProgress();
    EXPECT_EQ(luUpdateProgress(6), 0);
}

TEST_F(Progress, OnlyAKeyThatWasPressedInItCancels) {
    const ProgressScope scope("Working");
    QWidget* focused = progressWindow().Button1;
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Space}) QTest::keyRelease(focused, key);
    EXPECT_EQ(luUpdateProgress(1), 1);
    QTest::keyClick(focused, Qt::Key_Escape);
    EXPECT_EQ(luUpdateProgress(1), 0);
}

}  // namespace
}  // namespace gridman
