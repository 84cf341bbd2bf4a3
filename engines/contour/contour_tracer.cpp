#include "engines/contour/contour_tracer.h"

#include <algorithm>
#include <bit>
#include <numeric>
#include <utility>

#include "engines/contour/cell_segments.h"
#include "engines/contour/line_closing.h"
#include "engines/contour/status.h"
#include "platform/parallel.h"

namespace contour {
namespace {

using geometry::Point2;
using Node = LevelSet::Node;

constexpr std::size_t rowsPerStrip = 32;

/// Some node rows of the framed grid: null nodes around those of the surface, whose rows count from 1 in the south.
class FramedRows {
public:
    FramedRows(const Surface& surface, const LevelSet& levels) : surface_(&surface), levels_(&levels) {}

    void read(int southRow, int northRow) {
        southernData_ = std::max(southRow, 1);
        northernData_ = std::min(northRow, surface_->rows);
        values_.resize(std::size_t(northernData_ - southernData_ + 1) * surface_->columns);
        surface_->readRows(surface_->rows - northernData_, values_);
    }

    /// Places a whole row among the levels. `nodes` is empty or held another row.
    void placeRow(int row, std::vector<Node>& nodes) const {
        const std::size_t columns = surface_->columns;
        if (!holdsData(row) || nodes.empty()) nodes.assign(columns + 2, {0, Node::null});
        if (holdsData(row)) levels_->place(valuesAt(1, row, columns), std::span(nodes).subspan(1));
    }

    Node nodeAt(int column, int row) const {
        Node node{0, Node::null};
        if (holdsData(row) && column >= 1 && column <= surface_->columns)
            levels_->place(valuesAt(column, row, 1), {&node, 1});
        return node;
    }

private:
    bool holdsData(int row) const { return row >= southernData_ && row <= northernData_; }

    std::span<const float> valuesAt(int column, int row, std::size_t count) const {
        return std::span(values_).subspan(std::size_t(northernData_ - row) * surface_->columns + column - 1, count);
    }

    const Surface* surface_;
    const LevelSet* levels_;
    std::vector<float> values_;
    int southernData_ = 0, northernData_ = 0;
};

/// Goes through strips of the framed grid. One for each thread.
class StripScanner {
public:
    StripScanner(const Surface& surface, const LevelSet& levels) : columns_(surface.columns), rows_(surface, levels) {}

    /// Visits the cells between two node rows of the framed grid that some level passes.
    template <class Visit>
    void scan(int southRow, int northRow, const Visit& visit) {
        rows_.read(southRow, northRow);
        rows_.placeRow(southRow, north_);
        for (int row = southRow; row < northRow; ++row) {
            south_.swap(north_);
            rows_.placeRow(row + 1, north_);
            scanRow(row, visit);
        }
    }

private:
    template <class Visit>
    void scanRow(int row, const Visit& visit) const {
        const Node* south = south_.data();
        const Node* north = north_.data();
        for (int column = 0, last = columns_; column <= last; ++column) {
            const std::int32_t band = south[column].band;
            if (band == south[column + 1].band && band == north[column].band && band == north[column + 1].band)
                continue;
            visit(Cell{column, row, {south[column], south[column + 1], north[column + 1], north[column]}});
        }
    }

    int columns_;
    FramedRows rows_;
    std::vector<Node> south_;
    std::vector<Node> north_;
};

/// What a strip of cell rows holds.
struct Strip {
    std::vector<Segment> segments;
    /// Cells with data and null corners. What passes them depends on how wide the gaps are, which is known only later.
    std::vector<Cell> shore;
    /// Where the segments of each level begin once they are sorted, and where the last ones end.
    std::vector<std::size_t> starts;

    void sortByLevel(LevelRange range) {
        starts.assign(range.end - range.first + 1, 0);
        for (const Segment& segment : segments) ++starts[segment.level - range.first];
        std::exclusive_scan(starts.begin(), starts.end(), starts.begin(), std::size_t{0});
        std::vector<std::size_t> next = starts;
        std::vector<Segment> sorted = segments;
        for (const Segment& segment : segments) sorted[next[segment.level - range.first]++] = segment;
        segments = std::move(sorted);
    }

    std::span<const Segment> ofLevel(std::size_t indexInRange) const {
        return std::span(segments).subspan(starts[indexInRange], starts[indexInRange + 1] - starts[indexInRange]);
    }
};

Point2 pointOf(const Crossing& crossing) {
    return crossing.edge.at(crossing.fraction);
}

/// Finds the segment of a level that begins on an edge.
class SegmentStarts {
public:
    static constexpr std::size_t none = SIZE_MAX;

    explicit SegmentStarts(std::span<const Segment> segments)
        : segments_(segments), bits_(std::bit_width(2 * segments.size())), slots_(std::size_t{1} << bits_, none) {
        for (std::size_t i = 0; i < segments.size(); ++i) slots_[slotOf(segments[i].from.edge)] = i;
    }

    std::size_t at(Edge edge) const { return slots_[slotOf(edge)]; }

private:
    std::size_t slotOf(Edge edge) const {
        std::size_t slot = edge.hash(bits_);
        while (slots_[slot] != none && segments_[slots_[slot]].from.edge != edge) slot = (slot + 1) % slots_.size();
        return slot;
    }

    std::span<const Segment> segments_;
    int bits_;
    std::vector<std::size_t> slots_;
};

/// Which lines of a level are wanted. The open ones come first.
enum class Lines { All, Open };

/// Each edge begins at most one segment of a level and ends at most one, so the segments form simple chains. Closed
/// ones begin with their first edge, and the lines follow in the order in which they begin.
std::vector<Line> chain(std::span<const Segment> segments, Lines wanted) {
    constexpr std::size_t none = SegmentStarts::none;
    const SegmentStarts starts(segments);
    std::vector<std::size_t> next(segments.size(), none);
    std::vector<bool> follows(segments.size());
    for (std::size_t i = 0; i < segments.size(); ++i) {
        next[i] = starts.at(segments[i].to.edge);
        if (next[i] != none) follows[next[i]] = true;
    }
    const auto startsEarlier = [&](std::size_t a, std::size_t b) {
        return segments[a].from.edge < segments[b].from.edge;
    };

    std::vector<Line> lines;
    std::vector<bool> taken(segments.size());
    const auto follow = [&](std::vector<std::size_t>& firsts) {
        std::ranges::sort(firsts, startsEarlier);
        for (const std::size_t first : firsts) {
            Line& line = lines.emplace_back(Line{pointOf(segments[first].from)});
            std::size_t i = first;
            do {
                taken[i] = true;
                line.push_back(pointOf(segments[i].to));
                i = next[i];
            } while (i != none && i != first);
        }
    };
    std::vector<std::size_t> firsts;
    for (std::size_t i = 0; i < segments.size(); ++i)
        if (!follows[i]) firsts.push_back(i);
    follow(firsts);
    if (wanted == Lines::Open) return lines;

    firsts.clear();
    for (std::size_t i = 0; i < segments.size(); ++i) {
        if (taken[i]) continue;
        std::size_t first = i;
        for (std::size_t k = i; !taken[k]; k = next[k]) {
            taken[k] = true;
            first = std::min(first, k, startsEarlier);
        }
        firsts.push_back(first);
    }
    follow(firsts);
    return lines;
}

/// Traces the levels of a surface, some at a time.
class Tracer {
public:
    Tracer(const Surface& surface, const LevelSet& levels, GapRule rule)
        : surface_(surface),
          levels_(levels),
          rule_(rule),
          cutter_(levels.levels(), rule, surface.zmin, surface.zmax),
          scanners_(platform::workerCount(), StripScanner(surface, levels)) {}

    /// Parts the levels so that each range has about so many segments, or is a single level.
    std::vector<LevelRange> rangesOf(std::size_t segments) {
        std::vector<LevelRange> ranges;
        std::size_t inRange = 0;
        for (int level = 0; const std::size_t ofLevel : estimateSegments()) {
            inRange += ofLevel;
            if (ranges.empty() || inRange > segments) {
                ranges.push_back({level, level});
                inRange = ofLevel;
            }
            ranges.back().end = ++level;
        }
        return ranges;
    }

    std::vector<TracedLevel> trace(LevelRange range, Lines wanted, platform::Progress& progress) {
        const std::vector<Strip> strips = findSegments(range, progress);
        std::vector<TracedLevel> traced(range.end - range.first);
        throwIfCancelled(platform::parallelFor(traced.size(), 1, progress, [&](platform::Share share) {
            std::vector<Segment> segments;
            for (const Strip& strip : strips) {
                const std::span<const Segment> found = strip.ofLevel(share.begin);
                segments.insert(segments.end(), found.begin(), found.end());
            }
            traced[share.begin] = {levels_.levels()[range.first + share.begin], chain(segments, wanted)};
        }));
        return traced;
    }

    /// Shows the closings all strokes that they might meet.
    void keepOffLines(LineClosings& closings) {
        const LevelRange all{0, int(levels_.levels().size())};
        FramedRows rows(surface_, levels_);
        std::vector<Segment> segments;
        int loadedRow = -1;
        for (const auto [row, column] : closings.cells()) {
            if (std::exchange(loadedRow, row) != row) rows.read(row, row + 1);
            segments.clear();
            const Cell cell{column,
                            row,
                            {rows.nodeAt(column, row), rows.nodeAt(column + 1, row), rows.nodeAt(column + 1, row + 1),
                             rows.nodeAt(column, row + 1)}};
            cutter_.cut(cell, all, segments);
            for (const Segment& segment : segments)
                closings.keepOff({pointOf(segment.from), pointOf(segment.to), segment.level});
        }
    }

private:
    /// How many segments each level has, going by some rows of cells.
    std::vector<std::size_t> estimateSegments() {
        constexpr int rowsLookedAt = 128;
        const int step = 1 + surface_.rows / rowsLookedAt;
        std::vector<std::ptrdiff_t> changes(levels_.levels().size() + 1);
        for (int row = step / 2; row <= surface_.rows; row += step) {
            scanners_.front().scan(row, row + 1, [&](const Cell& cell) {
                if (rule_ == GapRule::Lines && cell.hasNull()) return;
                const auto [lowest, highest] = cell.bands();
                changes[std::max(lowest, 0)] += step;
                changes[highest] -= step;
            });
        }
        std::partial_sum(changes.begin(), changes.end(), changes.begin());
        return {changes.begin(), changes.end() - 1};
    }

    /// Strips with the segments of some levels.
    std::vector<Strip> findSegments(LevelRange range, platform::Progress& progress) {
        const std::size_t cellRows = std::size_t(surface_.rows) + 1;
        std::vector<Strip> strips((cellRows + rowsPerStrip - 1) / rowsPerStrip);
        throwIfCancelled(platform::parallelFor(cellRows, rowsPerStrip, progress, [&](platform::Share share) {
            Strip& strip = strips[share.begin / rowsPerStrip];
            scanners_[share.worker].scan(int(share.begin), int(share.end), [&](const Cell& cell) {
                if (cell.hasNull())
                    strip.shore.push_back(cell);
                else
                    cutter_.cut(cell, range, strip.segments);
            });
        }));
        if (rule_ == GapRule::Lines && !std::exchange(knowsGaps_, true)) findNarrowGaps(strips);

        throwIfCancelled(platform::parallelFor(strips.size(), 1, progress, [&](platform::Share share) {
            Strip& strip = strips[share.begin];
            for (const Cell& cell : strip.shore) cutter_.cut(cell, range, strip.segments);
            strip.shore = {};
            strip.sortByLevel(range);
        }));
        return strips;
    }

    void findNarrowGaps(std::span<const Strip> strips) {
        std::vector<Cell> shore;
        for (const Strip& strip : strips) shore.insert(shore.end(), strip.shore.begin(), strip.shore.end());
        cutter_.findNarrowGaps(shore, std::max(10, (std::max(surface_.columns, surface_.rows) + 2) / 21));
    }

    const Surface& surface_;
    const LevelSet& levels_;
    GapRule rule_;
    CellCutter cutter_;
    bool knowsGaps_ = false;
    std::vector<StripScanner> scanners_;
};

}  // namespace

Surface Surface::of(const gridfile::GridReader& grid) {
    const gridfile::CellCoding coding = grid.header().coding();
    return {grid.ncols(), grid.nrows(), coding.lo(), coding.hi(),
            [&grid](int firstRow, std::span<float> values) { grid.readRows(firstRow, values); }};
}

void traceContours(const Surface& surface, const LevelSet& levels, GapRule rule, platform::Progress& progress,
                   const LineReceiver& receiver, std::size_t segmentsInMemory) {
    if (levels.levels().empty()) return;
    const int firstPercent = receiver.percentOf(0);
    progress.setStage(firstPercent, firstPercent);
    Tracer tracer(surface, levels, rule);
    const std::vector<LevelRange> ranges = tracer.rangesOf(segmentsInMemory);

    // Whether a line can be closed depends on all others near its ends, so these are found before any is handed over.
    LineClosings closings;
    std::vector<TracedLevel> traced;
    if (rule == GapRule::Lines) {
        for (const LevelRange range : ranges) {
            traced = tracer.trace(range, ranges.size() > 1 ? Lines::Open : Lines::All, progress);
            for (std::size_t i = 0; i < traced.size(); ++i) closings.add(range.first + i, traced[i].lines);
        }
        tracer.keepOffLines(closings);
        closings.keepApart();
    }
    for (const LevelRange range : ranges) {
        if (rule == GapRule::Bands || ranges.size() > 1) traced = tracer.trace(range, Lines::All, progress);
        for (std::size_t i = 0; i < traced.size(); ++i) {
            const std::size_t level = range.first + i;
            const int percent = receiver.percentOf(level);
            throwIfCancelled(progress.reportPercent(percent));
            progress.setStage(percent, percent);
            closings.close(level, traced[i].lines);
            receiver.take(traced[i]);
            traced[i] = {};
        }
    }
}

}  // namespace contour
