/*
 * Sums polynomial kernels around every node by walking a tree of points and a hierarchy of node
 * tiles together. sumWithinRadius picks the power at compile time, and sumTiles builds one
 * PowerTree that all threads then only read. Each worker has its own TileSums, which takes tile
 * after tile and halves it down to single nodes, passing on the sums gathered so far and the
 * branches still undecided. All offsets are divided by the radius before they enter the power
 * sums, so that the kernel is 1 - d² there.
 */
#include "engines/estimators/kernel/radius_sums.h"

#include <algorithm>
#include <array>
#include <bit>
#include <type_traits>
#include <vector>

#include "engines/estimators/kernel/power_sums.h"
#include "engines/geometry/box.h"
#include "engines/geometry/search/branch.h"
#include "engines/geometry/search/nearest_walk.h"
#include "platform/parallel.h"

namespace kernel {
namespace {

using geometry::Box;
using geometry::Branch;
using geometry::IndexedPoint;
using geometry::Point2;

constexpr std::size_t leafSize = 16;
constexpr int tileSide = 16;
/// Beyond this share of the radius points count one by one, since there the powers cancel almost wholly.
constexpr double safeShare = 0.999;

/// The smallest and the largest squared distance between places of two boxes.
double squaredGap(const Box& a, const Box& b) {
    // At most one of the two differences is positive, and overlapping sides give 0. The intervals
    // 0 to 2 and 5 to 6 have a gap of 3.
    const double x = std::max({a.low.x - b.high.x, b.low.x - a.high.x, 0.0});
    const double y = std::max({a.low.y - b.high.y, b.low.y - a.high.y, 0.0});
    return x * x + y * y;
}

double squaredSpan(const Box& a, const Box& b) {
    // The same intervals, 0 to 2 and 5 to 6, have a span of 6, from one outer end to the other.
    const double x = std::max(a.high.x - b.low.x, b.high.x - a.low.x);
    const double y = std::max(a.high.y - b.low.y, b.high.y - a.low.y);
    return x * x + y * y;
}

/// A binary tree over the points in their order, with the box and the power sums of every branch.
template <int power>
class PowerTree {
public:
    /// The sums about the centre of the box, in radii.
    struct Group {
        Box box;
        PowerSums<power> sums;
    };

    // Groups are numbered as in a heap: the root is 1, the children of n are 2n and 2n + 1, and
    // the leaves start at firstLeaf_. With 40 points, 3 leaves are rounded up to 4, so the leaves
    // are groups 4 to 7 of 8, and group 0 stays unused.
    PowerTree(std::span<const IndexedPoint> points, double radius)
        : points_(points),
          perRadius_(1 / radius),
          firstLeaf_(std::bit_ceil((points.size() + leafSize - 1) / leafSize)),
          groups_(2 * firstLeaf_) {
        std::vector<Branch> level{root()};
        // Splits level by level until there are 256 branches or the leaves are reached. These
        // branches share no groups, so threads can build them without locks.
        while (level.size() < firstLeaf_ && level.size() < branchesBuiltApart) {
            std::vector<Branch> next;
            for (const Branch& branch : level) next.insert(next.end(), {branch.lower(), branch.upper()});
            level = std::move(next);
        }
        platform::parallelFor(level.size(), 1, [&](platform::Share share) { build(level[share.begin]); });
        // The groups above that level are joined from the highest number down, so both children
        // are ready before their parent. If the level is the root alone, nothing is left to join.
        for (std::size_t node = level.size() - 1; node >= 1; --node) join(node);
    }

    Branch root() const { return {1, 0, points_.size()}; }
    bool isLeaf(const Branch& branch) const { return branch.node >= firstLeaf_; }
    const Group& group(const Branch& branch) const { return groups_[branch.node]; }
    std::span<const IndexedPoint> pointsOf(const Branch& branch) const {
        return points_.subspan(branch.first, branch.end - branch.first);
    }

private:
    static constexpr std::size_t branchesBuiltApart = 256;

    void build(const Branch& branch) {
        if (!isLeaf(branch)) {
            build(branch.lower());
            build(branch.upper());
            return join(branch.node);
        }
        Group& group = groups_[branch.node];
        for (const IndexedPoint& point : pointsOf(branch)) group.box.add(point.place);
        // The centre is fixed only once the box holds all points of the leaf, since the sums are
        // valid about that one centre.
        const Point2 centre = group.box.centre();
        for (const IndexedPoint& point : pointsOf(branch)) {
            group.sums.add(perRadius_ * (point.place - centre), point.value);
        }
    }

    void join(std::size_t node) {
        const Group& lower = groups_[2 * node];
        const Group& upper = groups_[2 * node + 1];
        Group& group = groups_[node];
        group.box = lower.box.joinedWith(upper.box);
        const Point2 centre = group.box.centre();
        for (const Group* part : {&lower, &upper}) {
            // A point's offset from the new centre is its offset from the part's centre plus this
            // shift, so no point is read again.
            group.sums.add(part->sums.shifted(perRadius_ * (part->box.centre() - centre)));
        }
    }

    std::span<const IndexedPoint> points_;
    double perRadius_;
    std::size_t firstLeaf_;
    std::vector<Group> groups_;
};

/// Finds the sums of one tile of nodes after another. One serves one thread, and has its cache line for itself.
///
/// A tile is halved down to single nodes. At each step the branches of points that lie within the radius of all its
/// nodes are added to the sums, those beyond the radius of all are left out, and only the others go on to the halves.
template <int power>
class alignas(64) TileSums {
public:
    using Tree = PowerTree<power>;

    // Keys are squared distances. justBelow leaves out points exactly at the radius, and for a
    // radius of 100 the safe key is 99.9 squared, or 9980.01.
    TileSums(const Tree& tree, const NodeGrid& nodes, double radius)
        : tree_(tree),
          nodes_(nodes),
          perRadius_(1 / radius),
          largestKey_(geometry::largestKeyWithin(geometry::justBelow(radius))),
          safeKey_(safeShare * radius * safeShare * radius) {}

    struct Tile {
        int firstRow;
        int endRow;
        int firstColumn;
        int endColumn;

        bool isNode() const { return endRow - firstRow == 1 && endColumn - firstColumn == 1; }

        std::array<Tile, 2> halves() const {
            Tile lower = *this;
            Tile upper = *this;
            // The longer side is cut, and columns on a tie: 16 by 16 nodes become two tiles of 16
            // rows by 8 columns. Only tiles of two or more nodes get here, so neither half is
            // empty.
            if (endRow - firstRow > endColumn - firstColumn) {
                lower.endRow = upper.firstRow = (firstRow + endRow) / 2;
            } else {
                lower.endColumn = upper.firstColumn = (firstColumn + endColumn) / 2;
            }
            return {lower, upper};
        }
    };

    void visit(const Tile& tile, std::size_t least, const auto& take) {
        open_.assign(1, tree_.root());
        const Box box = boxOf(tile);
        descend(tile, box, 0, {box.centre(), {}, 0}, least, take);
    }

private:
    struct Totals {
        Point2 origin;
        PowerSums<power> sums;
        std::size_t count;
    };

    Box boxOf(const Tile& tile) const {
        // The box reaches from the first node to the last, not to cell edges, so that of a single
        // node is a point and its centre is the node itself.
        return {nodes_.placeOf(tile.firstRow, tile.firstColumn), nodes_.placeOf(tile.endRow - 1, tile.endColumn - 1)};
    }

    /// The branches that are still open for the tile stand in `open_` from `firstOpen` on.
    void descend(const Tile& tile, const Box& box, std::size_t firstOpen, Totals totals, std::size_t least,
                 const auto& take) {
        const std::size_t endOpen = open_.size();
        double onRim = 0;
        // The branch is copied because sift may append to open_ and so move its storage. What it
        // appends lies from endOpen on and is meant for the halves.
        for (std::size_t i = firstOpen; i < endOpen; ++i) sift(Branch(open_[i]), box, tile.isNode(), totals, onRim);
        if (tile.isNode()) {
            const double sum = totals.sums.kernelAtOrigin() + onRim;
            if (totals.count >= least) take(tile.firstRow, tile.firstColumn, sum);
        } else if (totals.count > 0 || open_.size() > endOpen) {
            // A tile with nothing counted and nothing open is dropped, as none of its nodes can
            // reach a least above 0.
            for (const Tile& half : tile.halves()) {
                const Box halfBox = boxOf(half);
                const Point2 origin = halfBox.centre();
                descend(half, halfBox, endOpen,
                        {origin, totals.sums.shifted(perRadius_ * (totals.origin - origin)), totals.count}, least,
                        take);
            }
        }
        // Drops what this tile appended, so that the other half of its parent finds the same list
        // of open branches.
        open_.resize(endOpen);
    }

    void sift(const Branch& branch, const Box& tile, bool isNode, Totals& totals, double& onRim) {
        const auto& group = tree_.group(branch);
        // Written as a negation so that a gap that is not a number also drops the group.
        if (!(squaredGap(group.box, tile) <= largestKey_)) return;
        if (squaredSpan(group.box, tile) <= safeKey_) {
            // The whole group counts at once, moved from its own centre to the origin of the tile.
            totals.sums.add(group.sums.shifted(perRadius_ * (group.box.centre() - totals.origin)));
            totals.count += branch.end - branch.first;
        } else if (tree_.isLeaf(branch)) {
            // Single points are taken only at a node. For a larger tile the leaf waits, since it
            // may fall wholly inside or outside for a half.
            isNode ? addPoints(branch, totals, onRim) : open_.push_back(branch);
        } else if (!isNode && group.box.largerSide() < tile.largerSide()) {
            // The tile is the larger of the two, so halving it comes first. Otherwise the branch
            // is split, and at a single node that goes on down to the leaves.
            open_.push_back(branch);
        } else {
            sift(branch.lower(), tile, isNode, totals, onRim);
            sift(branch.upper(), tile, isNode, totals, onRim);
        }
    }

    // Runs only for single nodes, where the origin is the node. With radius 10 and power 2, a
    // point of value 2 at distance 6 has a bell of 0.64 and adds 0.8192. Points beyond the radius
    // add 0 to both sum and count.
    void addPoints(const Branch& branch, Totals& totals, double& onRim) const {
        for (const IndexedPoint& point : tree_.pointsOf(branch)) {
            const Point2 offset = point.place - totals.origin;
            const double key = dot(offset, offset);
            const bool isWithin = key <= largestKey_;
            const double bell = 1 - key * perRadius_ * perRadius_;
            double height = isWithin ? point.value : 0;
            for (int i = 0; i < power; ++i) height *= bell;
            onRim += height;
            totals.count += isWithin ? 1 : 0;
        }
    }

    const Tree& tree_;
    const NodeGrid& nodes_;
    double perRadius_;
    double largestKey_;
    double safeKey_;
    // Serves as a stack for the descent and is reused from tile to tile, so one object must not
    // serve two threads at once.
    std::vector<Branch> open_;
};

template <int power>
bool sumTiles(std::span<const IndexedPoint> points, const NodeGrid& nodes, double radius, std::size_t least,
              platform::Progress& progress, const auto& take) {
    const PowerTree<power> tree(points, radius);
    // Rounded up, so 100 columns make 7 tiles, the last with 4 columns.
    const int tilesPerRow = (nodes.columns + tileSide - 1) / tileSide;
    const int tileRows = (nodes.rows + tileSide - 1) / tileSide;
    std::vector<TileSums<power>> workers(platform::workerCount(), {tree, nodes, radius});
    return platform::parallelFor(std::size_t(tilesPerRow) * tileRows, 1, progress, [&](platform::Share share) {
        // Tiles are numbered along the rows: with 7 to a row, tile 16 starts at row 32 and column
        // 32.
        const int row = static_cast<int>(share.begin / tilesPerRow) * tileSide;
        const int column = static_cast<int>(share.begin % tilesPerRow) * tileSide;
        workers[share.worker].visit(
            {row, std::min(row + tileSide, nodes.rows), column, std::min(column + tileSide, nodes.columns)}, least,
            take);
    });
}

}  // namespace

bool sumWithinRadius(std::span<const IndexedPoint> points, const NodeGrid& nodes, PolynomialKernel kernel,
                     std::size_t least, platform::Progress& progress,
                     const std::function<void(int row, int column, double sum)>& take) {
    // The argument carries the power in its type, which makes it a template argument for sumTiles.
    const auto sum = [&]<int power>(std::integral_constant<int, power>) {
        return sumTiles<power>(points, nodes, kernel.radius, least, progress, take);
    };
    switch (kernel.power) {
        case 0: return sum(std::integral_constant<int, 0>());
        case 1: return sum(std::integral_constant<int, 1>());
        case 2: return sum(std::integral_constant<int, 2>());
        // Power 3 and any value without a case of its own end here.
        default: return sum(std::integral_constant<int, 3>());
    }
}

}  // namespace kernel
