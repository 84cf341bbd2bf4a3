#include "ui/manager/startup.h"

#include <QWidget>
#include <utility>

#include "platform/path.h"
#include "platform/ui/app.h"
#include "ui/frame/host/host_dispatch.h"
#include "ui/frame/session/dictionary.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/open_grids.h"
#include "ui/frame/session/picks.h"
#include "ui/frame/session/session.h"
#include "ui/frame/session/settings_faults.h"
#include "ui/frame/session/window_slot.h"
#include "ui/grids/classes/dictionary_editor.h"
#include "ui/grids/legends/quick_legend.h"
#include "ui/manager/grid_manager.h"
#include "ui/manager/preferences_form.h"
#include "ui/manager/tool_pad.h"

namespace gridman {
namespace {

using platform::HostLink;

enum class Component { Product, FenView };

/// Whether a `luInit` waits for its `luTerm`.
bool librariesAreInitialised = false;

HostLink connectTo(platform::Dispatch* host) {
    const HostLink link(host);
    try {
        link.eval(hostMainWindow);
        return link;
    } catch (const platform::DispatchError&) {
        plainNotice("Error Connecting to Kestova Dispatch");
        return {};
    }
}

HostLink connectToRunningHost() {
    const HostLink link = HostLink::toRunningHost();
    if (!link) plainNotice("Error Connecting to Kestova");
    return link;
}

void findHelp() {
    const std::string path = platform::resolvePath(ApplicationDirectory + "lu.chm");
    platform::ui::setHelpFile(platform::fileExists(path) || platform::folderExists(path) ? path : "");
}

bool bringUp(Component component) {
    platform::ui::ensureApplication();
    platform::ui::setHostWindow(platform::ui::windowOfToken(HostDispatch.evalInteger(hostMainWindow)));
    if (component == Component::Product) platform::ui::setApplicationTitle("Lumatra");
    beginSession(HostDispatch.eval("ApplicationDirectory$()"));
    if (component == Component::Product) {
        IvBinaryDictionary1.load(ApplicationDirectory + "luGridMan.mld", Dictionary::Language::English);
        findHelp();
    }
    progressWindow();
    if (LoadEngineLibraries() != 0) return false;
    gridManager.open();
    preferencesWindow.open();
    quickLegendWindow.open([](GridHeader& grid) { editClassDictionary(grid, {.packing = false}); });

    librariesAreInitialised = EngineBindings.luInit(HostDispatch.eval("Systeminfo(5)").c_str(), 0) == 0;
    return librariesAreInitialised;
}

/// Every step is taken, whatever became of those before it.
void takeDown(Component component) {
    const auto step = [](const std::function<void()>& work) { runGuarded("Error on Close \r", work); };
    if (std::exchange(librariesAreInitialised, false)) step([] { EngineBindings.luTerm(); });
    if (component == Component::Product) step(saveToolPad);
    if (preferencesWindow.get()) {
        runGuarded("The preferences could not be saved. ", [] {
            preferences().save();
            saveGridManagerPlace();
        });
    }

    PickPending.clearAll();
    step([] { openGrids().clear(); });
    for (const WindowRole role : {WindowRole::GridTool, WindowRole::Wizard, WindowRole::Standing}) {
        step([role] { freeWindows(role); });
    }
    closeSplashScreen();
    endSession();
    freeEngineLibraries();
    if (component == Component::Product) freeAboutLibrary();
}

std::int32_t start(Component component, const HostLink& host) {
    if (!host) return startFailed;
    if (isStarted()) takeDown(component);
    HostDispatch = host;
    try {
        const bool isUp = bringUp(component);
        closeSplashScreen();
        tellSettingsFaults();
        if (isUp) return startSucceeded;
        freeWindows(WindowRole::Standing);
        endSession();
    } catch (const std::exception& error) {
        takeDown(component);
        const bool isProduct = component == Component::Product;
        plainNotice((isProduct ? "Unable to start Lumatra \r" : "Unable to start ZezIrizuv LU Component\r") +
                    platform::ui::toQt(error.what()));
    }
    return startFailed;
}

}  // namespace

std::int32_t initDll(bool haveHost, platform::Dispatch* host) noexcept {
    if (!haveHost) {
        if (connectToRunningHost()) notice("Lumatra is already running.");
        return startFailed;
    }
    LastEngineResult = 0;
    const std::int32_t result = start(Component::Product, host ? connectTo(host) : connectToRunningHost());
    if (result == startSucceeded && platform::ui::hostWindow()) platform::ui::hostWindow()->activateWindow();
    return result;
}

void clearDll() noexcept {
    takeDown(Component::Product);
}

std::int32_t initFenView(platform::Dispatch* host) noexcept {
    return start(Component::FenView, connectTo(host));
}

void clearFenView() noexcept {
    takeDown(Component::FenView);
}

}  // namespace gridman
