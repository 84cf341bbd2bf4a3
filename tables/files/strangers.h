// Files that a new table would take from somebody else. Inline, so that a dialog can ask about them before it loads the
// table library.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/text.h"

namespace tabrix {

/// Two tables may differ in the letter case of their names only; then `found` isn't what `name` means.
inline bool belongsToNamesake(const std::string& found, const std::string& name) {
    if (platform::splitPath(found).stem == platform::splitPath(name).stem) return false;
    return platform::fileExists(platform::replaceExtension(found, ".TAB")) ||
           platform::fileExists(platform::replaceExtension(found, ".tab"));
}

/// The first bytes of a file; none when it is missing or can't be read.
inline std::string startOfFile(const std::string& path, std::size_t size) {
    std::string bytes(size, '\0');
    try {
        if (!platform::fileExists(path)) return {};
        bytes.resize(platform::File(path, platform::OpenMode::Read).readSomeAt(0, bytes.data(), size));
        return bytes;
    } catch (const platform::FileError&) {
        return {};
    }
}

/// The files that a new native table would replace or remove although no table has them: those of its name, in any
/// letter case, where there is none yet, or one that keeps its rows elsewhere.
inline std::vector<std::string> strangersBeside(const std::string& tabPath) {
    const std::string text = platform::lowerAscii(startOfFile(platform::resolvePath(tabPath), 64 * 1024));
    const auto says = [&text](std::string_view words) { return text.find(words) != std::string::npos; };
    const bool isTable = text.starts_with("!table") && !says("type \"raster\"") && !says("type raster");
    constexpr std::array otherKinds{"type ascii", "type wks",    "type xls",       "type dbf",
                                    "type odbc",  "type access", "type shapefile", "format: "};
    const bool hasOwnRows = isTable && std::ranges::none_of(otherKinds, says);

    std::vector<std::string> strangers;
    for (const char* extension : {".DAT", ".MAP", ".ID", ".IND", ".AID"}) {
        if (isTable && (hasOwnRows || extension != std::string_view(".DAT"))) continue;
        const std::string name = platform::replaceExtension(tabPath, extension);
        for (const std::string& found : platform::findFiles(name)) {
            if (platform::equalsNoCase(platform::fileNameOf(found), platform::fileNameOf(name)) &&
                !belongsToNamesake(found, name))
                strangers.push_back(found);
        }
    }
    return strangers;
}

}  // namespace tabrix
