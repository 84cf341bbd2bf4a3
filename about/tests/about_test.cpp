/*
 * Checks the version parser, the life of the splash window and the buttons of the about box. The
 * first splash test goes through the exported function, the about tests call the C++ ones
 * directly. A scripted user gets its steps before luAboutDialog is called, since that call returns
 * only when the box has closed.
 */
#include <QLabel>

#include "about/luGui.h"
#include "about/product_version.h"
#include "harness/scratch.h"
#include "platform/module.h"
#include "platform/registry.h"
#include "platform/ui/tests/scripted_user.h"

namespace about {
namespace {

using namespace platform::ui;
using testing::ElementsAre;

std::vector<QWidget*> splashWindows() {
    std::vector<QWidget*> found;
    for (QWidget* window : QApplication::topLevelWidgets()) {
        if (window->objectName() == "CLUSplashWnd") found.push_back(window);
    }
    return found;
}

void setMachineText(const char* key, const char* name, const std::string& value) {
    platform::RegKey::create(platform::RegRoot::Machine, key).setText(name, value);
}

TEST(ProductVersion, JoinsTheDigitsOfThreeFields) {
    // Letters, missing blanks and a fifth field must not change the result: in the last text v and
    // b are skipped, and 7 lies past the build.
    for (const char* text : {"3, 5, 0, 31", "3,5,0,31", "v3,5,0,b31,7"}) {
        const ProductVersion version(text);
        EXPECT_EQ(version.digits + " " + version.build + " " + version.line(), "350 31 Version 3.5");
    }
    EXPECT_EQ(ProductVersion("").line(), "Version 0.0");
}

TEST(Splash, ThereIsAtMostOneAndItCanComeAgain) {
    const platform::Module library = platform::findModule("luGui.dll");
    auto* display = library.proc<void(int, int)>("luDisplaySplashScreen");
    // Mode 0 shows, 1 closes and 2 is neither. Closing without a window and showing twice are both
    // covered, and the last pair shows the splash again after a close.
    for (const auto& [mode, windows] : {std::pair(1, 0U), {2, 0U}, {0, 1U}, {0, 1U}, {2, 1U}, {1, 0U}, {0, 1U}}) {
        display(0, mode);
        ASSERT_EQ(splashWindows().size(), windows) << mode;
    }
    // The version is 0.0 because the API library must not be loaded at this point.
    EXPECT_EQ(controlOf<QLabel>(*splashWindows()[0], "VersionLine").text(), "Version 0.0");
    display(0, 1);
}

TEST(About, ShowsTheVersionOfTheLoadedApi) {
    ScriptedUser user;
    // Must come before the splash and the box, which read the version when they are made.
    const platform::Module api = platform::loadModule("luApi.dll");
    luDisplaySplashScreen(0, SplashMode::Show);
    savePicture(*splashWindows().at(0), "splash");
    luDisplaySplashScreen(0, SplashMode::Close);
    user.willUse<Form>([](Form& box) {
        savePicture(box, "about");
        EXPECT_EQ(controlOf<QLabel>(box, "VersionLine").text(), "Version 3.5, build 31");
        press(box, "Technical support");
        press(box, "Close");
        EXPECT_FALSE(box.isVisible());
    });
    // Without a display no browser starts, and the page is named instead.
    user.onMessage = [](QMessageBox& box) { EXPECT_TRUE(box.informativeText().endsWith("lu.chm/5137.html")); };
    luAboutDialog(0);
    EXPECT_THAT(user.takeMessages(), ElementsAre(testing::StartsWith("No program was found")));
}

TEST(About, SaysWhyThereIsNoSystemInformation) {
    ScriptedUser user;
    const harness::ScratchFolder folder;
    user.willUse<Form>([&](Form& box) {
        press(box, "System information");
        EXPECT_THAT(user.takeMessages(),
                    ElementsAre("System Information not found", R"("MsInfo32.exe" cannot be found !)"));

        // Now the folder is known but holds no tool, so the first of the two messages falls away.
        setMachineText(R"(Software\Microsoft\Shared Tools Location)", "MSInfo", folder.path());
        press(box, "System information");
        EXPECT_THAT(user.takeMessages(), ElementsAre(R"("MsInfo32.exe" cannot be found !)"));

        // The lower-case name also checks that the tool's path is resolved without regard to case.
        folder.write("msinfo32.exe", "not a program");
        press(box, "System information");
        EXPECT_THAT(user.takeMessages(), ElementsAre(R"(Error Executing "MsInfo32.exe" !)"));

        // This setting is looked at before the folder, and names a program that starts.
        setMachineText(R"(Software\Microsoft\Shared Tools\MSInfo)", "Path", "/bin/true");
        press(box, "System information");
        EXPECT_TRUE(user.takeMessages().empty());
    });
    luAboutDialog(0);
}

}  // namespace
}  // namespace about
