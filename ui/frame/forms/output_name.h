#pragma once

#include <QString>
#include <optional>
#include <string>
#include <string_view>

#include "gridfile/format/output_name.h"
#include "platform/door.h"

class QLineEdit;

/// How a form asks for the name of a file that a tool is to write.
namespace gridman LU_DOOR {

/// A `gridfile::NameFault`, or the user's No.
enum class OutputCheck {
    Usable = int(gridfile::NameFault::None),
    NoName = int(gridfile::NameFault::Empty),
    InUse = int(gridfile::NameFault::InUse),
    NotToBeOverwritten = 4,
    NoDirectory = int(gridfile::NameFault::NoFolder),
    IllegalCharacter = int(gridfile::NameFault::IllegalCharacter),
    TooLong = int(gridfile::NameFault::TooLong),
    FolderNotWritable = 9,
};

/// What a new ".tab" is to describe, and so which files come with it.
enum class TableOf { Grid, Rows };

/// Gives `name` the extension (with or without its dot; empty: as it is), remembers its folder, and asks before
/// anything is replaced. The question names each file that would go, but for those of an older table itself. Unless the
/// name is usable, the user has been told why.
OutputCheck CheckOutputFileName(std::string& name, std::string_view extension, TableOf table = TableOf::Grid);

/// The name that a tool is to propose: this one, with a number if an open table or grid has it: "dem_Slope_2.tab".
/// Beside a temporary table it would go with that at the end, so it gets another folder.
std::string freeOutputName(const std::string& proposed);
QString freeOutputName(const QString& proposed);

/// What a tool calls that which it makes of a column: like this, or where the column has no title like its table, with
/// this ending.
QString nameOfResult(const QString& column, const QString& table, const QString& ending = "_grid");

/// Lets the user choose a table's name in a save dialog, which starts from `edit` and writes back to it.
void ChooseOutputTableName(QLineEdit* edit, const QString& title = "Save Table As");
/// The same for another kind of file; `extension` comes without its dot.
void chooseOutputName(QLineEdit* edit, const QString& title, const QString& filter, const std::string& extension);

/// Asks for a table's name without a form, again until it passes `CheckOutputFileName`. Nothing after a cancel.
std::optional<std::string> chooseOutputTable(const std::string& proposed, const QString& title, TableOf table);

}  // namespace gridman
