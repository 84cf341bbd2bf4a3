#include "platform/ui/tab_order.h"

#include <QLayout>
#include <QScrollArea>
#include <QSplitter>
#include <QTabBar>
#include <QTabWidget>
#include <algorithm>

namespace platform::ui {
namespace {

void collect(QWidget& widget, QWidgetList& stops);

void collect(const QLayout& layout, QWidgetList& stops) {
    for (int index = 0; index < layout.count(); ++index) {
        QLayoutItem* item = layout.itemAt(index);
        if (item->layout()) collect(*item->layout(), stops);
        if (item->widget()) collect(*item->widget(), stops);
    }
}

void collect(QWidget& widget, QWidgetList& stops) {
    if (auto* tabs = qobject_cast<QTabWidget*>(&widget)) {
        stops << tabs->tabBar();
        for (int page = 0; page < tabs->count(); ++page) collect(*tabs->widget(page), stops);
    } else if (auto* splitter = qobject_cast<QSplitter*>(&widget)) {
        for (int pane = 0; pane < splitter->count(); ++pane) collect(*splitter->widget(pane), stops);
    } else if (auto* area = qobject_cast<QScrollArea*>(&widget); area && area->widget()) {
        collect(*area->widget(), stops);
    } else {
        // Radio buttons give up their tab focus while another of their group is checked, so any focus counts.
        if (widget.focusPolicy() != Qt::NoFocus) stops << &widget;
        if (widget.layout()) collect(*widget.layout(), stops);
    }
}

}  // namespace

QWidgetList tabStops(const QWidget& window) {
    QWidgetList stops;
    if (window.layout()) collect(*window.layout(), stops);
    return stops;
}

void orderTabsByLayout(QWidget& window) {
    const QWidgetList stops = tabStops(window);
    for (qsizetype stop = 1; stop < stops.size(); ++stop) QWidget::setTabOrder(stops[stop - 1], stops[stop]);

    const auto first = std::ranges::find_if(stops, [&window](const QWidget* stop) {
        return stop->isEnabled() && stop->isVisibleTo(&window) && (stop->focusPolicy() & Qt::TabFocus);
    });
    if (first != stops.end() && !window.focusWidget()) (*first)->setFocus();
}

}  // namespace platform::ui
