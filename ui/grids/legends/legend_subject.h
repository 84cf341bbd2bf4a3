#pragma once

#include <QString>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "gridfile/format/code_percentiles.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"
#include "ui/grids/legends/legend_settings.h"

namespace gridman LU_DOOR {

/// With how many decimals legends write a value of a grid that stores its values in such steps: as few as tell it as
/// exactly as the grid does, but none finer than a step, and no more than `decimalsFor` gives it.
int labelDecimals(double value, double storageStep);
/// The same for all colour stops of a continuous grid.
int labelDecimals(const gridfile::GridHeader& grid);

/// The colour stops that a legend lists, of a grid with values in steps of `storageStep`: each value once, in the
/// colour that the map gives it. On an island three of them may lie at the level of the sea.
std::vector<gridfile::ColourInflection> listedStops(std::span<const gridfile::ColourInflection> stops,
                                                    double storageStep);

/// The name of the unit of a continuous grid's values; empty where the grid only says "User Defined".
QString unitNameOf(const gridfile::GridHeader& grid);

/// What a legend tells of a grid. It is a copy: the grid's record is never changed, and may be closed meanwhile.
struct LegendSubject {
    struct Class {
        QString name;
        gridfile::Rgb colour;
    };

    /// Copies from a grid. A continuous one gives percentiles only when it has its histogram of 65536 bins.
    explicit LegendSubject(const gridfile::GridHeader& grid);

    /// The share of the cells that are not above `value`; none outside the grid's values.
    std::optional<double> PercentBelowValue(double value) const;
    LegendEntry entryFor(double value) const;
    LegendEntry entryForPercentile(double percentile) const;

    /// Where a value lies, from 0 at the minimum to 1 at the maximum; 0 on a flat grid.
    double fractionOf(double value) const { return zmax > zmin ? (value - zmin) / (zmax - zmin) : 0; }
    /// A value's colour, as the map shows it.
    gridfile::Rgb ColourAtValue(double value) const;

    /// The values start + i * step, from i = 0 on, that lie among the grid's. None for a step that is not above 0, or
    /// gives more than `mostScaleMarks`.
    std::optional<std::vector<double>> scaleMarks(double start, double step) const;
    static constexpr int mostScaleMarks = 1000;

    std::string path;
    bool isClassified;
    std::vector<Class> classes;  ///< from the highest number down
    double zmin = 0;
    double zmax = 0;
    int decimals = 0;                               ///< of the stops' labels
    std::vector<gridfile::ColourInflection> stops;  ///< ascending

private:
    std::optional<gridfile::CodePercentiles> percentiles_;
    double storageStep_ = 0;
};

}  // namespace gridman
