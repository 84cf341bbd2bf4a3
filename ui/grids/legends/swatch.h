#pragma once

#include <QColor>
#include <QStyledItemDelegate>

#include "gridfile/format/colour.h"
#include "platform/door.h"

namespace gridman LU_DOOR {

inline QColor toQColor(gridfile::Rgb colour) {
    return {colour.red, colour.green, colour.blue};
}

/// Paints a framed square in front of every item whose `Qt::DecorationRole` is a colour. No picture is kept, so a list
/// may have any number of colours.
class SwatchDelegate : public QStyledItemDelegate {
public:
    static constexpr int side = 16;

    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& option, const QModelIndex& index) const override;
    /// As high without a square as with one, since lists of equal rows take the height of their first.
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override;

protected:
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override;
};

}  // namespace gridman
