#pragma once

#include <QStringList>
#include <optional>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "ui/frame/host/host_table.h"

class QComboBox;

/// The host's tables as input of a tool.
namespace gridman LU_DOOR {

class HostTable;

/// Offers to save the table's edits, if it has any, in the system of `coordSys` when that is given. False when the user
/// declines.
bool saveEdits(const HostTable& table, std::string_view coordSys = {});

/// A table that the host saves under a temporary name. Its files are removed with it.
class TemporaryTable {
public:
    /// Asks the host for the name.
    TemporaryTable();
    TemporaryTable(TemporaryTable&& other) noexcept;
    TemporaryTable& operator=(TemporaryTable&& other) noexcept;
    ~TemporaryTable();

    /// The name for `Commit Table ... as`; ends in ".tmp".
    const std::string& name() const { return name_; }
    /// The path of the ".tab" that this makes.
    std::string path() const;

private:
    std::string name_;
};

/// The columns of a tool's input, as engines take them: from 1, or by `platform::columnNamed`. X and Y matter only for
/// a table without objects.
struct InputColumns {
    int value = 1;  ///< 0 counts as 1
    int x = 0;
    int y = 0;
};

/// A table file that the engines can read, and where the chosen columns are in it.
struct InputTable {
    std::string path;
    InputColumns columns;
    /// Set when the file is a copy, which then has only the columns value, x, y and lasts as long as this.
    std::optional<TemporaryTable> copy;
    /// The user's file of these rows: `path`, or what the copy was made of.
    std::string original;

    /// A column of the host's table that is whole in this file, as engines take it.
    int columnNamed(const HostTable& source, std::string_view name) const;
};

/// Offers to save the edits of the open table `name`, and copies it when it has no file that the engines can read.
/// Nothing when it cannot be used; the user has then been told, or has declined.
std::optional<InputTable> PrepareInputTable(std::string_view name, InputColumns columns);
/// The same, but a copy has all the table's columns in their places. With `coordSys` it is always a copy, converted to
/// that system.
std::optional<InputTable> prepareWholeTable(std::string_view name, std::string_view coordSys = {});

/// The columns whose type number is a digit of `typeFilter`, such as "2348" for all numbers.
QStringList columnNames(std::string_view table, std::string_view typeFilter);

enum class FillResult { Filled, NoOpenTable, NoSuitableTable, NoSuitableColumn };

/// Lists the tables that hold rows, and the columns of the first. Neither list sends a signal meanwhile.
FillResult FillTableComboBox(QComboBox* tables, QComboBox* columns, std::string_view typeFilter);
/// Lists the columns of the selected table.
FillResult FillColumnComboBox(const QComboBox* tables, QComboBox* columns, std::string_view typeFilter);

}  // namespace gridman
