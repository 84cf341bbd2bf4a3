#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

#include "gridfile/decimal_numbers.h"
#include "gridfile/point_sampler.h"
#include "platform/progress.h"
#include "spatial/coordinates/ground_measure.h"
#include "spatial/region_scan.h"

namespace spatial {

/// Sums over the codes of a region's cells. They are whole numbers, so they are exact in any order.
struct CodeSums {
    struct Extreme {
        std::uint32_t code;
        std::uint64_t cell = std::numeric_limits<std::uint64_t>::max();  ///< the first that has it, row by row
    };

    std::uint64_t nulls = 0;  ///< with the nodes of the lattice continued beyond the grid
    std::uint64_t count = 0;  ///< of the others
    std::uint64_t sum = 0;
    unsigned __int128 sumOfSquares = 0;
    unsigned __int128 regionArea = 0;  ///< of all cells, in units of RegionTally::areaUnit
    unsigned __int128 area = 0;        ///< of those with a value
    unsigned __int128 sumByArea = 0;   ///< of each code times its cell's area
    Extreme lowest{std::numeric_limits<std::uint32_t>::max()};
    Extreme highest{0};

    void add(const CodeSums& other);
};

/// A value, and how many cells of a region have it.
struct CellsOfValue {
    double value;
    std::uint64_t cells;
};

/// Counts the cells of one grid inside region after region; those of large regions on all cores. Their codes are the
/// stored ones, unless the reader restores whole numbers: then these are counted up from the grid's lowest, which is 1.
class RegionTally {
public:
    /// The reader must outlive the tally.
    explicit RegionTally(const gridfile::GridReader& reader);

    const gridfile::GridHeader& grid() const { return reader_.header(); }
    /// Of the coordinates' unit squared; of square metres for a grid in degrees, whose cells narrow towards the poles.
    double areaUnit() const { return areaUnit_; }
    /// The value of a code of a continuous grid, or of a mean of codes.
    double valueOf(double code) const;
    /// The same without what storage made of it, for the code of a cell.
    double numberOf(double code) const { return numbers_.of(valueOf(code)); }
    /// The difference in value between two neighbouring codes.
    double step() const;

    /// Counts the cells inside a region and sums their codes; nothing after a cancel.
    std::optional<CodeSums> count(const Rings& region, platform::Progress& progress);

    /// How many cells of the region counted last have this code; for cells of up to 16 bits.
    std::uint64_t cellsWithCode(std::uint32_t code) const;
    /// Their area, for a classified grid.
    std::uint64_t areaWithCode(std::uint32_t code) const;
    /// All values in the region counted last, from the lowest on. Codes of more than 16 bits are rounded to 16.
    std::vector<CellsOfValue> cellsOfValues() const;
    /// The mean of the two middle codes of the region counted last, which must have cells. For codes of more than 16
    /// bits it is read again. Nothing after a cancel.
    std::optional<double> medianCode(const Rings& region, const CodeSums& sums, platform::Progress& progress);

private:
    /// Which 16 bits of a code choose its bin, and which codes are counted at all.
    struct Binning {
        int shift;
        std::uint32_t mask = 0;
        std::uint32_t prefix = 0;
    };
    struct Worker {
        CodeSums sums;
        std::vector<std::uint32_t> bins;
        std::vector<std::uint64_t> areas;  ///< of the cells in each bin, for classes on the sphere
        std::vector<std::uint32_t> codes;
        std::vector<float> numbers;
        std::uint32_t firstUsedBin = 0;  ///< so that a small region does not pay for all 65536
        std::uint32_t endOfUsedBins = 0;
    };
    struct Rank {
        std::uint32_t bin;
        std::uint64_t withinBin;
    };

    std::optional<CodeSums> countInBins(const Rings& region, Binning binning, platform::Progress& progress);
    void countRuns(const std::vector<gridfile::CellBlock>& runs, std::size_t cells, Binning binning);
    void countRun(gridfile::NodeIndex first, std::span<const std::uint32_t> codes, Binning binning,
                  Worker& worker) const;
    /// The codes of whole numbers for stored ones, which may lie in `worker.codes` and are lost then.
    std::span<const std::uint32_t> numbered(std::span<const std::uint32_t> stored, Worker& worker) const;
    double lowestNumber() const { return std::floor(grid().coding().lo()); }
    /// Whether some codes need more than 16 bits.
    bool hasWideCodes() const;
    Rank findRank(std::uint64_t rank) const;

    /// Of one cell, in units of `areaUnit`. The row may lie beyond the grid.
    std::uint32_t cellArea(std::int64_t row) const;

    const gridfile::GridReader& reader_;
    gridfile::DecimalNumbers numbers_;
    std::optional<GroundMeasure> sphere_;  ///< for longitude and latitude
    double areaUnit_;
    gridfile::PointSampler recentCells_;  ///< small regions side by side share their reads through it
    std::vector<Worker> workers_;
};

}  // namespace spatial
