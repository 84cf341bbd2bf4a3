#include "desk/session/controls.h"

#include "desk/data/host_error.h"

namespace desk {

void Controls::setEnabled(int toolId, bool enabled) {
    if (!findMapTool(toolId)) throw HostError("There is no button " + std::to_string(toolId) + ".");
    if (enabled) {
        disabledTools_.erase(toolId);
    } else {
        disabledTools_.insert(toolId);
        if (activeTool_->id == toolId) activeTool_ = findMapTool(command::select);
    }
    Q_EMIT changed();
}

std::string Controls::menuText(int id, const std::string& fallback) const {
    const auto found = menuTexts_.find(id);
    return found == menuTexts_.end() ? fallback : found->second;
}

void Controls::setMenuText(int id, const std::string& text) {
    if (id != command::gridLegends && id != command::gridManager) {
        throw HostError("There is no menu item " + std::to_string(id) + ".");
    }
    menuTexts_[id] = text;
    Q_EMIT changed();
}

void Controls::setPad(const PadPlace& pad) {
    pad_ = pad;
    Q_EMIT padChanged();
}

void Controls::runCommand(int number) {
    if (const MapTool* tool = findMapTool(number)) {
        if (!isEnabled(number)) throw HostError(std::string("The tool ") + tool->caption + " is disabled.");
        activeTool_ = tool;
        Q_EMIT changed();
        return;
    }
    const auto found = commands_.find(number);
    if (found == commands_.end()) throw HostError("There is no menu command " + std::to_string(number) + ".");
    found->second();
}

void Controls::reportStatus(const std::string& text) {
    if (!statusListener_) return;
    try {
        statusListener_->invoke("SetStatusText", {text});
    } catch (const platform::DispatchError&) {
        // A listener that cannot use one text may use the next; a message at every move of the mouse would help nobody.
    }
}

void Controls::reset() {
    activeTool_ = findMapTool(command::select);
    disabledTools_ = {command::pick};
    menuTexts_.clear();
    statusListener_ = nullptr;
    Q_EMIT changed();
}

}  // namespace desk
