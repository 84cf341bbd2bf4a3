/*
 * Copies the points into sites, then cuts their range level by level until each piece is small
 * enough for a tile or all its points coincide. The tiles are triangulated in parallel, and the
 * levels are then merged from the deepest up to the single range at the top. The ranges share one
 * graph, but each works on its own stretch of sites and edges, so those of one level need no
 * locks.
 */
#include "engines/geometry/mesh/triangulator.h"

#include <limits>
#include <new>
#include <vector>

#include "engines/geometry/mesh/patch_builder.h"
#include "platform/parallel.h"

namespace geometry {
namespace {

/// The sites and edges of so many points stay in a core's own cache.
constexpr Index largestTile = 4096;
constexpr std::size_t pointsPerShare = 1 << 16;
// With six half-edges a site, 357913941 points are the most whose edge numbers still fit an
// `Index`.
constexpr std::size_t mostPoints = std::numeric_limits<Index>::max() / EdgeGraph::halfEdgesPerSite;

/// A range of sites: a tile, or one that is cut into two ranges of the next level.
struct alignas(64) Range {
    Index begin;
    Index end;
    PatchBuilder builder;
    Cut cut{noIndex, true};
    std::size_t lowHalf = 0;  ///< Its place in the next level; the high half follows it.
    Patch patch{};

    // Also true of a range above the tile size whose points all coincide, since its cut finds no
    // middle.
    bool isTile() const { return cut.middle == noIndex; }
};

using Level = std::vector<Range>;

EdgeGraph unconnectedGraph(std::span<const Point2> points) {
    if (points.size() > mostPoints) throw std::bad_alloc();
    EdgeGraph graph;
    graph.sites.resize(points.size());
    graph.edges.resize(points.size() * EdgeGraph::halfEdgesPerSite);
    platform::parallelFor(points.size(), pointsPerShare, [&](platform::Share share) {
        for (std::size_t i = share.begin; i < share.end; ++i) graph.sites[i] = {points[i], static_cast<Index>(i)};
    });
    return graph;
}

/// Cuts the ranges that are too large for a tile and returns their halves.
Level cutLevel(Level& level, EdgeGraph& graph) {
    platform::parallelFor(level.size(), 1, [&](platform::Share share) {
        Range& range = level[share.begin];
        if (range.end - range.begin > largestTile) range.cut = range.builder.cut(range.begin, range.end);
    });
    Level halves;
    for (Range& range : level) {
        if (range.isTile()) continue;
        range.lowHalf = halves.size();
        // Halves are appended in order on one thread, so their places do not depend on how the
        // cuts were scheduled. A builder keeps pointers into the graph, whose arrays must not be
        // resized from here on.
        halves.push_back({range.begin, range.cut.middle, PatchBuilder(graph)});
        halves.push_back({range.cut.middle, range.end, PatchBuilder(graph)});
    }
    return halves;
}

bool buildTiles(std::vector<Level>& levels, platform::Progress& progress) {
    std::vector<Range*> tiles;
    // Tiles turn up at different depths, so all levels are searched. The pointers hold because no
    // level grows any more.
    for (Level& level : levels) {
        for (Range& range : level) {
            if (range.isTile()) tiles.push_back(&range);
        }
    }
    return platform::parallelFor(tiles.size(), 1, progress, [&](platform::Share share) {
        Range& tile = *tiles[share.begin];
        tile.patch = tile.builder.build(tile.begin, tile.end);
    });
}

void closeSeams(Level& level, const Level& halves) {
    platform::parallelFor(level.size(), 1, [&](platform::Share share) {
        Range& range = level[share.begin];
        if (range.isTile()) return;
        const Range& low = halves[range.lowHalf];
        const Range& high = halves[range.lowHalf + 1];
        // Merging draws its new edges from this builder's unused chain, which is empty until both
        // halves have handed theirs over.
        range.builder.inherit(low.builder);
        range.builder.inherit(high.builder);
        range.patch = range.builder.merge(low.patch, high.patch, range.cut.alongX);
    });
}

}  // namespace

std::optional<EdgeGraph> triangulate(std::span<const Point2> points, platform::Progress& progress) {
    EdgeGraph graph = unconnectedGraph(points);
    // A builder needs at least one site.
    if (points.empty()) return graph;

    std::vector<Level> levels{{Range{0, static_cast<Index>(points.size()), PatchBuilder(graph)}}};
    // The loop ends once a level consists of tiles alone and so has no halves, which leaves an
    // empty level at the back.
    while (!levels.back().empty()) {
        if (!progress.report(0, 1)) return std::nullopt;
        levels.push_back(cutLevel(levels.back(), graph));
    }
    if (!buildTiles(levels, progress)) return std::nullopt;
    // A level can be closed only when the patches of the level below are complete, hence the order
    // from the deepest up.
    for (std::size_t depth = levels.size() - 1; depth > 0; --depth) {
        if (!progress.keepAlive()) return std::nullopt;
        closeSeams(levels[depth - 1], levels[depth]);
    }
    graph.outerEdge = levels.front().front().patch.outerEdge;
    return graph;
}

}  // namespace geometry
