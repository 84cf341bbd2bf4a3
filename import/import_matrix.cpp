/*
 * Collects the lines of an input in whatever order its file runs, and passes them to a GridOutput
 * once the range of all values is known. store() turns each line and its index so that the spool
 * counts from the north-west. writeInto() then sets the range and copies rows in parallel, or
 * turns columns into rows band by band.
 */
#include "import/import_matrix.h"

#include <algorithm>
#include <vector>

#include "platform/parallel.h"

namespace gridimport {
namespace {

constexpr int cellsPerShare = 1 << 17;
/// A band of columns costs one write for each row, so it pays to make it wide.
constexpr int cellsPerBand = 1 << 22;

}  // namespace

ImportMatrix::ImportMatrix(std::string_view newGrid, const gridfile::Lattice& lattice, ScanOrder order)
    : order_(order),
      lines_(newGrid, order.byColumns ? lattice.nrows : lattice.ncols,
             order.byColumns ? lattice.ncols : lattice.nrows) {}

void ImportMatrix::store(int index, std::span<float> values) {
    if (order_.byColumns ? order_.fromSouth : order_.fromEast) std::ranges::reverse(values);
    // The scan's other direction decides where the line goes: of 100 columns read from the east,
    // index 0 is stored as 99.
    const bool lastFirst = order_.byColumns ? order_.fromEast : order_.fromSouth;
    lines_.writeRows(lastFirst ? lineCount() - 1 - index : index, values);
}

void ImportMatrix::writeInto(GridOutput& grid, Reporter& reporter) const {
    // Must precede setRange(), which fixes the width of the codes.
    if (lines_.needsFinerSteps()) grid.takeFinerSteps();
    grid.setRange(lines_.range());
    if (order_.byColumns) {
        writeColumns(grid, reporter);
    } else {
        writeRows(grid, reporter);
    }
}

void ImportMatrix::writeRows(const GridOutput& grid, Reporter& reporter) const {
    std::vector<std::vector<float>> buffers(platform::workerCount());
    const auto writeShare = [&](platform::Share share) {
        std::vector<float>& values = buffers[share.worker];
        // Each worker reuses its own buffer. Its size must fit the share exactly, because
        // grid.writeRows() derives the number of rows from it.
        values.resize((share.end - share.begin) * lineLength());
        lines_.readRows(static_cast<int>(share.begin), values);
        grid.writeRows(static_cast<int>(share.begin), values);
    };
    reporter.proceedIf(
        platform::parallelFor(lineCount(), cellsPerShare / lineLength(), reporter.progress(), writeShare));
}

void ImportMatrix::writeColumns(const GridOutput& grid, Reporter& reporter) const {
    const auto rows = static_cast<std::size_t>(lineLength());
    // With 1000 rows a band is 4194 columns wide, so 10000 columns take three bands and three
    // writes for each row.
    const int bandWidth = cellsPerBand / lineLength();
    std::vector<float> band;
    std::vector<float> piece;
    for (int first = 0; first < lineCount(); first += bandWidth) {
        const int width = std::min(bandWidth, lineCount() - first);
        band.resize(width * rows);
        piece.resize(width);
        lines_.readRows(first, band);
        for (std::size_t row = 0; row < rows; ++row) {
            // The band holds whole columns one after another, so neighbours in a row lie `rows`
            // values apart.
            for (int column = 0; column < width; ++column) piece[column] = band[column * rows + row];
            grid.writeBlock({static_cast<int>(row), first, 1, width}, piece);
            reporter.step(first * rows + (row + 1) * width, lineCount() * rows);
        }
    }
}

}  // namespace gridimport
