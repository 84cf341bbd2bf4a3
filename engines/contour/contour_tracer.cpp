#include "engines/contour/contour_tracer.h"

#include <algorithm>

#include "engines/contour/cell_segments.h"
#include "engines/contour/line_closing.h"
#include "engines/contour/status.h"
#include "platform/parallel.h"

namespace contour {
namespace {

using Node = LevelSet::Node;

constexpr std::size_t rowsPerStrip = 32;

/// What a strip of cell rows holds.
struct Strip {
    std::vector<Segment> segments;
    /// Cells with data and null corners. What passes them depends on how wide the gaps are, which is known only later.
    std::vector<Cell> shore;
};

/// Goes through strips of the framed grid. One for each thread.
class StripScanner {
public:
    StripScanner(const Surface& surface, const LevelSet& levels, const CellCutter& cutter)
        : surface_(&surface), levels_(&levels), cutter_(&cutter) {}

    /// The cells between two node rows of the framed grid.
    Strip scan(int southRow, int northRow) {
        const std::size_t columns = surface_->columns;
        const int northernData = std::min(northRow, surface_->rows), southernData = std::max(southRow, 1);
        values_.resize(std::size_t(northernData - southernData + 1) * columns);
        surface_->readRows(surface_->rows - northernData, values_);

        const auto load = [&](int row, std::vector<Node>& nodes) {
            const bool inFrame = row < southernData || row > northernData;
            if (inFrame || nodes.empty()) nodes.assign(columns + 2, {0, Node::null});
            if (!inFrame)
                levels_->place(std::span(values_).subspan(std::size_t(northernData - row) * columns, columns),
                               std::span(nodes).subspan(1));
        };
        Strip strip;
        load(southRow, north_);
        for (int row = southRow; row < northRow; ++row) {
            south_.swap(north_);
            load(row + 1, north_);
            scanRow(row, strip);
        }
        return strip;
    }

private:
    void scanRow(int row, Strip& strip) const {
        const Node* south = south_.data();
        const Node* north = north_.data();
        for (int column = 0, last = surface_->columns; column <= last; ++column) {
            const std::int32_t band = south[column].band;
            if (band == south[column + 1].band && band == north[column].band && band == north[column + 1].band)
                continue;
            const Cell cell{column, row, {south[column], south[column + 1], north[column + 1], north[column]}};
            if (cell.isNull(0) || cell.isNull(1) || cell.isNull(2) || cell.isNull(3))
                strip.shore.push_back(cell);
            else
                cutter_->cut(cell, strip.segments);
        }
    }

    const Surface* surface_;
    const LevelSet* levels_;
    const CellCutter* cutter_;
    std::vector<float> values_;
    std::vector<Node> south_;
    std::vector<Node> north_;
};

/// All segments, by level.
std::vector<std::vector<Segment>> findSegments(const Surface& surface, const LevelSet& levels, GapRule rule,
                                               platform::Progress& progress) {
    CellCutter cutter(levels.levels(), rule, surface.zmin, surface.zmax);
    const std::size_t cellRows = std::size_t(surface.rows) + 1;
    std::vector<Strip> strips((cellRows + rowsPerStrip - 1) / rowsPerStrip);
    std::vector scanners(platform::workerCount(), StripScanner(surface, levels, cutter));
    throwIfCancelled(platform::parallelFor(cellRows, rowsPerStrip, progress, [&](platform::Share share) {
        strips[share.begin / rowsPerStrip] = scanners[share.worker].scan(int(share.begin), int(share.end));
    }));

    if (rule == GapRule::Lines) {
        std::vector<Cell> shore;
        for (const Strip& strip : strips) shore.insert(shore.end(), strip.shore.begin(), strip.shore.end());
        cutter.findNarrowGaps(shore, std::max(10, (std::max(surface.columns, surface.rows) + 2) / 21));
    }

    std::vector<std::vector<Segment>> byLevel(levels.levels().size());
    for (Strip& strip : strips) {
        for (const Cell& cell : strip.shore) cutter.cut(cell, strip.segments);
        for (const Segment& segment : strip.segments) byLevel[segment.level].push_back(segment);
        strip = {};
        throwIfCancelled(progress.keepAlive());
    }
    return byLevel;
}

/// Each edge begins at most one segment of a level and ends at most one, so the segments form simple chains.
std::vector<Line> chain(std::vector<Segment> segments) {
    constexpr std::size_t none = SIZE_MAX;
    std::sort(segments.begin(), segments.end(),
              [](const Segment& a, const Segment& b) { return a.from.edge < b.from.edge; });
    std::vector<std::size_t> next(segments.size(), none);
    std::vector<bool> follows(segments.size()), taken(segments.size());
    for (std::size_t i = 0; i < segments.size(); ++i) {
        const Edge exit = segments[i].to.edge;
        const auto found = std::partition_point(segments.begin(), segments.end(),
                                                [&](const Segment& other) { return other.from.edge < exit; });
        if (found == segments.end() || found->from.edge != exit) continue;
        next[i] = std::size_t(found - segments.begin());
        follows[next[i]] = true;
    }

    std::vector<Line> lines;
    const auto follow = [&](std::size_t first) {
        const auto pointOf = [](const Crossing& crossing) { return crossing.edge.at(crossing.fraction); };
        Line& line = lines.emplace_back(Line{pointOf(segments[first].from)});
        for (std::size_t i = first; i != none && !taken[i]; i = next[i]) {
            taken[i] = true;
            line.push_back(pointOf(segments[i].to));
        }
    };
    for (std::size_t i = 0; i < segments.size(); ++i)
        if (!follows[i]) follow(i);
    for (std::size_t i = 0; i < segments.size(); ++i)
        if (!taken[i]) follow(i);
    return lines;
}

}  // namespace

Surface Surface::of(const gridfile::GridReader& grid) {
    const gridfile::CellCoding coding = grid.header().coding();
    return {grid.ncols(), grid.nrows(), coding.lo(), coding.hi(),
            [&grid](int firstRow, std::span<float> values) { grid.readRows(firstRow, values); }};
}

std::vector<TracedLevel> traceContours(const Surface& surface, const LevelSet& levels, GapRule rule,
                                       platform::Progress& progress) {
    if (levels.levels().empty()) return {};
    std::vector<std::vector<Segment>> segments = findSegments(surface, levels, rule, progress);
    std::vector<TracedLevel> traced(segments.size());
    throwIfCancelled(platform::parallelFor(traced.size(), 1, progress, [&](platform::Share share) {
        traced[share.begin] = {levels.levels()[share.begin], chain(std::move(segments[share.begin]))};
    }));
    closeNarrowOpenings(traced);
    return traced;
}

}  // namespace contour
