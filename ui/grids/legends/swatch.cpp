#include "ui/grids/legends/swatch.h"

#include <QPainter>

namespace gridman {
namespace {

bool hasSwatch(const QModelIndex& index) {
    return index.data(Qt::DecorationRole).typeId() == QMetaType::QColor;
}

}  // namespace

void SwatchDelegate::initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const {
    QStyledItemDelegate::initStyleOption(option, index);
    if (!hasSwatch(index)) return;
    option->icon = {};  // the style would tint it in a selected row
    option->decorationSize = {side, side};
}

QSize SwatchDelegate::sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const {
    QStyleOptionViewItem item = option;
    initStyleOption(&item, index);
    item.features |= QStyleOptionViewItem::HasDecoration;
    item.decorationSize = {side, side};
    const QStyle& style = *item.widget->style();
    const int height = style.sizeFromContents(QStyle::CT_ItemViewItem, &item, {}, item.widget).height();
    return {QStyledItemDelegate::sizeHint(option, index).width(), height};
}

void SwatchDelegate::paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const {
    QStyledItemDelegate::paint(painter, option, index);
    if (!hasSwatch(index)) return;
    QStyleOptionViewItem item = option;
    initStyleOption(&item, index);
    const QRect place = item.widget->style()->subElementRect(QStyle::SE_ItemViewItemDecoration, &item, item.widget);
    painter->save();
    painter->setClipRect(option.rect, Qt::IntersectClip);
    painter->fillRect(place.adjusted(1, 1, -1, -1), Qt::black);
    painter->fillRect(place.adjusted(2, 2, -2, -2), index.data(Qt::DecorationRole).value<QColor>());
    painter->restore();
}

}  // namespace gridman
