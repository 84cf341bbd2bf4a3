#pragma once

#include <QPointF>
#include <optional>
#include <string>
#include <vector>

#include "platform/door.h"
#include "spatial/records.h"
#include "ui/frame/session/open_grids.h"

/// The work of the point-to-point tool, without its windows.
namespace gridman LU_DOOR {

struct SightEnd {
    QPointF place;  ///< in the grid's coordinate system
    double height;  ///< above the ground, in the grid's z units
};

struct SightQuestion {
    SightEnd from;
    SightEnd to;
    double curvature;  ///< the earth's radius as a multiple of the real one; 0 for a flat earth
    int sampleCount;
    /// Interchange files for the host to import; empty for those that are not wanted.
    std::string lineFile = {};
    std::string resultsFile = {};
};

struct SightAnswer {
    bool isVisible = false;
    double obstructionHeight = 0;
    /// How far that end alone could be lowered, or would have to be raised.
    double fromChange = 0;
    double toChange = 0;
    std::vector<spatial::PTPProfileSample> profile;
};

/// Has the engine answer the question. Nothing after a failure, of which the user has been told.
std::optional<SightAnswer> solveLineOfSight(GridHeader& grid, const SightQuestion& question);

/// Names interchange files "<stem>1.kvf", "<stem>2.kvf" ... in a temporary folder that no other user can enter, and
/// that goes with all its tables when the program ends.
class NumberedTables {
public:
    explicit NumberedTables(std::string stem) : stem_(std::move(stem)) {}

    /// The next such name whose table doesn't exist, counting on from the last.
    std::string nextFile();

private:
    std::string stem_;
    int number_ = 1;
};

/// Has the host import the question's files, put the line on a map and list the results.
void showSightTables(const SightQuestion& question);

/// Writes the workspace with which the viewer looks from one end to the other, and answers with its path.
std::string writeStartWorkspace(const GridHeader& grid, const SightEnd& from, const SightEnd& to);

}  // namespace gridman
