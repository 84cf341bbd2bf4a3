#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/format/lattice.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// Ties the north-west corner of a pixel to world coordinates.
struct ControlPoint {
    double x = 0;
    double y = 0;
    int column = 0;
    int row = 0;
};

struct MetadataEntry {
    std::string key;  ///< A path of names, each behind a backslash: \Lu\Grid
    std::string value;

    bool operator==(const MetadataEntry&) const = default;
};

/// The table (.tab) beside a grid or picture, which registers it with the host as a raster layer.
///
///     RasterTable table = RasterTable::forLattice("map.bmp", lattice);
///     table.coordSys = clause;
///     table.units = "m";
///     table.write(path);
struct RasterTable {
    std::string charset = "WindowsLatin1";
    std::string fileName;  ///< The grid or picture, as the table names it.
    std::vector<ControlPoint> controlPoints;
    int decimals = 6;  ///< Of the control points when written.
    std::string coordSys;
    std::string units;
    bool transparent = false;                       ///< RasterStyle 4 1
    bool gridStyle = false;                         ///< RasterStyle 5 215
    bool styleSix = false;                          ///< RasterStyle 6 1, in a table of version 550
    std::optional<std::int32_t> transparentColour;  ///< RasterStyle 7
    std::vector<MetadataEntry> metadata;            ///< Without entries neither block nor "ReadOnly" is written.

    /// A table with one pixel centred on each node, and enough decimals for a thousandth of a cell.
    static RasterTable forLattice(std::string fileName, const Lattice& lattice);

    /// Reads a table's text; nothing when it is not that of a table of type "RASTER" that names a file.
    static std::optional<RasterTable> parse(std::string_view text);
    /// The same for a file. Throws status::cannotOpen or readFailed.
    static std::optional<RasterTable> read(const std::string& path);

    /// The text of the file, lines ending in CR LF. The file's name is put into the character set, if that holds it.
    std::string text() const;
    /// Replaces the file, whole or not at all. Throws status::cannotOpen or writeFailed.
    void write(const std::string& path) const;
};

/// The two entries with which the metadata of every grid begin.
std::vector<MetadataEntry> gridMetadata(bool classified);

/// The number of decimals, at least 6, that write a coordinate to within a thousandth of a cell.
int decimalsForCell(double cellSize);

/// The file that a table's File line names: an absolute name as it is, any other looked up beside
/// the table, without regard to case when the exact name doesn't exist. The name's bytes are
/// tried as they stand, then as a text in the table's character set.
///
/// Whoever copies or renames a grid with its table leaves the older name in the table. So a file that is called like
/// the table goes before a named one that is missing or has a table of its own name.
std::string rasterFilePath(const std::string& tablePath, std::string_view fileName, std::string_view charset);

/// The path of the file that the table names. Throws status::cannotOpen when there is none.
std::string GridPathFromRasterTable(const std::string& tablePath);

/// The raster table that a path stands for: the one beside a ".grd" or ".grc" file, else the path itself.
std::string rasterTablePath(const std::string& path);

// Edits of a table's text. Whatever they don't touch stays byte for byte.

/// Reads the whole text of a table. Throws status::cannotOpen or readFailed.
std::string readTableText(const std::string& path);
/// Replaces the file, whole or not at all. Throws status::cannotOpen or writeFailed.
void writeTableText(const std::string& path, std::string_view text);
/// Replaces the file by what `edit` makes of its text, without losing what other programs write into it meanwhile.
void editTableText(const std::string& path, const std::function<std::string(const std::string& text)>& edit);

/// The lines between "begin_metadata" and "end_metadata", blank ones too, without their ends.
std::vector<std::string_view> metadataLines(std::string_view text);
/// The entry of a line `"key" = "value"`; nothing for any other line.
std::optional<MetadataEntry> parseMetadataLine(std::string_view line);

/// The text with the entry as the last of its metadata; nothing when there is no "end_metadata" line.
std::optional<std::string> withMetadataEntry(std::string_view text, const MetadataEntry& entry);
/// The text with `entries` in place of all its metadata; a table without a block gets one.
std::string withMetadata(std::string_view text, const std::vector<MetadataEntry>& entries);
/// The text with that colour transparent, or without any transparency.
std::string withTransparency(std::string_view text, std::optional<std::int32_t> colour);
/// The text with another name in its File line; nothing when it has no such line.
std::optional<std::string> withFileName(std::string_view text, std::string_view fileName);

}  // namespace gridfile
