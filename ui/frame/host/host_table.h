#pragma once

#include <QRectF>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/door.h"

/// What the tools ask and tell the host about its open tables. All of it throws when the host refuses.
namespace gridman LU_DOOR {

class HostObject;

enum class TableKind { Base = 1, Query, View, Raster, Linked };

enum class TableInfo {
    Name = 1,
    Kind = 3,
    ColumnCount = 4,
    IsMappable = 5,
    IsReadOnly = 6,
    RowCount = 8,
    HasUnsavedEdits = 9,
    Path = 19,
    MinX = 20,
    MinY = 21,
    MaxX = 22,
    MaxY = 23,
    CoordSys = 29,
};

enum class ColumnInfo { Name = 1, Number, Type };

/// One of the host's tables, by its name (also "Selection") or its number (0: the one opened last). The name may be the
/// one that lists show, after the table's file.
class HostTable {
public:
    explicit HostTable(std::string_view name);
    explicit HostTable(int number);

    /// The table that was opened last.
    static HostTable newest() { return HostTable(0); }
    /// Makes a table of those columns, such as "X Float, Y Float", in the file.
    static HostTable create(std::string_view name, const std::string& columns, const std::string& path);

    /// The table as it stands in a statement.
    const std::string& token() const { return token_; }

    std::string text(TableInfo item) const;
    std::string filePath() const;
    int integer(TableInfo item) const;
    double real(TableInfo item) const;
    bool is(TableInfo item) const;
    /// Where its objects lie, in the system that was chosen last (coordinates.h); `top` is the least Y.
    QRectF extent() const;
    TableKind kind() const { return static_cast<TableKind>(integer(TableInfo::Kind)); }

    /// What the host tells of a column; they count from 1.
    std::string columnText(int column, ColumnInfo item) const;
    int columnNumber(std::string_view columnName) const;
    /// Hosts tell no letter case apart in the names of columns.
    bool hasColumn(std::string_view columnName) const;

    /// Appends a row of such values, which have passed `platform::hostText` or a sibling.
    void insert(const std::string& values) const;
    /// Appends a row that has just this object.
    void insertObject(const HostObject& object) const;
    /// Changes columns: "Add Area Float", "Drop Area". The table's edits must be saved.
    void alter(const std::string& change) const;
    /// Saves the edits, in another coordinate system if one is given.
    void commit(std::string_view coordSys = {}) const;
    /// Writes a copy, which is not opened.
    void commitAs(std::string_view path, std::string_view coordSys = {}) const;

    /// Shows the rows.
    void browse() const;
    /// Shows the objects in a new map.
    void map() const;
    void close() const;
    /// Closes the table. The host asks what is to become of unsaved edits.
    void closeAsking() const;
    /// Closes the table and deletes its files.
    void drop() const;

private:
    std::string expression(TableInfo item) const;

    std::string token_;
    std::string asked_;  ///< the table as `TableInfo` takes it
};

int hostTableCount();
/// The names of all open tables as lists show them, in the host's order.
std::vector<std::string> shownNamesInHost();

/// The number of the open table with that file, of any kind or of one.
std::optional<int> findHostTable(const std::string& path, std::optional<TableKind> kind = {});

/// The rows that the user has selected, as a table of their own; its name is empty when there is none.
std::string selectedTable();
int selectedRowCount();
inline bool hostHasSelection() {
    return selectedRowCount() != 0;
}

/// Columns and rows of a table as a table of their own, which is closed when this ends.
class HostQuery {
public:
    /// `columns` are of the kind "col3,col1", `condition` is one such as "RowID = 7"; empty for all rows.
    explicit HostQuery(const HostTable& source, const std::string& columns = "*", const std::string& condition = {});
    HostQuery(const HostQuery&) = delete;
    HostQuery& operator=(const HostQuery&) = delete;
    ~HostQuery();

    HostTable table() const;
};

}  // namespace gridman
