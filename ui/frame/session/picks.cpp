#include "ui/frame/session/picks.h"

#include <list>
#include <optional>
#include <vector>

#include "platform/ui/app.h"
#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/host/host_table.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

/// The object of the table's row, in whose system the host then tells places; nothing when it is of another kind.
std::optional<HostObject> objectOfKind(const char* kind, const HostObject& object, const std::string& table) {
    if (object.kind() != kind) return {};
    useCoordSysOf(HostTable(table));
    return object;
}

std::optional<HostObject> firstSelected(const char* kind) {
    const std::string table = selectedTable();
    return table.empty() ? std::nullopt : objectOfKind(kind, HostObject::ofFirstRow(table), table);
}

PickStatus refuse(PickStatus status, const char* message, const char* path = "") {
    plainNotice(TranslateText(message) + platform::ui::toQt(path));
    return status;
}

/// The ends of a line, in the host's current coordinate system.
struct HostLine {
    QPointF from;
    QPointF to;
};

PickStatus readLineObject(const std::optional<HostObject>& object, PickStatus failure, HostLine& line) {
    if (!object) return refuse(failure, "Please select a Line object.");
    line = {object->place(1), object->place(2)};
    return PickStatus::Picked;
}

PickStatus readLine(PickMode mode, HostLine& line) {
    if (mode == PickMode::Selection) return readLineObject(firstSelected("Line"), PickStatus::WrongSelection, line);
    useCoordSysOfFrontMap();
    line = {clickedPlace(), endOfDrawnLine()};
    if (line.from != line.to) return PickStatus::Picked;

    const std::vector<HostRow> objects = objectsAt(line.from);
    if (objects.empty()) return refuse(PickStatus::NothingThere, "Please draw a line.");
    const HostRow& topmost = objects.front();
    return readLineObject(objectOfKind("Line", HostObject::ofRow(topmost), topmost.table), PickStatus::NoLineThere,
                          line);
}

/// Has the host convert the points, by way of objects that it makes in one system and reads in the other.
std::optional<std::vector<QPointF>> inSystemOf(const GridHeader& grid, const std::vector<QPointF>& points) {
    std::list<HostVariable> objects;
    while (objects.size() < points.size()) objects.emplace_back("Point" + std::to_string(objects.size() + 1));
    try {
        auto object = objects.begin();
        for (const QPointF& point : points) (object++)->setPoint(point);
        useCoordSys(grid.coordSys);
        std::vector<QPointF> converted;
        for (const HostVariable& made : objects) converted.push_back(made.object().place());
        return converted;
    } catch (const std::runtime_error&) {
        return {};
    }
}

bool liesAmongNodes(const GridHeader& grid, const QPointF& point) {
    return point.x() >= grid.xmin && point.x() <= grid.xmax && point.y() >= grid.ymin && point.y() <= grid.ymax;
}

}  // namespace

PickedLine GetPickedLineInGrid(PickMode mode, const GridHeader& grid) {
    HostLine line{};
    if (const PickStatus status = readLine(mode, line); status != PickStatus::Picked) return {status};
    const auto ends = inSystemOf(grid, {line.from, line.to});
    if (!ends) return {refuse(PickStatus::Unreadable, "Error Getting Bounds of Line.")};
    const QPointF from = ends->front();
    const QPointF to = ends->back();
    if (!liesAmongNodes(grid, from) || !liesAmongNodes(grid, to)) {
        return {refuse(PickStatus::OutsideGrid, "Ends of Line do not lie within grid.", grid.gridPath)};
    }
    return {PickStatus::Picked, from.x(), from.y(), to.x(), to.y()};
}

PickedPoint GetPickedPointInGrid(PickMode mode, const GridHeader& grid) {
    QPointF picked;
    if (mode == PickMode::MapTool) {
        useCoordSysOfFrontMap();
        picked = clickedPlace();
    } else {
        const std::optional<HostObject> object = firstSelected("Point");
        if (!object) return {refuse(PickStatus::WrongSelection, "Please select a Point object.")};
        picked = object->place();
    }
    const auto converted = inSystemOf(grid, {picked});
    if (!converted) return {refuse(PickStatus::Unreadable, "Error Getting ends of line.")};
    const QPointF point = converted->front();
    if (!grid.lattice().covers(point.x(), point.y())) {
        return {refuse(PickStatus::OutsideGrid, "Point does not lie within grid ", grid.gridPath)};
    }
    return {PickStatus::Picked, point.x(), point.y()};
}

double longerSideOf(const GridHeader& grid) {
    const bool isWide = grid.xmax - grid.xmin > grid.ymax - grid.ymin;
    useCoordSys(grid.coordSys);
    return groundDistance({grid.xmax, grid.ymax},
                          isWide ? QPointF(grid.xmin, grid.ymax) : QPointF(grid.xmax, grid.ymin),
                          IsLongLatCoordSys(grid.coordSys) ? "m" : grid.unitsName);
}

PendingPicks PickPending;

void PendingPicks::serve() const {
    if (waiting_.empty()) return disablePickTool();
    const std::function<void()> continuation = waiting_.begin()->second;  // a copy, since it clears its own wait
    continuation();
}

}  // namespace gridman
