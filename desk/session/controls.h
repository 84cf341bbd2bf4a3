#pragma once

#include <QObject>
#include <functional>
#include <map>
#include <set>
#include <string>

#include "desk/session/tool_catalogue.h"
#include "platform/automation.h"

namespace desk {

/// The place of the pad "LU". Docked, x and y are its place in its row and the row.
struct PadPlace {
    bool isFloating = false;
    bool isShown = true;
    int width = 2;
    double x = 0;
    double y = 0;
};

/// The state of buttons, menu items and the status bar, which statements change and the window shows.
class Controls : public QObject {
    Q_OBJECT

public:
    const MapTool& activeTool() const { return *activeTool_; }
    bool isEnabled(int toolId) const { return !disabledTools_.contains(toolId); }
    /// Enables or disables a map tool. Disabling the active tool makes the select tool active.
    void setEnabled(int toolId, bool enabled);

    /// The caption of a menu item; `fallback` until it has been changed.
    std::string menuText(int id, const std::string& fallback) const;
    void setMenuText(int id, const std::string& text);

    const PadPlace& pad() const { return pad_; }
    void setPad(const PadPlace& pad);

    /// Makes a map tool active, or runs what was offered under that number. Throws for any other.
    void runCommand(int number);
    void offerCommand(int number, std::function<void()> work) { commands_[number] = std::move(work); }

    /// The listener is told every new text of the status bar; null ends that.
    void setStatusListener(platform::Dispatch* listener) { statusListener_ = listener; }
    /// Tells the listener the status bar's text, whose pieces are separated by TABs.
    void reportStatus(const std::string& text);

    /// Undoes what the tools have changed.
    void reset();

Q_SIGNALS:
    void changed();
    void padChanged();

private:
    const MapTool* activeTool_ = findMapTool(command::select);
    std::set<int> disabledTools_{command::pick};
    std::map<int, std::string> menuTexts_;
    std::map<int, std::function<void()>> commands_;
    PadPlace pad_;
    platform::Dispatch* statusListener_ = nullptr;
};

}  // namespace desk
