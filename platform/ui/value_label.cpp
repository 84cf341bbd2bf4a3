#include "platform/ui/value_label.h"

#include <QEvent>
#include <QPainter>

namespace platform::ui {

ValueLabel::ValueLabel(QWidget* parent) : QLineEdit(parent) {
    setReadOnly(true);
    setFrame(false);
    setFocusPolicy(Qt::ClickFocus);
    setTextMargins(3, 0, 3, 0);
    QPalette seeThrough = palette();
    seeThrough.setColor(QPalette::Base, Qt::transparent);
    setPalette(seeThrough);
}

void ValueLabel::setRounded(const QString& shown, const QString& exact) {
    setText(shown);
    rounded_ = shown;
    exact_ = exact;
}

QRect ValueLabel::textArea() const {
    return rect().adjusted(5, 0, -5, 0);
}

bool ValueLabel::isShortened() const {
    return fontMetrics().horizontalAdvance(text()) > textArea().width();
}

bool ValueLabel::event(QEvent* event) {
    if (event->type() == QEvent::ToolTip) {
        const bool isRounded = !exact_.isEmpty() && text() == rounded_;
        setToolTip(isRounded ? exact_ : isShortened() ? text() : QString());
    }
    return QLineEdit::event(event);
}

void ValueLabel::paintEvent(QPaintEvent* event) {
    if (isShortened() && !hasFocus()) {
        QPainter painter(this);
        painter.setPen(palette().color(QPalette::Text));
        // A path is told by its ends, a name such as "UTM Zone 33, Northern Hemisphere" by its beginning.
        const Qt::TextElideMode cut = text().startsWith('/') ? Qt::ElideMiddle : Qt::ElideRight;
        painter.drawText(textArea(), Qt::AlignVCenter, fontMetrics().elidedText(text(), cut, textArea().width()));
        return;
    }
    QLineEdit::paintEvent(event);
}

}  // namespace platform::ui
