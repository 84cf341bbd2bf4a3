#pragma once

#include <QTableWidget>
#include <functional>
#include <vector>

#include "platform/door.h"
#include "platform/ui/form.h"

namespace platform {
namespace ui LU_DOOR {

enum class CellKind {
    Text,
    Number,    ///< shown rounded, kept and edited in full
    CheckBox,  ///< its text is "1" or "0"
    Drawn,     ///< a swatch of the cell's back colour, or whatever `onDrawCell` paints
};

struct SheetColumn {
    QString header;
    CellKind kind = CellKind::Text;
    int width = 0;  ///< in digits; 0: a share of the room that is left
    int decimals = 4;
    bool isReadOnly = false;
};

/// A table of cells that a form fills and the user edits. Columns and rows count from 1, the column comes first.
class Spreadsheet : public QTableWidget, public CheckedField {
public:
    explicit Spreadsheet(QWidget* parent = nullptr);

    void setColumns(std::vector<SheetColumn> columns);
    void setHeader(int column, const QString& header);
    void setWidth(int column, int digits);
    void setDecimals(int column, int decimals);
    void setColumnShown(int column, bool shown);

    int rows() const { return rowCount(); }
    void setRows(int count) { setRowCount(count); }
    /// Inserts an empty row, which gets the number `row`.
    void insertRowAt(int row) { insertRow(row - 1); }
    void deleteRow(int row) { removeRow(row - 1); }

    /// The row of the active cell: 0 in a sheet without rows, else at least 1.
    int activeRow() const;
    void setActiveCell(int column, int row);

    /// These read and write cells. Empty or outside, they read as "", 0, unchecked, no colour; writes outside are lost.
    QString text(int column, int row) const;
    void setText(int column, int row, const QString& text);
    double number(int column, int row) const;
    void setNumber(int column, int row, double number);
    bool isChecked(int column, int row) const { return text(column, row) == "1"; }
    void setChecked(int column, int row, bool checked) { setText(column, row, checked ? "1" : "0"); }
    QColor backColour(int column, int row) const;
    void setBackColour(int column, int row, const QColor& colour);

    /// Ends the edit under way, as leaving the cell would. A form does so before it acts on a button. A text that a
    /// cell for numbers can't take is refused in words, and its old value stays.
    bool commit() override;

    /// Events of the user's doing; none comes from the functions above. `onEditEnd` returns false when it has refused
    /// the new value, put the old one back and told the user why: then Enter stays in the row, and a clicked button
    /// doesn't act.
    std::function<void(int column, int row)> onEditStart;
    std::function<bool(int column, int row, bool changed)> onEditEnd;
    /// A double click on a cell; also Space, Enter or F2 on a drawn cell.
    std::function<void(int column, int row)> onDoubleClick;
    /// A click on a cell; also those keys, in a sheet without `onDoubleClick`.
    std::function<void(int column, int row)> onPick;
    std::function<void(QPainter& painter, const QRect& box, int column, int row)> onDrawCell;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void closeEditor(QWidget* editor, QAbstractItemDelegate::EndEditHint hint) override;

private:
    class Delegate;

    bool contains(int column, int row) const;
    QTableWidgetItem& cell(int column, int row);
    QVariant stored(int column, int row, int role) const;
    const SheetColumn& columnAt(const QModelIndex& index) const { return columns_.at(index.column()); }
    /// These return whether the new value was taken.
    bool endEdit(QWidget* editor, QAbstractItemDelegate::EndEditHint hint);
    bool reportEditEnd(const QModelIndex& index, bool changed);

    std::vector<SheetColumn> columns_;
    QPersistentModelIndex edited_;
    QVariant former_;  ///< what the edited cell held before
    bool editRefused_ = false;
};

}  // namespace ui
}  // namespace platform
