#include "rasterhandler/row_sampler.h"

#include "platform/bytes.h"

namespace rasterhandler {

RowSampler::RowSampler(const LayerFile& grid, const ReadGeometry& geometry) : grid_(&grid), geometry_(&geometry) {}

template <class Stored, class Sample>
std::span<const Sample> RowSampler::sample(std::uint64_t offset, std::vector<Sample>& samples) {
    const std::span<const std::uint16_t> cells = geometry_->cellsOfPixels();
    const std::size_t bytes = (cells.back() + std::size_t(1)) * sizeof(Stored);
    if (stretch_.size() < bytes) stretch_.resize(bytes);
    grid_->file.readAt(offset, stretch_.data(), bytes);

    samples.resize(cells.size());
    const std::uint8_t* stretch = stretch_.data();
    Sample* next = samples.data();
    for (const std::uint16_t cell : cells) *next++ = platform::get<Stored>(stretch + cell * sizeof(Stored));
    return samples;
}

std::span<const std::uint32_t> RowSampler::codes(int row) {
    const std::uint64_t offset = grid_->header.cellOffset(row, geometry_->firstColumn());
    switch (gridfile::bytesPerCell(grid_->header.storage)) {
        case 1: return sample<std::uint8_t>(offset, codes_);
        case 2: return sample<std::uint16_t>(offset, codes_);
        default: return sample<std::uint32_t>(offset, codes_);
    }
}

std::span<const std::int8_t> RowSampler::shades(int row) {
    const gridfile::GridFileHeader& header = grid_->header;
    const std::uint64_t cellsBefore = std::uint64_t(row) * header.lattice.ncols + geometry_->firstColumn();
    return sample<std::int8_t>(header.endOfCells() + cellsBefore, shades_);
}

}  // namespace rasterhandler
