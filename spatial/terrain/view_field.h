#pragma once

#include <cstddef>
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
/// 0 or less where it is seen. It is null for null cells and beyond the radius. A shortfall that the rounding of the
/// stored heights can explain is 0.
///
/// The eight octants are swept side by side, some lines at a time, away from the observer. Line k is the row or column
/// that lies k nodes from the observer, from the octant's axis to its diagonal. Two octants share each of these, and
/// one of them delivers it:
///
///      h h h a a a a    North is up, o the observer.
///      g h h a a a b    Lines are rows in a, d, e and h, and columns in b, c, f and g.
///      g g h a a b b    A diagonal is delivered by the octant whose lines are rows,
///      f f f o c c c    an axis to the one east or south of it.
///      f f e d d c c
///      f e e d d d c
///      e e e d d d d
class ViewField {
public:
    /// Gets the shortfalls of a part of a row, from `first` on. Different rows come on different threads at once.
    using Receiver = std::function<void(gridfile::NodeIndex first, std::span<const float> shortfalls)>;

    /// `drop` is that of curvatureDrop.
    ViewField(const gridfile::GridReader& ground, const GroundMeasure& measure, double drop, const Observer& observer);

    /// Delivers each cell within the radius once. False after a cancel.
    [[nodiscard]] bool sweep(platform::Progress& progress, const Receiver& receive);

private:
    struct Octant {
        bool linesAreRows;
        int rowDirection;  ///< in which the row numbers run away from the observer
        int columnDirection;
        gridfile::CellBlock block{};  ///< holds the lines that are being worked on
        std::vector<float> cells{};   ///< their ground, which gives way to their shortfalls
        HorizonSweep horizon{};
        std::vector<double> squaredMetres{};
        std::vector<double> scales{};
        std::vector<double> heights{};
        std::vector<double> horizons{};
    };

    void sweepLines(Octant& octant, int firstLine, int lastLine) const;
    void sweepLine(Octant& octant, int line, int count, float* cells, std::ptrdiff_t stride) const;
    void measureLine(Octant& octant, int line) const;
    void deliver(const Octant& octant, int row, const Receiver& receive) const;

    const gridfile::GridReader& ground_;
    const GroundMeasure& measure_;
    double drop_;
    Observer observer_;
    double doubt_;                ///< a cell that is hidden by no more than this may be seen
    gridfile::CellBlock window_;  ///< holds all cells within the radius
    // In longitude/latitude:
    std::vector<double> haversines_;  ///< by the nodes from the observer
    std::vector<double> parallels_;   ///< the cosine of the latitude, by the rows of the window
};

}  // namespace spatial
