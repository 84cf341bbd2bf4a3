#include "ui/frame/session/engine_bindings.h"

#include <stdexcept>

#include "about/luGui.h"
#include "platform/module.h"
#include "platform/ui/app.h"
#include "ui/frame/session/messages.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using platform::freeModule;
using platform::Module;

Module tableLibrary;
Module gridLibrary;
Module spatialLibrary;
Module apiLibrary;
Module aboutLibrary;

bool load(Module& library, const char* fileName) {
    library = platform::loadModule(ApplicationDirectory + fileName);
    return static_cast<bool>(library);
}

/// What the user is to be told, or nothing when all five are loaded.
QString loadLibraries() {
    if (!load(tableLibrary, "Tabrix.dll")) return "Error loading Tabrix.DLL";
    if (!load(gridLibrary, "VKGridApi.dll")) return "Error loading VKGridApi.DLL";
    const bool hasSpatial = load(spatialLibrary, "vkSpatial.dll");
    if (!hasSpatial || !load(apiLibrary, "luApi.dll")) {
        const std::uint32_t cause = platform::lastError();
        freeModule(tableLibrary);
        freeModule(gridLibrary);
        return QString("Error loading %1.DLL (%2)").arg(hasSpatial ? "luApi" : "vkSpatial").arg(cause);
    }
    return load(aboutLibrary, "luGui.dll") ? QString() : "Error loading luGui.dll";
}

bool displaySplashScreen(about::SplashMode mode) {
    auto* display = aboutLibrary.proc<decltype(about::luDisplaySplashScreen)>("luDisplaySplashScreen");
    if (display) display(platform::ui::windowToken(platform::ui::hostWindow()), mode);
    return display != nullptr;
}

/// Answers with the name of the first procedure that is missing, or with null.
const char* bindAll(BoundProcedures& bound) {
    const char* missing = nullptr;
#define LU_BIND(library, Procedure, name)        \
    bound.name = library.proc<Procedure>(#name); \
    if (!bound.name && !missing) missing = #name;
    LU_BOUND_PROCEDURES(LU_BIND)
#undef LU_BIND
    return missing;
}

int fail(const QString& message) {
    closeSplashScreen();
    plainNotice(message);
    return 1;
}

}  // namespace

BoundProcedures EngineBindings{};

int LoadEngineLibraries() {
    if (const QString failure = loadLibraries(); !failure.isEmpty()) return fail(failure);
    if (!displaySplashScreen(about::SplashMode::Show)) {
        freeAboutLibrary();
        return fail("Error finding luDisplaySplashScreen");
    }
    if (const char* missing = bindAll(EngineBindings)) {
        freeEngineLibraries();
        return fail(QString("Error finding ") + missing);
    }
    return 0;
}

void closeSplashScreen() {
    displaySplashScreen(about::SplashMode::Close);
}

void freeEngineLibraries() {
    EngineBindings = {};
    freeModule(tableLibrary);
    freeModule(apiLibrary);
}

void freeAboutLibrary() {
    freeModule(aboutLibrary);
}

}  // namespace gridman
