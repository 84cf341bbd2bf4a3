#include "engines/contour/level_set.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "gridfile/format/cell_coding.h"
#include "platform/numbers.h"

namespace contour {
namespace {

constexpr float largest = std::numeric_limits<float>::max();
constexpr float infinity = std::numeric_limits<float>::infinity();

/// Of the z range: how far the first level is put below it, and how near to its top a level counts as the top.
constexpr double hair = 0.00001;
/// Of the gap to the nearer neighbouring level.
constexpr double toleranceShare = 0.001;

float narrowed(double value) {
    return float(std::clamp<double>(value, -largest, largest));
}

}  // namespace

LevelSet::LevelSet(std::span<const ContourLevel> records, float zmin, float zmax, GapRule rule) {
    const double range = double(zmax) - zmin;
    if (records.empty() || !(range > 0)) return;

    const float first = narrowed(records[0].value);
    levels_.push_back({first > zmin ? first : narrowed(zmin - hair * range), 0, 0});
    for (std::size_t record = 1; record < records.size(); ++record) {
        const float value = narrowed(records[record].value);
        if (!(value > levels_.back().value)) continue;
        if (value < zmax) {
            levels_.push_back({value, 0, record});
            continue;
        }
        if (rule == GapRule::Lines && double(value) - zmax < hair * range && zmax > levels_.back().value)
            levels_.push_back({zmax, 0, record});
        break;
    }

    for (std::size_t i = 0; i < levels_.size(); ++i) {
        const double value = levels_[i].value;
        const double gapBelow = i > 0 ? value - levels_[i - 1].value : infinity;
        const double gapAbove = i + 1 < levels_.size() ? levels_[i + 1].value - value : infinity;
        const double tolerance = levels_.size() == 1 ? hair * range : toleranceShare * std::min(gapBelow, gapAbove);
        const double twoSteps = 2 * (double(std::nextafter(float(std::abs(value)), largest)) - std::abs(value));
        levels_[i].tolerance = float(std::max(tolerance, twoSteps));
    }
    if (levels_.size() > 1)
        levelsPerUnit_ = double(levels_.size() - 1) / (double(levels_.back().value) - levels_.front().value);
}

std::size_t LevelSet::levelsBelow(double value) const {
    if (levels_.empty()) return 0;
    const auto isBelow = [value](const Level& level) { return level.value < value; };
    // Levels are mostly evenly spaced, so the answer lies beside the guess. Else the steps double.
    const double guess = (value - levels_.front().value) * levelsPerUnit_;
    std::size_t begin = std::size_t(std::clamp<double>(guess, 0, double(levels_.size() - 1)));
    std::size_t end = begin;
    for (std::size_t step = 1; begin > 0 && !isBelow(levels_[begin - 1]); step *= 2) {
        end = begin - 1;
        begin -= std::min(step, begin);
    }
    for (std::size_t step = 1; end < levels_.size() && isBelow(levels_[end]); step *= 2) {
        begin = end + 1;
        end = std::min(end + step, levels_.size());
    }
    return std::partition_point(levels_.begin() + begin, levels_.begin() + end, isBelow) - levels_.begin();
}

LevelSet::Node LevelSet::place(float value) const {
    const float given = value;
    const std::size_t below = levelsBelow(value);
    for (auto level = levels_.begin() + (below > 0 ? below - 1 : 0);
         level != levels_.end() && double(level->value) - value <= level->tolerance; ++level) {
        if (std::abs(double(level->value) - value) >= level->tolerance) continue;
        const bool outermost = level == levels_.begin() || level + 1 == levels_.end();
        value = narrowed(level->value <= value || outermost ? double(value) + level->tolerance
                                                            : double(value) - level->tolerance);
    }
    // Rounding, or levels that are neighbours in single precision, can still leave it on one.
    std::size_t band = value == given ? below : levelsBelow(value);
    for (; band < levels_.size() && levels_[band].value == value; ++band) value = std::nextafter(value, largest);
    return {value, std::int32_t(band)};
}

void LevelSet::place(std::span<const float> values, std::span<Node> nodes) const {
    // Most nodes lie in the same band as the one before, and clear of both its levels.
    double clearFrom = infinity, clearTo = -infinity;
    std::int32_t band = 0;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const float value = values[i];
        if (value > clearFrom && value < clearTo) {
            nodes[i] = {value, band};
        } else if (gridfile::isNull(value)) {
            nodes[i] = {value, Node::null};
        } else {
            nodes[i] = place(value);
            band = nodes[i].band;
            const auto above = std::size_t(band);
            clearFrom =
                above > 0 ? double(levels_[above - 1].value) + levels_[above - 1].tolerance : gridfile::nullValue;
            clearTo = above < levels_.size() ? double(levels_[above].value) - levels_[above].tolerance : infinity;
        }
    }
}

double levelLabel(float level, double tolerance) {
    const double sixDigits = platform::leadingReal(platform::formatGeneral(level));
    if (std::abs(level) < 1e6 && std::abs(sixDigits - level) <= tolerance) return sixDigits;
    return platform::leadingReal(platform::formatExact(level));
}

}  // namespace contour
