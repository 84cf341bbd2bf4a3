// Grids for the tests of any library that links VKGridApi.
//
//     const harness::ScratchFolder folder;
//     const std::string hill = testgrids::makeGrid(folder.path("hill.tab"), {{1, 2, 3}, {4, testgrids::null, 6}});
//     const testgrids::GridContent result = testgrids::readGrid(folder.path("result.tab"));
//     EXPECT_NEAR(result.at(0, 2), 3, result.step);
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/class_dictionary.h"
#include "gridfile/format/raster_table.h"
#include "gridfile/grid_creation.h"
#include "gridfile/open_grid.h"

namespace testgrids {

/// A null cell, as it is written and as it comes back.
constexpr float null = gridfile::readNullValue;

constexpr const char* planeInMetres =
    R"(CoordSys NonEarth Units "m" Bounds (-10000000, -10000000) (10000000, 10000000))";

/// Rows from the north.
using ValueRows = std::vector<std::vector<float>>;
using ClassRows = std::vector<std::vector<std::uint16_t>>;

struct GridOptions {
    double xmin = 0;  ///< The south-west node and the cell size of a grid typed as rows
    double ymin = 0;
    double cellSize = 1;
    std::string coordSys = planeInMetres;
    gridfile::StorageKind storage{};  ///< 16-bit cells
    std::optional<std::pair<double, double>>
        range;  ///< That of the values unless given; 0 to 65534 is exact for integers
    gridfile::GridUnitCode valueKind = gridfile::GridUnitCode::Metres;
    std::string zUnits = "metres";
    std::string description = "test grid";
    std::vector<gridfile::ColourInflection> stops;  ///< Without any, the first opening rewrites the header.
};

template <class Cell>
std::vector<Cell> flattened(const std::vector<std::vector<Cell>>& rows) {
    std::vector<Cell> cells;
    for (const auto& row : rows) cells.insert(cells.end(), row.begin(), row.end());
    return cells;
}

template <class Rows>
gridfile::Lattice latticeOf(const Rows& rows, const GridOptions& options) {
    return gridfile::Lattice::fromCorner(options.xmin, options.ymin, options.cellSize,
                                         static_cast<int>(rows.at(0).size()), static_cast<int>(rows.size()));
}

/// A continuous grid of values that lie row after row. Like all makers here it returns the grid file's path.
inline std::string makeGrid(const std::string& tablePath, const gridfile::Lattice& lattice,
                            const std::vector<float>& values, const GridOptions& options = {}) {
    gridfile::GridCreation grid(
        {tablePath, options.coordSys, lattice, gridfile::GridType::Continuous, options.storage, options.description});
    gridfile::ValueRange found;
    found.include(values);
    const auto [zmin, zmax] = options.range.value_or(std::pair<double, double>(found.lo, found.hi));
    grid.setRange(zmin, zmax, options.valueKind, options.zUnits);
    grid.setInflections(options.stops);
    grid.writeBlock(lattice.allCells(), values);
    std::string gridPath = grid.header().finalGridPath;
    grid.finish();
    return gridPath;
}

inline std::string makeGrid(const std::string& tablePath, const ValueRows& rows, const GridOptions& options = {}) {
    return makeGrid(tablePath, latticeOf(rows, options), flattened(rows), options);
}

/// A continuous grid with the value z(x, y) at each node.
inline std::string makeGrid(const std::string& tablePath, const gridfile::Lattice& lattice,
                            const std::function<double(double x, double y)>& z, const GridOptions& options = {}) {
    std::vector<float> values;
    values.reserve(lattice.cellCount());
    for (int row = 0; row < lattice.nrows; ++row) {
        for (int column = 0; column < lattice.ncols; ++column) {
            values.push_back(static_cast<float>(z(lattice.x(column), lattice.y(row))));
        }
    }
    return makeGrid(tablePath, lattice, values, options);
}

/// A classified grid whose classes are numbered from 1 in the order of `texts`. Class n has the colour
/// (n, 2n, 255 - n), each modulo 256, and the value 10n.
inline std::string makeClassGrid(const std::string& tablePath, const ClassRows& rows,
                                 const std::vector<std::string>& texts, const GridOptions& options = {}) {
    gridfile::GridCreation grid({tablePath, options.coordSys, latticeOf(rows, options), gridfile::GridType::Classified,
                                 options.storage, options.description});
    for (std::size_t n = 1; n <= texts.size(); ++n) {
        const gridfile::Rgb colour{static_cast<std::uint8_t>(n), static_cast<std::uint8_t>(2 * n),
                                   static_cast<std::uint8_t>(255 - n)};
        grid.addClass(texts[n - 1], colour, 10.0 * static_cast<double>(n));
    }
    grid.writeBlock(grid.lattice().allCells(), flattened(rows));
    std::string gridPath = grid.header().finalGridPath;
    grid.finish();
    return gridPath;
}

/// All that a grid and its raster table hold.
struct GridContent {
    gridfile::GridFileHeader header;  ///< As it was before the grid was opened
    gridfile::Lattice lattice;
    std::vector<float> values;                  ///< Continuous
    double step = 0;                            ///< Continuous: between two codes
    std::vector<std::uint16_t> classes;         ///< Classified
    std::vector<gridfile::ClassEntry> entries;  ///< Classified
    std::vector<gridfile::MetadataEntry> metadata;

    float at(int row, int column) const { return values.at(index(row, column)); }
    bool isNull(int row, int column) const { return gridfile::isNull(at(row, column)); }
    std::uint16_t classAt(int row, int column) const { return classes.at(index(row, column)); }
    ValueRows valueRows() const { return asRows(values); }
    ClassRows classRows() const { return asRows(classes); }

    /// The value of the first entry with that key.
    std::optional<std::string> metadataValue(std::string_view key) const {
        for (const gridfile::MetadataEntry& entry : metadata) {
            if (entry.key == key) return entry.value;
        }
        return std::nullopt;
    }

private:
    std::size_t index(int row, int column) const { return static_cast<std::size_t>(row) * lattice.ncols + column; }

    template <class Cell>
    std::vector<std::vector<Cell>> asRows(const std::vector<Cell>& cells) const {
        std::vector<std::vector<Cell>> rows;
        for (auto first = cells.begin(); first != cells.end(); first += lattice.ncols)
            rows.emplace_back(first, first + lattice.ncols);
        return rows;
    }
};

/// Takes the path of the grid file or of its raster table; throws when either cannot be read.
inline GridContent readGrid(const std::string& path) {
    const std::string tablePath = gridfile::rasterTablePath(path);
    const platform::File file(path == tablePath ? gridfile::GridPathFromRasterTable(path) : path,
                              platform::OpenMode::Read);
    GridContent content;
    content.header = gridfile::decodeHeader(gridfile::readHeaderImage(file)).value();
    content.lattice = content.header.lattice;
    content.metadata = gridfile::RasterTable::read(tablePath).value().metadata;

    const gridfile::OpenGrid grid(path);
    if (grid->isContinuous()) {
        content.values = grid.readAllValues();
        content.step = grid->coding().step();
    } else {
        content.classes = grid.readAllClasses();
        content.entries = gridfile::readDictionary(file, content.header);
    }
    return content;
}

}  // namespace testgrids
