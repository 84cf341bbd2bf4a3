#include "platform/ui/scroll_page.h"

#include <QLayout>
#include <QScrollBar>
#include <algorithm>

namespace platform::ui {

ScrollPage::ScrollPage(QLayout* content) {
    auto* page = new QWidget;
    page->setLayout(content);
    content->setContentsMargins({});
    setWidget(page);
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    for (QWidget* ground : {viewport(), page}) ground->setAutoFillBackground(false);
}

QSize ScrollPage::sizeHint() const {
    return widget()->sizeHint().expandedTo(minimumSizeHint());
}

QSize ScrollPage::minimumSizeHint() const {
    constexpr int someFields = 160;
    const int height = widget()->minimumSizeHint().height();
    const int bar = height > someFields ? verticalScrollBar()->sizeHint().width() : 0;
    return {widget()->minimumSizeHint().width() + bar, std::min(height, someFields)};
}

}  // namespace platform::ui
