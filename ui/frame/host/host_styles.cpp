#include "ui/frame/host/host_styles.h"

#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/host/host_object.h"

namespace gridman {
namespace {

/// The host gives access to the pen of borders only through a region that it makes.
void createRectangle(const std::string& thenRun = {}) {
    const HostVariable rectangle("rectangle");
    HostDispatch.run("Create rect into variable rectangle (20, 20) (30,30)" + thenRun);
}

}  // namespace

std::string currentPenClause() {
    return HostDispatch.eval("CurrentPen()");
}

std::string currentBrushClause() {
    return HostDispatch.eval("CurrentBrush()");
}

std::string currentFontClause() {
    return HostDispatch.eval("CurrentFont()");
}

void setCurrentStyle(std::string_view clause) {
    HostDispatch.run("Set Style " + platform::hostStyle(clause));
}

void restoreStyle(std::string_view clause) noexcept {
    try {
        setCurrentStyle(clause);
    } catch (const std::exception&) {
        // The user may choose it again.
    }
}

void givePenToBorders() {
    createRectangle();
}

void takePenOfBorders() {
    createRectangle("set style pen objectinfo(rectangle, 2)");
}

}  // namespace gridman
