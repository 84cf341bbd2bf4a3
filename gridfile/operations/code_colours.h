#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <vector>

#include "gridfile/format/grid_header.h"

namespace gridfile {

constexpr std::uint32_t nullColour = packColour({255, 255, 255});

/// The display colour of each code of a 16-bit grid, kept for as long as its stops and z range stay the same.
class CodeColourCache {
public:
    /// The grid's colours as 0x00BBGGRR, indexed by code. Any thread may ask.
    std::shared_ptr<const std::vector<std::uint32_t>> coloursOf(const GridHeader& grid);

private:
    std::mutex mutex_;
    std::vector<ColourInflection> stops_;
    double zmin_ = 0;
    double zmax_ = 0;
    std::shared_ptr<const std::vector<std::uint32_t>> colours_;
};

}  // namespace gridfile
