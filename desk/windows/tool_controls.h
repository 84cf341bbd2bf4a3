#pragma once

#include <QActionGroup>
#include <QMainWindow>
#include <QToolBar>
#include <functional>

#include "desk/session/tool_system.h"

namespace desk {

/// Lumatra in the main window: its menus, the buttons of all map tools, and the pad "LU". It shows what the running
/// system has, and follows the session's controls.
class ToolControls : public QObject {
public:
    using Runner = std::function<void(const MenuTool&)>;
    /// The name of the grid on which a tool would work; empty when there is none.
    using GridNamer = std::function<QString(Operand)>;

    /// Adds the menus to the window's menu bar, and the desk's own map tools to `deskBar`.
    ToolControls(QMainWindow& window, QToolBar& deskBar, Session& session, ToolSystem& tools, Runner run,
                 GridNamer gridName);

private:
    void addMenu(const QString& title, std::span<const MenuTool> items);
    void addMapTools(QToolBar& deskBar);
    void refresh();
    void refreshMenuItem(QAction& action, const MenuTool& item);
    void placePad();
    void notePadPlace();

    QMainWindow& window_;
    Session& session_;
    ToolSystem& tools_;
    Runner run_;
    GridNamer gridName_;
    QToolBar* pad_;
    QActionGroup mapToolGroup_{this};
    std::vector<std::pair<QAction*, const MenuTool*>> menuItems_;
    std::vector<QMenu*> menus_;
    bool isPlacingPad_ = false;
};

}  // namespace desk
