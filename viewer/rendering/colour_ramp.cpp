/*
 * Gives colours to the height steps of a grid. BuildDefaultColourStops() places five stops by the
 * Histogram of the heights when the grid has none, and so must run before BuildColourTable(),
 * which hands the stops to ColourRamp() and keeps the result until stops or range change. Step 0
 * is the null step; the range begins at step 1.
 */
#include "viewer/rendering/colour_ramp.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "gridfile/format/colour_stops.h"

namespace viewer {
namespace {

using gridfile::Rgb;

Rgb mixed(Rgb from, Rgb to, double share) {
    const auto channel = [share](double a, double b) {
        // Adding a half before the cut rounds to the nearest: halfway from 0 to 255 gives 128.
        return static_cast<std::uint8_t>(std::floor(a * (1 - share) + share * b + 0.5));
    };
    return {channel(from.red, to.red), channel(from.green, to.green), channel(from.blue, to.blue)};
}

}  // namespace

void ColourRamp(std::span<Rgb> colours, std::span<const ColourStop> stops, double min, double max) {
    if (stops.empty()) return;
    const auto last = static_cast<double>(colours.size() - 1);
    // Entries stay real numbers until they are cut to the table: a stop may lie any way off the range.
    const auto entryOf = [&](double value) { return std::floor((value - min) * (last / (max - min)) + 0.5); };

    // Colours the entries below the first stop; the pairs of stops then write over the rest.
    std::ranges::fill(colours, stops.front().colour());
    for (std::size_t next = 1; next < stops.size(); ++next) {
        const ColourStop below = stops[next - 1];
        const ColourStop above = stops[next];
        if (above.value < min || below.value > max) continue;

        const double from = std::max<double>(below.value, min);
        const double to = std::min<double>(above.value, max);
        const auto first = static_cast<std::size_t>(entryOf(from));
        const auto steps = static_cast<std::size_t>(entryOf(to)) - first;
        const double valuePerStep = steps > 0 ? (to - from) / static_cast<double>(steps) : 0;
        // Both stops fall on one entry. The share is then set to 0 without using the quotient, as
        // two equal stops would divide by a distance of 0.
        const bool isJump = entryOf(below.value) == entryOf(above.value);
        const double distance = static_cast<double>(above.value) - below.value;
        // Both ends are included, so neighbouring pairs write the entry they share, and the later
        // pair wins.
        for (std::size_t step = 0; step <= steps; ++step) {
            const double value = from + valuePerStep * static_cast<double>(step);
            const double share = isJump ? 0 : std::clamp((value - below.value) / distance, 0.0, 1.0);
            colours[first + step] = mixed(below.colour(), above.colour(), share);
        }
    }
    // With five entries, a last stop above the range gives 5, which leaves nothing to fill; one
    // below it gives 0, and the whole table takes its colour.
    const double beyond = std::clamp(entryOf(stops.back().value), 0.0, last + 1);
    std::ranges::fill(colours.subspan(static_cast<std::size_t>(beyond)), stops.back().colour());
    gridfile::colourStopSteps(colours, stops, min, max);
}

Histogram::Histogram(std::span<const HeightStep> heights) : counts_(highestStep + 1) {
    for (const HeightStep step : heights) ++counts_[step];
    // Percentages refer to cells with a height, so the null cells are taken off.
    total_ = heights.size() - counts_[nullStep];
}

HeightStep Histogram::PercentileToStep(double percent) const {
    if (percent <= 0) return 1;
    if (percent >= 100) return highestStep;
    const auto wanted = static_cast<std::uint64_t>(static_cast<double>(total_) * (percent / 100));
    HeightStep step = nullStep;
    // Ends in time, because fewer than 100 percent are wanted and the counts above the null step
    // add up to total_. Of 10 cells, 25 percent asks for 2.
    for (std::uint64_t counted = 0; counted < wanted;) counted += counts_[++step];
    return step;
}

void BuildDefaultColourStops(CTsGrid& grid) {
    constexpr auto quartileColours =
        std::to_array<Rgb>({{0, 0, 255}, {0, 255, 255}, {0, 255, 0}, {255, 255, 0}, {255, 0, 0}});
    if (!grid.ColourStops.empty()) return;
    const Histogram histogram(grid.Heights);
    double percent = 0;
    for (const Rgb colour : quartileColours) {
        const int step = std::max<int>(histogram.PercentileToStep(percent), 1);  // so that the stops ascend
        // Step 1 stands for MinZ itself, hence the 1 taken off.
        const double value = (step - 1) * (grid.MaxZ - grid.MinZ) / stepsInRange + grid.MinZ;
        grid.ColourStops.push_back(gridfile::makeInflection(static_cast<float>(value), colour));
        percent += 25;
    }
}

void ColourTable::BuildColourTable(const CTsGrid& grid) {
    if (grid.ColourStops == stops_ && grid.MinZ == min_ && grid.MaxZ == max_) return;
    stops_ = grid.ColourStops;
    min_ = grid.MinZ;
    max_ = grid.MaxZ;
    // Entry 0 is left out and stays white for the null step; entry 1 belongs to the minimum.
    ColourRamp(std::span(colours_).subspan(1), stops_, min_, max_);
}

}  // namespace viewer
