#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"

/// What the tools ask the host about its open tables. All of it throws when the host refuses.
namespace gridman LU_DOOR {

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

/// One of the host's tables, by its name (also "Selection") or its number (0: the one opened last).
class HostTable {
public:
    explicit HostTable(std::string_view name);
    explicit HostTable(int number) : token_(std::to_string(number)) {}

    /// The table as it stands in a statement.
    const std::string& token() const { return token_; }

    std::string text(TableInfo item) const;
    std::string filePath() const;
    int integer(TableInfo item) const;
    double real(TableInfo item) const;
    bool is(TableInfo item) const;
    TableKind kind() const { return static_cast<TableKind>(integer(TableInfo::Kind)); }

    /// What the host tells of a column; they count from 1.
    std::string columnText(int column, ColumnInfo item) const;
    int columnNumber(std::string_view columnName) const;

private:
    std::string expression(TableInfo item) const;

    std::string token_;
};

int hostTableCount();
bool hostHasSelection();

/// The number of the open table with that file, of any kind or of one.
std::optional<int> findHostTable(const std::string& path, std::optional<TableKind> kind = {});

/// Whether two paths name one file, by whatever links or letter case.
bool namesSameFile(const std::string& a, const std::string& b);

}  // namespace gridman
