/*
 * Runs the tests while a scratch folder lives that outlasts them all; a QT_QPA_PLATFORM already in
 * the environment is kept.
 */
#include <gmock/gmock.h>

#include <cstdlib>

#include "harness/scratch.h"
#include "platform/locale_settings.h"
#include "platform/ui/leak_check.h"

int main(int argc, char** argv) {
    const harness::ScratchFolder home;
    harness::confineTo(home);
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    platform::setLocaleSettings({});
    testing::InitGoogleMock(&argc, argv);
    return RUN_ALL_TESTS();
}
