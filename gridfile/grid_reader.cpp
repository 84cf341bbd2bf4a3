#include "gridfile/grid_reader.h"

#include <algorithm>

#include "gridfile/format/storage_tolerance.h"
#include "gridfile/format/whole_numbers.h"
#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/grid_record.h"

namespace gridfile {
namespace {

/// Reads stored cells and widens them to `Code`.
template <class Code>
void readWidened(const platform::File& file, const GridHeader& grid, const CellRun& run, Code* codes) {
    withCellType(grid, [&]<class Cell>(Cell) {
        if constexpr (sizeof(Cell) == sizeof(Code)) {
            file.readAt(run.offset<Cell>(), codes, run.count * sizeof(Cell));
        } else if constexpr (sizeof(Cell) < sizeof(Code)) {
            RunBuffer<Cell> cells;
            file.readAt(run.offset<Cell>(), cells.data(), run.count * sizeof(Cell));
            std::copy_n(cells.begin(), run.count, codes);
        } else {
            throw StatusError(status::wrongGridType, file.path() + " has wider cells");
        }
    });
}

}  // namespace

GridReader::GridReader(const GridHeader& grid) : grid_(&grid), file_(recordOf(&grid).fileForReading()) {}

void GridReader::checkBlock(const CellBlock& block, std::size_t bufferCells) const {
    if (block.rows != 0) requireInside(*grid_, block);
    require(block.cellCount() <= bufferCells, status::outOfRange, "The buffer is smaller than the block of cells");
}

void GridReader::readBlock(const CellBlock& block, std::span<float> values) const {
    require(grid_->isContinuous(), status::wrongGridType, grid_->gridPath);
    checkBlock(block, values.size());
    const CellCoding coding = grid_->coding();
    withCodeType(*grid_, [&]<class Code>(Code) {
        forEachRun(*grid_, block, [&](const CellRun& run) {
            RunBuffer<Code> codes;
            file_->readAt(run.offset<Code>(), codes.data(), run.count * sizeof(Code));
            const std::span<const Code> read(codes.data(), run.count);
            const std::span<float> decoded = values.subspan(run.firstInBlock, run.count);
            wholeNumbers_ ? wholeNumbers_->decode(read, decoded) : coding.decode(read, decoded);
        });
    });
}

void GridReader::restoreWholeNumbers(int firstRow, int rows) {
    if (!grid_->isContinuous()) return;
    const auto numbers = std::make_shared<const WholeNumbers>(grid_->coding());
    float rounding = 0;
    if (numbers->areFoundByCode()) {
        wholeNumbers_ = numbers;
    } else {
        rounding = storageTolerance(*grid_);
        // Numbers that had been moved so far may have been restored by the tool that made this grid, whose own rounding
        // is all that has moved them since.
        if (rounding >= 0.5F) rounding = roundingOf(grid_->coding());
    }
    wholeNumbers_ = holdsWholeNumbers(*this, rounding, firstRow, rows) ? numbers : nullptr;
}

void GridReader::readBlock(const CellBlock& block, std::span<std::uint16_t> classes) const {
    require(grid_->isClassified(), status::wrongGridType, grid_->gridPath);
    checkBlock(block, classes.size());
    const ClassDictionary dictionary = *grid_->classes;
    forEachRun(*grid_, block, [&](const CellRun& run) {
        readWidened(*file_, *grid_, run, &classes[run.firstInBlock]);
        for (std::uint16_t& number : classes.subspan(run.firstInBlock, run.count)) {
            if (dictionary.find(number) == nullptr) number = 0;
        }
    });
}

void GridReader::readRows(int firstRow, std::span<float> values) const {
    readBlock(lattice().rowsFor(firstRow, values.size()), values);
}

void GridReader::readRows(int firstRow, std::span<std::uint16_t> classes) const {
    readBlock(lattice().rowsFor(firstRow, classes.size()), classes);
}

std::vector<float> GridReader::readAllValues() const {
    std::vector<float> values(lattice().cellCount());
    readRows(0, values);
    return values;
}

std::vector<std::uint16_t> GridReader::readAllClasses() const {
    std::vector<std::uint16_t> classes(lattice().cellCount());
    readRows(0, classes);
    return classes;
}

void GridReader::readCodes(const CellBlock& block, std::span<std::uint32_t> codes) const {
    checkBlock(block, codes.size());
    forEachRun(*grid_, block, [&](const CellRun& run) { readWidened(*file_, *grid_, run, &codes[run.firstInBlock]); });
}

void GridReader::readCodes(const CellBlock& block, std::span<std::uint16_t> codes) const {
    checkBlock(block, codes.size());
    forEachRun(*grid_, block, [&](const CellRun& run) { readWidened(*file_, *grid_, run, &codes[run.firstInBlock]); });
}

void GridReader::readStored(const CellBlock& block, std::span<std::byte> cells) const {
    const std::size_t width = grid_->bytesPerCell;
    checkBlock(block, cells.size() / width);
    forEachRun(*grid_, block, [&](const CellRun& run) {
        file_->readAt(headerSize + run.firstInGrid * width, &cells[run.firstInBlock * width], run.count * width);
    });
}

void GridReader::readShades(const CellBlock& block, std::span<std::int8_t> shades) const {
    require(grid_->isContinuous(), status::wrongGridType, grid_->gridPath);
    checkBlock(block, shades.size());
    forEachRun(*grid_, block, [&](const CellRun& run) {
        file_->readAt(grid_->endOfCells() + run.firstInGrid, &shades[run.firstInBlock], run.count);
    });
}

}  // namespace gridfile
