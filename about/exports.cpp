/*
 * Exports the splash screen and the about box as plain functions, running each through runReported
 * with its arguments copied.
 */
#include "about/luGui.h"
#include "platform/module.h"
#include "platform/ui/app.h"

LU_MODULE{};

LU_EXPORT void luDisplaySplashScreen(std::int32_t parent, about::SplashMode mode) {
    platform::ui::runReported([=] { about::luDisplaySplashScreen(parent, mode); });
}

LU_EXPORT void luAboutDialog(std::int32_t parent) {
    platform::ui::runReported([=] { about::luAboutDialog(parent); });
}
