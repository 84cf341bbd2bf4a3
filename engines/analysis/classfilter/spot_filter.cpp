/*
 * Recolours small spots directly in the cells of a ClassMap. For each class in turn, run() takes
 * the seeds to filterFrom(), which gathers the spot, lets successorOf() choose a class from the
 * tally along the outer outline, and writes cells and marks. The gathered spot and the tally are
 * members used again for every seed, so each step must leave them ready for the next.
 */
#include "engines/analysis/classfilter/spot_filter.h"

#include <algorithm>
#include <utility>

namespace classfilter {
namespace {

struct Offset {
    int rows;
    int columns;
};

/// By heading: east, south, west, north.
constexpr Offset stepOf[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
/// From a corner to the cell on the right of the step that leaves it; so also the four cells at a corner.
constexpr Offset cellOnRight[] = {{0, 0}, {0, -1}, {-1, -1}, {-1, 0}};

constexpr std::size_t stepsPerReport = 1 << 12;

void stopUnless(bool goesOn) {
    gridfile::require(goesOn, gridfile::status::cancelled);
}

}  // namespace

// A negative area counts as 0, since as an unsigned number it would make every spot small. With 0
// nothing is recoloured, because a spot has at least one cell. The order of classes is fixed here
// and does not follow later recolouring.
SpotFilter::SpotFilter(ClassMap& map, int area, double level, platform::Progress& progress)
    : map_(map),
      cells_(map.cells()),
      area_(std::max(area, 0)),
      level_(level),
      progress_(progress),
      order_(map.classesByCount()),
      placeInOrder_(order_.size()),
      marks_(cells_.size(), Mark::None),
      tally_(order_.size()) {
    for (std::size_t place = 0; place < order_.size(); ++place) placeInOrder_[order_[place]] = std::uint16_t(place);
}

void SpotFilter::run() {
    std::uint64_t total = 0;
    for (const std::uint16_t number : order_) total += map_.seedsOf(number).size();
    std::uint64_t done = 0;
    for (const std::uint16_t number : order_) {
        for (const Cell seed : map_.seedsOf(number)) {
            if (done % stepsPerReport == 0) stopUnless(progress_.report(done, total));
            filterFrom(seed, number);
            ++done;
        }
    }
}

void SpotFilter::filterFrom(Cell seed, std::uint16_t number) {
    const std::size_t start = map_.indexOf(seed.row, seed.column);
    // A seed can be out of date: its cell was recoloured, or an earlier seed led to the same spot.
    if (cells_[start] != number || marks_[start] != Mark::None) return;

    const std::uint16_t successor = gather(seed, number) ? successorOf(number) : number;
    for (const Cell cell : spot_) {
        const std::size_t index = map_.indexOf(cell.row, cell.column);
        cells_[index] = successor;
        // When the search stopped early, the cells found so far are marked as staying, so later
        // seeds of that spot end on them. Recoloured cells lose their mark, because they must be
        // found again if their new class is still to come.
        marks_[index] = successor == number ? Mark::Stays : Mark::None;
    }
}

bool SpotFilter::gather(Cell seed, std::uint16_t number) {
    spot_.assign(1, seed);
    marks_[map_.indexOf(seed.row, seed.column)] = Mark::InSpot;
    for (std::size_t next = 0; next < spot_.size(); ++next) {
        // Each cell added brings another turn of the loop, so the size is also checked after the
        // last one was added.
        if (spot_.size() > area_) return false;
        if ((next + 1) % stepsPerReport == 0) stopUnless(progress_.keepAlive());

        const Cell cell = spot_[next];
        for (int row = cell.row - 1; row <= cell.row + 1; ++row) {
            for (int column = cell.column - 1; column <= cell.column + 1; ++column) {
                if (!hasClass(row, column, number)) continue;
                Mark& mark = marks_[map_.indexOf(row, column)];
                // A small spot is marked whole, so this is a part of a large one.
                if (mark == Mark::Stays) return false;
                if (std::exchange(mark, Mark::InSpot) == Mark::None)
                    spot_.push_back({std::uint16_t(row), std::uint16_t(column)});
            }
        }
    }
    return true;
}

std::uint64_t SpotFilter::countNeighbours(std::uint16_t number) {
    // The topmost cell, and the leftmost of its row, has no spot cell above it or to its left. The
    // walk therefore passes its upper left corner only once, and coming back there ends the
    // outline.
    const Cell first = std::ranges::min(spot_, {}, [](Cell cell) { return std::pair(cell.row, cell.column); });
    std::uint64_t neighbours = 0;
    int row = first.row;
    int column = first.column;
    int heading = 0;
    // A cell of this class that touches the outline belongs to the spot, as the spot was gathered
    // whole; comparing the class is enough.
    const auto hasSpotOnRight = [&](int way) {
        return hasClass(row + cellOnRight[way].rows, column + cellOnRight[way].columns, number);
    };
    do {
        row += stepOf[heading].rows;
        column += stepOf[heading].columns;
        // For a single cell inside the grid, four corners with three other cells each give 12
        // counts: a neighbour across an edge counts twice, one across a corner once.
        for (const Offset to : cellOnRight) {
            if (!map_.contains(row + to.rows, column + to.columns)) continue;
            const std::uint16_t neighbour = cells_[map_.indexOf(row + to.rows, column + to.columns)];
            if (neighbour == number) continue;
            ++neighbours;
            // Null adds to the total but not to the tally, so it lowers the share of the others. A
            // class is listed when its tally leaves 0, which puts it in the list once.
            if (neighbour != 0 && tally_[neighbour]++ == 0) tallied_.push_back(neighbour);
        }
        // Trying the left turn first keeps cells that meet at a corner inside one outline.
        const int left = (heading + 3) % 4;
        heading = hasSpotOnRight(left) ? left : hasSpotOnRight(heading) ? heading : (heading + 1) % 4;
    } while (row != first.row || column != first.column);
    return neighbours;
}

std::uint16_t SpotFilter::successorOf(std::uint16_t number) {
    const std::uint64_t neighbours = countNeighbours(number);
    if (tallied_.empty()) return number;

    // Of equally common classes the one earlier in the order wins: places 1 and 3 compare as -1
    // and -3, so the rarer class is taken.
    const std::uint16_t dominant =
        std::ranges::max(tallied_, {}, [&](std::uint16_t n) { return std::pair(tally_[n], -placeInOrder_[n]); });
    const bool isUniform = double(tally_[dominant]) * 100 > level_ * double(neighbours);
    // Only the listed classes are reset, so the cost does not grow with the number of classes. The
    // next spot relies on a tally of zeros.
    for (const std::uint16_t counted : tallied_) tally_[counted] = 0;
    tallied_.clear();
    return isUniform ? dominant : number;
}

}  // namespace classfilter
