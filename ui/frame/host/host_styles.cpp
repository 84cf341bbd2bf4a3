#include "ui/frame/host/host_styles.h"

#include "ui/frame/host/host_dispatch.h"

namespace gridman {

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

}  // namespace gridman
