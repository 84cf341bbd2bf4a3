// The two lists beside the maps. Their commands are the main window's, handed in as actions.
#pragma once

#include <QListWidget>
#include <QTimer>
#include <QTreeWidget>

#include "desk/session/session.h"

namespace desk {

/// The open tables, each with its size. The chosen one is what table commands and grid tools work on.
class TablesPanel : public QTreeWidget {
public:
    explicit TablesPanel(Session& session);

    /// The chosen table; null when none is open.
    TableRef chosen() const;
    void choose(const TableRef& table);

private:
    void refresh();
    void followFrontWindow();

    Session& session_;
    std::vector<std::weak_ptr<OpenTable>> listed_;
    std::weak_ptr<OpenTable> chosen_;
    QTimer refreshing_;  ///< runs once for all tables that are opened or closed in one go
};

/// The layers of the foremost map, the topmost first, with a box to show or hide each.
class LayersPanel : public QListWidget {
public:
    explicit LayersPanel(Session& session);

    /// Whether the current layer can go so many places down, or up when negative.
    bool canMove(int places) const;
    void moveCurrent(int places);
    bool canRemove() const { return currentRow() >= 0 && count() > 1; }
    void removeCurrent();

private:
    void refresh();
    void showChange();

    Session& session_;
};

/// A list under its title, with buttons for its actions, which also make its context menu.
QWidget* titledPanel(const QString& title, QWidget* list, const QList<QAction*>& actions);

}  // namespace desk
