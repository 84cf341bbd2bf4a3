#include "spatial/terrain/view_field.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "gridfile/format/storage_tolerance.h"
#include "platform/parallel.h"
#include "tables/geo/systems.h"

namespace spatial {
namespace {

using gridfile::CellBlock;
using tabrix::geo::earthRadiusMetres;

/// What an octant holds and works on at a time.
constexpr int cellsPerStep = 1 << 20;
/// No power of two: the cells of a column would then compete for the same few places in the cache.
constexpr int mostLinesPerStep = 200;
constexpr std::size_t rowsPerShare = 32;
constexpr double null = std::numeric_limits<double>::quiet_NaN();
/// A cell exactly on the radius is within it, whatever the rounding.
constexpr double radiusTolerance = 1 + 1e-9;

double haversine(double degrees) {
    const double sine = std::sin(degrees * radiansPerDegree / 2);
    return sine * sine;
}

/// How many degrees of longitude a circle on the sphere reaches to either side; infinite when it holds a pole.
double longitudeReach(double radiusDegrees, double latitude) {
    if (radiusDegrees + std::abs(latitude) >= 90) return std::numeric_limits<double>::infinity();
    return std::asin(std::sin(radiusDegrees * radiansPerDegree) / std::cos(latitude * radiansPerDegree)) /
           radiansPerDegree;
}

CellBlock windowAround(const Observer& observer, const Lattice& lattice, const GroundMeasure& measure) {
    const auto [row, column] = observer.node;
    const double reach = observer.radiusMetres / measure.metresPerUnit();
    const auto cellsFor = [&](double length) {
        return static_cast<int>(std::min<double>(length / lattice.cellSize() + 1, gridfile::maxNodesPerSide));
    };
    const int rows = cellsFor(reach);
    const int columns = measure.isLongLat() ? cellsFor(longitudeReach(reach, lattice.y(row))) : rows;
    const int firstRow = std::max(row - rows, 0);
    const int firstColumn = std::max(column - columns, 0);
    return {firstRow, firstColumn, std::min(row + rows + 1, lattice.nrows) - firstRow,
            std::min(column + columns + 1, lattice.ncols) - firstColumn};
}

/// The nodes that a range has beyond one of them in a direction.
int nodesBeyond(int node, int direction, int first, int count) {
    return direction > 0 ? first + count - 1 - node : node - first;
}

}  // namespace

ViewField::ViewField(const gridfile::GridReader& ground, const GroundMeasure& measure, double drop,
                     const Observer& observer)
    : ground_(ground),
      measure_(measure),
      drop_(drop),
      observer_(observer),
      // A cell may have been stored too low, and the ground before it too high.
      doubt_(2 * gridfile::storageTolerance(ground.header())),
      window_(windowAround(observer, ground.lattice(), measure)) {
    if (!measure.isLongLat()) return;
    const Lattice lattice = ground.lattice();
    for (int i = 0; i < std::max(window_.rows, window_.columns); ++i) {
        haversines_.push_back(haversine(i * lattice.cellSize()));
    }
    for (int i = 0; i < window_.rows; ++i) {
        parallels_.push_back(std::abs(std::cos(lattice.y(window_.firstRow + i) * radiansPerDegree)));
    }
}

bool ViewField::sweep(platform::Progress& progress, const Receiver& receive) {
    const gridfile::NodeIndex eye = observer_.node;
    std::vector<Octant> octants;
    int lines = 0;
    for (const int direction : {-1, 1}) {
        for (const int other : {-1, 1}) {
            octants.push_back({true, direction, other});
            octants.push_back({false, direction, other});
        }
        lines = std::max({lines, nodesBeyond(eye.row, direction, window_.firstRow, window_.rows),
                          nodesBeyond(eye.column, direction, window_.firstColumn, window_.columns)});
    }
    const auto ownShortfall = static_cast<float>(-observer_.targetOffset);
    receive(eye, {&ownShortfall, 1});
    const int longestLine = std::min({lines + 1, window_.rows, window_.columns});
    const int linesPerStep = std::min(cellsPerStep / longestLine, mostLinesPerStep);
    const auto cellsWithin = [&](int line) {
        return std::int64_t{std::min(2 * line + 1, window_.rows)} * std::min(2 * line + 1, window_.columns);
    };
    for (int first = 1; first <= lines; first += linesPerStep) {
        if (!progress.report(cellsWithin(first - 1), cellsWithin(lines))) return false;
        const int last = std::min(first + linesPerStep - 1, lines);
        platform::parallelFor(octants.size(), 1,
                              [&](platform::Share share) { sweepLines(octants[share.begin], first, last); });
        platform::parallelFor(window_.rows, rowsPerShare, [&](platform::Share share) {
            for (std::size_t i = share.begin; i < share.end; ++i) {
                for (const Octant& octant : octants) deliver(octant, window_.firstRow + static_cast<int>(i), receive);
            }
        });
    }
    return true;
}

void ViewField::sweepLines(Octant& octant, int firstLine, int lastLine) const {
    const gridfile::NodeIndex eye = observer_.node;
    // The block, counted away from the observer.
    const int nearRow = octant.linesAreRows ? firstLine : 0;
    const int nearColumn = octant.linesAreRows ? 0 : firstLine;
    const int farRow = std::min(lastLine, nodesBeyond(eye.row, octant.rowDirection, window_.firstRow, window_.rows));
    const int farColumn =
        std::min(lastLine, nodesBeyond(eye.column, octant.columnDirection, window_.firstColumn, window_.columns));
    CellBlock& block = octant.block;
    block = {};
    if (farRow < nearRow || farColumn < nearColumn) return;
    block = {octant.rowDirection > 0 ? eye.row + nearRow : eye.row - farRow,
             octant.columnDirection > 0 ? eye.column + nearColumn : eye.column - farColumn, farRow - nearRow + 1,
             farColumn - nearColumn + 1};
    octant.cells.resize(block.cellCount());
    ground_.readBlock(block, octant.cells);

    const std::ptrdiff_t rowStride = std::ptrdiff_t{octant.rowDirection} * block.columns;
    const std::ptrdiff_t columnStride = octant.columnDirection;
    const auto [lineStride, nodeStride] =
        octant.linesAreRows ? std::pair(rowStride, columnStride) : std::pair(columnStride, rowStride);
    const auto [farLine, farNode] = octant.linesAreRows ? std::pair(farRow, farColumn) : std::pair(farColumn, farRow);
    const std::ptrdiff_t eyeCell =
        std::ptrdiff_t{eye.row - block.firstRow} * block.columns + eye.column - block.firstColumn;
    for (int line = firstLine; line <= farLine; ++line) {
        sweepLine(octant, line, std::min(line, farNode) + 1, &octant.cells[eyeCell + line * lineStride], nodeStride);
    }
}

void ViewField::sweepLine(Octant& octant, int line, int count, float* cells, std::ptrdiff_t stride) const {
    for (auto* values : {&octant.squaredMetres, &octant.heights, &octant.horizons}) values->resize(count);
    octant.scales.resize(count, 1);
    measureLine(octant, line);
    for (int i = 0; i < count; ++i) {
        const double height = gridfile::isNull(cells[i * stride]) ? null : cells[i * stride];
        octant.heights[i] = (height - drop_ * octant.squaredMetres[i] - observer_.eyeLevel) * octant.scales[i];
    }
    octant.horizon.advance(octant.heights, octant.horizons);

    const double offset = observer_.targetOffset;
    const double squaredRadius = std::pow(observer_.radiusMetres * radiusTolerance, 2);
    for (int i = 0; i < count; ++i) {
        const double belowHorizon = (octant.horizons[i] - octant.heights[i]) / octant.scales[i];
        const double shortfall = std::max(belowHorizon, 0.0) - offset;
        const bool hasResult = octant.squaredMetres[i] <= squaredRadius && !std::isnan(octant.heights[i]);
        const auto result = static_cast<float>(shortfall <= doubt_ ? std::min(shortfall, 0.0) : shortfall);
        cells[i * stride] = hasResult ? result : gridfile::nullValue;
    }
}

// The sweep takes distance to grow evenly along a ray. On the sphere it does not quite, and `scales` makes up for that:
// the distance on a map that is true at the observer, over the real one.
void ViewField::measureLine(Octant& octant, int line) const {
    const int count = static_cast<int>(octant.squaredMetres.size());
    const double squaredCell = std::pow(ground_.header().cellSize * measure_.metresPerUnit(), 2);
    if (!measure_.isLongLat()) {
        for (int i = 0; i < count; ++i) octant.squaredMetres[i] = (1.0 * line * line + 1.0 * i * i) * squaredCell;
        return;
    }
    const double* parallels = &parallels_[observer_.node.row - window_.firstRow];
    for (int i = 0; i < count; ++i) {
        const auto [rows, columns] = octant.linesAreRows ? std::pair(line, i) : std::pair(i, line);
        const double across = parallels[0] * parallels[std::ptrdiff_t{rows} * octant.rowDirection];
        const double sine = std::sqrt(std::min(haversines_[rows] + across * haversines_[columns], 1.0));
        const double metres = 2 * earthRadiusMetres * std::asin(sine);
        const double onMap = std::sqrt((1.0 * rows * rows + std::pow(columns * parallels[0], 2)) * squaredCell);
        octant.squaredMetres[i] = metres * metres;
        octant.scales[i] = metres > 0 ? onMap / metres : 1;
    }
}

// An axis belongs to the octant east or south of it, a diagonal to the one whose lines are rows.
void ViewField::deliver(const Octant& octant, int row, const Receiver& receive) const {
    const CellBlock& block = octant.block;
    if (row < block.firstRow || row >= block.firstRow + block.rows) return;
    const gridfile::NodeIndex eye = observer_.node;
    const int rows = std::abs(row - eye.row);
    if (rows == 0 && octant.rowDirection < 0) return;
    const bool isEast = octant.columnDirection > 0;
    const int nearest = octant.linesAreRows ? (isEast ? 0 : 1) : rows + 1;
    const int farthest = octant.linesAreRows ? rows : gridfile::maxNodesPerSide;
    const int first = std::max(isEast ? eye.column + nearest : eye.column - farthest, block.firstColumn);
    const int last =
        std::min(isEast ? eye.column + farthest : eye.column - nearest, block.firstColumn + block.columns - 1);
    if (first > last) return;
    const std::size_t start =
        static_cast<std::size_t>(row - block.firstRow) * block.columns + first - block.firstColumn;
    receive({row, first}, std::span(octant.cells).subspan(start, last - first + 1));
}

}  // namespace spatial
