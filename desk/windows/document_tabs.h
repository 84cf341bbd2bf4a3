#pragma once

#include <QTabWidget>
#include <map>

#include "desk/session/tool_system.h"

namespace desk {

/// The maps and browsers of a session, one tab each. The current tab is the front window.
class DocumentTabs : public QTabWidget {
    Q_OBJECT

public:
    DocumentTabs(Session& session, ToolSystem& tools);

    /// Copies rows of the browser in front.
    void copyRows() const;

Q_SIGNALS:
    /// The cursor is at a new place, given in the system of the front map.
    void cursorMoved(desk::Point place);
    void viewChanged();

private:
    void add(const DocumentRef& document);
    void remove(const DocumentRef& document);
    void showFront();
    void showTitles();

    Session& session_;
    ToolSystem& tools_;
    std::map<DocumentRef, QWidget*> pages_;
};

}  // namespace desk
