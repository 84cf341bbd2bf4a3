#pragma once

#include <vector>

#include "platform/door.h"
#include "platform/ui/drawn_icon.h"

/// All that the buttons and menus of the Grid Manager start.
namespace gridman LU_DOOR {

/// What must be open for a command not to be grey. Whenever a grid is open, one is the `CurrentGrid`.
enum class Needs {
    Nothing,
    AnyGrid,
    ContinuousGrid,     ///< among the open ones
    ClassifiedGrid,     ///< among the open ones
    CurrentContinuous,  ///< a menu shows the item unless the current grid is classified
    CurrentClassified,  ///< a menu shows the item only then
};

/// A button, a menu item or, without a name, a line between groups of items.
struct ManagerCommand {
    const char* name = nullptr;  ///< of the control
    const char* caption = "";
    Needs needs = Needs::Nothing;
    void (*run)() = nullptr;
    std::vector<ManagerCommand> items = {};  ///< of the menu that it opens in place of running

    /// Whether it has something to run, itself or in its menu, and what that needs is open.
    bool isEnabled() const;
    bool isShownInMenu() const;
};

struct ManagerButton {
    const char* hint;
    platform::ui::Drawing picture;
    ManagerCommand command;
};

/// The small buttons above the list, which work on files.
const std::vector<ManagerButton>& fileButtons();
/// The large ones below it, behind the window's own "Info".
const std::vector<ManagerButton>& toolButtons();

}  // namespace gridman
