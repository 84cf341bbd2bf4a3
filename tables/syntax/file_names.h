#pragma once

#include <string>
#include <string_view>

#include "tables/text/charset.h"

/// Statements name files in their own character set, with backslashes, as seen from the file they stand in.
namespace tabrix {

/// The path that `name` means in the file `basePath`. A name from another machine, with a drive letter or a folder that
/// isn't there, is also looked for beside that file. The result need not exist.
std::string findNamedFile(std::string_view name, CharsetId charset, const std::string& basePath);

/// How the file `basePath` names `path`: in lower case where that finds the same file, and never with a letter lost.
std::string nameOfFile(const std::string& path, CharsetId charset, const std::string& basePath);

}  // namespace tabrix
