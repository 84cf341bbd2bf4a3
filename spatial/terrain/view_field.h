#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "gridfile/grid_reader.h"
#include "platform/progress.h"
#include "spatial/coordinates/ground_measure.h"
#include "spatial/terrain/horizon_sweep.h"

namespace spatial {

/// Somebody who looks from a node of a grid. Heights are in its z units.
struct Observer {
    gridfile::NodeIndex node;
    double eyeLevel;
    double targetOffset;
    double radiusMetres;  ///< may be infinite
};

/// What one observer sees, as the shortfall of each cell: the height by which its target stays below the horizon, so
/// 0 or less where it is seen. It is null for null cells and beyond the radius.
///
/// The four quadrants are swept side by side, some rows at a time, away from the observer.
class ViewField {
public:
    /// Gets the shortfalls of a row from `firstColumn` on. Different rows come on different threads at once.
    using RowReceiver = std::function<void(int row, int firstColumn, std::span<const float> shortfalls)>;

    /// `drop` is that of curvatureDrop.
    ViewField(const gridfile::GridReader& ground, const GroundMeasure& measure, double drop, const Observer& observer);

    /// Delivers each row within the radius once. False after a cancel.
    [[nodiscard]] bool sweep(platform::Progress& progress, const RowReceiver& receive);

private:
    /// The rows that are being worked on, north or south of the observer.
    struct Half {
        int direction;  ///< in which the row numbers run away from the observer
        int rowCount;   ///< the observer's row included
        gridfile::CellBlock block{};
        std::vector<float> ground{};
        std::vector<float> shortfalls{};
    };
    struct Quadrant {
        Half* half;
        int direction;
        HorizonSweep horizon{};
        std::vector<double> distances{};
        std::vector<double> gradients{};
        std::vector<double> horizons{};
    };

    void load(Half& half, int firstStep);
    void sweepRow(Quadrant& quadrant, int row) const;
    void measureDistances(int row, std::span<double> metres) const;

    const gridfile::GridReader& ground_;
    const GroundMeasure& measure_;
    double drop_;
    Observer observer_;
    gridfile::CellBlock window_;            ///< holds all cells within the radius
    std::vector<double> columnHaversines_;  ///< in longitude/latitude, by the columns from the observer
};

}  // namespace spatial
