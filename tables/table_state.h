#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/file_set.h"
#include "platform/file_stamp.h"
#include "tables/definition/definition.h"

// How a table is changed while other programs may be changing it too. `RowWriter` (a new table), `TableRewrite` (all
// rows of an older one) and `ColumnUpdate` (new values for columns) do the same four things:
//
// 1. `TableState` is noted before anything is read that the new files are made from.
// 2. `claimTable` takes the table: of the programs that want to change it, one at a time gets through.
// 3. The state goes into the `FileSet`, whose commit compares it and lets nobody open the older files meanwhile.
// 4. Somebody else's change since then is refused as `error::changedMeanwhile`, and all files stay as they are.

namespace tabrix LU_DOOR {

/// The files that hold a table's rows and objects as they are at some moment, or a place without a table. A database is
/// none of them, since others share it.
class TableState {
public:
    TableState() = default;
    static TableState of(const std::string& tabPath);
    TableState(const TableDefinition& definition, const std::string& tabPath);

    /// Makes the commit of `files` fail unless the table still is in this state.
    void expectIn(platform::FileSet& files) const;
    bool operator==(const TableState&) const = default;

private:
    void note(const std::string& path) { files_.emplace_back(path, platform::FileStamp::of(path)); }

    std::vector<std::pair<std::string, platform::FileStamp>> files_;
};

/// The new .TAB, yet to be written, which no other program of ours can begin while it lives. One that somebody else has
/// begun is waited for; then it is in use (825). Throws platform::FileError.
platform::NewFile claimTable(const std::string& tabPath);

}  // namespace tabrix
