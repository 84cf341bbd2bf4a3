/*
 * Copies from a grid what its legend needs, and answers questions about single values from that
 * copy. A classified grid fills only the path and the classes; a continuous one fills the range,
 * the sorted colour stops, their decimals and, if its histogram fits, the percentiles. Entries for
 * the ramp combine these: a value leads to its percentile or a percentile to its value, with the
 * decimals for both labels.
 */
#include "ui/grids/legends/legend_subject.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "gridfile/format/storage_tolerance.h"
#include "gridfile/format/units.h"
#include "platform/ui/app.h"
#include "platform/ui/number_text.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/preferences.h"
#include "ui/grids/legends/class_label.h"

namespace gridman {

using gridfile::CodePercentiles;
using gridfile::ColourInflection;

namespace {

/// As many decimals as values in such steps have, up to `most`.
int storedDecimals(double storageStep, int most) {
    // Rounded down, so that the last decimal is not finer than a step: 0.03 gives 1.52 and so 1
    // decimal. A step of 5 gives -1, which is raised to 0.
    const double finest = storageStep > 0 ? std::floor(-std::log10(storageStep)) : most;
    return static_cast<int>(std::clamp<double>(finest, 0, most));
}

}  // namespace

int labelDecimals(double value, double storageStep) {
    const int most = storedDecimals(storageStep, decimalsFor(value));
    // A value counts as written exactly when it is within half a step, or within its own 32-bit
    // rounding if that is more. For 12.5 in steps of 0.01, no decimals miss by 0.5 and one decimal
    // fits, so the result is 1 where `most` allows it.
    const double tolerance = std::max(storageStep / 2, std::abs(value) * std::numeric_limits<float>::epsilon());
    int decimals = 0;
    for (double unit = 1; decimals < most; ++decimals, unit /= 10) {
        if (std::abs(value - std::round(value / unit) * unit) <= tolerance) break;
    }
    return decimals;
}

int labelDecimals(const gridfile::GridHeader& grid) {
    const double step = gridfile::coarsestStep(grid);
    int decimals = 0;
    for (const ColourInflection& stop : grid.surface->stops())
        decimals = std::max(decimals, labelDecimals(stop.value, step));
    return decimals;
}

// Compares each text only with the one before, so stops of equal value must be neighbours. With
// two decimals, 0.001 and 0.004 both read 0.00, and the first stays.
std::vector<ColourInflection> listedStops(std::span<const ColourInflection> stops, double storageStep) {
    // Not as labels show them, in which very small values all read as 0.
    const int decimals = storedDecimals(storageStep, Preferences::mostDecimalPlaces);
    std::vector<ColourInflection> listed;
    QString last;
    for (const ColourInflection& stop : stops) {
        const QString text = platform::ui::fixedText(stop.value, decimals);
        if (text == std::exchange(last, text)) continue;
        listed.push_back(gridfile::makeInflection(stop.value, gridfile::linearColour(stops, stop.value)));
    }
    return listed;
}

QString unitNameOf(const gridfile::GridHeader& grid) {
    const QString name = platform::ui::fromAnsi(grid.surface->zUnits).trimmed();
    const std::string_view unnamed = gridfile::gridUnit(gridfile::GridUnitCode::UserDefined).displayName;
    return name == platform::ui::toQt(unnamed) ? QString() : name;
}

LegendSubject::LegendSubject(const gridfile::GridHeader& grid)
    : path(grid.gridPath), isClassified(grid.isClassified()) {
    if (isClassified) {
        // Numbers without a class are skipped. The unsigned counter stops before 0, which is not
        // looked up.
        for (std::uint32_t number = grid.classes->highest; number > 0; --number) {
            const gridfile::ClassDictItem* item = grid.classes->find(number);
            if (item) classes.push_back({classLabel(*item).trimmed(), item->colour()});
        }
        return;
    }
    const gridfile::GridSurfaceInfo& surface = *grid.surface;
    zmin = surface.zmin;
    zmax = surface.zmax;
    storageStep_ = gridfile::coarsestStep(grid);
    decimals = labelDecimals(grid);
    for (const ColourInflection& stop : surface.stops()) {
        // A stop that is not a number would leave the sort without a valid order.
        if (std::isfinite(stop.value)) stops.push_back(stop);
    }
    // Stable, so that stops at the same value, compared in 32 bits, keep the order in which the
    // grid has them.
    std::ranges::stable_sort(stops, {}, [](const ColourInflection& stop) -> float { return stop.value; });
    if (surface.histogram && surface.histogram->bins == CodePercentiles::highestBin + 1) {
        percentiles_.emplace(grid.coding(), surface.histogram->counts);
    }
}

std::optional<double> LegendSubject::PercentBelowValue(double value) const {
    if (!percentiles_ || value < zmin || value > zmax) return {};
    // The ends are exact whatever the histogram says. On a flat grid, where both are equal, this
    // line wins and gives 0.
    if (value == zmin) return 0;
    if (value == zmax) return 100;
    return percentiles_->percentileOf(value);
}

// A value gets at least the decimals of the stops, and more if it needs them: 2.5 among whole
// stops gets 1 if its storage step allows.
LegendEntry LegendSubject::entryFor(double value) const {
    constexpr int percentDecimals = 1;
    return {value,
            PercentBelowValue(value),
            {std::max(decimals, labelDecimals(value, storageStep_)), std::min(percentDecimals, DecimalPlaces)}};
}

LegendEntry LegendSubject::entryForPercentile(double percentile) const {
    LegendEntry entry = entryFor(percentiles_ ? percentiles_->valueOf(percentile) : zmin);
    // The percentile asked for replaces the one found from the value, which may differ: a value at
    // the minimum would come back as 0. Without percentiles the value is the minimum.
    entry.percentile = percentile;
    return entry;
}

gridfile::Rgb LegendSubject::ColourAtValue(double value) const {
    return stops.empty() ? gridfile::Rgb{255, 255, 255} : gridfile::linearColour(stops, value);
}

std::optional<std::vector<double>> LegendSubject::scaleMarks(double start, double step) const {
    if (!(step > 0)) return {};
    constexpr double slack = 1e-4;  // of a step: the range's ends are rounded to 32 bits
    // From start 0 in steps of 10, a range of 12 to 45 gives first 2 and count 3: 20, 30 and 40.
    // The slack keeps a mark at 10 when the minimum was stored as 10.000001. Marks before `start`
    // are left out.
    const double first = std::max(std::ceil((zmin - start) / step - slack), 0.0);
    const double count = std::floor((zmax - start) / step + slack) - first + 1;
    // Written so that a count that is not a number is refused too. A count of 0 or less passes and
    // gives an empty list, which is not the same as none.
    if (!(count <= mostScaleMarks)) return {};
    std::vector<double> marks;
    for (int mark = 0; mark < count; ++mark) marks.push_back(start + (first + mark) * step);
    return marks;
}

}  // namespace gridman
