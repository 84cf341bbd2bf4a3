#include "desk/windows/status_line.h"

#include <cmath>

#include "desk/data/host_error.h"
#include "desk/windows/map_furniture.h"
#include "platform/locale_settings.h"
#include "platform/ui/look.h"
#include "platform/ui/number_text.h"

namespace desk {

using platform::ui::toQt;
using platform::ui::toUtf8;

std::string positionText(const Map& map, Point place) {
    constexpr double mostDecimals = 12;
    const Point told = map.inXyUnit(place);
    const double pixel = map.metresPerPixel() / geo::metresPerUnit(map.xyUnit);
    const auto decimals = static_cast<int>(std::clamp(std::ceil(-std::log10(pixel)) + 1, 0.0, mostDecimals));
    const auto text = [&](double value) {
        return platform::formatNumber(value, platform::NumberStyle::Fixed, decimals);
    };
    return text(told.x) + ", " + text(told.y);
}

StatusLine::StatusLine(Session& session) : session_(session) {
    QPalette quiet = palette();
    quiet.setColor(QPalette::WindowText, platform::ui::colours::quietText);
    hint_->setPalette(quiet);
    hint_->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    hint_->setContentsMargins(6, 2, 0, 2);
    addWidget(hint_, 1);
    position_->setObjectName("Position");
    position_->setAlignment(Qt::AlignRight | Qt::AlignVCenter);
    position_->setMinimumWidth(fontMetrics().horizontalAdvance("-0000000.00, -0000000.00 m"));
    for (QLabel* label : {selection_, width_, position_}) {
        label->setContentsMargins(10, 0, 6, 0);
        addPermanentWidget(label);
    }
    connect(&session.controls, &Controls::changed, this, &StatusLine::refresh);
    connect(&session.windows, &WindowList::changed, this, &StatusLine::refresh);
    connect(&session.windows, &WindowList::frontChanged, this, &StatusLine::refresh);
    connect(&session.windows, &WindowList::frontChanged, position_, &QLabel::clear);
}

void StatusLine::showPosition(Point place) {
    const DocumentRef front = session_.windows.frontMap();
    if (!front) return;
    std::string text;
    try {
        text = positionText(*front->map, place);
    } catch (const HostError&) {
        // The cursor is beside the earth.
        return position_->clear();
    }
    const int unit = front->map->xyUnit;
    position_->setText(toQt(text) + (unit == geo::unit::degree ? "" : ' ' + toQt(geo::unitName(unit))));
    session_.controls.reportStatus(text + '\t' + toUtf8(selection_->text()));
}

void StatusLine::refresh() {
    const DocumentRef front = session_.windows.front();
    const Map* map = front && front->map ? &*front->map : nullptr;
    const TableRef& selection = session_.tables.selection();
    hint_->setText(map ? session_.controls.activeTool().hint : "");
    const bool isOfGround = map && !map->isDrawing();
    width_->setText(isOfGround ? lengthText(map->metresPerPixel() * map->viewport().size.width()) + " across" : "");
    selection_->setText(selection ? platform::ui::groupedText(selection->rowCount(), 0) + " selected in " +
                                        toQt(session_.tables.shownName(selection->base()))
                                  : "");
}

}  // namespace desk
