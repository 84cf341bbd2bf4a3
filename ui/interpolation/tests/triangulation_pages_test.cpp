#include "engines/tin/tin_file.h"
#include "ui/interpolation/extents_page.h"
#include "ui/interpolation/tests/wizard_fixture.h"
#include "ui/interpolation/wizard/tin_grid_page.h"
#include "ui/interpolation/wizard/tin_page.h"

namespace gridman {
namespace {

class TriangulationPages : public WizardTest {
protected:
    void SetUp() override {
        WizardTest::SetUp();
        openPoints("wells");
    }

    void useTriangulation(const Steps& steps) { useMethod("Triangulation with smoothing", steps); }

    const std::string overwrite = "Do you want to overwrite the existing File? ";
};

TEST_F(TriangulationPages, TheDefaultsGiveAFifthOrderGrid) {
    QString announced;
    useTriangulation([&](TInterpolateWizard& wizard) {
        EXPECT_FALSE(wizard.TabSheet6->Edit20->isEnabled());
        expectLimits(wizard,
                     {
                         {"DoubleEdit9", "0", "Maximum Triangle Side must be greater than 0", "1"},
                         {"DoubleEdit9", "501", "Maximum Triangle Side cannot be greater than 500.0000", "500"},
                         {"DoubleEdit10", "0", "Coincident Point Distance must be greater than 0", "1"},
                         {"DoubleEdit10", "501", "Coincident Point Distance cannot be greater than 500.0000", "500"},
                     });
        press(wizard, "Next >>");
        EXPECT_EQ(wizard.focusWidget(), wizard.TabSheet7->NTIBitBtn6);
        savePicture(wizard, "wizard-tin-grid");
        expectLimits(wizard, {
                                 {"DoubleEdit12", "1", "Weight Factor must be greater than 1", "1.5"},
                                 {"DoubleEdit12", "100", "Weight Factor must be less than 100", "99"},
                                 {"DoubleEdit13", "0", "Exponent must be greater than 0", "0.5"},
                                 {"DoubleEdit13", "20", "Exponent must be less than 20", "19"},
                             });
        announced = shownDimensions(wizard);
        press(wizard, "Finish");
    });
    const testgrids::GridContent grid = mappedGrid();
    EXPECT_EQ(dimensionsOf(grid), announced);
    EXPECT_NEAR(valueAt(grid, 147, 91), plane(147, 91), 0.01);
    EXPECT_EQ(grid.metadataValue("\\Lu\\Weighting Factor"), "2");
    EXPECT_FALSE(platform::fileExists(folder.path("Value.tri")));
}

TEST_F(TriangulationPages, ALinearGridWithInterchangeFilesAsksBeforeItReplacesThem) {
    folder.write("Value.kvd", "old");
    useTriangulation([&](TInterpolateWizard& wizard) {
        press(wizard, "Next >>");
        press(wizard, "Linear solution");
        EXPECT_FALSE(wizard.TabSheet7->NTIBitBtn6->Down() || field(wizard, "DoubleEdit12").isEnabled());
        enter(wizard, "DoubleEdit11", "10");
        press(wizard, "CheckBox2");
        press(wizard, "Finish");
        EXPECT_EQ(folder.read("Value.kvd"), "old");
        user.willAnswer(ModalResult::Yes);
        press(wizard, "Finish");
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(overwrite, overwrite));
    EXPECT_EQ(mappedGrid().metadataValue("\\Lu\\Weighting Factor"), std::nullopt);
    EXPECT_TRUE(platform::fileExists(folder.path("Value.kvf")));
}

TEST_F(TriangulationPages, TheNetworkIsBuiltAgainOnlyWhenSomethingChanged) {
    openPoints("other", {{0, 0, 1}, {400, 0, 2}, {0, 300, 3}});
    const std::string network = folder.path("kept.tri");
    useTriangulation([&](TInterpolateWizard& wizard) {
        const auto thereAndBack = [&] {
            press(wizard, "Next >>");
            press(wizard, "Button25");
        };
        press(wizard, "Save .tri file");
        user.willChooseFile(folder.path("kept"));
        press(wizard, "Browse...");
        thereAndBack();
        thereAndBack();
        EXPECT_THAT(user.takeMessages(), IsEmpty());
        EXPECT_EQ(tin::readTinHeader(network).vertexCount, 336);

        press(wizard, "<< Back");
        wizard.TabSheet2->ListBox1->setCurrentRow(1);
        for (const char* button : {"Next >>", "<< Back", "Next >>"}) press(wizard, button);
        wizard.TabSheet6->Edit20->setText(toQt(network));
        user.willAnswer(ModalResult::Yes);
        thereAndBack();
    });
    EXPECT_THAT(user.takeMessages(), ElementsAre(overwrite));
    EXPECT_EQ(tin::readTinHeader(network).vertexCount, 3);
}

TEST_F(TriangulationPages, ASavedNetworkIsGriddedWithoutPointsAndIsNeverRemoved) {
    useTriangulation([](TInterpolateWizard& wizard) {
        press(wizard, "Save .tri file");
        press(wizard, "Next >>");
    });
    const auto openNetwork = [this](TInterpolateWizard& wizard, const std::string& path) {
        user.willChooseFile(path);
        press(wizard, "Open .tri file...");
    };
    useWizard([&](TInterpolateWizard& wizard) {
        press(wizard, "Next >>");
        openNetwork(wizard, folder.write("text.tri", std::string(2000, 'x')));
        EXPECT_THAT(user.takeMessages(), ElementsAre("Error reading TRI file"));
        openNetwork(wizard, folder.path("Value.tri"));
        press(wizard, "<< Back");
        press(wizard, "Next >>");
        EXPECT_EQ(wizard.currentPage(), wizard.TabSheet6);
        press(wizard, "Next >>");
    });
    useWizard([&](TInterpolateWizard& wizard) {
        press(wizard, "Next >>");
        openNetwork(wizard, folder.path("Value.tri"));
        EXPECT_EQ(wizard.focusWidget(), wizard.TabSheet7->Button24);
        EXPECT_EQ(wizard.points.revision(), 0);
        press(wizard, "Extents...");
        EXPECT_EQ(wizard.TabSheet3->XMax->text(), "400.0000");
        press(wizard, "Close");
        press(wizard, "Finish");
    });
    EXPECT_NEAR(valueAt(mappedGrid(), 147, 91), plane(147, 91), 0.01);
    EXPECT_TRUE(platform::fileExists(folder.path("Value.tri")));
}

TEST_F(TriangulationPages, AFailedOrCancelledBuildStaysOnItsPageAndIsTriedAgain) {
    useTriangulation([&](TInterpolateWizard& wizard) {
        pressAndCancel(wizard, "Next >>");
        EXPECT_THAT(user.takeMessages(), IsEmpty());
        const std::string libraries = std::exchange(ApplicationDirectory, folder.path());
        press(wizard, "Next >>");
        EXPECT_THAT(user.takeMessages(), ElementsAre("Error loading luTIN.dll"));
        ApplicationDirectory = libraries;
        EXPECT_EQ(wizard.currentPage(), wizard.TabSheet6);

        press(wizard, "Next >>");
        pressAndCancel(wizard, "Finish");
        EXPECT_TRUE(wizard.isVisible());
        EXPECT_THAT(host.statements, IsEmpty());
        press(wizard, "Finish");
    });
    EXPECT_NEAR(valueAt(mappedGrid(), 200, 100), plane(200, 100), 0.01);
}

}  // namespace
}  // namespace gridman
