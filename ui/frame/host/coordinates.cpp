/*
 * Sets the host's coordinate system, which then holds for all later coordinates until another call
 * replaces it, and has the host measure distances.
 */
#include "ui/frame/host/coordinates.h"

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_table.h"

namespace gridman {

void useCoordSys(std::string_view clause) {
    HostDispatch.run("Set " + platform::hostCoordSys(clause));
}

void useCoordSysOf(const HostTable& table) {
    HostDispatch.run("Set CoordSys Table " + table.token());
}

void useCoordSysOfFrontMap() {
    HostDispatch.run("Set CoordSys Window FrontWindow()");
}

void useDegrees() {
    HostDispatch.run("Set CoordSys Earth");
}

// The host does the measuring. From (7, 50) to (8, 51) the arguments are 7, 50, 8, 51, each x
// before its y.
double groundDistance(QPointF from, QPointF to, std::string_view unit) {
    using platform::hostNumber;
    return evalAllDigits("Distance(" + hostNumber(from.x()) + "," + hostNumber(from.y()) + "," + hostNumber(to.x()) +
                         "," + hostNumber(to.y()) + "," + platform::hostText(unit) + ")");
}

}  // namespace gridman
