#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "rasterhandler/layer_file.h"
#include "rasterhandler/read_geometry.h"

namespace rasterhandler {

/// Reads from rows of a grid file the cells that a read's pixels show. One for each thread.
class RowSampler {
public:
    RowSampler(const LayerFile& grid, const ReadGeometry& geometry);

    /// Both give one element for each of the geometry's cellsOfPixels(), good until their next call, and throw
    /// platform::FileError for a row that cannot be read.
    std::span<const std::uint32_t> codes(int row);
    std::span<const std::int8_t> shades(int row);

private:
    template <class Stored, class Sample>
    std::span<const Sample> sample(std::uint64_t offset, std::vector<Sample>& samples);

    const LayerFile* grid_;
    const ReadGeometry* geometry_;
    std::vector<std::uint8_t> stretch_;
    std::vector<std::uint32_t> codes_;
    std::vector<std::int8_t> shades_;
};

}  // namespace rasterhandler
