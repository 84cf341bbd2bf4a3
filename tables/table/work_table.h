#pragma once

#include <optional>
#include <string>

#include "platform/file_set.h"
#include "tables/table/table.h"
#include "tables/table/table_layout.h"
#include "tables/table/work_name.h"
#include "tables/table_state.h"

namespace tabrix {

/// A new, empty table under a temporary name, beside the place that it is meant for and has claimed. Its end deletes
/// what still has that name; what a process left that was killed goes when the next table is made in that folder.
/// Failures throw.
class WorkTable {
public:
    WorkTable(const std::string& tabPath, const TableLayout& layout);
    WorkTable(const WorkTable&) = delete;
    WorkTable& operator=(const WorkTable&) = delete;

    /// Where the table is now, and where it will be.
    const std::string& workPath() const { return workPath_; }
    const std::string& path() const { return path_; }

    /// What stands in that place, from the moment of the claim.
    const TableState& older() const { return older_; }

    /// Lets `changes` make the table, which must be closed, appear in its place, with the mode bits of an older one.
    /// Their commit fails when somebody else has changed that or made one. Can be called once.
    void place(platform::FileSet& changes);

private:
    void write(TableDefinition& definition, const std::optional<TbxlCoordSys>& coordSys) const;
    std::vector<std::string> files() const;

    std::string path_;
    TableDataType type_;
    std::optional<platform::NewFile> claim_;
    TableState older_;
    std::optional<WorkName> name_;
    std::string workPath_;
};

/// Makes a table in place of any of that name, which stays as it was when this fails, and opens it for update.
std::unique_ptr<TableObject> CreateTable(const std::string& tabPath, const TableLayout& layout);

/// The context for a table's objects; throws 644 for an unknown projection.
geo::CoordSysContext storeContextOf(const TbxlCoordSys& coordSys);

}  // namespace tabrix
