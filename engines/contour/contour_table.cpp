#include "engines/contour/contour_table.h"

#include <algorithm>
#include <cstring>
#include <limits>

#include "engines/contour/status.h"
#include "engines/contour/work_frame.h"
#include "gridfile/format/clause_bounds.h"
#include "gridfile/input_guard.h"
#include "platform/path.h"
#include "spatial/vkSpatial.h"

namespace contour {
namespace {

tabrix::TbxlCoordSys parseCoordSys(const std::string& clause, std::optional<tabrix::TbxlRect> bounds) {
    tabrix::TbxlCoordSys system;
    if (!spatial::luCoordString2CoordStruct(clause.c_str(), &system))
        throw gridfile::StatusError(status::tableFailure(tabrix::TbxlGetLastError()), clause);
    if (bounds) system.bounds = *bounds;
    return system;
}

bool tableExists(const std::string& path) {
    return platform::fileExists(platform::resolvePath(platform::replaceExtension(path, ".tab")));
}

}  // namespace

std::string coordSysOf(const gridfile::GridHeader& grid) {
    return std::strlen(grid.coordSys) < 2 ? "CoordSys Earth Projection 1, 0" : grid.coordSys;
}

std::optional<tabrix::TbxlRect> boundsForCells(const gridfile::GridHeader& grid) {
    constexpr double stepsInBounds = 2e9;
    constexpr double leastStepsPerCell = 100;
    const std::string clause = coordSysOf(grid);
    if (gridfile::hasBounds(clause)) return std::nullopt;
    const tabrix::LibraryUse library;
    const tabrix::TbxlRect usual = parseCoordSys(clause, std::nullopt).bounds;
    const double half = grid.cellSize / 2;
    const bool holds = usual.xMin <= grid.xmin - half && usual.xMax >= grid.xmax + half &&
                       usual.yMin <= grid.ymin - half && usual.yMax >= grid.ymax + half;
    const double step = std::max(usual.xMax - usual.xMin, usual.yMax - usual.yMin) / stepsInBounds;
    if (holds && step * leastStepsPerCell <= grid.cellSize) return std::nullopt;
    return WorkFrame::around(grid.lattice()).tableBounds();
}

void requireOtherTable(const std::string& path, const gridfile::GridHeader& grid) {
    gridfile::refuseToReplace(platform::replaceExtension(path, ".tab"), grid.tablePath);
}

tabrix::TbxlPen penOf(const ContourLevel& level) {
    return {std::int16_t(level.penWidth), std::uint32_t(level.penPattern), 0, std::uint32_t(level.penColour)};
}

tabrix::TbxlBrush brushOf(const ContourLevel& level) {
    return {std::uint32_t(level.brushPattern), std::uint32_t(level.brushForeColour),
            std::uint32_t(level.brushBackColour), level.brushBackColour == ContourLevel::transparent};
}

ContourTable::ContourTable(const std::string& path, std::vector<tabrix::TbxlFieldInfo> fields,
                           const std::string& coordSys, std::optional<tabrix::TbxlRect> bounds,
                           const platform::Progress& progress)
    : replaces_(tableExists(path)),
      progress_(progress),
      writer_(path, {std::move(fields), parseCoordSys(coordSys, bounds)}) {}

ContourTable::~ContourTable() {
    if (progress_.cancelled() && !replaces_) writer_.keep();
}

void ContourTable::addPolyline(double value, const Outline& points, const tabrix::TbxlPen& pen, bool smooth) {
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Polyline;
    object.polyline = {std::int32_t(points.size()), smooth ? tabrix::smoothPolylineFlag : 0, pen, points.data()};
    writer_.add({value}, &object);
}

void ContourTable::addRegion(std::initializer_list<tabrix::Cell> cells, std::span<const Outline> rings,
                             const tabrix::TbxlPen& pen, const tabrix::TbxlBrush& brush,
                             std::optional<tabrix::TbxlPoint> centre) {
    constexpr double nowhere = std::numeric_limits<double>::max();
    std::vector<tabrix::TbxlSection> sections;
    sections.reserve(rings.size());
    for (const Outline& ring : rings) sections.push_back({std::int32_t(ring.size()), ring.data()});
    tabrix::TbxlObject object;
    object.type = tabrix::TbxlObjectType::Region;
    object.region = {std::int32_t(sections.size()), pen, brush, centre.value_or(tabrix::TbxlPoint{nowhere, nowhere}),
                     sections.data()};
    writer_.add(cells, &object);
}

}  // namespace contour
