#include "desk/windows/document_tabs.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QSignalBlocker>
#include <QStyleHints>
#include <QTabBar>
#include <QToolButton>
#include <algorithm>

#include "desk/windows/icons.h"
#include "desk/windows/map_canvas.h"
#include "desk/windows/row_browser.h"

namespace desk {

DocumentTabs::DocumentTabs(Session& session, ToolSystem& tools) : session_(session), tools_(tools) {
    setDocumentMode(true);
    setMovable(true);
    connect(&session.windows, &WindowList::opened, this, &DocumentTabs::add);
    connect(&session.windows, &WindowList::closed, this, &DocumentTabs::remove);
    connect(&session.windows, &WindowList::frontChanged, this, &DocumentTabs::showFront);
    connect(&session.windows, &WindowList::changed, this, &DocumentTabs::showTitles);
    connect(this, &QTabWidget::currentChanged, this, [this] {
        const auto shown =
            std::ranges::find_if(pages_, [&](const auto& page) { return page.second == currentWidget(); });
        if (shown == pages_.end() || shown->first == session_.windows.front()) return;
        session_.chosenTable = shown->first->browsedTable;
        session_.windows.raise(shown->first);
    });
}

void DocumentTabs::copyRows() const {
    if (const auto* browser = dynamic_cast<const RowBrowser*>(currentWidget())) browser->copyRows();
}

/// Leaves out the second of several quick presses on a cross. That of a double click would close the next window, whose
/// cross has taken its place.
bool DocumentTabs::eventFilter(QObject* watched, QEvent* event) {
    const bool isPress = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonDblClick;
    if (!isPress) return QTabWidget::eventFilter(watched, event);
    const auto& press = *static_cast<QMouseEvent*>(event);
    const QStyleHints& hints = *QGuiApplication::styleHints();
    const bool isQuick = press.timestamp() - lastPress_ < quint64(hints.mouseDoubleClickInterval());
    const bool isNear = (press.globalPosition() - lastPlace_).manhattanLength() <= hints.mouseDoubleClickDistance();
    quickPresses_ = isQuick && isNear ? quickPresses_ + 1 : 1;
    lastPress_ = press.timestamp();
    lastPlace_ = press.globalPosition();
    return quickPresses_ == 2;
}

void DocumentTabs::closeByCross(const DocumentRef& document) {
    const int place = indexOf(pages_.at(document));
    session_.windows.close(document);
    // A third press shows that each was meant for a window of its own, also the one that was left out.
    const auto next = std::ranges::find(pages_, widget(place), [](const auto& page) { return page.second; });
    if (quickPresses_ == 3 && next != pages_.end()) session_.windows.close(DocumentRef(next->first));
}

void DocumentTabs::add(const DocumentRef& document) {
    QWidget* page = nullptr;
    if (document->map) {
        auto* canvas = new MapCanvas(session_, tools_, document);
        connect(canvas, &MapCanvas::cursorMoved, this, &DocumentTabs::cursorMoved);
        connect(canvas, &MapCanvas::viewChanged, this, &DocumentTabs::viewChanged);
        page = canvas;
    } else {
        page = new RowBrowser(session_.tables, document->browsedTable);
    }
    pages_[document] = page;

    auto* closer = new QToolButton;
    closer->setIcon(iconOf(Sign::Close));
    closer->setAutoRaise(true);
    closer->setFocusPolicy(Qt::NoFocus);
    closer->setFixedSize(20, 20);
    closer->setToolTip("Close this window; its tables stay open");
    closer->installEventFilter(this);
    connect(closer, &QToolButton::clicked, this, [this, document] { closeByCross(document); });
    const int index = addTab(page, iconOf(document->map ? Sign::Map : Sign::Rows), {});
    tabBar()->setTabButton(index, QTabBar::RightSide, closer);
    showTitles();
}

void DocumentTabs::remove(const DocumentRef& document) {
    // Which window comes to the front is the session's choice, not the tab bar's.
    const QSignalBlocker quiet(this);
    const std::unique_ptr<QWidget> page(pages_.extract(document).mapped());
    removeTab(indexOf(page.get()));
}

void DocumentTabs::showFront() {
    const auto front = pages_.find(session_.windows.front());
    if (front == pages_.end()) return;
    setCurrentWidget(front->second);
    if (!tabBar()->hasFocus()) front->second->setFocus();
}

void DocumentTabs::showTitles() {
    for (const auto& [document, page] : pages_) {
        const QString title = platform::ui::toQt(document->title).replace("&", "&&");
        if (tabText(indexOf(page)) != title) setTabText(indexOf(page), title);
    }
}

}  // namespace desk
