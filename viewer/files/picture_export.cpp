/*
 * Writes the rendered picture and a raster table that refers to it as a pair: both new files are
 * opened first, filled, and then committed together, so that neither appears without the other.
 */
#include "viewer/files/picture_export.h"

#include "gridfile/format/table_lines.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "viewer/files/bmp_file.h"

namespace viewer {
namespace {

/// Hosts know the viewer's tables with the doubled line and without a last line end.
std::string tableText(const std::string& pictureName) {
    return "!table\r\n!version 300\r\n!charset WindowsLatin1\r\n\r\nDefinition Table\r\n"
           "Definition Table\r\n  File \"" +
           gridfile::fileNameIn("WindowsLatin1", pictureName) +
           "\"\r\n  Type \"RASTER\"\r\n"
           "  (0,0) (0,0) Label \"\",\r\n  (1,0) (1,0) Label \"\",\r\n  (0,1) (0,1) Label \"\"\r\n"
           "  CoordSys NonEarth Units \"ft\"\r\n  Units \"ft\"";
}

}  // namespace

void exportPicture(const std::string& path, const RgbaImage& picture) {
    platform::NewFile bitmap(path);
    platform::NewFile table(platform::replaceExtension(path, ".tab"));
    writeDib(bitmap, picture);
    // The name comes from the bitmap file itself and without its folder, so the table finds the
    // picture beside it.
    table.write(tableText(platform::fileNameOf(bitmap.path())));
    platform::commitTogether(bitmap, table);
}

// For hill.bmp this looks for hill.grd and hill.grc, whose table would also be hill.tab.
// exportPicture does not ask, so a caller who wants to keep that table must ask first.
bool tableBelongsToGrid(const std::string& picturePath) {
    const auto liesBeside = [&](const char* extension) {
        return platform::fileExists(platform::resolvePath(platform::replaceExtension(picturePath, extension)));
    };
    return liesBeside(".grd") || liesBeside(".grc");
}

}  // namespace viewer
