#pragma once

#include <cstdint>
#include <optional>

#include "gridfile/format/grid_header.h"
#include "platform/progress.h"

namespace gridfile {

struct CodeSpread {
    std::uint64_t cells = 0;  ///< That are not null
    /// How far their codes deviate from the mean code cut to a whole one, in 16-bit steps whatever the storage.
    double deviation = 0;
};

/// Counts a grid's cells and measures how widely their codes spread; nothing after a cancel.
std::optional<CodeSpread> measureCodeSpread(const GridHeader& grid, platform::Progress& progress);

}  // namespace gridfile
