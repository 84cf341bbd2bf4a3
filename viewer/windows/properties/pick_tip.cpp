/*
 * Shows a pick report as a tooltip and remembers its place, so that a mouse move to another place
 * takes it away.
 */
#include "viewer/windows/properties/pick_tip.h"

#include <QToolTip>
#include <QWidget>

#include "platform/ui/app.h"

namespace viewer {

PickTip::PickTip(QWidget& picture) : picture_(picture) {
    picture.setMouseTracking(true);
}

void PickTip::show(QPoint place, const std::string& report) {
    constexpr int shownMilliseconds = 12000;
    place_ = place;
    text_ = platform::ui::toQt(report);
    QToolTip::hideText();
    if (text_.isEmpty()) return;
    // A grid's name could pass for markup.
    const QString verbatim = "<p style='white-space:pre'>" + text_.toHtmlEscaped() + "</p>";
    QToolTip::showText(picture_.mapToGlobal(place), verbatim, &picture_, {}, shownMilliseconds);
}

void PickTip::mouseMovedTo(QPoint place) {
    // Move events at the same place leave the tip alone; elsewhere the empty report hides it and
    // clears `PickText`.
    if (place != place_ && !text_.isEmpty()) show(place, {});
}

}  // namespace viewer
