#pragma once

#include <memory>
#include <string>

#include "engines/natneigh/luNatNeigh.h"
#include "platform/door.h"
#include "platform/system.h"
#include "ui/frame/forms/cell_size.h"
#include "ui/frame/forms/wizard_form.h"
#include "ui/frame/session/engines.h"
#include "ui/interpolation/point_input.h"

/// The two steps of a natural-neighbour interpolation, which the simple and the advanced pages share.
namespace gridman LU_DOOR {

/// Points of which the close ones are merged, in a temporary file.
struct AggregatedPoints {
    std::string AggPointFileName() const;
    bool makesATriangle() const { return count >= 3; }

    platform::TempFile file;
    DataExtents AggExtent;
    std::string PointsCoordSys;
    int count = 0;  ///< of the points that are left
};

struct Aggregation {
    int technique = natneigh::Technique::ForwardStepping;
    double densityExponent = 0;
    double distance = 0;
    int statistic = natneigh::Statistic::Average;
};

struct AggregationResult {
    RunOutcome outcome;
    std::shared_ptr<const AggregatedPoints> points = {};  ///< when it is done
};

AggregationResult aggregate(const PointInput& input, const Aggregation& how);

/// The default cell size, simple or advanced. The engine takes none larger than the narrower side of the points.
double naturalCellSize(const DataExtents& points);

/// The size of the grid within the hull.
GridDimensions naturalDimensions(const DataExtents& points, const natneigh::NatNeighParams& settings);

/// A grid that is yet to be made. It keeps its points, so it may outlast the wizard.
struct NaturalGrid {
    std::shared_ptr<const AggregatedPoints> points;
    std::string output;
    /// The engine's parameters, without the files, the boundary's row and the callback.
    natneigh::NatNeighParams settings;
};

/// Makes the grid and has it mapped; or, when its boundary is a region, closes `form` and waits for the user's click.
void finishNaturalGrid(WizardForm& form, const NaturalGrid& grid);

}  // namespace gridman
