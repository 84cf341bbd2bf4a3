#pragma once

#include <QTableWidget>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// A table of texts. Columns and rows count from 0, the column comes first.
class TAdvStringGrid : public QTableWidget {
public:
    explicit TAdvStringGrid(QWidget* parent = nullptr);

    /// A cell's text; empty outside the table.
    QString cell(int column, int row) const;
    /// Sets a cell's text; the table grows to hold the cell.
    void setCell(int column, int row, const QString& text);

    void RemoveRows(int first, int count);
    /// Inserts rows, which begin as copies of those above them, where there are any.
    void InsertRows(int position, int count);
    void ClearCells() { clearContents(); }
};

}  // namespace gridman
