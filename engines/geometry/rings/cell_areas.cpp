/*
 * Labels connected areas in two passes over runs of equal cells. Adding a row links each new run
 * to the runs of its class that it overlaps in the row above, as a union-find forest whose roots
 * are the earliest runs. Finishing then replaces these links, in reading order, by area numbers,
 * and walks each new area's boundary once to learn which run ends lie on it; the parents of later
 * areas follow from those marks. Outlines use the same walk, and lookups by cell need the finished
 * links.
 */
#include "engines/geometry/rings/cell_areas.h"

#include <algorithm>
#include <new>

namespace geometry {
namespace {

/// Headings, each a right turn from the one before.
enum Heading { East, South, West, North };

constexpr CellCorner stepOf[] = {{0, 1}, {1, 0}, {0, -1}, {-1, 0}};
/// From a corner to the cell on the right of the step that leaves it.
constexpr CellCorner cellOnRight[] = {{0, 0}, {0, -1}, {-1, -1}, {-1, 0}};

Heading turnedRight(Heading heading) {
    return Heading((heading + 1) % 4);
}
Heading turnedLeft(Heading heading) {
    return Heading((heading + 3) % 4);
}

}  // namespace

void CellAreas::addRow(std::span<const std::uint16_t> classes) {
    // A row adds at most one run per cell, so this keeps every run and area number below the value
    // reserved for no parent.
    if (runs_.size() + classes.size() >= CellArea::none) throw std::bad_alloc();
    const int row = rows();
    for (int column = 0; column < columns_; ++column)
        if (column == 0 || classes[column] != classes[column - 1])
            runs_.push_back({column, classes[column], false, std::uint32_t(runs_.size())});
    // Closes the row before the merge, because endOf reads the start of the following row.
    rowStarts_.push_back(std::uint32_t(runs_.size()));
    if (row == 0) return;

    // Both rows are covered without gaps, so stepping past whichever run ends first meets every pair that overlaps.
    for (std::uint32_t above = rowStarts_[row - 1], below = rowStarts_[row]; below < runs_.size();) {
        if (runs_[above].classNumber == runs_[below].classNumber) {
            const std::uint32_t a = rootOf(above), b = rootOf(below);
            // The smaller root wins, so a root is the area's first run in reading order, which is
            // what finish relies on.
            runs_[std::max(a, b)].link = std::min(a, b);
        }
        const int aboveEnd = endOf(above, row - 1), belowEnd = endOf(below, row);
        if (aboveEnd <= belowEnd) ++above;
        if (belowEnd <= aboveEnd) ++below;
    }
}

template <class Step>
void CellAreas::walk(const CellArea& area, Step step) const {
    CellCorner at = area.first;
    const auto hasAreaOnRight = [&](Heading heading) {
        return hasClass(at.row + cellOnRight[heading].row, at.column + cellOnRight[heading].column, area.classNumber);
    };
    // The cell above the first one is not in the area, so the walk turns at once and leaves
    // eastwards. That makes the first corner count as a turn: a single cell yields four corners.
    Heading heading = North;
    do {
        const Heading before = heading;
        if (!hasAreaOnRight(heading))
            heading = turnedRight(heading);
        else if (hasAreaOnRight(turnedLeft(heading)))
            heading = turnedLeft(heading);
        step(at, heading, heading != before);
        at = {at.row + stepOf[heading].row, at.column + stepOf[heading].column};
    } while (at != area.first);
}

std::vector<CellArea> CellAreas::finish(const std::function<void(int row)>& behindRow) {
    std::vector<CellArea> areas;
    for (int row = 0; row < rows(); ++row) {
        for (std::uint32_t index = rowStarts_[row]; index < rowStarts_[row + 1]; ++index) {
            Run& run = runs_[index];
            if (run.link != index) {
                // The link leads to an earlier run, which already holds its area number.
                run.link = runs_[run.link].link;
            } else {
                // As in Suzuki and Abe, "Topological structural analysis of digitized binary images by border
                // following" (1985): the area on the left either encloses the new one or shares its parent.
                std::uint32_t parent = CellArea::none;
                // In a ring of class 1 around one cell of class 2, the run left of that cell ends
                // at the hole, so the ring is the parent. Had it ended on the outer boundary, the
                // two areas would be neighbours.
                if (run.begin > 0) {
                    const Run& left = runs_[index - 1];
                    parent = left.endsOutside ? areas[left.link].parent : left.link;
                }
                run.link = std::uint32_t(areas.size());
                walk(areas.emplace_back(CellArea{run.classNumber, parent, {row, run.begin}, 0}),
                     [&](CellCorner at, Heading heading, bool) {
                         // Going south, the area lies to the west, so the cell left of the corner
                         // is the last of its run.
                         if (heading == South) runs_[runAt(at.row, at.column - 1)].endsOutside = true;
                     });
            }
            areas[run.link].cells += std::uint64_t(endOf(index, row) - run.begin);
        }
        if (behindRow) behindRow(row);
    }
    return areas;
}

std::vector<CellCorner> CellAreas::outline(const CellArea& area) const {
    std::vector<CellCorner> corners;
    walk(area, [&](CellCorner at, Heading, bool turns) {
        if (turns) corners.push_back(at);
    });
    return corners;
}

int CellAreas::endOf(std::uint32_t run, int row) const {
    return run + 1 < rowStarts_[row + 1] ? runs_[run + 1].begin : columns_;
}

std::uint32_t CellAreas::runAt(int row, int column) const {
    // Finds the last run that begins at or before the column: with runs from 0, 3 and 5, column 4
    // belongs to the second.
    const auto behind = std::upper_bound(runs_.begin() + rowStarts_[row], runs_.begin() + rowStarts_[row + 1], column,
                                         [](int wanted, const Run& run) { return wanted < run.begin; });
    return std::uint32_t(behind - runs_.begin() - 1);
}

bool CellAreas::hasClass(int row, int column, std::uint16_t classNumber) const {
    return row >= 0 && row < rows() && column >= 0 && column < columns_ &&
           runs_[runAt(row, column)].classNumber == classNumber;
}

// Shortens the path while climbing, by pointing runs at their grandparents: after 5 to 3 to 1, run
// 5 links to 1 directly.
std::uint32_t CellAreas::rootOf(std::uint32_t run) {
    while (runs_[run].link != run) run = runs_[run].link = runs_[runs_[run].link].link;
    return run;
}

}  // namespace geometry
