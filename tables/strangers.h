// Files that a new table would take from somebody else. Inline, so that a dialog can ask about them before it loads the
// table library.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "platform/bytes.h"
#include "platform/file_start.h"
#include "platform/path.h"
#include "platform/text.h"

namespace tabrix {

/// Two tables may differ in the letter case of their names only; then `found` isn't what `name` means.
inline bool belongsToNamesake(const std::string& found, const std::string& name) {
    if (platform::splitPath(found).stem == platform::splitPath(name).stem) return false;
    return std::ranges::any_of(std::array{".TAB", ".tab"}, [&](const char* extension) {
        const std::string itsTable = platform::replaceExtension(found, extension);
        const std::string ownTable = platform::replaceExtension(name, extension);
        // Where the disk ignores case, one table has both names.
        const bool isOne = platform::fileExists(ownTable) && platform::namesSameFile(itsTable, ownTable);
        return platform::fileExists(itsTable) && !isOne;
    });
}

constexpr std::size_t telltaleSize = 64;

/// Whether the first `telltaleSize` bytes of a file are those of a table's .MAP, .ID, .IND or .AID, as its extension
/// says. An empty one has nothing to lose.
inline bool beginsAsCompanion(const std::string& path, std::string_view bytes) {
    if (bytes.empty()) return true;
    if (platform::hasExtension(path, ".MAP")) return bytes.starts_with("TBXLMAP");
    if (platform::hasExtension(path, ".ID")) return bytes.starts_with("TBXLIDX");
    if (platform::hasExtension(path, ".IND")) {
        constexpr std::uint32_t indexMark = 24242424;  // or 0 while the index is being changed
        if (bytes.size() < telltaleSize) return false;
        return platform::get32(bytes.data()) == indexMark || platform::get32(bytes.data()) == 0;
    }
    if (!platform::hasExtension(path, ".AID")) return false;
    // Nothing but the keys of rows, which are seldom as high as the numbers that letters make.
    constexpr std::uint32_t lowestOfText = 0x20000000;
    for (; bytes.size() >= sizeof lowestOfText; bytes.remove_prefix(sizeof lowestOfText)) {
        if (platform::get32(bytes.data()) >= lowestOfText) return false;
    }
    return bytes.empty();
}

/// The files that a new native table would replace or remove although no table has them: those of its name, in any
/// letter case, where there is none yet. An older table has the companions that begin as a table's, and its rows.
inline std::vector<std::string> strangersBeside(const std::string& tabPath) {
    const std::string table = platform::resolvePath(tabPath);
    const std::string text = platform::lowerAscii(platform::readableStartOfFile(table, 64 * 1024));
    const auto says = [&text](std::string_view words) { return text.find(words) != std::string::npos; };
    const bool isTable = text.starts_with("!table") && !says("type \"raster\"") && !says("type raster");
    constexpr std::array otherKinds{"type ascii", "type wks",    "type xls",       "type dbf",
                                    "type odbc",  "type access", "type shapefile", "format: "};
    const bool hasOwnRows = isTable && std::ranges::none_of(otherKinds, says);

    const std::string rows = platform::resolvePath(platform::replaceExtension(table, ".DAT"));
    const auto belongsToTable = [&](const std::string& file) {
        if (platform::hasExtension(file, ".DAT"))
            return hasOwnRows && !says("file \"") && platform::isSameFile(file, rows);
        const bool isKeyMap = platform::hasExtension(file, ".AID") && !hasOwnRows;  // of any numbers
        return isTable && (isKeyMap || beginsAsCompanion(file, platform::readableStartOfFile(file, telltaleSize)));
    };

    std::vector<std::string> strangers;
    for (const char* extension : {".DAT", ".MAP", ".ID", ".IND", ".AID"}) {
        const std::string name = platform::replaceExtension(tabPath, extension);
        for (const std::string& found : platform::findFiles(name)) {
            if (platform::equalsNoCase(platform::fileNameOf(found), platform::fileNameOf(name)) &&
                !belongsToNamesake(found, name) && !belongsToTable(found))
                strangers.push_back(found);
        }
    }
    return strangers;
}

}  // namespace tabrix
