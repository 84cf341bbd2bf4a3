#pragma once

#include <cstdint>

#include "platform/door.h"

/// The splash screen and the about box. `parent` is the token of a window (`platform::ui::windowToken`), or 0.
namespace about LU_DOOR {

enum class SplashMode : std::int32_t { Show, Close };

/// `Show` makes the one splash window unless it is there, and gives the user half a second to read it.
void luDisplaySplashScreen(std::int32_t parent, SplashMode mode);

/// Returns when the user has closed the box.
void luAboutDialog(std::int32_t parent);

}  // namespace about
