// An older legend gives way only to a complete one.
#include <gmock/gmock.h>

#include <filesystem>

#include "desk/data/shape.h"
#include "desk/desk.h"
#include "desk/stand_in_user.h"
#include "gridfile/tests/test_grids.h"
#include "harness/mishaps/sweep.h"
#include "harness/scratch.h"
#include "harness/scratch_in_memory.h"
#include "platform/file_set.h"
#include "platform/ui/app.h"
#include "platform/ui/message_box.h"

namespace harness {
namespace {

using platform::ui::toQt;

// The base comes before all members, so it is set up before the scratch folders are made. The desk
// is declared last and so goes first, while its files are still there.
class LegendMishaps : ScratchInMemory, public testing::Test {
protected:
    LegendMishaps() {
        desk.tools.start();
        desk.session.tables.open(testgrids::makeGrid(grids.path("hill.tab"), {{1, 2}, {3, 4}}));
    }

    /// Draws over the legend that is there, and throws what the user is told.
    void draw(bool withPercentiles) {
        // The legend of an earlier draw may still be open in this session, and the sweep draws
        // many times over.
        if (const desk::TableRef older = desk.session.tables.findByPath(legend)) desk.session.tables.close(older);
        std::string told;
        desk::StandInUser user([](const std::string&) {});
        platform::ui::answerMessagesWith([&](const platform::ui::Message& message) {
            // A message with several buttons is a question and gets a Yes; one with a single
            // button is a report and is kept.
            if (message.buttons.size() > 1) return platform::ui::ModalResult::Yes;
            told += platform::ui::toUtf8(message.text + message.detail);
            return platform::ui::ModalResult::Ok;
        });
        user.willEnter(toQt(legend), "Edit1");
        // The button is pressed only for the legend without percentiles, so the two draws give
        // legends that can be told apart.
        if (!withPercentiles) user.willPress("Show Pct.");
        user.willPress("OK");
        desk.tools.call("LuDrawLegend");
        // The sweep learns of a reported failure only by an exception, so the message to the user
        // is turned into one.
        if (told.find("cannot be saved") != std::string::npos) throw std::runtime_error(told);
        // When only its opening fails, the new legend is in its place.
        if (told.empty()) user.requireAllWentWell();
    }

    std::string describe() const {
        // Finishes or takes back what a crash has interrupted before the table is read.
        platform::settleFiles(legend);
        const desk::TableContents contents = desk::readTable(legend).contents;
        std::string texts = std::to_string(contents.rowCount()) + " rows";
        // Row 1 adds nothing but its place in the count; the texts of the others tell the old
        // legend from the new.
        for (int row = 2; row <= contents.rowCount(); ++row)
            texts += desk::shapeOf(contents.objects->object(row), contents.objects->system()).text + ';';
        return texts;
    }

    // The grid lies apart from the swept folder, since the sweep removes and rewrites every file
    // there.
    const ScratchFolder grids;
    const ScratchFolder folder;
    // Canonical, because the watch compares paths as text with the canonical folder. It needs
    // `folder` before it and `legend` after it, as members are set up in the order of their
    // declaration.
    const std::string root = std::filesystem::canonical(folder.path()).string() + '/';
    const std::string legend = root + "hill_Legend.tab";
    desk::Desk desk;
};

TEST_F(LegendMishaps, LeaveTheOldLegendOrTheNew) {
    draw(false);
    const SweepResult result = sweep({root, [&] { draw(true); }, [&] { return describe(); }});
    EXPECT_EQ(result.faults.size(), 0U) << testing::PrintToString(result.faults);
    // If no call were heard, none would be made to fail, and the list of faults could be empty for
    // that reason alone.
    EXPECT_GT(result.calls, 5) << "The file calls went unheard";
}

}  // namespace
}  // namespace harness
