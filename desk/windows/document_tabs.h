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
    bool eventFilter(QObject* watched, QEvent* event) override;
    void add(const DocumentRef& document);
    void closeByCross(const DocumentRef& document);
    void remove(const DocumentRef& document);
    void showFront();
    void showTitles();

    Session& session_;
    ToolSystem& tools_;
    std::map<DocumentRef, QWidget*> pages_;
    quint64 lastPress_ = 0;  ///< on the cross of a tab, in milliseconds
    QPointF lastPlace_;
    int quickPresses_ = 0;  ///< on one place
};

}  // namespace desk
