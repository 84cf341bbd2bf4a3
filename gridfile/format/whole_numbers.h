#pragma once

#include <algorithm>
#include <atomic>
#include <span>
#include <vector>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/header_image.h"
#include "platform/parallel.h"

namespace gridfile {

/// The narrowest storage from which whole numbers in that range come back nearer to themselves than to others. In
/// 16-bit steps of nearly 1 some would lie halfway between two.
StorageKind storageKeepingApart(const ValueRange& wholeNumbers);

/// Whether all values that are not null lie so near to whole numbers.
bool areWhole(std::span<const float> values, float tolerance);

/// Whether some rows of a GridReader or GridSpool hold nothing but whole numbers, such as codes, which storage has
/// rounded by up to `tolerance`. For other numbers the first rows tell; steps coarser than whole numbers never do.
template <class Grid>
bool holdsWholeNumbers(const Grid& grid, float tolerance, int firstRow, int rows) {
    if (tolerance >= 0.5F) return false;
    constexpr int cellsPerShare = 1 << 15;
    std::vector<std::vector<float>> buffers(platform::workerCount());
    std::atomic isWhole = true;
    platform::parallelFor(rows, std::max(cellsPerShare / grid.ncols(), 1), [&](platform::Share share) {
        if (!isWhole) return;
        std::vector<float>& values = buffers[share.worker];
        values.resize((share.end - share.begin) * grid.ncols());
        grid.readRows(firstRow + static_cast<int>(share.begin), values);
        if (!areWhole(values, tolerance)) isWhole = false;
    });
    return isWhole;
}

/// Turns the codes of a grid that holds nothing but whole numbers into those that were written.
class WholeNumbers {
public:
    explicit WholeNumbers(const CellCoding& coding);

    /// Whether steps are so coarse that the number nearest to a code's value need not be the one that was written. Then
    /// a code that no whole number has becomes 0.5.
    bool areFoundByCode() const { return !byCode_.empty(); }

    float of(std::uint32_t code) const;
    void decode(std::span<const std::uint16_t> codes, std::span<float> values) const;
    void decode(std::span<const std::uint32_t> codes, std::span<float> values) const;

private:
    template <class Code>
    void decodeAll(std::span<const Code> codes, std::span<float> values) const;

    CellCoding coding_;
    std::vector<float> byCode_;
};

}  // namespace gridfile
