#pragma once

#include <optional>
#include <string>

#include "platform/system.h"
#include "tables/open_table.h"

namespace tabrix LU_DOOR {

/// New values for one column of a table, which take effect all at once or not at all: they go into a copy of the rows,
/// which `finish` puts in their place. Until then the table stays as it is, whatever becomes of the process. Failures
/// throw `TableError`.
///
///     ColumnUpdate update(Table::open(path, updateMode), field);
///     update.setValue(row, area);
///     update.finish();
class ColumnUpdate {
public:
    /// Takes over the table; `field` counts from 1.
    ColumnUpdate(Table table, int field);

    void setValue(int row, const Cell& cell) { copy_->setValue(row, field_, cell); }
    /// Puts the new values in effect, and closes the table.
    void finish();

private:
    void copyRows();

    Table table_;
    int field_;
    bool isIndexed_ = false;
    platform::TempFile scratch_;
    std::optional<Table> copy_;
};

}  // namespace tabrix
