// Files that their user has agreed to lose. A dialog asks before a tool begins, and the tool, perhaps in another
// library, replaces a stranger's file only when that was so.
#pragma once

#include <string>

#include "platform/door.h"

namespace platform LU_DOOR {

/// Notes that this file may be replaced or removed. That holds for the file as it is now: once it is changed or another
/// takes its name, it has to be asked about again.
void agreeToLose(const std::string& path);
bool isAgreedLoss(const std::string& path);

/// Notes what stands under a name, be it nothing, as its user chooses it for a new file. By a `mark` of its own it is
/// known again after it was touched or given a note.
void noteChosenName(const std::string& path, const std::string& mark = {});
/// Whether somebody else has saved something under a chosen name since: the user has to be asked again. It tells so
/// once, and nothing of a name that wasn't chosen. `mark` is that of what stands there now.
bool isTakenSinceChosen(const std::string& path, const std::string& mark = {});

}  // namespace platform
