// The colour of each height step of a grid.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "gridfile/format/colour.h"
#include "viewer/scene/grid_layer.h"

namespace viewer {

/// Fills `colours`, whose first entry stands for `min` and whose last for `max`: linear between the ascending stops,
/// as the first or last stop beyond them. Without stops nothing is written.
void ColourRamp(std::span<gridfile::Rgb> colours, std::span<const ColourStop> stops, double min, double max);

/// How often each step occurs among the cells that are not null.
class Histogram {
public:
    explicit Histogram(std::span<const HeightStep> heights);

    /// The first step up to which so many percent of the cells lie; 0 when that is less than one cell.
    HeightStep PercentileToStep(double percent) const;

private:
    std::vector<std::uint32_t> counts_;
    std::uint64_t total_ = 0;
};

/// Gives a grid without stops blue, cyan, green, yellow and red, with a quarter of its cells between each two.
void BuildDefaultColourStops(CTsGrid& grid);

class ColourTable {
public:
    /// Works out the colour of each step; costs nothing when stops and range are those of the last call.
    void BuildColourTable(const CTsGrid& grid);

    /// The colour of a height step; white for the null step.
    gridfile::Rgb operator[](HeightStep step) const { return colours_[step]; }

private:
    std::vector<gridfile::Rgb> colours_ = std::vector<gridfile::Rgb>(highestStep + 1, {255, 255, 255});
    std::vector<ColourStop> stops_;
    double min_ = 0;
    double max_ = 0;
};

}  // namespace viewer
