/*
 * Loads a classified grid into memory and surveys it in two parallel passes. The first pass reads
 * the cells; the second splits each row into runs of one class, counts their cells and notes the
 * seeds from which spots are searched. The parts made by the workers are then joined on one
 * thread.
 */
#include "engines/analysis/classfilter/class_map.h"

#include <algorithm>
#include <numeric>

#include "platform/parallel.h"

namespace classfilter {

ClassMap::ClassMap(const gridfile::GridReader& grid, platform::Progress& progress)
    : rows_(grid.nrows()),
      columns_(grid.ncols()),
      cells_(grid.lattice().cellCount()),
      counts_(grid.header().classes->highest + std::size_t(1)),
      seeds_(counts_.size()) {
    // A band has up to 131072 cells in whole rows: 32 rows at 4000 columns, 2 at 50000.
    const int rowsPerBand = (1 << 17) / columns_;
    const auto forEachBand = [&](const std::function<void(platform::Share)>& work) {
        gridfile::require(platform::parallelFor(rows_, rowsPerBand, progress, work), gridfile::status::cancelled);
    };

    progress.setStage(0, 50);
    forEachBand([&](platform::Share band) {
        grid.readRows(int(band.begin), cells().subspan(band.begin * columns_, (band.end - band.begin) * columns_));
    });

    // This waits until all rows are read, because the first row of a band is compared with the
    // last row of the band before it.
    progress.setStage(50, 100);
    std::vector<std::vector<std::uint64_t>> counts(platform::workerCount(), counts_);
    // Counts are kept by worker, since their sum has no order. Seeds are kept by band, so their
    // order by row does not depend on which thread was faster.
    std::vector<std::vector<Cell>> seedsOfBands(rows_ / rowsPerBand + 1);
    forEachBand([&](platform::Share band) {
        std::vector<Cell> seeds;
        for (int row = int(band.begin); row < int(band.end); ++row) survey(row, counts[band.worker], seeds);
        seedsOfBands[band.begin / rowsPerBand] = std::move(seeds);
    });

    for (const auto& part : counts) std::ranges::transform(counts_, part, counts_.begin(), std::plus());
    for (std::vector<Cell>& seeds : seedsOfBands) {
        for (const Cell seed : seeds) seeds_[cells_[indexOf(seed.row, seed.column)]].push_back(seed);
        seeds = std::vector<Cell>();
    }
}

void ClassMap::survey(int row, std::vector<std::uint64_t>& counts, std::vector<Cell>& seeds) const {
    const std::uint16_t* const cells = &cells_[indexOf(row, 0)];
    for (int begin = 0, end = 0; begin < columns_; begin = end) {
        const std::uint16_t number = cells[begin];
        while (end < columns_ && cells[end] == number) ++end;
        counts[number] += std::uint64_t(end - begin);

        const auto isAbove = [&](int column) {
            return contains(row - 1, column) && cells_[indexOf(row - 1, column)] == number;
        };
        // Only the run's first cell is tested. A run in columns 3 to 5 that meets its class above
        // only at column 5 still gives a seed, which costs a short extra search but loses no spot.
        if (!isAbove(begin - 1) && !isAbove(begin) && !isAbove(begin + 1))
            seeds.push_back({std::uint16_t(row), std::uint16_t(begin)});
    }
}

std::vector<std::uint16_t> ClassMap::classesByCount() const {
    std::vector<std::uint16_t> numbers(counts_.size());
    std::iota(numbers.begin(), numbers.end(), std::uint16_t(0));
    // Null keeps its place at the front. With counts of 5, 3 and 3 for the classes 1, 2 and 3 the
    // result is 0, 2, 3, 1.
    std::ranges::stable_sort(numbers.begin() + 1, numbers.end(), {}, [&](std::uint16_t n) { return counts_[n]; });
    return numbers;
}

}  // namespace classfilter
