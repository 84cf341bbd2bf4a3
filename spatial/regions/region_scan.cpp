#include "spatial/region_scan.h"

#include <algorithm>
#include <cmath>

namespace spatial {
namespace {

/// In cells. Coordinates that were meant to lie on the lattice miss it by their rounding.
constexpr double nodeTolerance = 1e-6;

/// The continued lattice ends here, so that counts of its nodes fit 64 bits.
constexpr std::int64_t farthestNode = std::int64_t{1} << 30;

/// The first node at or behind a position, counted in cells.
std::int64_t firstNodeFrom(double position) {
    constexpr auto limit = static_cast<double>(farthestNode);
    return static_cast<std::int64_t>(std::clamp(std::ceil(position - nodeTolerance), -limit, limit));
}

CellRun limitsOf(int count, RegionScan::Reach reach) {
    return reach == RegionScan::Reach::WithinGrid ? CellRun{0, count} : CellRun{-farthestNode, farthestNode};
}

bool isFinite(Point point) {
    return std::isfinite(point.x) && std::isfinite(point.y);
}

}  // namespace

Rings regionRings(const tabrix::TbxlObject& object) {
    Rings rings;
    if (object.type != tabrix::TbxlObjectType::Region) return rings;
    for (const tabrix::TbxlSection& section : std::span(object.region.sections, object.region.sectionCount)) {
        if (section.pointCount <= 0) continue;
        Ring& ring = rings.emplace_back(section.points, section.points + section.pointCount);
        if (ring.size() == 1 || ring.back() != ring.front()) ring.push_back(section.points[0]);
    }
    return rings;
}

RegionScan::RegionScan(const Rings& rings, const Lattice& lattice, Reach reach, Rule rule)
    : rule_(rule),
      rows_(lattice.nrows),
      columnLimits_(limitsOf(lattice.ncols, reach)),
      rowLimits_(limitsOf(lattice.nrows, reach)) {
    const double cellSize = lattice.cellSize();
    const auto inCells = [&](Point point) {
        return Point{(point.x - lattice.xmin) / cellSize, (point.y - lattice.ymin) / cellSize};
    };
    for (const Ring& ring : rings) {
        if (!std::ranges::all_of(ring, isFinite, inCells)) continue;
        for (std::size_t i = 0; i < ring.size(); ++i) addEdge(inCells(ring[i]), inCells(ring[(i + 1) % ring.size()]));
    }
    if (edges_.empty()) return;
    std::ranges::sort(edges_, {}, &Edge::firstRow);
    lastRow_ = std::ranges::max(edges_, {}, &Edge::lastRow).lastRow;
}

// An edge is always kept from south to north, so two regions that share it get the very same crossings.
void RegionScan::addEdge(Point from, Point to) {
    const int winding = from.y > to.y ? -1 : 1;
    if (winding < 0) std::swap(from, to);
    const std::int64_t firstRow = std::max(rows_ - firstNodeFrom(to.y), rowLimits_.first);
    const std::int64_t lastRow = std::min(rows_ - 1 - firstNodeFrom(from.y), rowLimits_.end - 1);
    if (firstRow <= lastRow) edges_.push_back({from, to, firstRow, lastRow, winding});
}

bool RegionScan::next() {
    do {
        ++row_;
        std::erase_if(active_, [&](const Edge& edge) { return edge.lastRow < row_; });
        if (active_.empty()) {
            if (nextEdge_ == edges_.size()) return false;
            row_ = edges_[nextEdge_].firstRow;
        }
        while (nextEdge_ < edges_.size() && edges_[nextEdge_].firstRow == row_) active_.push_back(edges_[nextEdge_++]);
        findRuns();
    } while (runs_.empty());
    return true;
}

void RegionScan::findRuns() {
    const auto y = static_cast<double>(rows_ - 1 - row_);
    crossings_.clear();
    for (const Edge& edge : active_) {
        const double share = std::max((y - edge.south.y) / (edge.north.y - edge.south.y), 0.0);
        const std::int64_t column = firstNodeFrom(edge.south.x + share * (edge.north.x - edge.south.x));
        crossings_.push_back({std::clamp(column, columnLimits_.first, columnLimits_.end), edge.winding});
    }
    std::ranges::sort(crossings_, {}, &Crossing::column);
    runs_.clear();
    int winding = 0;
    std::int64_t first = 0;
    for (const Crossing& crossing : crossings_) {
        if (winding == 0) first = crossing.column;
        winding = rule_ == Rule::EvenOdd ? 1 - winding : winding + crossing.winding;
        if (winding == 0 && first < crossing.column) runs_.push_back({first, crossing.column});
    }
}

double RegionScan::fractionDone() const {
    if (edges_.empty()) return 1;
    const std::int64_t firstRow = edges_.front().firstRow;
    return std::clamp(static_cast<double>(row_ - firstRow) / static_cast<double>(lastRow_ - firstRow + 1), 0.0, 1.0);
}

}  // namespace spatial
