#pragma once

#include <QStringList>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/graph/graph_data.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// The profiles of a cross section, each with the file name of its grid. Nothing in it refers to the grids.
struct CrossSection {
    CrossSectionGraphData data;
    QStringList names;
};

/// A line or polyline of the host, which holds it in a variable for as long as this lives. Of a polyline with several
/// sections only the first counts. What the host refuses is thrown.
class SectionLine {
public:
    /// `object` is an expression of the host's, such as "roads.obj".
    explicit SectionLine(const std::string& object);

    /// Samples the first 101 continuous grids that have a value on the line, as often and in the unit that the user
    /// prefers. A grid that cannot be sampled is left out after a message; one to whose system the line
    /// cannot be converted gets it only when no other grid has a profile.
    CrossSection sample(std::span<GridHeader* const> grids);

private:
    std::vector<CrossSectionSample> samplesOf(GridHeader& grid);
    /// Where the samples of the grid that was sampled last lie.
    std::vector<QPointF> placesOfSamples() const;
    /// Reads the line's nodes in the grid's system. False, after a message, for a line with too many nodes.
    bool readNodesFor(const GridHeader& grid);
    double lengthIn(GridUnitCode unit) const;

    HostVariable line_;
    bool isStraight_ = false;
    std::string nodesClause_;    ///< the coordinate system of the nodes, which is also the host's
    bool comesRound_ = false;    ///< whether the nodes are longitudes, counted on across the date line
    std::vector<double> nodes_;  ///< x and y in turn
    QString refusal_;            ///< the host's first one to convert the line
};

}  // namespace gridman
