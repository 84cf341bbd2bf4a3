#include "ui/frame/controls/string_grid.h"

#include <QHeaderView>
#include <algorithm>

namespace gridman {

TAdvStringGrid::TAdvStringGrid(QWidget* parent) : QTableWidget(parent) {
    setTabKeyNavigation(false);
    setWordWrap(false);
    horizontalHeader()->setHighlightSections(false);
    verticalHeader()->hide();
}

QString TAdvStringGrid::cell(int column, int row) const {
    return model()->index(row, column).data().toString();
}

void TAdvStringGrid::setCell(int column, int row, const QString& text) {
    setColumnCount(std::max(columnCount(), column + 1));
    setRowCount(std::max(rowCount(), row + 1));
    model()->setData(model()->index(row, column), text);
}

void TAdvStringGrid::RemoveRows(int first, int count) {
    model()->removeRows(first, std::min(count, rowCount() - first));
}

void TAdvStringGrid::InsertRows(int position, int count) {
    if (!model()->insertRows(position, count)) return;
    for (int row = std::max(position, count); row < position + count; ++row) {
        for (int column = 0; column < columnCount(); ++column) setCell(column, row, cell(column, row - count));
    }
}

}  // namespace gridman
