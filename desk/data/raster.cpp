#include "desk/data/raster.h"

#include <tuple>

#include "desk/data/host_error.h"
#include "desk/data/shape.h"
#include "platform/path.h"

namespace desk {
namespace {

/// Takes (0, 0), (1, 0) and (0, 1) to the three points.
Affine through(Point a, Point b, Point c) {
    return {b.x - a.x, c.x - a.x, a.x, b.y - a.y, c.y - a.y, a.y};
}

/// Exported graphs and views are registered with their own pixel numbers as coordinates. Those count downwards, and a
/// map's upwards, so such a picture hangs below the x axis.
Affine upright(const Affine& placement) {
    constexpr Affine pixelNumbers{1, 0, 0, 0, 1, 0};
    return placement == pixelNumbers ? Affine{1, 0, 0, 0, -1, 0} : placement;
}

/// None for a picture, and for a grid that will not open anyway.
std::optional<gridfile::GridFileHeader> gridHeaderOf(const std::string& path) {
    using enum gridfile::GridType;
    if (!platform::hasExtension(path, gridfile::gridExtension(Continuous)) &&
        !platform::hasExtension(path, gridfile::gridExtension(Classified)))
        return {};
    try {
        const platform::File file(path, platform::OpenMode::Read);
        auto header = gridfile::decodeHeader(gridfile::readHeaderImage(file));
        if (header && gridfile::checkHeader(*header, file.size()) == gridfile::GridFault::None) return header;
    } catch (const platform::FileError&) {
        return {};
    }
    return {};
}

/// Nothing for a clause that cannot be understood.
std::optional<CoordSys> systemOf(const gridfile::GridFileHeader& grid) {
    try {
        return parseCoordSys(grid.coordSys);
    } catch (const HostError&) {
        return {};
    }
}

Affine placementOf(const gridfile::Lattice& nodes) {
    const double cell = nodes.cellSize();
    return {cell, 0, nodes.xmin - cell / 2, 0, -cell, nodes.ymax + cell / 2};
}

Affine placementOf(const std::vector<gridfile::ControlPoint>& points, const std::string& tablePath) {
    if (points.size() >= 3) {
        const auto cell = [&](int index) { return Point{double(points[index].column), double(points[index].row)}; };
        const auto world = [&](int index) { return Point{points[index].x, points[index].y}; };
        const Affine toCells = through(cell(0), cell(1), cell(2));
        const Affine toWorld = through(world(0), world(1), world(2));
        if (toCells.determinant() != 0 && toWorld.determinant() != 0) {
            return upright(toWorld.after(toCells.inverted()));
        }
    }
    throw HostError("The control points of " + inQuotes(tablePath) + " don't place its picture.");
}

}  // namespace

Affine Affine::inverted() const {
    const double d = determinant();
    return {yy / d, -xy / d, (xy * y0 - yy * x0) / d, -yx / d, xx / d, (yx * x0 - xx * y0) / d};
}

Affine Affine::after(const Affine& first) const {
    const Point origin = (*this)({first.x0, first.y0});
    return {xx * first.xx + xy * first.yx, xx * first.xy + xy * first.yy, origin.x,
            yx * first.xx + yy * first.yx, yx * first.xy + yy * first.yy, origin.y};
}

Raster::Raster(const std::string& tablePath, const gridfile::RasterTable& table)
    : filePath(gridfile::rasterFilePath(tablePath, table.fileName, table.charset)),
      system(parseCoordSys(table.coordSys)) {
    // The tools go by a grid's own header, and so does its place on the map: its table may be that of an older grid.
    grid = gridHeaderOf(filePath);
    if (grid) {
        cellToWorld = placementOf(grid->lattice);
        if (grid->coordSys != table.coordSys) system = systemOf(*grid).value_or(system);
    } else {
        cellToWorld = placementOf(table.controlPoints, tablePath);
    }
    readStyle(table);
}

bool Raster::isReplaced() const {
    if (!pixels || !grid) return false;
    const std::optional<gridfile::GridFileHeader> present = gridHeaderOf(filePath);
    if (!present) return false;
    const auto frameOf = [](const gridfile::GridFileHeader& header) {
        const gridfile::Lattice& nodes = header.lattice;
        return std::tuple(nodes.xmin, nodes.xmax, nodes.ymin, nodes.ymax, nodes.ncols, nodes.nrows, header.storage,
                          header.coordSys);
    };
    // The tools themselves replace the file when they save classes or a z range, and go on with it.
    return frameOf(*present) != frameOf(*grid) || pixels->isRefusedByTools();
}

void Raster::readStyle(const gridfile::RasterTable& table) {
    constexpr QRgb opaque = 0xFF000000;
    transparentColour.reset();
    if (table.transparent) transparentColour = opaque | static_cast<QRgb>(table.transparentColour.value_or(geo::white));
}

Extent Raster::extent() const {
    Extent box;
    if (!pixels) return box;
    const QSize size = pixels->size();
    for (const Point corner : rectangleRing({0, 0}, {double(size.width()), double(size.height())})) {
        box.include(cellToWorld(corner));
    }
    return box;
}

}  // namespace desk
