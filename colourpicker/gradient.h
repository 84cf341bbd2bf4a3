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
    /// Whether the stop lies within the grid's values; false for an index without a stop.
    bool isVisible(int index) const { return index >= 0 && index < count() && range_.holds(stops_[index].value); }
    std::optional<int> firstVisible() const;

    /// Replaces the stops by these, which `revert` will bring back.
    void set(Stops stops, bool byPercentile);
    void revert() { set(given_, cameByPercentile_); }

    Stops byValue() const;
    /// The stops with percentiles for values. Those that came as percentiles and were not moved give them again.
    Stops byPercentile() const;

    std::optional<int> selected() const { return selected_; }
    /// Selects a stop. Any but a visible stop ends the selection.
    void select(std::optional<int> index);

    /// Adds and selects a stop at that fraction of the range, in the colour that is there already.
    void add(double fraction);
    /// Removes the selected stop; the selection passes to a visible neighbour.
    void removeSelected();
    /// Moves a stop to that fraction of the range, but never past a neighbour.
    void slide(int index, double fraction);
    /// These two move a stop, also past others, and answer with its new index. It is selected if it can be.
    int setValue(int index, float value);
    /// Nothing happens to a stop that is not visible, nor for a percentile beyond 0 to 100.
    int setPercentile(int index, double percentile);
    void setColour(int index, Rgb colour) { stops_.at(index).colour = colour; }
    /// Reverses the order of the colours; the values stay.
    void flip();

private:
    ControlStop stopAt(float value, Rgb colour) const;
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
