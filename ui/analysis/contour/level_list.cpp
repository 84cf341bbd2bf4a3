#include "ui/analysis/contour/level_list.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace gridman {
namespace {

constexpr double infinity = std::numeric_limits<double>::infinity();
/// Of an interval: what rounding may have added to a quotient, or left over of a difference.
constexpr double roundingShare = 1e-9;
constexpr std::int32_t white = 0xFFFFFF;
constexpr std::int32_t black = 0;

/// A level in its own colour, with the patterns and the line's width of `model`.
Level colouredLevel(double value, const ColourStops& colours, LevelStyle model = {}) {
    model.brush.fore = model.line.colour = colours.colourOf(value);
    model.border = {};
    return {value, model};
}

}  // namespace

LevelSpacing LevelSpacing::byCount(double minimum, double maximum, int count) {
    return {minimum, (maximum - minimum) / count, count};
}

LevelSpacing LevelSpacing::byInterval(double minimum, double maximum, double interval) {
    const double quotient = (maximum - minimum) / interval;
    const double steps = std::max(std::ceil(quotient - roundingShare), 1.0);
    return {minimum, interval, steps <= mostLevels ? static_cast<int>(steps) : mostLevels + 1,
            steps > quotient + roundingShare};
}

double LevelSpacing::bound(int index) const {
    const double value = minimum + index * interval;
    const bool isMeantAsZero = index > 0 && std::abs(value) < roundingShare * interval;  // -0.3 + 3 * 0.1
    return isMeantAsZero ? 0 : value;
}

std::int32_t ColourStops::colourOf(double value) const {
    if (stops.empty()) return white;
    return static_cast<std::int32_t>(gridfile::packHostColour(gridfile::linearColour(stops, value)));
}

double LevelList::upper(int row) const {
    if (row + 1 < count()) return lower(row + 1);
    if (hasBands()) return top_;
    if (row > 0) return 2 * lower(row) - lower(row - 1);
    return top_ > lower(row) ? top_ : lower(row) + 1;
}

std::vector<Level> LevelList::allBounds() const {
    std::vector<Level> bounds = rows_;
    if (hasBands()) bounds.push_back({top_, rows_.back().style});
    return bounds;
}

bool LevelList::setAllBounds(std::vector<Level> bounds) {
    if (bounds.size() < (hasBands() ? 2 : 1)) return false;
    top_ = bounds.back().value;
    if (hasBands()) bounds.pop_back();
    rows_ = std::move(bounds);
    return true;
}

std::vector<contour::ContourLevel> LevelList::engineLevels() const {
    std::vector<contour::ContourLevel> levels;
    for (const auto& [value, style] : rows_) {
        const HostPen& pen = hasBands() ? style.border : style.line;
        const HostBrush brush = hasBands() ? style.brush : HostBrush{0, 0, 0};
        levels.push_back({value, pen.width, pen.pattern, pen.colour, brush.pattern, brush.fore, brush.back});
    }
    if (hasBands()) levels.push_back({top_, contour::ContourLevel::leaveBandOut, 0, 0, 0, 0, 0});
    return levels;
}

void LevelList::generate(const LevelSpacing& spacing, const ColourStops& colours) {
    rows_.clear();
    for (int row = 0; row < spacing.count; ++row) rows_.push_back(colouredLevel(spacing.bound(row), colours));
    top_ = spacing.bound(spacing.count);
    if (!hasBands() && !spacing.passesMaximum) rows_.push_back(colouredLevel(top_, colours));
}

void LevelList::setMode(ContourMode mode, const ColourStops& colours) {
    if (mode == mode_) return;
    if (mode == ContourMode::Polylines) {
        rows_.push_back(colouredLevel(top_, colours, rows_.back().style));
    } else if (count() > 1) {
        top_ = rows_.back().value;
        rows_.pop_back();
    } else {
        top_ = upper(0);
    }
    mode_ = mode;
}

void LevelList::insert(int row, const ColourStops& colours) {
    const Level lowerHalf = colouredLevel(lower(row), colours, style(row));
    rows_[row].value = upper(row) - (upper(row) - lower(row)) / 2;
    rows_.insert(rows_.begin() + row, lowerHalf);
}

void LevelList::remove(int row) {
    if (count() == 1) return;
    if (row == count() - 1) top_ = lower(row);
    rows_.erase(rows_.begin() + row);
}

void LevelList::recolour(const ColourStops& colours) {
    for (Level& level : rows_) level = colouredLevel(level.value, colours, {.brush = {.back = black}});
}

LevelList::Room LevelList::roomFor(int row, Bound bound) const {
    const bool isFirst = row == 0;
    const bool isLast = row == count() - 1;
    if (!hasBands()) return {isFirst ? -infinity : lower(row - 1), isLast ? infinity : lower(row + 1)};
    return {bound == Bound::Lower && isFirst ? -infinity : lower(row),
            bound == Bound::Upper && isLast ? infinity : upper(row)};
}

bool LevelList::edit(int row, Bound bound, double value) {
    if (!roomFor(row, bound).holds(value)) return false;
    const int moved = bound == Bound::Lower ? row : row + 1;
    (moved < count() ? rows_[moved].value : top_) = value;
    return true;
}

}  // namespace gridman
