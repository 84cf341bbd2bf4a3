// Border following after Suzuki and Abe, "Topological structural analysis of digitized binary images by border
// following" (1985), along the edges between set and clear cells.
#include <algorithm>
#include <limits>
#include <memory>
#include <new>
#include <utility>
#include <vector>

#include "engines/analysis/vectorize/Vectorize.h"
#include "engines/analysis/vectorize/bit_plane.h"

namespace vectorize {
namespace {

using Around = BitPlane::Around;

struct Entry {
    std::int32_t x;
    std::int32_t y;

    bool operator==(const Entry&) const = default;
    Entry operator+(Entry step) const { return {x + step.x, y + step.y}; }
};

using Entries = geometry::BulkVector<Entry>;

/// Each a right turn from the one before. A border is followed with the set cells on its right.
enum Heading { East, South, West, North };
constexpr Entry stepOf[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};

BitPlane areaCellsOf(const BitPlane& cells) {
    return cells.where([](const Around& a) {
        return ((a.left | a.right) & (a.up | a.down)) | (a.upLeft & (a.left | a.up)) | (a.upRight & (a.right | a.up)) |
               (a.downLeft & (a.left | a.down)) | (a.downRight & (a.right | a.down));
    });
}

BitPlane singleCellsOf(const BitPlane& cells) {
    return cells.where([](const Around& a) {
        return ~(a.upLeft | a.up | a.upRight | a.left | a.right | a.downLeft | a.down | a.downRight);
    });
}

/// Moves the lines that touch an area from `lines` to `areas`.
void attachLines(BitPlane& areas, BitPlane& lines) {
    std::vector<Entry> reached;
    const auto forNeighbours = [](Entry cell, const auto& visit) {
        for (int y = cell.y - 1; y <= cell.y + 1; ++y)
            for (int x = cell.x - 1; x <= cell.x + 1; ++x) visit(y, x);
    };
    const auto attach = [&](int row, int column) {
        if (!lines.has(row, column)) return;
        lines.clear(row, column);
        areas.set(row, column);
        reached.push_back({column, row});
    };
    lines.forEach([&](int row, int column) {
        forNeighbours({column, row}, [&](int y, int x) {
            if (areas.has(y, x)) attach(row, column);
        });
    });
    while (!reached.empty()) {
        const Entry cell = reached.back();
        reached.pop_back();
        forNeighbours(cell, attach);
    }
}

/// Appends the outlines of cells among which no single one is.
void trace(const BitPlane& cells, Entries& entries) {
    // The upper and lower edges that no outline has passed yet.
    BitPlane tops = cells.where([](const Around& a) { return ~a.up; });
    BitPlane bottoms = cells.where([](const Around& a) { return ~a.down; });

    const auto follow = [&](Entry start, int startHeading, std::int32_t kind) {
        if (!entries.empty()) entries.push_back({separator, kind});
        entries.push_back(start);
        Entry at = start;
        int heading = startHeading;
        do {
            if (heading == East) tops.clear(at.y, at.x);
            if (heading == West) bottoms.clear(at.y, at.x);
            const int left = (heading + 3) % 4;
            const Entry ahead = at + stepOf[heading];
            if (const Entry aslant = ahead + stepOf[left]; cells.has(aslant.y, aslant.x)) {
                entries.push_back(at = aslant);
                heading = left;
            } else if (cells.has(ahead.y, ahead.x)) {
                entries.push_back(at = ahead);
            } else {
                heading = (heading + 1) % 4;
            }
        } while (at != start || heading != startHeading);
        entries.pop_back();
    };

    // In the order of reading, an outer outline is first met at an upper edge and that of a hole at a lower one.
    cells.where([](const Around& a) { return ~(a.up & a.down); }).forEach([&](int row, int column) {
        if (tops.has(row, column)) follow({column, row}, East, outerKind);
        if (bottoms.has(row, column)) follow({column, row}, West, holeKind);
    });
}

Entries entriesOf(int rows, int columns, std::uint8_t* raster, int mode) {
    const BitPlane cells(rows, columns, raster);
    BitPlane areas = areaCellsOf(cells);
    BitPlane lines = cells - areas;
    Entries entries;
    if (mode == AreasOnly) {
        lines.clearIn(raster);
        trace(areas, entries);
        return entries;
    }

    const BitPlane isolated = singleCellsOf(cells);
    isolated.clearIn(raster);
    lines -= isolated;
    mode == WithLines ? attachLines(areas, lines) : areas.clearIn(raster);
    const BitPlane stubs = singleCellsOf(lines);
    trace(areas, entries);
    trace(lines - stubs, entries);
    for (const BitPlane* singles : {&isolated, &stubs}) {
        singles->forEach([&](int row, int column) {
            entries.push_back({separator, outerKind});
            entries.push_back({column, row});
        });
    }
    return entries;
}

/// The arrays for the caller lie in bulk memory, each behind its block's size, which freeing needs.
struct ArrayDeleter {
    void operator()(std::int32_t* values) const {
        auto* block = reinterpret_cast<std::size_t*>(values) - 1;
        platform::freeBulk(block, *block);
    }
};
using Array = std::unique_ptr<std::int32_t, ArrayDeleter>;

Array arrayOf(const Entries& entries, std::int32_t Entry::* field) {
    const std::size_t bytes = sizeof(std::size_t) + entries.size() * sizeof(std::int32_t);
    auto* block = static_cast<std::size_t*>(platform::allocateBulk(bytes));
    *block = bytes;
    Array values(reinterpret_cast<std::int32_t*>(block + 1));
    std::ranges::transform(entries, values.get(), field);
    return values;
}

}  // namespace

int Vectorize(int rows, int cols, std::uint8_t* raster, int mode, std::int32_t*& x, std::int32_t*& y,
              std::int32_t& count) {
    count = 0;
    if (rows <= 0 || cols <= 0) return 0;
    if (!raster || mode < AreasOnly || mode > LinesApart) return badArgument;
    try {
        const Entries entries = entriesOf(rows, cols, raster, mode);
        if (entries.empty()) return 0;
        if (entries.size() > std::size_t(std::numeric_limits<std::int32_t>::max())) return outOfMemory;
        Array columns = arrayOf(entries, &Entry::x);
        y = arrayOf(entries, &Entry::y).release();
        x = columns.release();
        count = std::int32_t(entries.size());
        return 0;
    } catch (const std::bad_alloc&) {
        return outOfMemory;
    }
}

void delete_xy_bounds(std::int32_t*& x, std::int32_t*& y) {
    const Array columns(std::exchange(x, nullptr));
    const Array rows(std::exchange(y, nullptr));
}

}  // namespace vectorize
