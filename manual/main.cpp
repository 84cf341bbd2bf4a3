/*
 * Reads the manual from one folder and writes the tutorial and the help pages below another,
 * returning 2 for wrong arguments and 1 for a failure.
 */
#include <cstdio>

#include "manual/manual.h"
#include "platform/path.h"
#include "platform/ui/app.h"
#include "platform/ui/leak_check.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fputs("Usage: make-manual MANUAL-FOLDER APPLICATION-FOLDER\n", stderr);
        return 2;
    }
    try {
        // Must come before the application is created, as Qt chooses its platform then; offscreen
        // needs no display.
        qputenv("QT_QPA_PLATFORM", "offscreen");
        platform::ui::ensureApplication();
        const manual::Manual book = manual::readManual(arguments[1]);
        manual::writeTutorial(book, platform::joinPath(arguments[2], "tutorial/Lumatra Tutorial.pdf"));
        manual::writeHelp(book, platform::joinPath(arguments[2], "lu.chm"));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "make-manual: %s\n", error.what());
        return 1;
    }
}
