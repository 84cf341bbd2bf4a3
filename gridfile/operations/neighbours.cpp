/*
 * Calls functions of other modules, which are looked up by name or ordinal at run time. Calls to
 * the raster handler and the user interface go through optionalEntry, look only for modules
 * already in the process, and do without what they don't find. Nothing is kept between these calls
 * except the module that a ProgressWindow holds from its opening to its closing. The units lookup
 * differs: it loads the spatial library itself and remembers its last answer under a lock.
 */
#include "gridfile/operations/neighbours.h"

#include <cstdio>
#include <mutex>
#include <optional>
#include <string>

#include "gridfile/VKGridApi.h"
#include "gridfile/format/display_links.h"
#include "platform/text.h"

namespace gridfile {
namespace {

/// A neighbour that is not there is no failure, so looking for it leaves the thread's last error as it was.
class KeptLastError {
public:
    KeptLastError() = default;
    ~KeptLastError() { platform::setLastError(code_); }
    KeptLastError(const KeptLastError&) = delete;
    KeptLastError& operator=(const KeptLastError&) = delete;

private:
    // Read when the object is made, so it must be declared before the lookup whose error is to be
    // undone.
    std::uint32_t code_ = platform::lastError();
};

template <class Function, class NameOrOrdinal>
Function* optionalEntry(const platform::Module& module, NameOrOrdinal entry) {
    const KeptLastError kept;
    // The result is worked out before `kept` is destroyed, so the old error code goes back after
    // the lookup has set its own.
    return module.proc<Function>(entry);
}

/// Loading the spatial library for each grid would be slow, and the grids of one task share their clause.
struct LastUnits {
    std::mutex mutex;
    // Holds no value until a lookup succeeds, which keeps "nothing remembered" apart from a clause
    // that is an empty string.
    std::optional<std::string> coordSys;
    std::string name;
} lastUnits;

}  // namespace

void showInflections(const GridHeader& grid) {
    const auto stops = grid.surface->stops();
    if (grid.displayHandle == 0 || stops.empty()) return;
    const platform::Module handler = platform::findModule(handlerLink::module);
    auto* setInflections = optionalEntry<handlerLink::SetInflections>(handler, handlerLink::setInflections);
    // Without the handler's entry no layer got new stops, so the host is not asked to redraw
    // either.
    if (setInflections == nullptr) return;
    setInflections(grid.displayHandle, static_cast<std::uint16_t>(stops.size()), stops.data());

    const platform::Module manager = platform::findModule(managerLink::module);
    if (auto* refresh = optionalEntry<managerLink::luRefreshKv>(manager, "luRefreshKv")) refresh();
}

void showClassColour(const GridHeader& grid, std::uint16_t classNumber, Rgb colour) {
    if (grid.displayHandle == 0) return;
    const platform::Module handler = platform::findModule(handlerLink::module);
    if (auto* setColour = optionalEntry<handlerLink::SetClassColor>(handler, handlerLink::setClassColor)) {
        setColour(grid.displayHandle, classNumber, packColour(colour));
    }
}

void showError(const char* text) {
    const platform::Module windows = platform::findModule("luplatformui");
    if (auto* show = optionalEntry<void(const char*)>(windows, "luShowErrorBox")) {
        show(text);
    } else {
        std::fprintf(stderr, "%s\n", text);
    }
}

ProgressWindow::ProgressWindow(const char* text) : manager_(platform::findModule(managerLink::module)) {
    if (auto* show = optionalEntry<managerLink::luInitProgress>(manager_, "luInitProgress")) show(text, 0);
}

ProgressWindow::~ProgressWindow() {
    if (auto* hide = optionalEntry<managerLink::luDestroyProgress>(manager_, "luDestroyProgress")) hide();
}

// Looked up afresh on each call, and handed out as a bare function pointer.
platform::ProgressCallback ProgressWindow::callback() const {
    return optionalEntry<managerLink::luUpdateProgress>(manager_, "luUpdateProgress");
}

platform::Progress progressAboveZero(platform::ProgressCallback callback) {
    if (callback == nullptr) return {};
    // For 0 the answer is true without a call, as if the callback had returned nonzero. From 1 on,
    // the callback's own result decides.
    return platform::Progress::calling([callback](int percent) { return percent <= 0 || callback(percent) != 0; });
}

LuErrorCode luGetUnitsFromCoordSys(const char* coordSys, char* unitsName) {
    return guarded([&] {
        require(coordSys != nullptr && unitsName != nullptr, status::missingArgument);
        // Held until the name is copied out, so that another thread cannot replace it between the
        // comparison and the copy.
        const std::scoped_lock lock(lastUnits.mutex);
        if (lastUnits.coordSys != coordSys) {
            const KeptLastError kept;
            const platform::Module spatial = platform::loadModule("vkSpatial.dll");
            auto* unitsOf = spatial.proc<decltype(luGetUnitsFromCoordSys)>("luGetUnitsFromCoordSys");
            // Without the entry the call ends here, and neither the caller's buffer nor the
            // remembered answer is touched.
            if (unitsOf == nullptr) return;
            char name[coordSysBufferSize]{};
            // Throws before anything is remembered, so a clause that failed is looked up again
            // next time.
            throwIfFailed(unitsOf(coordSys, name), coordSys);
            lastUnits.name = name;
            lastUnits.coordSys = coordSys;
        }
        platform::copyText(unitsName, unitsNameBufferSize, lastUnits.name);
    });
}

}  // namespace gridfile
