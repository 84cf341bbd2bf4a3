#pragma once

#include <atomic>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engines/estimators/kernel/luKernel.h"
#include "engines/estimators/row_pieces.h"
#include "engines/estimators/source_points.h"
#include "engines/estimators/status.h"
#include "engines/geometry/search/nearest_walk.h"

namespace kernel {

/// Whether the last grid was in longitude and latitude. Only `luSelectPoints` goes by it.
extern std::atomic<bool> EarthDistances;

geometry::Metric metricOf(bool earthDistances);

/// A radius as a distance: on the sphere degrees become metres.
double distanceOfRadius(const geometry::Metric& metric, double radius);

/// The arguments that both grid operations take.
struct FieldRequest {
    double cellSize;
    double radius;
    int searchMode;
    int minPoints;
    int maxPoints;

    bool byRadius() const { return searchMode == RadiusSearch; }
    std::string_view modeName() const { return byRadius() ? "Radius Search" : "Nearest Neighbors"; }
};

/// Reads the points and checks the request. Throws status::pointsUnreadable whatever is wrong with the file.
estimators::SourcePoints readPointsFor(const char* pointFile, const FieldRequest& request);

/// A node with its neighbours, of which there is at least one.
struct NodeNeighbours {
    int row;
    int column;
    std::span<const geometry::Neighbour> neighbours;
};

/// The nodes over a set of points, and the neighbours of each.
class NeighbourField {
public:
    NeighbourField(estimators::SourcePoints source, const FieldRequest& request);

    const spatial::PointFileHeader& header() const { return header_; }
    const gridfile::Lattice& lattice() const { return lattice_; }
    std::span<const geometry::IndexedPoint> points() const { return index_.points(); }

    /// A net of null cells on the nodes.
    T_net_parm emptyNet() const;

    /// The radius of the search as a distance; none among nearest neighbours.
    std::optional<double> radius() const;
    /// The radius, or the distance of the farthest of the nearest neighbours.
    double bandwidthOf(const NodeNeighbours& node) const;

    /// Calls a visitor for every node that has enough neighbours, on all cores, as the present stage of `progress`.
    /// Each piece of a row gets its own copy of the visitor. Throws the status of a cancel.
    template <class Visitor>
    void visit(platform::Progress& progress, const Visitor& visitor) const {
        if (!canBeMet_) return;
        const auto visitPiece = [&](const estimators::RowPiece& piece) {
            Visitor own = visitor;
            geometry::NearestWalk walk(index_, most_, geometry::justBelow(radius_));
            const double y = lattice_.ymin + piece.row * cellSize_;
            for (int column = piece.firstColumn; column < piece.endColumn; ++column) {
                const auto neighbours = walk.at({lattice_.xmin + column * cellSize_, y});
                if (neighbours.size() >= least_) own(NodeNeighbours{piece.row, column, neighbours});
            }
        };
        gridfile::require(estimators::forEachRowPiece(lattice_.nrows, lattice_.ncols, progress, visitPiece),
                          estimators::status::plainCancel);
    }

    /// Whether `visitSums` can take the place of `visit`: for a radius in the plane.
    bool hasSums() const { return radius() && !index_.metric().onSphere(); }
    /// Calls `take(row, column, sum)` for every node that has enough neighbours with their sum of value times
    /// (1 - d²)^power, where d is the share of the radius. Its cost hardly grows with the radius.
    void visitSums(platform::Progress& progress, int power,
                   const std::function<void(int row, int column, double sum)>& take) const;

private:
    spatial::PointFileHeader header_;
    double cellSize_;
    gridfile::Lattice lattice_;
    geometry::PointIndex index_;
    double radius_;
    std::size_t least_;
    std::size_t most_;
    bool canBeMet_;
};

}  // namespace kernel
