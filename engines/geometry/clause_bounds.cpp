/*
 * Widens the bounds written in a clause until they hold a box, and returns the clause as it came
 * when nothing has to change.
 */
#include "engines/geometry/clause_bounds.h"

#include "gridfile/format/clause_bounds.h"

namespace geometry {

std::string withBoundsAround(const std::string& clause, Box box) {
    const std::optional<gridfile::ClauseBounds> bounds = gridfile::boundsOf(clause);
    const bool needsNoMore = !bounds || (bounds->xmin <= box.low.x && bounds->ymin <= box.low.y &&
                                         bounds->xmax >= box.high.x && bounds->ymax >= box.high.y);
    // A clause that is not of the Earth is rewritten even if its bounds suffice or are missing.
    if (needsNoMore && !gridfile::isNonEarth(clause)) return clause;
    if (bounds) {
        // The old bounds join the box, so the result never shrinks them.
        box.add({bounds->xmin, bounds->ymin});
        box.add({bounds->xmax, bounds->ymax});
    }
    return gridfile::withBounds(clause, {box.low.x, box.low.y, box.high.x, box.high.y},
                                {.number = [](double at) { return platform::formatG(at); }, .padsParentheses = true});
}

}  // namespace geometry
