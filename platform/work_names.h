// The names under which files wait beside their places. For NewFile, FileSet and the messages about them.
#pragma once

#include <string>

#include "platform/door.h"

namespace platform LU_DOOR {

/// "hills.~new.grd" for "hills.grd": the file that is to come.
std::string workPathOf(const std::string& place);
/// "hills.~old.grd": the file that is to go.
std::string asidePathOf(const std::string& place);

/// A text, or a path, with the place in it where a work file stands: what users are told names the file that they know.
std::string namingPlace(std::string text);

/// Whether anything bears the name, be it a link that leads nowhere.
bool isNameTaken(const std::string& path);

/// Removes what a dead writer or a stranger has left under a work name. Throws while a live writer holds it.
void removeLeftover(const std::string& workPath);

}  // namespace platform
