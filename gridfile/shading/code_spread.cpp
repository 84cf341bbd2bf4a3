#include "gridfile/shading/code_spread.h"

#include <cmath>
#include <span>
#include <vector>

#include "gridfile/format/vectorised.h"
#include "gridfile/operations/cell_runs.h"

namespace gridfile {
namespace {

/// Holds the squares of the 2^32 cells of the largest grid, so all sums are exact and their order doesn't matter.
using WideSum = unsigned __int128;

struct CodeSums {
    std::uint64_t cells = 0;
    std::uint64_t codes = 0;
    WideSum squares = 0;

    void add(const CodeSums& other) {
        cells += other.cells;
        codes += other.codes;
        squares += other.squares;
    }
};

LU_VECTORISED CodeSums sumsOf(std::span<const std::uint16_t> run) {
    static_assert(longestRun <= 1 << 16, "the codes of a run add up within 32 bits");
    std::uint32_t cells = 0;
    std::uint32_t codes = 0;
    std::uint64_t squares = 0;
    for (const std::uint32_t code : run) {
        cells += code != 0;
        codes += code;
        squares += static_cast<std::uint32_t>(code * code);
    }
    return {cells, codes, squares};
}

LU_VECTORISED CodeSums sumsOf(std::span<const std::uint32_t> run) {
    std::uint64_t cells = 0;
    std::uint64_t codes = 0;
    std::uint64_t lowHalves = 0;
    std::uint64_t highHalves = 0;
    for (const std::uint64_t code : run) {
        cells += code != 0;
        codes += code;
        lowHalves += static_cast<std::uint32_t>(code * code);
        highHalves += (code * code) >> 32;
    }
    return {cells, codes, (WideSum{highHalves} << 32) + lowHalves};
}

}  // namespace

std::optional<CodeSpread> measureCodeSpread(const GridHeader& grid, platform::Progress& progress) {
    std::vector<CodeSums> sumsOfWorker(platform::workerCount());
    if (!scanCells(grid, progress, [&]<class Cell>(std::span<const Cell> run, std::size_t worker) {
            if constexpr (sizeof(Cell) > 1) sumsOfWorker[worker].add(sumsOf(run));
        })) {
        return std::nullopt;
    }
    CodeSums sums;
    for (const CodeSums& part : sumsOfWorker) sums.add(part);
    if (sums.cells == 0) return CodeSpread{};

    const WideSum mean = sums.codes / sums.cells;
    const WideSum squaredDistances = sums.squares + mean * mean * sums.cells - 2 * mean * sums.codes;
    const double deviation = std::sqrt(static_cast<double>(squaredDistances) / static_cast<double>(sums.cells));
    return CodeSpread{sums.cells, deviation * 65534 / (grid.coding().largestCode() - 1)};
}

}  // namespace gridfile
