#include "platform/ui/scroll_page.h"

#include <QLayout>
#include <QScrollBar>
#include <algorithm>

namespace platform::ui {
namespace {

/// Where a text wraps, a scroll area gives its page the height that it would like for the width, and not what it needs.
class Page : public QWidget {
public:
    int heightForWidth(int width) const override { return layout()->totalMinimumHeightForWidth(width); }
};

}  // namespace

ScrollPage::ScrollPage(QLayout* content) {
    QWidget* page = new Page;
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
