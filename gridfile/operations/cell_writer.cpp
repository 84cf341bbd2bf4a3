#include "gridfile/operations/cell_writer.h"

#include <algorithm>

#include "gridfile/operations/cell_runs.h"
#include "gridfile/operations/grid_record.h"

namespace gridfile {
namespace {

std::shared_ptr<platform::File> fileForCells(const GridHeader& grid) {
    try {
        return recordOf(&grid).fileForWriting();
    } catch (const StatusError& error) {
        if (error.code() != status::cannotOpen) throw;
        throw StatusError(status::writeFailed, error.what());
    }
}

}  // namespace

CellWriter::CellWriter(const GridHeader& grid) : grid_(grid), file_(fileForCells(grid)) {}

void CellWriter::checkBlock(const CellBlock& block, std::size_t bufferCells) const {
    if (block.rows != 0) requireInside(grid_, block);
    require(block.cellCount() <= bufferCells, status::outOfRange, "There are fewer values than cells in the block");
}

void CellWriter::writeValues(const CellBlock& block, std::span<const float> values) const {
    require(grid_.isContinuous(), status::invalidGrid, grid_.finalGridPath);
    checkBlock(block, values.size());
    const CellCoding coding = grid_.coding();
    withCodeType(grid_, [&]<class Code>(Code) {
        forEachRun(grid_, block, [&](const CellRun& run) {
            RunBuffer<Code> codes;
            coding.encode(values.subspan(run.firstInBlock, run.count), std::span<Code>(codes.data(), run.count));
            file_->writeAt(run.offset<Code>(), codes.data(), run.count * sizeof(Code));
        });
    });
}

void CellWriter::writeClasses(const CellBlock& block, std::span<const std::uint16_t> classes) const {
    require(grid_.isClassified(), status::invalidGrid, grid_.finalGridPath);
    if (grid_.bytesPerCell != 1) return writeStored(block, std::as_bytes(classes));
    checkBlock(block, classes.size());
    forEachRun(grid_, block, [&](const CellRun& run) {
        RunBuffer<std::uint8_t> cells;
        std::ranges::transform(classes.subspan(run.firstInBlock, run.count), cells.begin(),
                               [](std::uint16_t number) { return static_cast<std::uint8_t>(number); });
        file_->writeAt(run.offset<std::uint8_t>(), cells.data(), run.count);
    });
}

void CellWriter::writeStored(const CellBlock& block, std::span<const std::byte> cells) const {
    const std::size_t width = grid_.bytesPerCell;
    checkBlock(block, cells.size() / width);
    if (block.columns == grid_.ncols) {
        // Nothing to compute, and the system lets one thread at a time write to a file.
        withFileStatus(
            [&] { file_->writeAt(grid_.cellOffset(block.firstRow), cells.data(), block.cellCount() * width); });
        return;
    }
    forEachRun(grid_, block, [&](const CellRun& run) {
        file_->writeAt(headerSize + run.firstInGrid * width, &cells[run.firstInBlock * width], run.count * width);
    });
}

void CellWriter::writeNulls(const CellBlock& block) const {
    checkBlock(block, block.cellCount());
    const std::size_t width = grid_.bytesPerCell;
    const std::vector<std::byte> zeros(std::min(block.cellCount(), longestRun) * width);
    forEachRun(grid_, block, [&](const CellRun& run) {
        file_->writeAt(headerSize + run.firstInGrid * width, zeros.data(), run.count * width);
    });
}

}  // namespace gridfile
