// One ElevationGrid of VRML 2.0 (ISO/IEC 14772-1). Its x runs east, its z south, and heights are its y.
#include <array>

#include "gridfile/VKGridApi.h"
#include "platform/numbers.h"
#include "spatial/coordinates/ground_measure.h"
#include "spatial/export/formats.h"

namespace spatial {
namespace {

constexpr std::string_view lineEnd = ExportText::lineEnd;

/// The file is UTF-8, which bytes above 127 of another character set would break.
std::string quoted(std::string_view text) {
    std::string string = "\"";
    for (const char c : text) {
        // An unescaped quote would end the string early, and a backslash would start an escape.
        if (c == '"' || c == '\\') string += '\\';
        // Replaces byte by byte, so a character of two bytes becomes two underscores.
        string += static_cast<unsigned char>(c) < 128 ? c : '_';
    }
    return string + '"';
}

// The two spacings are distances between nodes in the file's unit; height is the factor that
// brings a grid value to the same unit.
struct Scales {
    double eastSpacing;
    double southSpacing;
    double height;
};

/// To the unit of the coordinates, or to metres in longitude/latitude.
Scales scalesOf(const gridfile::GridHeader& grid) {
    const GroundMeasure measure(grid);
    // Dividing by 1 leaves metres for longitude/latitude; otherwise the result is in the
    // coordinates' own unit. With coordinates in kilometres and heights in metres, the height
    // factor is 0.001.
    const double metres = measure.isLongLat() ? 1 : measure.metresPerUnit();
    // The east spacing is taken at the middle latitude, since a degree of longitude shrinks
    // towards the poles. An unknown height unit counts as that of the ground, so its factor is 1.
    return {grid.cellSize * (measure.metresPerUnitEast((grid.ymin + grid.ymax) / 2) / metres),
            grid.cellSize * (measure.metresPerUnit() / metres),
            gridfile::metresPerUnit(grid.surface->valueKind).value_or(metres) / metres};
}

// Leaves the Shape, the ElevationGrid and the height list open; writeVrml closes them after the
// values.
void writeHead(ExportFile& out, const Scales& scales) {
    const gridfile::GridHeader& grid = out.grid();
    ExportText text;
    text << "#VRML V2.0 utf8" << lineEnd << "WorldInfo {" << lineEnd;
    text << "  title " << quoted(grid.description) << lineEnd;
    text << "  info [ \"Extent (" << grid.xmin << ", " << grid.ymin << ") (" << grid.xmax << ", " << grid.ymax
         << ")\", " << quoted(grid.coordSys) << " ]" << lineEnd << "}" << lineEnd;
    text << "Shape {" << lineEnd << "  appearance Appearance { material Material { } }" << lineEnd;
    text << "  geometry ElevationGrid {" << lineEnd;
    text << "    xDimension " << grid.ncols << lineEnd << "    zDimension " << grid.nrows << lineEnd;
    text << "    xSpacing " << scales.eastSpacing << lineEnd << "    zSpacing " << scales.southSpacing << lineEnd;
    // With solid FALSE the surface is visible from below too; colorPerVertex TRUE calls for one
    // colour per node, which writeColours supplies.
    text << "    solid FALSE" << lineEnd << "    colorPerVertex TRUE" << lineEnd << "    height [" << lineEnd;
    out.write(text);
}

bool writeHeights(ExportFile& out, double scale) {
    return out.writePieces(out.lattice().nrows, [&](int row, ExportText& text) {
        for (const float value : out.row(row)) {
            // The null value is written as given, without the scale that the other heights get.
            text << " " << (gridfile::isNull(value) ? out.nullValue() : static_cast<float>(value * scale));
        }
        text << lineEnd;
    });
}

// Must follow the same order of nodes as writeHeights, since colours are matched to heights by
// position.
bool writeColours(ExportFile& out) {
    constexpr int shareDigits = 3;
    // The 256 possible texts are made once, before the pieces start, and are just read after that.
    // Level 128 gives 128 / 255, written as 0.502.
    std::array<std::string, 256> shares;
    for (int level = 0; level < std::ssize(shares); ++level) {
        shares[level] = ' ' + platform::formatGeneral(level / 255.0, shareDigits);
    }
    return out.writePieces(out.lattice().nrows, [&](int row, ExportText& text) {
        for (const float value : out.row(row)) {
            std::array<std::uint8_t, 3> colour{};
            // A null node gets the colour of the null value, in line with the height written for
            // it.
            gridfile::luGetRGBColorForValue(out.grid().surface, out.orNullValue(value), colour.data());
            text << shares[colour[0]] << shares[colour[1]] << shares[colour[2]] << ",";
        }
        text << lineEnd;
    });
}

}  // namespace

// The order of the steps is the syntax of the file: each part continues the brackets that the one
// before left open.
bool writeVrml(ExportFile& out) {
    const Scales scales = scalesOf(out.grid());
    writeHead(out, scales);
    // Heights and colours each go through all rows, so either pass gets half of the progress.
    out.progress().setStage(0, 50);
    if (!writeHeights(out, scales.height)) return false;
    // Ends the height list and opens the colour list inside the same ElevationGrid.
    out.write("    ]\r\n    color Color { color [\r\n");
    out.progress().setStage(50, 100);
    if (!writeColours(out)) return false;
    // Closes the colour list with its node, then the ElevationGrid, then the Shape.
    out.write("    ] }\r\n  }\r\n}\r\n");
    return true;
}

}  // namespace spatial
