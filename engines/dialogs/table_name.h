// Rules for the names of tables that engines are given.
#pragma once

#include <algorithm>
#include <string>
#include <string_view>

#include "platform/path.h"
#include "platform/text.h"

namespace enginedialogs {

/// Looks at the folders too.
inline bool hasIllegalCharacter(std::string_view path) {
    return path.find_first_of(R"(*?"<>|,)") != std::string_view::npos ||
           std::ranges::any_of(path, [](unsigned char c) { return c < ' ' || c == 0x7F; });
}

/// False for a name without a folder.
inline bool liesInExistingFolder(const std::string& path) {
    const std::string folder = platform::folderOf(platform::resolvePath(path));
    return !folder.empty() && platform::folderExists(folder);
}

/// Whether two names differ only in case, or lead to one file.
inline bool areSameName(const std::string& a, const std::string& b) {
    return platform::equalsNoCase(a, b) || platform::isSameFile(platform::resolvePath(a), platform::resolvePath(b));
}

}  // namespace enginedialogs
