/*
 * Turns one ring of a boundary into a finished table with a single polygon row. The ring is put in
 * order while still in normalised coordinates and then moved to real ones. The table's coordinate
 * system is chosen to hold both the ring and the header's bucket box.
 */
#include "engines/natneigh/gridding/hull_table.h"

#include <algorithm>

#include "engines/geometry/mesh/hull_buffer.h"
#include "engines/natneigh/map_objects.h"
#include "engines/natneigh/status.h"

namespace natneigh {
namespace {

constexpr std::size_t shortestClause = 3;
constexpr const char* defaultClause = R"(CoordSys NonEarth Units "m")";
constexpr int descriptionWidth = 64;

// Of several equally high corners the first becomes the start. The ring (0,0), (2,0), (0,2) runs
// anticlockwise, so it is reversed to (0,2), (2,0), (0,0) and already starts at its top.
geometry::Ring clockwiseFromTop(geometry::Ring ring) {
    if (geometry::clockwiseArea(ring) < 0) std::ranges::reverse(ring);
    std::ranges::rotate(ring, std::ranges::max_element(ring, {}, &Point2::y));
    return ring;
}

}  // namespace

std::unique_ptr<tabrix::RowWriter> WriteHullTable(const std::string& path, const Boundary& boundary,
                                                  const AggPointFileHeader& header) {
    const geometry::Ring& first = boundary.rings.front();
    geometry::Ring ring = boundary.isHull ? withoutLoops(first) : clockwiseFromTop(first);
    for (Point2& corner : ring) corner = frameOf(header).real(corner);
    const Box box = Box::around(ring);
    const std::string clause = header.coordSys.size() < shortestClause ? defaultClause : header.coordSys;
    const tabrix::TableLayout layout{{tabrix::makeFieldInfo("Desc", tabrix::FieldType::Char, descriptionWidth)},
                                     coordSysHolding(clause, box.joinedWith(header.bucketBox))};

    std::unique_ptr<tabrix::RowWriter> table;
    try {
        table = std::make_unique<tabrix::RowWriter>(path, layout);
        table->add({"Hull"}, PolygonObject(ring, box.centre(), Fill::Solid).get());
        table->complete();
    } catch (const tabrix::TableError& error) {
        // The pointer is still null if the constructor threw, which tells a table that could not
        // be created from one that failed while it was written.
        throw gridfile::StatusError(table ? status::writeFailed : status::cannotCreateHullTable, error.what(),
                                    error.fileFailure());
    }
    return table;
}

}  // namespace natneigh
