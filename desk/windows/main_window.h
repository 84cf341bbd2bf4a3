#pragma once

#include <QMainWindow>
#include <functional>
#include <memory>

#include "desk/windows/desk_commands.h"

class QStackedWidget;

namespace desk {

class DocumentTabs;
class LayersPanel;
class TablesPanel;
class ToolControls;

/// The desk's window: menus and buttons above, tables and layers on the left, maps and browsers beside them.
class MainWindow : public QMainWindow {
public:
    MainWindow(Session& session, ToolSystem& tools);
    ~MainWindow() override;

    DeskCommands& commands() { return commands_; }

protected:
    void closeEvent(QCloseEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    using Condition = std::function<bool()>;

    /// Adds an item whose failures are shown, and which is enabled while `condition` holds.
    QAction* offer(QMenu* menu, const QString& text, const QKeySequence& keys, std::function<void()> work,
                   Condition condition = {}, const QIcon& icon = {});
    Condition chosenTable(bool (*test)(OpenTable&)) const;
    bool hasMap() const { return session_.windows.frontMap() != nullptr; }

    void addFileMenu(QToolBar& bar);
    /// These answer with the actions that the panels show as buttons.
    QList<QAction*> addTableMenu();
    QList<QAction*> addMapMenu(QToolBar& bar);
    QWidget* makeWelcome();
    void refresh();
    void chooseGridOfMap();

    Session& session_;
    ToolSystem& tools_;
    DeskCommands commands_;
    TablesPanel* tables_;
    LayersPanel* layers_;
    DocumentTabs* documents_;
    QStackedWidget* pages_;
    std::unique_ptr<ToolControls> toolControls_;
    std::vector<std::pair<QAction*, Condition>> conditions_;
    std::weak_ptr<Document> followedMap_;  ///< whose grid the tools were given
    std::pair<int, quint64> lastRelease_;  ///< the key, and when it was let go
    bool isKeyHeld_ = false;
};

}  // namespace desk
