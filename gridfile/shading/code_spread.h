#pragma once

#include <cstdint>
#include <optional>

#include "gridfile/grid_header.h"
#include "platform/progress.h"

namespace gridfile {

struct CodeSpread {
    std::uint64_t cells = 0;  ///< That are not null
    /// Of their codes around the mean code cut to a whole one, in steps of a 16-bit grid whatever the storage.
    double deviation = 0;
};

/// Nothing after a cancel.
std::optional<CodeSpread> measureCodeSpread(const GridHeader& grid, platform::Progress& progress);

}  // namespace gridfile
