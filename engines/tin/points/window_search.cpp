#include "engines/tin/points/window_search.h"

#include <bit>

#include "platform/parallel.h"

namespace tin {
namespace {

constexpr double mostCellsPerSide = 1 << 30;
/// Cells are a little larger than the reach, so that rounding cannot put a neighbour two cells away.
constexpr double cellSlack = 1.001;
/// The columns are first dealt into 2 to this power of buckets, which the cores then sort.
constexpr int bucketBits = 11;
constexpr std::size_t bucketsPerShare = 16;

}  // namespace

WindowSearch::WindowSearch(std::span<const geometry::Point2> places, const geometry::Box& extent, double reach)
    : places_(places),
      reach_(reach),
      origin_(extent.low),
      cellSize_(cellSlack * std::max(reach, extent.largerSide() / mostCellsPerSide)),
      entries_(sortedEntries(extent)) {}

WindowSearch::Cell WindowSearch::cellOf(geometry::Point2 place) const {
    const geometry::Point2 offset = place - origin_;
    return static_cast<Cell>(offset.x / cellSize_) * columnStep + static_cast<Cell>(offset.y / cellSize_);
}

Buckets<WindowSearch::Entry> WindowSearch::sortedEntries(const geometry::Box& extent) const {
    const auto lastCell = static_cast<std::uint64_t>(cellOf(extent.high));
    const int shift = std::max(0, static_cast<int>(std::bit_width(lastCell)) - bucketBits);
    constexpr std::size_t bucketCount = 1 << bucketBits;
    Buckets<Entry> entries(bucketCount, [&](auto add) {
        for (std::uint32_t point = 0; point < places_.size(); ++point) {
            const Cell cell = cellOf(places_[point]);
            add(cell >> shift, Entry{cell, point});
        }
    });
    platform::parallelFor(bucketCount, bucketsPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) std::ranges::sort(entries[i], {}, &Entry::cell);
    });
    return entries;
}

std::vector<std::uint32_t> WindowSearch::crowdedPoints() const {
    const std::span<const Entry> entries = entries_.all();
    const auto isTakenAround = [&](Cell middle, std::size_t& cursor) {
        while (cursor < entries.size() && entries[cursor].cell < middle - 1) ++cursor;
        return cursor < entries.size() && entries[cursor].cell <= middle + 1;
    };
    std::vector<std::uint32_t> crowded;
    std::size_t west = 0;
    std::size_t east = 0;
    for (std::size_t i = 0; i < entries.size(); ++i) {
        const Cell cell = entries[i].cell;
        const bool south = i > 0 && entries[i - 1].cell >= cell - 1;
        const bool north = i + 1 < entries.size() && entries[i + 1].cell <= cell + 1;
        if (south || north || isTakenAround(cell - columnStep, west) || isTakenAround(cell + columnStep, east)) {
            crowded.push_back(entries[i].point);
        }
    }
    return crowded;
}

}  // namespace tin
