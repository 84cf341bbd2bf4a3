#pragma once

#include <cstdint>

#include "platform/door.h"

/// The splash screen and the about box. `parent` is the token of a window (`platform::ui::windowToken`), or 0.
namespace about LU_DOOR {

enum class SplashMode : std::int32_t { Show, Close };

/// Shows or closes the one splash window. `Show` makes it if need be, and gives the user half a second to read it.
void luDisplaySplashScreen(std::int32_t parent, SplashMode mode);

/// Shows the about box, and returns when the user has closed it.
void luAboutDialog(std::int32_t parent);

}  // namespace about
