/*
 * Brings continuous grids of different cell sizes and positions onto one lattice. The constructor
 * first checks that the grids belong together and settles the cell size, then opens a reader for
 * each, on a resampled copy where the size differs, while it narrows the area that they share.
 * Placing the lattice on that area fixes its origin, its size and each grid's offset from it.
 * Reading a row needs just these offsets and changes none of them.
 */
#include "engines/analysis/common_lattice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <string>

#include "engines/analysis/plain_status.h"
#include "gridfile/format/vectorised.h"
#include "platform/path.h"
#include "platform/system.h"

namespace analysis {
namespace {

using geometry::Box;
using gridfile::GridHeader;

/// In cells. Coordinates that were meant to lie on the lattice miss it by their rounding.
constexpr double nodeTolerance = 1e-6;
constexpr double null = std::numeric_limits<double>::quiet_NaN();

// The clauses are compared as text first, blanks aside; the fuller comparison runs only when the
// texts differ.
bool haveOneSystem(const GridHeader& a, const GridHeader& b) {
    const auto withoutBlanks = [](std::string clause) {
        std::erase(clause, ' ');
        return clause;
    };
    return withoutBlanks(a.coordSys) == withoutBlanks(b.coordSys) ||
           spatial::luDoCoordSysMatchNoBounds(a.coordSys, b.coordSys) != 0;
}

/// A cell size is worked out from an extent, so grids made with the same one may differ in its last bits.
bool hasCellSize(const GridHeader& grid, double cellSize) {
    // The difference is multiplied by the longer side because it adds up from node to node. In a
    // grid of 1000 columns and fewer rows, the cell sizes may differ by a thousand-millionth of a
    // cell.
    return std::abs(grid.cellSize - cellSize) * std::max(grid.ncols, grid.nrows) <= nodeTolerance * cellSize;
}

/// Leaves out the coding's special case for its largest code, which differs by a rounding only.
template <class Code>
LU_IN_LOOP void decodeRun(const gridfile::CellCoding& coding, std::span<const Code> codes, double* values) {
    const double lowest = coding.lo();
    const double step = coding.step();
    for (std::size_t i = 0; i < codes.size(); ++i) {
        const auto code = static_cast<double>(codes[i]);
        // Code 1 stands for the lowest value: with a lowest value of 10 and a step of 0.5, code 3
        // gives 11. The value is worked out even for code 0, which then becomes NaN, so that the
        // loop needs no branch.
        const double value = lowest + (code - 1) * step;
        values[i] = code == 0 ? null : value;
    }
}

LU_VECTORISED void decode(const gridfile::CellCoding& coding, std::span<const std::uint16_t> codes, double* values) {
    decodeRun(coding, codes, values);
}

LU_VECTORISED void decode(const gridfile::CellCoding& coding, std::span<const std::uint32_t> codes, double* values) {
    decodeRun(coding, codes, values);
}

// Reads through a fixed buffer on the stack: 20000 values take runs of 8192, 8192 and 3616 codes.
// An empty span reads nothing, and readRow relies on this for rows outside the grid.
template <class Code>
void readValues(const gridfile::GridReader& reader, int fileRow, int firstColumn, std::span<double> values) {
    std::array<Code, 8192> codes;
    const gridfile::CellCoding coding = reader.header().coding();
    for (std::size_t done = 0; done < values.size(); done += codes.size()) {
        const std::span<Code> run(codes.data(), std::min(codes.size(), values.size() - done));
        reader.readCodes({fileRow, firstColumn + int(done), 1, int(run.size())}, run);
        decode(coding, run, &values[done]);
    }
}

}  // namespace

// The result is a view of the caller's array, not a copy, so the array must last as long as it is
// used.
Grids continuousGrids(const GridHeader* const* grids, int count) {
    gridfile::requireArguments(grids);
    const Grids all(grids, std::size_t(count));
    for (const GridHeader* grid : all) {
        require(grid != nullptr && gridfile::luValidateGrid(grid) != 0, gridfile::status::invalidGrid);
        require(grid->isContinuous(), gridfile::status::wrongGridType, grid->gridPath);
    }
    return all;
}

Box nodeExtentOf(const GridHeader& grid) {
    return {{grid.xmin, grid.ymin}, {grid.xmax, grid.ymax}};
}

std::optional<Box> sharedPart(const Box& a, const Box& b) {
    const Box shared{{std::max(a.low.x, b.low.x), std::max(a.low.y, b.low.y)},
                     {std::min(a.high.x, b.high.x), std::min(a.high.y, b.high.y)}};
    if (!a.meets(b) || shared.width() < 0 || shared.height() < 0) return std::nullopt;
    return shared;
}

double wholeCellsIn(double length, double cellSize) {
    // The tolerance keeps a quotient such as 2.9999999 from being cut to 2, while 2.9999 still
    // counts as two whole cells.
    return std::floor(length / cellSize + nodeTolerance);
}

CommonLattice::CommonLattice(Grids grids, const Rules& rules, platform::Progress& progress)
    : cellSize_(grids.front()->cellSize) {
    const Refusals& refusals = rules.refusals;
    for (const GridHeader* grid : grids) {
        require(haveOneSystem(*grid, *grids.front()), refusals.systemsDiffer, grid->gridPath);
        require(grid->unitsCode == grids.front()->unitsCode, refusals.unitsDiffer, grid->gridPath);
        cellSize_ = rules.takesLargestCell ? std::max(cellSize_, grid->cellSize) : std::min(cellSize_, grid->cellSize);
    }

    std::optional<Box> area;
    // This needs a loop of its own: whether a grid must be resampled is known only once all have
    // had their say in the cell size.
    for (const GridHeader* given : grids) {
        stopUnless(progress.report(layers_.size(), grids.size()));
        const GridHeader& used = hasCellSize(*given, cellSize_) ? *given : resampled(*given, rules, progress);
        layers_.push_back({gridfile::GridReader(used)});
        const Box extent = nodeExtentOf(rules.sharesResampledArea ? used : *given);
        // For the first grid the extent is intersected with itself, so the area starts as that
        // grid's own and can only shrink from there.
        area = sharedPart(area.value_or(extent), extent);
        require(area.has_value(), refusals.nothingShared, given->gridPath);
    }
    if (rules.limit) area = sharedPart(*area, *rules.limit);
    require(area.has_value(), refusals.limitOutside);
    placeOn(*area);
    stopUnless(progress.report(1, 1));
}

const GridHeader& CommonLattice::resampled(const GridHeader& grid, const Rules& rules, platform::Progress& progress) {
    auto waiting = spatial::heartbeatOf(progress);
    try {
        gridfile::GridCreation& copy = copies_.emplace_back(createCopy(grid, rules.output));
        platform::removeFile(copy.header().gridPath);  // so that nothing is left of it after a kill either
        spatial::fillResized(grid, copy, waiting);
        return copy.header();
    } catch (const std::runtime_error&) {
        // A cancel during the resampling also ends up here as an exception, so the progress is
        // asked which of the two it was. The error names the given grid, since the copy's path
        // would mean nothing to the user.
        const LuErrorCode failure = rules.refusals.cannotResample;
        throw gridfile::StatusError(progress.cancelled() ? gridfile::status::cancelled : failure, grid.gridPath);
    }
}

gridfile::GridCreation CommonLattice::createCopy(const GridHeader& grid, const std::string& output) const {
    // A failure beside the output is not final: the copy then goes to a temporary file instead.
    if (!output.empty()) {
        try {
            return spatial::createResized(grid, cellSize_, platform::replaceExtension(output, "~cells.tab"));
        } catch (const gridfile::StatusError&) {
            // The result will tell what is wrong with its folder.
        }
    }
    return spatial::createResized(grid, cellSize_, platform::TempFile().path(".tab"));
}

void CommonLattice::placeOn(const Box& area) {
    origin_ = area.low;
    // Nodes are counted, one more than the cells between them: a width of 300 at a cell size of
    // 100 gives 4 columns. An area that is a single point still has one column and one row.
    columns_ = int(wholeCellsIn(area.width(), cellSize_)) + 1;
    rows_ = int(wholeCellsIn(area.height(), cellSize_)) + 1;
    // Halfway between two nodes the lower one counts.
    const auto nearestNode = [&](double distance) {
        // A distance of 2.4 or 2.5 cells gives node 2, and 2.6 gives node 3. Without the
        // tolerance, rounding could push a halfway distance up to node 3.
        return int(std::ceil(distance / cellSize_ - 0.5 - nodeTolerance));
    };
    for (Layer& layer : layers_) {
        layer.firstColumn = nearestNode(origin_.x - layer.reader.header().xmin);
        layer.firstRow = nearestNode(origin_.y - layer.reader.header().ymin);
    }
}

void CommonLattice::readRow(std::size_t grid, int row, std::span<double> values, int firstColumn) const {
    const Layer& layer = layers_[grid];
    // File rows count from the north and lattice rows from the south. In a grid of 10 rows with
    // firstRow 2, lattice row 0 is file row 7.
    const int fileRow = layer.reader.nrows() - 1 - (layer.firstRow + row);
    const int offset = layer.firstColumn + firstColumn;
    // A row outside the grid gets a count of 0, so begin and end are both 0 and the second fill
    // sets the whole span to null.
    const int count = fileRow >= 0 && fileRow < layer.reader.nrows() ? int(values.size()) : 0;
    const int begin = std::clamp(-offset, 0, count);
    // With an offset of -2, 10 values and a grid of 5 columns, begin is 2 and end is 7: values 2
    // to 6 come from the file, those on either side are null.
    const int end = std::clamp(layer.reader.ncols() - offset, begin, count);
    std::fill(values.begin(), values.begin() + begin, null);
    std::fill(values.begin() + end, values.end(), null);

    const auto read = layer.reader.header().bytesPerCell == 2 ? readValues<std::uint16_t> : readValues<std::uint32_t>;
    read(layer.reader, fileRow, offset + begin, values.subspan(begin, end - begin));
}

std::size_t CommonLattice::rowsPerShare() const {
    constexpr int cellsWorthAShare = 1 << 15;
    constexpr int mostShares = 256;
    // Short rows are grouped so that a share is worth its overhead: 1000 columns and 10000 rows
    // give the larger of 32 and 39, plus 1, so 40 rows and 250 shares. The added 1 also keeps a
    // share from being empty.
    return std::size_t(std::max(cellsWorthAShare / columns_, rows_ / mostShares) + 1);
}

}  // namespace analysis
