/*
 * Drives the entry callsvariAnalysis from the table list to the variogram, with described tables
 * and a scripted user. The fixture writes points to a table and registers what the user does
 * before the entry opens its form. The tests cover which tables and columns are offered, the
 * variogram that is shown, and the refusals that leave the form open.
 */
#include "ui/interpolation/variogram/point_variogram_analysis_form.h"
#include "ui/interpolation/variogram/tests/ore_body.h"
#include "ui/interpolation/variogram/variogram_form.h"
#include "ui/tests/started_session.h"

namespace gridman {
namespace {

using namespace testing;
using tabrix::samples::writePointTable;

constexpr int textColumn = 1;
constexpr int floatColumn = 8;

QStringList itemsOf(const QListWidget& list) {
    QStringList items;
    for (int item = 0; item < list.count(); ++item) items << list.item(item)->text();
    return items;
}

class VariogramAnalysis : public StartedSession {
protected:
    void openPoints(const std::vector<tabrix::samples::PointRow>& rows) {
        describe({"Holes", writePointTable(folder.path("holes.tab"), rows), TableKind::Base, {{"Value", floatColumn}}});
    }

    // The script must be registered before the call, because the entry shows its form modally and
    // has the user act inside that call.
    void run(const std::function<void(TpointVariogramAnalysis&)>& use) {
        user.willUse<TpointVariogramAnalysis>(use);
        entry("callsvariAnalysis")();
    }
};

TEST_F(VariogramAnalysis, SaysWhatItNeedsWithoutATableOfObjects) {
    entry("callsvariAnalysis")();
    EXPECT_THAT(user.takeMessages(), ElementsAre("There are no valid open tables."));
    // A table without map objects and a raster lead to the same message as no table at all.
    describe({.name = "Plain", .path = "plain.tab", .isMappable = false});
    describe({"Picture", "picture.tab", TableKind::Raster});
    entry("callsvariAnalysis")();
    EXPECT_THAT(user.takeMessages(), ElementsAre("There are no valid open tables."));
}

TEST_F(VariogramAnalysis, ListsTheSelectionFirstAndOnlyNumbers) {
    describe({"Towns", "towns.tab", TableKind::Base, {{"Name", textColumn}}});
    describe({"Wells", "wells.tab", TableKind::Linked, {{"Name", textColumn}, {"Depth", floatColumn}, {"Year", 3}}});
    host.answer("SelectionInfo(3)", "5");
    host.answer("TableInfo(Selection,4)", "0");
    run([&](TpointVariogramAnalysis& form) {
        EXPECT_EQ(form.windowTitle(), "Select Table and Column");
        EXPECT_EQ(itemsOf(*form.ListBox1), QStringList({"Selection", "Towns", "Wells"}));
        form.ListBox1->setCurrentRow(2);
        EXPECT_EQ(itemsOf(*form.ListBox2), QStringList({"Depth", "Year"}));
        savePicture(form, "variogram_analysis");
        // Towns has a text column and no number, so there is no column to choose and OK is
        // refused.
        form.ListBox1->setCurrentRow(1);
        press(form, "OK");
        EXPECT_THAT(user.takeMessages(), ElementsAre("Please select a column"));
        EXPECT_TRUE(form.isVisible());
    });
}

TEST_F(VariogramAnalysis, ShowsTheVariogramForViewing) {
    auto rows = oreBodySamples(1200);
    // The two corners fix the extents at 2000 by 1500, whose diagonal is 2500. The far point has
    // the value 0 and must drop out once zeros are ignored.
    rows.insert(rows.end(), {{0, 0, 50}, {2000, 1500, 50}, {9000, 9000, 0}});
    openPoints(rows);
    run([&](TpointVariogramAnalysis& form) {
        press(form, "CheckBox1");
        user.willUse<TVariogramDisplay>([&](TVariogramDisplay& display) {
            EXPECT_FALSE(form.isVisible());
            // With the far point the diagonal would be about 12728 and the lag distance about 51
            // instead of 10.
            EXPECT_NEAR(display.DoubleEdit46->Value(), 2500 / 250, 1e-4);
            EXPECT_FALSE(display.Button2->isVisible() || display.Button4->isVisible());
            display.resize(1040, 660);
            savePicture(display, "variogram_viewing");
            press(display, "Close");
        });
        press(form, "OK");
    });
}

TEST_F(VariogramAnalysis, StaysOpenWhenThePointsCannotBeUsed) {
    // Writes the rows, presses OK and expects one message with that beginning, while the form
    // stays visible.
    const auto expectRefused = [&](const std::vector<tabrix::samples::PointRow>& rows, const char* message) {
        openPoints(rows);
        run([&](TpointVariogramAnalysis& form) {
            press(form, "OK");
            EXPECT_THAT(user.takeMessages(), ElementsAre(StartsWith(message)));
            EXPECT_TRUE(form.isVisible());
        });
    };
    expectRefused({{5, 5, 1}}, "More than 1 point required");
    // The one pair is as far apart as the whole diagonal, about 14.1, whereas the lags reach
    // little beyond half of it.
    expectRefused({{0, 0, 1}, {10, 10, 2}}, "No lag of the variogram has a value.");
}

}  // namespace
}  // namespace gridman
