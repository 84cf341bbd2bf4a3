#include "desk/windows/document_tabs.h"

#include <QSignalBlocker>
#include <QTabBar>
#include <QToolButton>

#include "desk/windows/icons.h"
#include "desk/windows/map_canvas.h"
#include "desk/windows/row_browser.h"
#include "platform/ui/double_click.h"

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
        if (shown != pages_.end()) session_.windows.raise(shown->first);
    });
}

void DocumentTabs::copyRows() const {
    if (const auto* browser = dynamic_cast<const RowBrowser*>(currentWidget())) browser->copyRows();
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
    platform::ui::takeDoubleClickAsOne(*closer);  // the next window's takes its place
    connect(closer, &QToolButton::clicked, this, [this, document] { session_.windows.close(document); });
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
