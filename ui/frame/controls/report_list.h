#pragma once

#include <QStringList>
#include <QTreeView>
#include <QVariant>
#include <functional>
#include <vector>

#include "platform/door.h"

namespace gridman LU_DOOR {

enum class SortDirection { None, Ascending, Descending };

/// A read-only list with columns, which a click on a heading sorts. It holds no texts: it asks its form for the cells
/// that show, by the number that their record has in the form's own array. Ctrl+C copies the selected rows.
class ReportList : public QTreeView {
public:
    explicit ReportList(QWidget* parent = nullptr);

    /// What a cell has for a role of Qt's.
    std::function<QVariant(int record, int column, int role)> cell;
    /// Whether the first record comes before the second when that column ascends.
    std::function<bool(int first, int second, int column)> isBefore;
    /// Whether a third click on a heading ends the sorting, in place of ascending again.
    bool canEndSorting = false;

    void setColumns(const QStringList& headings);
    /// Tells the list that the records are new, or have changed. They are sorted as before.
    void setRecordCount(int count);

    int rowCount() const { return static_cast<int>(order_.size()); }
    /// The cells of a row as they show, parted by tabs.
    QString rowText(int row) const;

    /// What a click on a heading does. Rows that are equal in the column keep the order of their records.
    void ColumnClick(int column);
    void forgetSorting();

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    class Model;

    void sortRows();
    void showSortMark();

    Model* model_;
    QStringList headings_;
    std::vector<int> order_;  ///< the record of each row
    int SortColumn = 0;
    SortDirection SortOrder = SortDirection::None;
};

}  // namespace gridman
