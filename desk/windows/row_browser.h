#pragma once

#include <QTableView>

#include "desk/data/table_list.h"

namespace desk {

class RowModel;

/// The rows of a table, to be read and selected. Its selection is the desk's, and Ctrl+C copies it.
class RowBrowser : public QTableView {
public:
    RowBrowser(TableList& tables, const TableRef& table);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    /// The selected lines, counted in the view.
    std::vector<int> selectedLines() const;
    void showSelection();
    void passOnSelection();

    TableList& tables_;
    TableRef table_;
    RowModel* model_;
    bool isSynchronising_ = false;
};

}  // namespace desk
