#include "ui/frame/session/picks.h"

#include <QPointF>
#include <QScopeGuard>
#include <optional>
#include <vector>

#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/unit_list.h"

namespace gridman {
namespace {

using platform::hostName;
using platform::hostText;

/// A point in the host's current coordinate system, as the host wrote its numbers.
struct HostPoint {
    std::string x;
    std::string y;

    std::string arguments() const {
        return "deformatNumber$(" + hostText(x) + "), deformatNumber$(" + hostText(y) + ")";
    }
    bool operator==(const HostPoint&) const = default;
};

struct HostLine {
    HostPoint from;
    HostPoint to;
};

std::string withAllDigits(const std::string& expression) {
    return "format$(" + expression + R"(, "###############.###############"))";
}

std::string geography(const std::string& object, int item) {
    return withAllDigits("ObjectGeography (" + object + ", " + std::to_string(item) + ")");
}

HostPoint toolPoint(int firstItem) {
    const auto read = [](int item) {
        return HostDispatch.eval(withAllDigits("CommandInfo(" + std::to_string(item) + ")"));
    };
    return {read(firstItem), read(firstItem + 1)};
}

HostPoint objectPoint(const std::string& table, int firstItem) {
    return {HostDispatch.eval(geography(table + ".obj", firstItem)),
            HostDispatch.eval(geography(table + ".obj", firstItem + 1))};
}

/// Makes a row of the table current. When its object is of that kind, the table's system becomes the host's too.
bool fetchObject(const std::string& table, const std::string& which, const char* kind) {
    if (table.empty()) return false;
    HostDispatch.run("Fetch " + which + " from " + hostName(table));
    if (HostDispatch.eval("str$(" + table + ".obj)") != kind) return false;
    HostDispatch.run("Set Coordsys Table " + table);
    return true;
}

PickStatus refuse(PickStatus status, const char* message, const char* path = "") {
    plainNotice(TranslateText(message) + platform::ui::toQt(path));
    return status;
}

PickStatus readLineObject(const std::string& table, const std::string& which, PickStatus failure, HostLine& line) {
    if (!fetchObject(table, which, "Line")) return refuse(failure, "Please select a Line object.");
    line = {objectPoint(table, 1), objectPoint(table, 3)};
    return PickStatus::Picked;
}

PickStatus readLine(PickMode mode, HostLine& line) {
    if (mode == PickMode::Selection) {
        return readLineObject(HostDispatch.eval("SelectionInfo (2)"), "first", PickStatus::WrongSelection, line);
    }
    HostDispatch.run("Set Coordsys Window FrontWindow()");
    line = {toolPoint(1), toolPoint(5)};
    if (line.from != line.to) return PickStatus::Picked;

    if (HostDispatch.evalInteger("SearchPoint (frontwindow(), " + line.from.arguments() + ")") == 0) {
        return refuse(PickStatus::NothingThere, "Please draw a line.");
    }
    const std::string table = HostDispatch.eval("SearchInfo (1,1)");
    const std::string row = std::to_string(HostDispatch.evalInteger("SearchInfo (1,2)"));
    return readLineObject(table, "rec " + row, PickStatus::NoLineThere, line);
}

/// Has the host convert the points, by way of objects that it makes in one system and reads in the other.
std::optional<std::vector<QPointF>> inSystemOf(const GridHeader& grid, const std::vector<HostPoint>& points) {
    const auto variable = [](std::size_t index) { return "Point" + std::to_string(index + 1); };
    for (std::size_t index = 0; index < points.size(); ++index)
        HostDispatch.tryRun("Dim " + variable(index) + " as object");
    const auto forget = qScopeGuard([&] {
        for (std::size_t index = 0; index < points.size(); ++index) HostDispatch.tryRun("UnDim " + variable(index));
    });
    try {
        for (std::size_t index = 0; index < points.size(); ++index) {
            HostDispatch.run(variable(index) + " = CreatePoint (" + points[index].arguments() + ")");
        }
        HostDispatch.run("Set " + platform::hostCoordSys(grid.coordSys));
        std::vector<QPointF> converted(points.size());
        for (std::size_t index = 0; index < points.size(); ++index) {
            converted[index] = {HostDispatch.evalReal(geography(variable(index), 1)),
                                HostDispatch.evalReal(geography(variable(index), 2))};
        }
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
    HostLine line;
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
    HostPoint picked;
    if (mode == PickMode::MapTool) {
        HostDispatch.run("Set Coordsys Window FrontWindow()");
        picked = toolPoint(1);
    } else {
        const std::string table = HostDispatch.eval("SelectionInfo (2)");
        if (!fetchObject(table, "first", "Point"))
            return {refuse(PickStatus::WrongSelection, "Please select a Point object.")};
        picked = objectPoint(table, 1);
    }
    const auto converted = inSystemOf(grid, {picked});
    if (!converted) return {refuse(PickStatus::Unreadable, "Error Getting ends of line.")};
    const QPointF point = converted->front();
    if (!grid.lattice().covers(point.x(), point.y())) {
        return {refuse(PickStatus::OutsideGrid, "Point does not lie within grid ", grid.gridPath)};
    }
    return {PickStatus::Picked, point.x(), point.y()};
}

double evalAllDigits(const std::string& expression) {
    return HostDispatch.evalReal(withAllDigits(expression));
}

double longerSideOf(const GridHeader& grid) {
    const auto point = [](double x, double y) { return platform::hostNumber(x) + ", " + platform::hostNumber(y); };
    const bool isWide = grid.xmax - grid.xmin > grid.ymax - grid.ymin;
    HostDispatch.run("Set " + platform::hostCoordSys(grid.coordSys));
    return evalAllDigits("Distance (" + point(grid.xmax, grid.ymax) + ", " +
                         (isWide ? point(grid.xmin, grid.ymax) : point(grid.xmax, grid.ymin)) + ", " +
                         hostText(IsLongLatCoordSys(grid.coordSys) ? "m" : grid.unitsName) + ")");
}

PendingPicks PickPending;

void PendingPicks::serve() const {
    if (waiting_.empty()) return HostDispatch.run("Alter Button ID 1118 Disable run menu command 1701");
    const std::function<void()> continuation = waiting_.begin()->second;  // a copy, since it clears its own wait
    continuation();
}

}  // namespace gridman
