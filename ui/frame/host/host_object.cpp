/*
 * Questions the host about map objects by composing expressions in its language; no geometry is
 * stored here. A HostObject is just such an expression, so each method asks the host again. Clicks
 * and searches yield rows, which ofRow turns into objects, while HostVariable gives a name to an
 * object that has no row.
 */
#include "ui/frame/host/host_object.h"

#include "ui/frame/host/coordinates.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"

namespace gridman {
namespace {

/// What the host notes of the last use of a map tool.
enum ToolEvent { StartX = 1, StartY = 2, EndX = 5, EndY = 6 };

enum class ObjectInfo { PartCount = 21, NodeCount = 22 };

QPointF toolPlace(ToolEvent x, ToolEvent y) {
    const auto read = [](ToolEvent item) { return evalAllDigits("CommandInfo(" + std::to_string(item) + ")"); };
    return {read(x), read(y)};
}

// The result names the object of the table's current row. Another fetch from the same table makes
// it stand for a different object, so use it before that.
HostObject fetched(const std::string& which, const std::string& table) {
    const std::string name = HostTable(table).token();
    HostDispatch.run("Fetch " + which + " From " + name);
    return HostObject(name + ".obj");
}

int integerOf(const HostObject& object, ObjectInfo item) {
    return HostDispatch.evalInteger("ObjectInfo(" + object.expression() + "," + std::to_string(static_cast<int>(item)) +
                                    ")");
}

std::string pointAt(QPointF place) {
    return platform::hostNumber(place.x()) + "," + platform::hostNumber(place.y());
}

// SearchInfo tells of the latest search only, so all rows are read out at once. The hits count
// from 1, with the table as item 1 and the row as item 2. No hit gives an empty list.
std::vector<HostRow> search(const std::string& place) {
    const int count = HostDispatch.evalInteger("SearchPoint(FrontWindow()," + place + ")");
    std::vector<HostRow> found;
    for (int number = 1; number <= count; ++number) {
        const std::string asked = "SearchInfo(" + std::to_string(number);
        found.push_back({HostDispatch.eval(asked + ",1)"), HostDispatch.evalInteger(asked + ",2)")});
    }
    return found;
}

}  // namespace

HostObject HostObject::ofRow(const HostRow& row) {
    return fetched("Rec " + std::to_string(row.row), row.table);
}

HostObject HostObject::ofFirstRow(const std::string& table) {
    return fetched("First", table);
}

std::string HostObject::kind() const {
    return HostDispatch.eval("Str$(" + expression_ + ")");
}

QPointF HostObject::place(int number) const {
    const auto read = [this](int item) {
        return evalAllDigits("ObjectGeography(" + expression_ + "," + std::to_string(item) + ")");
    };
    // The host numbers single coordinates: point 1 has items 1 and 2, point 2 has items 3 and 4.
    return {read(2 * number - 1), read(2 * number)};
}

int HostObject::partCount() const {
    return integerOf(*this, ObjectInfo::PartCount);
}

int HostObject::nodeCount() const {
    return integerOf(*this, ObjectInfo::NodeCount);
}

QPointF HostObject::node(int number) const {
    // The fixed 1 is the part, so number runs from 1 to nodeCount().
    const std::string arguments = "(" + expression_ + ",1," + std::to_string(number) + ")";
    return {evalAllDigits("ObjectNodeX" + arguments), evalAllDigits("ObjectNodeY" + arguments)};
}

double HostObject::length(std::string_view unit) const {
    return evalAllDigits("ObjectLen(" + expression_ + "," + platform::hostText(unit) + ")");
}

HostVariable::HostVariable(std::string name) : name_(std::move(name)) {
    // It may be left from a run that was cut short.
    HostDispatch.tryRun("Dim " + name_ + " As Object");
}

HostVariable::~HostVariable() {
    // The link may already be cut when this ends, and a destructor must not throw.
    if (HostDispatch) HostDispatch.tryRun("UnDim " + name_);
}

void HostVariable::set(const std::string& expression) const {
    HostDispatch.run(name_ + " = " + expression);
}

void HostVariable::setPoint(QPointF place) const {
    set("CreatePoint(" + pointAt(place) + ")");
}

std::vector<HostRow> objectsUnderClick() {
    // The click is read by the host within the search itself, so the system must be set first. It
    // stays set for the caller afterwards.
    useCoordSysOfFrontMap();
    return search("CommandInfo(1),CommandInfo(2)");
}

std::vector<HostRow> objectsAt(QPointF place) {
    return search(pointAt(place));
}

QPointF clickedPlace() {
    return toolPlace(StartX, StartY);
}

QPointF endOfDrawnLine() {
    return toolPlace(EndX, EndY);
}

}  // namespace gridman
