/*
 * Makes the viewer known to a freedesktop.org desktop through two files below the common data
 * folder: a MIME type for grids and a desktop entry that claims this type. RegisterShellFileTypes
 * passes both through publish, which writes only what differs and then starts the matching
 * indexer. The type's name stands in both texts and has to stay the same in them, or the entry no
 * longer claims the grids.
 */
#include "viewer/files/file_association.h"

#include <cstdlib>

#include "platform/file.h"
#include "platform/path.h"
#include "platform/system.h"

namespace viewer {
namespace {

constexpr const char* gridType = R"(<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="application/x-terrascope-document">
    <comment>Terrascope Document</comment>
    <glob pattern="*.grd"/>
    <magic><match type="string" offset="0" value="VIZO1"/></magic>
  </mime-type>
</mime-info>
)";

/// One argument of a desktop entry's command, which is unescaped twice: as a value and as a command line.
std::string quotedArgument(const std::string& text) {
    std::string quoted = "\"";
    for (const char c : text) {
        switch (c) {
            // Four backslashes become two when the value is read and one when the command line is
            // split. By the same two steps a$b has to be written as "a\\$b".
            case '\\': quoted += R"(\\\\)"; break;
            case '\n': quoted += R"(\n)"; break;
            case '%': quoted += "%%"; break;
            case '"':
            case '`':
            case '$': quoted += R"(\\)"; [[fallthrough]];
            default: quoted += c;
        }
    }
    return quoted + '"';
}

std::string desktopEntry(const std::string& program) {
    return "[Desktop Entry]\n"
           "Type=Application\n"
           "Name=Terrascope\n"
           "Comment=Shows grids in 3-D\n"
           "MimeType=application/x-terrascope-document;\n"
           "Categories=Science;Geoscience;\n"
           "Exec=" +
           quotedArgument(program) + " %F\n";
}

/// Writes a file below one of the desktop's folders, and has `indexer` read the folder anew where the machine has it.
void publish(const std::string& folder, const char* name, const std::string& content, const char* indexer) {
    const std::string path = platform::joinPath(folder, name);
    // Equal content also skips the indexer, so repeating the call starts no program.
    if (platform::fileExists(path) && platform::readWholeFile(path) == content) return;
    // The name may hold a subfolder, as packages/terrascope.xml does, while the indexer gets the
    // folder above it.
    platform::makeFolders(platform::folderOf(path));
    platform::writeWholeFile(path, content);
    const bool isReadByDesktop = std::getenv("LUMATRA_DATA") == nullptr;
    if (isReadByDesktop && platform::fileExists(indexer)) platform::startProgram(indexer, {folder});
}

}  // namespace

void RegisterShellFileTypes(const std::string& program) {
    const std::string data = platform::commonDataFolder();
    publish(data + "mime", "packages/terrascope.xml", gridType, "/usr/bin/update-mime-database");
    publish(data + "applications", "terrascope.desktop", desktopEntry(program), "/usr/bin/update-desktop-database");
}

}  // namespace viewer
