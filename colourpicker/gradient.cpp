/*
 * Holds the stops in ascending order of value, each with its percentile beside it, and keeps that
 * order through every edit. New and moved stops get their percentile from stopAt, whereas stops
 * set as percentiles keep the number they came with. The selection is an index, so insertions and
 * removals set it anew; select drops it if the stop lies beyond the grid's values.
 */
#include "colourpicker/gradient.h"

#include <algorithm>
#include <cmath>

namespace colourpicker {

std::optional<int> Gradient::firstVisible() const {
    for (int index = 0; index < count(); ++index) {
        if (isVisible(index)) return index;
    }
    return {};
}

void Gradient::set(Stops stops, bool byPercentile) {
    // The list is kept as it came, including numbers that are skipped below, so revert repeats the
    // same steps.
    given_ = std::move(stops);
    cameByPercentile_ = byPercentile;
    selected_.reset();
    stops_.clear();
    for (const ColourInflection& given : given_) {
        const float number = given.value;
        // A NaN has no place in an order and would upset the sorting and the searches that depend
        // on it.
        if (!std::isfinite(number)) continue;
        stops_.push_back(byPercentile ? ControlStop{range_.valueOfPercentile(number), number, given.colour()}
                                      : stopAt(number, given.colour()));
    }
    // Stops of equal value keep their given order, which decides the colour on each side of a
    // sharp step.
    std::ranges::stable_sort(stops_, {}, &ControlStop::value);
}

Stops Gradient::byValue() const {
    Stops stops;
    for (const ControlStop& stop : stops_) stops.push_back(gridfile::makeInflection(stop.value, stop.colour));
    return stops;
}

Stops Gradient::byPercentile() const {
    Stops stops;
    for (const ControlStop& stop : stops_) stops.push_back(gridfile::makeInflection(stop.percentile, stop.colour));
    return stops;
}

/// The ends of the range count as 0 and 100, so that on another grid they are the ends again.
ControlStop Gradient::stopAt(float value, Rgb colour) const {
    const float percentile = value <= range_.zmin() ? 0 : value >= range_.zmax() ? 100 : range_.percentileOf(value);
    return {value, percentile, colour};
}

void Gradient::select(std::optional<int> index) {
    selected_ = index && isVisible(*index) ? index : std::nullopt;
}

int Gradient::insert(const ControlStop& stop) {
    const auto place = stops_.insert(std::ranges::lower_bound(stops_, stop.value, {}, &ControlStop::value), stop);
    const auto index = static_cast<int>(place - stops_.begin());
    select(index);
    return index;
}

void Gradient::add(double fraction) {
    const float value = range_.valueAt(std::clamp(fraction, 0.0, 1.0));
    // The colour is read off before the insertion, so the new stop does not bend the gradient
    // where it enters.
    insert(stopAt(value, colourOf(byValue(), value)));
}

void Gradient::removeSelected() {
    if (!selected_) return;
    const int index = *selected_;
    stops_.erase(stops_.begin() + index);
    // After the erasure the index names the next stop. Removing stop 2 of five selects the former
    // 3, or stop 1 if that is not visible; if neither is, nothing stays selected.
    select(isVisible(index) ? index : index - 1);
}

void Gradient::slide(int index, double fraction) {
    float value = range_.valueAt(std::clamp(fraction, 0.0, 1.0));
    // Limited by both neighbours, the stop can meet them but not pass, so the index stays valid
    // during a drag.
    if (index > 0) value = std::max(value, at(index - 1).value);
    if (index + 1 < count()) value = std::min(value, at(index + 1).value);
    stops_.at(index) = stopAt(value, at(index).colour);
}

int Gradient::setValue(int index, float value) {
    const ControlStop edited = stopAt(value, at(index).colour);
    // Beside a neighbour of the same value it keeps its side, which is how a sharp step is typed.
    const bool staysInPlace =
        (index == 0 || at(index - 1).value <= value) && (index + 1 == count() || value <= at(index + 1).value);
    if (!staysInPlace) {
        // Erased first, so the search for the new place sees the other stops alone. Among equal
        // values insert puts it in front.
        stops_.erase(stops_.begin() + index);
        return insert(edited);
    }
    stops_[index] = edited;
    select(index);
    return index;
}

int Gradient::setPercentile(int index, double percentile) {
    const bool applies = isVisible(index) && range_.hasCells() && percentile >= 0 && percentile <= 100;
    // The percentile that is stored is the one stopAt finds for the resulting value, which may
    // differ a little from the one given.
    return applies ? setValue(index, range_.valueOfPercentile(percentile)) : index;
}

void Gradient::flip() {
    // The colours are swapped in pairs from the ends inwards; with five stops the middle one keeps
    // its own.
    for (int low = 0, high = count() - 1; low < high; ++low, --high) std::swap(stops_[low].colour, stops_[high].colour);
}

Rgb colourOf(const Stops& stops, double value) {
    return stops.empty() ? Rgb{255, 255, 255} : gridfile::linearColour(stops, value);
}

}  // namespace colourpicker
