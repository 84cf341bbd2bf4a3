#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "engines/contour/contour_tracer.h"
#include "engines/geometry/box.h"

namespace contour {

/// A stretch of a line between two of its points, within one cell.
struct Stroke {
    geometry::Point2 from;
    geometry::Point2 to;
    std::size_t level;

    geometry::Box box() const { return geometry::Box::around(std::array{from, to}); }
};

/// Closes each line of four points or more whose ends lie less than half a cell apart in x and in y, by moving its last
/// point onto its first; but not where it would then meet a line. The lines of all levels need not be there at once:
///
///     for (...) closings.add(level, lines);
///     for (...) closings.keepOff(stroke);  // all strokes in `cells()`
///     closings.keepApart();
///     for (...) closings.close(level, lines);
class LineClosings {
public:
    struct CellPlace {
        int row;
        int column;
        auto operator<=>(const CellPlace&) const = default;
    };

    void add(std::size_t level, std::span<const Line> lines);
    /// The cells whose strokes might meet a closing, row by row.
    std::vector<CellPlace> cells() const;
    void keepOff(const Stroke& stroke);
    void keepApart();
    void close(std::size_t level, std::span<Line> lines) const;

private:
    struct Closing {
        std::size_t line;
        Stroke stroke;
        std::array<geometry::Point2, 3> ownStrokes;  ///< where the line's strokes begin that it touches or replaces
        bool meetsAnother = false;
    };

    std::vector<Closing> closings_;
    std::unordered_multimap<std::uint64_t, std::size_t> byCell_;
};

}  // namespace contour
