#pragma once

#include <string>

#include "desk/session/tool_system.h"

namespace desk {

/// What the user can have the desk do through its menus, with the dialogs that belong to it. Failures throw.
class DeskCommands {
public:
    /// Also answers the menu commands that the tools send by number.
    DeskCommands(Session& session, ToolSystem& tools);

    /// Opens a table, a grid or another program's data file and shows it: on a map of its own, or its rows when it
    /// cannot be mapped.
    void openAndShow(const std::string& path);
    void chooseAndOpen();
    /// Saves a table under a name of the user's choice. False after a cancel.
    bool saveCopy(const TableRef& table);
    /// Saves a table's edits; one in a temporary file also takes a name. False after a cancel.
    bool save(const TableRef& table);
    /// Closes a table, or all. False when the user would not let go of what is not saved.
    bool close(const TableRef& table);
    bool closeAll();
    void savePicture();

    /// Adds a table to the front map. A grid goes below the vector layers, which it would otherwise hide.
    void addToMap(const TableRef& table);
    void zoom(double factor);

    /// The grid on which a tool would work: `chosen` if it suits, else the topmost that does on the front map, else the
    /// Grid Manager's, else the one opened last. Null when no open grid suits.
    TableRef gridFor(Operand operand, const TableRef& chosen) const;
    void run(const MenuTool& tool, const TableRef& chosen);

private:
    /// Opens a file as a table; null when the user has cancelled.
    TableRef openFile(const std::string& path);
    TableRef openForeignTable(const std::string& path);
    std::string startFolder() const;

    Session& session_;
    ToolSystem& tools_;
};

}  // namespace desk
