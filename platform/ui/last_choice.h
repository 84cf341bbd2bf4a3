#pragma once

#include <string>

#include "platform/door.h"

/// What the user chose last, kept for the next day. Without a display nothing is kept or known: a script does the same
/// whatever somebody chose, and what it chooses is not what the user works with.
namespace platform {
namespace ui LU_DOOR {

/// The user's settings that hold such choices.
constexpr const char* folderChoice = "Folder";
constexpr const char* projectionChoice = "Projection";

/// Empty before the first choice.
std::string lastChoice(const char* setting);
void keepChoice(const char* setting, const std::string& choice);

}  // namespace ui
}  // namespace platform
