#include "viewer/windows/application.h"

#include <QApplication>
#include <cstdio>
#include <cstdlib>

#include "platform/file.h"
#include "platform/system.h"
#include "platform/ui/app.h"
#include "viewer/files/file_association.h"
#include "viewer/string_table.h"
#include "viewer/windows/main_frame.h"
#include "viewer/windows/splash_window.h"

namespace viewer {
namespace {

using namespace platform::ui;

void associateGridFiles() {
    try {
        RegisterShellFileTypes(platform::applicationFolder() + "terrascope");
    } catch (const platform::FileError& error) {
        // The user came to see a grid, and can do so all the same.
        std::fprintf(stderr, "Terrascope: %s\n", error.what());
    }
}

}  // namespace

int runTerrascope(const std::vector<std::string>& files) {
    if (!hasDisplay()) {
        std::fputs("Terrascope needs a display.\n", stderr);
        return EXIT_FAILURE;
    }
    ensureApplication();
    setApplicationTitle("Terrascope");
    const platform::Module apiLibrary = platform::loadModule("luAPI.dll");
    if (!apiLibrary) {
        messageBox({.text = stringText(StringId::NoApiLibrary), .kind = MessageKind::Error});
        return EXIT_SUCCESS;
    }

    CTsDoc document(apiLibrary);
    LoadViewerSettings(document.scene.Properties, document.AppProperties);
    associateGridFiles();
    CMainFrame frame(document);
    frame.show();
    const bool StartedWithFile = !files.empty();
    if (!StartedWithFile) {
        CSplashWnd::ShowSplashScreen(frame);
    } else if (const OpenOutcome outcome = frame.openFiles(files); outcome != OpenOutcome::Opened) {
        return outcome == OpenOutcome::Cancelled ? EXIT_SUCCESS : EXIT_FAILURE;
    }

    if (frame.isVisible()) QApplication::exec();  // it may have been closed during the load
    runReported([&] { SaveViewerSettings(document.scene.Properties, document.AppProperties); });
    return EXIT_SUCCESS;
}

}  // namespace viewer
