#include "ui/interpolation/tests/wizard_fixture.h"
#include "ui/interpolation/wizard/custom_page.h"
#include "ui/interpolation/wizard/inverse_distance_page.h"

namespace gridman {
namespace {

using EstimatorPages = WizardTest;

const QString rectangular = "Rectangular (Bilinear) ";
const QString inverseDistance = "Inverse distance weighting";
const QString custom = "Custom Point Estimation";

TEST_F(EstimatorPages, RectangularMakesTheGridThatItAnnounces) {
    openPoints("wells");
    QString announced;
    useMethod(rectangular, [&](TInterpolateWizard& wizard) {
        EXPECT_EQ(field(wizard, "DoubleEdit1").Value(), 2.5);
        EXPECT_EQ(field(wizard, "DoubleEdit2").Value(), 125);
        expectLimits(wizard, {
                                 {"DoubleEdit1", "0", "Cell Size must be greater than 0", "1"},
                                 {"DoubleEdit1", "250", "Cell Size must be less than 250.0000", "249"},
                                 {"DoubleEdit1", "0.0125", "Cell Size must be greater than 0.0126", "0.0126"},
                                 {"DoubleEdit2", "0", "Search Radius must be greater than 0", "1"},
                                 {"DoubleEdit2", "2000.1", "Search Radius must be less than 2,000.0000", "2000"},
                             });
        enter(wizard, "DoubleEdit1", "7");
        announced = shownDimensions(wizard);
        press(wizard, "Finish");
        EXPECT_FALSE(wizard.isVisible());
    });
    const testgrids::GridContent grid = mappedGrid();
    EXPECT_EQ(dimensionsOf(grid), announced);
    EXPECT_NEAR(valueAt(grid, 147, 91), plane(147, 91), 0.01);
}

TEST_F(EstimatorPages, RectangularProposesHalfOfANarrowSide) {
    openPoints("strip", {{0, 0, 1}, {2, 1000, 2}});
    useMethod(rectangular, [](TInterpolateWizard& wizard) { EXPECT_EQ(field(wizard, "DoubleEdit1").Value(), 1); });
}

TEST_F(EstimatorPages, InverseDistanceKeepsItsFieldsWithinTheirLimits) {
    openPoints("wells");
    useMethod(inverseDistance, [&](TInterpolateWizard& wizard) {
        const InverseDistancePage& page = *wizard.TabSheet5;
        EXPECT_NEAR(page.DoubleEdit5->Value(), 75.593, 0.001);
        expectLimits(wizard, {
                                 {"DoubleEdit3", "0.017", "Cell Size must be greater than 0.0173", "0.0173"},
                                 {"DoubleEdit4", "5000", "Search Radius must be less than 5,000.0000", "4999"},
                                 {"DoubleEdit5", "1.6", "Display Radius cannot be smaller than 1.6667", "1.7"},
                                 {"DoubleEdit5", "250", "Display Radius must be less than 250.0000", "249"},
                                 {"DoubleEdit6", "0.9", "Exponent must be 1 or greater", "1"},
                                 {"DoubleEdit6", "10", "Exponent must be less than 10", "9.5"},
                                 {"DoubleEdit7", "360", "Zone Orientation must be less than 360", "359"},
                                 {"DoubleEdit8", "0.5", "Radius Multiplier must be 1 or greater", "1"},
                                 {"DoubleEdit8", "101", "Radius Multiplier must be 100 or less", "100"},
                                 {"DoubleEdit32", "26", "", "25"},
                                 {"DoubleEdit32", "0", "", "1"},
                                 {"DoubleEdit34", "101", "", "100"},
                             });
        enter(wizard, "DoubleEdit32", "5");
        enter(wizard, "DoubleEdit33", "40");
        expectLimits(wizard, {{"DoubleEdit33", "4", "", "5"}, {"DoubleEdit32", "41", "", "40"}});

        enter(wizard, "DoubleEdit3", "0.02");
        expectLimits(wizard, {{"DoubleEdit5", "121",
                               "With this cell size the Display Radius must be less than 120.0000", "119"}});
        enter(wizard, "DoubleEdit3", "90");
        EXPECT_EQ(page.DoubleEdit5->Value(), 90);
    });
}

TEST_F(EstimatorPages, InverseDistancePassesEachFieldInItsPlace) {
    openPoints("wells");
    QString announced;
    useMethod(inverseDistance, [&](TInterpolateWizard& wizard) {
        for (const auto& [name, text] : {std::pair("3", "10"),
                                         {"4", "81"},
                                         {"5", "32"},
                                         {"6", "3"},
                                         {"7", "45"},
                                         {"8", "2"},
                                         {"33", "7"},
                                         {"32", "5"},
                                         {"34", "4"}}) {
            enter(wizard, QString("DoubleEdit") + name, text);
        }
        wizard.TabSheet5->CheckBox13->click();
        announced = shownDimensions(wizard);
        press(wizard, "Finish");
    });
    const testgrids::GridContent grid = mappedGrid();
    EXPECT_EQ(dimensionsOf(grid), announced);
    EXPECT_NEAR(valueAt(grid, 210, 150), plane(210, 150), 1);
    expectMetadata(grid, {{"Search Radius", "81"},
                          {"Display Radius", "32"},
                          {"Exponent", "3"},
                          {"Orientation", "45"},
                          {"Radius Multipier", "2"},
                          {"Distance weighting based on", "Furthest Point"},
                          {"Min. Points", "5"},
                          {"Max. Points", "7"},
                          {"Number Of Zones", "4"}});
}

TEST_F(EstimatorPages, TheDefaultsServeForFewPointsAndForPointsInALine) {
    openPoints("few", {{0, 0, 1}, {100, 0, 2}, {0, 100, 3}});
    openPoints("line", {{0, 5, 1}, {50, 5, 2}, {100, 5, 3}});
    for (const int table : {0, 1}) {
        for (const QString& method : {inverseDistance, custom}) {
            useMethod(method, [&](TInterpolateWizard& wizard) {
                press(wizard, "<< Back");
                wizard.TabSheet2->ListBox1->setCurrentRow(table);
                press(wizard, "Next >>");
                if (method == custom) enter(wizard, "DoubleEdit27", "5");
                if (table == 1) user.willAnswer(ModalResult::Yes);
                press(wizard, "Finish");
            });
            EXPECT_EQ(host.statements.size(), 2);
        }
    }
    EXPECT_THAT(user.takeMessages(), testing::Each("Do you want to overwrite the existing File? "));
}

TEST_F(EstimatorPages, AfterAFailureThePageStaysWithWhatWasEntered) {
    openPoints("line", {{0, 5, 1}, {50, 5, 2}, {100, 5, 3}});
    useMethod(rectangular, [&](TInterpolateWizard& wizard) {
        enter(wizard, "DoubleEdit2", "7");
        press(wizard, "Finish");
        EXPECT_TRUE(wizard.isVisible());
        EXPECT_EQ(field(wizard, "DoubleEdit2").Value(), 7);
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::HasSubstr("No cell of the grid received a value")));
}

TEST_F(EstimatorPages, TheCustomNameFollowsTheCalculationUntilTheUserChangesIt) {
    openPoints("wells");
    useMethod(custom, [&](TInterpolateWizard& wizard) {
        QLineEdit* name = wizard.TabSheet15->Edit5;
        EXPECT_EQ(name->text(), toQt(folder.path("Value_sum.tab")));
        press(wizard, "Count");
        EXPECT_EQ(name->text(), toQt(folder.path("Value_count.tab")));
        typeInto(name, toQt(folder.path("mine")));
        press(wizard, "Maximum value");
        enter(wizard, "DoubleEdit27", "20");
        enter(wizard, "DoubleEdit29", "21");
        EXPECT_EQ(shownDimensions(wizard), "21 x 16");
        press(wizard, "Finish");
    });
    EXPECT_NEAR(valueAt(mappedGrid("mine.tab"), 100, 100), plane(100, 120), 0.01);
}

TEST_F(EstimatorPages, TheClosestPointsKnowNoMinimumAndCannotBeMoreThanThereAre) {
    openPoints("few", {{0, 0, 1}, {100, 0, 2}, {0, 100, 4}});
    useMethod(custom, [&](TInterpolateWizard& wizard) {
        const CustomPage& page = *wizard.TabSheet15;
        EXPECT_FALSE(page.DoubleEdit31->isEnabled());
        enter(wizard, "DoubleEdit30", "50");
        press(wizard, "Closest points");
        EXPECT_FALSE(page.DoubleEdit29->isEnabled() || page.DoubleEdit30->isEnabled());
        expectLimits(wizard, {
                                 {"DoubleEdit31", "4", "Number of closest points cannot be greater than 3", "2"},
                                 {"DoubleEdit31", "0", "Minimum number of points must be greater than 0", "1"},
                                 {"DoubleEdit27", "0", "Cell size must be greater than 0", "1"},
                             });
        enter(wizard, "DoubleEdit31", "2");
        press(wizard, "Finish");
    });
    EXPECT_NEAR(valueAt(mappedGrid("Value_sum.tab"), 60, 5), 1 + 2, 0.01);
}

TEST_F(EstimatorPages, ACancelKeepsThePage) {
    openPoints("wells");
    const std::vector<std::string> before = folder.names();
    for (const QString& method : {rectangular, inverseDistance, custom}) {
        useMethod(method, [&](TInterpolateWizard& wizard) {
            pressAndCancel(wizard, "Finish");
            EXPECT_TRUE(wizard.isVisible());
        });
        EXPECT_THAT(host.statements, IsEmpty());
        EXPECT_EQ(folder.names(), before);
    }
}

}  // namespace
}  // namespace gridman
