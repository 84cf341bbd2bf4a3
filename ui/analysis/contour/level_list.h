#pragma once

#include <optional>
#include <span>
#include <vector>

#include "gridfile/format/colour.h"
#include "platform/door.h"
#include "ui/analysis/contour/level_style.h"

namespace gridman LU_DOOR {

constexpr int mostLevels = 2048;
constexpr const char* tooManyLevels = "Cannot have more than 2048 contour levels";

/// `count` steps of one size, from a minimum on.
struct LevelSpacing {
    double minimum;
    double interval;
    int count;
    bool passesMaximum = false;  ///< with the end of its last step

    static LevelSpacing byCount(double minimum, double maximum, int count);
    /// As many steps as it takes to reach the maximum, so the last may pass it. Any count above `mostLevels` only says
    /// that they are too many.
    static LevelSpacing byInterval(double minimum, double maximum, double interval);

    double bound(int index) const;
};

/// Where new levels get their colours from.
struct ColourStops {
    std::vector<gridfile::ColourInflection> stops;

    /// The colour at a value, as the host writes it; white without stops.
    std::int32_t colourOf(double value) const;
};

struct Level {
    double value;
    LevelStyle style;

    bool operator==(const Level&) const = default;
};

enum class ContourMode { Polylines, Regions };

/// The rows of the contouring tool, counted from 0: ascending levels, each a line or the lower end of a band that
/// reaches up to the next. There is always at least one.
class LevelList {
public:
    enum class Bound { Lower, Upper };
    /// The range in which a bound may lie, without its ends, which may be infinite.
    struct Room {
        double above;
        double below;

        bool holds(double value) const { return value > above && value < below; }
    };

    ContourMode mode() const { return mode_; }
    bool hasBands() const { return mode_ == ContourMode::Regions; }
    std::span<const Level> rows() const { return rows_; }
    int count() const { return static_cast<int>(rows_.size()); }
    double lower(int row) const { return rows_.at(row).value; }
    /// The upper end of a row. The last line counts as far from the next as from the one before.
    double upper(int row) const;
    LevelStyle& style(int row) { return rows_.at(row).style; }

    /// The rows and, behind bands, the end of the last with its style once more: what a profile holds.
    std::vector<Level> allBounds() const;
    /// Makes the rows from such a list. False, and nothing changes, when it makes no row.
    bool setAllBounds(std::vector<Level> bounds);

    /// The levels as `luPlineContour` or `luRegionContour` takes them.
    std::vector<contour::ContourLevel> engineLevels() const;

    /// One band for each step; or a line at the start of each, and at the end of the last unless that passes the
    /// maximum.
    void generate(const LevelSpacing& spacing, const ColourStops& colours);
    /// Changes between lines and bands: the end of the last band becomes a line, and the other way round.
    void setMode(ContourMode mode, const ColourStops& colours);
    /// Halves a row; the lower half is the new one.
    void insert(int row, const ColourStops& colours);
    /// Removes a row, unless it is the only one. The band below takes over the room of one between others.
    void remove(int row);
    /// Gives all rows solid styles in the colours of the levels.
    void recolour(const ColourStops& colours);

    /// Where a bound may go: a line between its neighbours; a band may only shrink, except where it has no neighbour.
    Room roomFor(int row, Bound bound) const;
    /// Moves a bound. False, and nothing changes, for a value outside that room.
    bool edit(int row, Bound bound, double value);

private:
    ContourMode mode_ = ContourMode::Regions;
    std::vector<Level> rows_{Level{}};
    double top_ = 1;  ///< of the last band
};

}  // namespace gridman
