// The entries of the host's Help menu.
#include "platform/module.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

using namespace gridman;

namespace {

/// False, and nothing happens, without a help file.
bool ApplicationHelp(int topic) noexcept {
    bool isShown = false;
    runEntry({}, [&] { isShown = platform::ui::openHelp(platform::ui::helpFile(), topic); });
    return isShown;
}

void showDocument(const std::string& path, const char* name) {
    if (path.empty() || !platform::fileExists(platform::resolvePath(path))) {
        return plainNotice(QString("Error loading ") + name);
    }
    platform::ui::openDocument(path);
}

/// The one in the data folder, where an installation may have put it; else the application's own.
std::string tutorialPath() {
    const std::string name = "tutorial/Lumatra Tutorial.pdf";
    const std::string installed = platform::resolvePath(dataDirectory() + name);
    return platform::fileExists(installed) ? installed : ApplicationDirectory + name;
}

}  // namespace

LU_EXPORT bool callGridCreateHelp() {
    return ApplicationHelp(100);
}

LU_EXPORT bool callDataAggHelp() {
    return ApplicationHelp(335);
}

LU_EXPORT bool callVoronoiHelp() {
    return ApplicationHelp(370);
}

LU_EXPORT void callLU2Help() {
    runEntry({}, [] {
        const std::string& help = platform::ui::helpFile();
        showDocument(platform::folderExists(help) ? platform::joinPath(help, "index.html") : help, "lu.chm");
    });
}

LU_EXPORT void callLUTutorial() {
    runEntry({}, [] { showDocument(tutorialPath(), "Lumatra Tutorial.pdf"); });
}

LU_EXPORT void callluAbout() {
    runGuarded({}, [] {
        // A library with windows stays in the process when it is freed, so the start tells whether it is loaded.
        const platform::Module library = isStarted() ? platform::findModule("luGui.dll") : platform::Module();
        if (!library) return plainNotice("Error loading luGui.dll");
        auto* luAboutDialog = library.proc<void(platform::ui::WindowToken)>("luAboutDialog");
        if (!luAboutDialog) return plainNotice("Error finding luAboutDialog");
        luAboutDialog(platform::ui::windowToken(platform::ui::hostWindow()));
    });
}
