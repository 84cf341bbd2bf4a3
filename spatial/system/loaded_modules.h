// Calls into the libraries above this one, which it uses when they are in the process and never loads.
#pragma once

#include <optional>
#include <type_traits>

#include "gridfile/format/display_links.h"
#include "platform/module.h"

namespace spatial {

/// Calls a module's entry, by name or ordinal; nothing when the module is not loaded or lacks the entry.
template <class Function, class... Arguments>
auto callLoaded(const char* moduleName, auto entry, Arguments... arguments) {
    const platform::Module module = platform::findModule(moduleName);
    Function* function = module ? module.proc<Function>(entry) : nullptr;
    return function != nullptr ? std::optional(function(arguments...)) : std::nullopt;
}

template <class Function>
auto callGridManager(const char* name, auto... arguments) {
    return callLoaded<Function>(gridfile::managerLink::module, name, arguments...);
}

template <class Function>
auto callRasterHandler(int ordinal, auto... arguments) {
    return callLoaded<Function>(gridfile::handlerLink::module, ordinal, arguments...);
}

inline void redrawMaps() {
    callGridManager<gridfile::managerLink::luRefreshKv>("luRefreshKv");
}

}  // namespace spatial
