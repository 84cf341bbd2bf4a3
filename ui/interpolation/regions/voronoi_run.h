#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engines/tin/luTIN.h"
#include "platform/door.h"
#include "platform/system.h"
#include "ui/frame/forms/picked_region.h"
#include "ui/frame/session/engines.h"
#include "ui/interpolation/point_input.h"

/// The steps from a table of points to their Voronoi regions, which the two wizards share.
namespace gridman LU_DOOR {

/// The points of a table, each with the number of its row as its value; converted to `coordSys`, unless that is empty.
PointChoice numberedPointsOf(const std::string& table, const std::string& coordSys = {});

/// Where the outer regions end, unless a boundary is given.
struct Hull {
    double width;
    double SmoothnessFactor;  ///< degrees between the points of a rounded corner
};

/// The triangles between numbered points, in a temporary file.
class PointNetwork {
public:
    RunOutcome build(const PointInput& points);

    /// Makes a table of the regions, which carry the rows of their points.
    RunOutcome writeRegions(const std::string& output, const Hull& hull, const RegionFile& boundary,
                            const tin::RegionStyle& style) const;
    /// Writes the regions' areas into that column of the point table, which the host must have closed.
    RunOutcome writeAreas(const std::string& column, const Hull& hull, const RegionFile& boundary) const;

private:
    enum class Output { Regions, Areas };
    RunOutcome run(const char* progressText, Output kind, const std::string& output, const Hull& hull,
                   const RegionFile& boundary, const tin::RegionStyle& style) const;

    platform::TempFile file_;
    std::string pointTable_;
};

/// What a wizard does once the boundary is known. The points are as the table has them by then.
using BoundaryUse = std::function<RunOutcome(const PointInput& points, const RegionFile& boundary)>;

struct BoundaryWait {
    PointChoice points;
    std::string coordSys = {};  ///< in which the boundary is wanted; empty: in its own
    std::string output = {};    ///< the table that is to be made, if any
    const char* errorPrefix = "Error in Region Select Tool: ";
};

/// Asks for a click on a region. The wait goes on while the user misses one, declines to save edits, or picks one with
/// which the run fails.
void waitForBoundary(PickWaiter waiter, const BoundaryWait& wait, const BoundaryUse& use);

}  // namespace gridman
