#pragma once

#include <optional>
#include <vector>

#include "colourpicker/data_range.h"
#include "gridfile/format/colour.h"
#include "platform/door.h"

namespace colourpicker LU_DOOR {

using gridfile::ColourInflection;
using gridfile::Rgb;
using Stops = std::vector<ColourInflection>;

struct ControlStop {
    float value;  ///< exactly as it came, until the stop is moved or edited
    float percentile;
    Rgb colour;
};

/// The colour stops that are being edited, in ascending order, and the one that is selected. It has no window.
/// Stops beyond the grid's values count for the colours, but are not visible: they cannot be selected or moved.
class Gradient {
public:
    explicit Gradient(DataRange range) : range_(std::move(range)) {}

    const DataRange& range() const { return range_; }
    int count() const { return static_cast<int>(stops_.size()); }
    const ControlStop& at(int index) const { return stops_.at(index); }
    /// False also for an index without a stop.
    bool isVisible(int index) const { return index >= 0 && index < count() && range_.holds(stops_[index].value); }
    std::optional<int> firstVisible() const;

    /// Replaces the stops by these, which `revert` will bring back.
    void set(Stops stops, bool byPercentile);
    void revert() { set(given_, cameByPercentile_); }

    Stops byValue() const;
    /// Stops that came as percentiles and were not moved give those again.
    Stops byPercentile() const;

    std::optional<int> selected() const { return selected_; }
    /// Any but a visible stop ends the selection.
    void select(std::optional<int> index);

    /// A stop at that fraction of the range, in the colour that is there already. It becomes the selected one.
    void add(double fraction);
    /// The selection passes to a visible neighbour.
    void removeSelected();
    /// Never past a neighbour.
    void slide(int index, double fraction);
    /// These two may change the order. They answer with the stop's new index, and it is selected if it can be.
    int setValue(int index, float value);
    /// Nothing happens to a stop that is not visible, nor for a percentile beyond 0 to 100.
    int setPercentile(int index, double percentile);
    void setColour(int index, Rgb colour) { stops_.at(index).colour = colour; }
    /// Reverses the order of the colours; the values stay.
    void flip();

private:
    ControlStop stopAt(float value, Rgb colour) const { return {value, range_.percentileOf(value), colour}; }
    int insert(const ControlStop& stop);

    DataRange range_;
    std::vector<ControlStop> stops_;
    std::optional<int> selected_;
    Stops given_;
    bool cameByPercentile_ = false;
};

/// What a map shows for `value`; white without stops.
Rgb colourOf(const Stops& stops, double value);

}  // namespace colourpicker
