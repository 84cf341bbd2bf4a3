#include "spatial/operation.h"
#include "spatial/system/loaded_modules.h"

namespace spatial {
namespace {

namespace managerLink = gridfile::managerLink;

/// The Grid Manager's answer is passed on as it is, and is no failure of this library.
template <class Function>
LuErrorCode relayStatus(const char* name, auto... arguments) {
    return gridfile::guardedOr(status::stepFailed, [&] {
        const std::optional<int> answer = callGridManager<Function>(name, arguments...);
        return answer ? static_cast<LuErrorCode>(*answer) : gridfile::reported(status::noGridManager);
    });
}

template <class Pointer>
Pointer relayPointer(const char* name) {
    return gridfile::guardedOr(nullptr, [&] { return callGridManager<Pointer()>(name).value_or(nullptr); });
}

}  // namespace

LuErrorCode luInitProgress(const char* text, std::int32_t kind) {
    return relayStatus<managerLink::luInitProgress>("luInitProgress", text, kind);
}

int luUpdateProgress(int percent) {
    return static_cast<int>(relayStatus<managerLink::luUpdateProgress>("luUpdateProgress", percent));
}

LuErrorCode luUpdateProgressText(const char* text) {
    return relayStatus<managerLink::luUpdateProgressText>("luUpdateProgressText", text);
}

LuErrorCode luDestroyProgress() {
    return relayStatus<managerLink::luDestroyProgress>("luDestroyProgress");
}

ProgressCallback luGetProgressCallback() {
    return relayPointer<ProgressCallback>("luGetProgressCallback");
}

ProgressTextCallback luGetProgressTextCallback() {
    return relayPointer<ProgressTextCallback>("luGetProgressTextCallback");
}

GridHeader* luGetCurrentGrid() {
    return relayPointer<GridHeader*>("luGetCurrentGrid");
}

}  // namespace spatial
