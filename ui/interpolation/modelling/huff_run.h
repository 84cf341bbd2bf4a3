#pragma once

#include <string>

#include "platform/door.h"
#include "ui/frame/session/engines.h"
#include "ui/interpolation/point_input.h"

/// A trade area from its settings, at once or after the user has clicked a site.
namespace gridman LU_DOOR {

/// The settings of a run. For longitude and latitude the radii are metres.
struct HuffRun {
    std::string output;
    double cellSize;
    double searchRadius;
    double decay;
    double displayRadius;
    int distanceMode;
    double attractiveness;
};

constexpr int allSites = 0;
constexpr const char* tooFewSites = "There must be at least 2 points in the table";

/// Makes the grid of a trade area; `site` is a place in the point file, from 1.
RunOutcome runHuffModel(const PointInput& sites, const HuffRun& run, int site);

/// Asks for a click on a point of the table, and then makes and maps the trade area of that point.
void waitForSite(const PointChoice& sites, const HuffRun& SavedHuffRun);

}  // namespace gridman
