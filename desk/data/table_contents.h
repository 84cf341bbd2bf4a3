#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "desk/data/object_set.h"
#include "tables/Tabrix.h"

namespace desk {

using tabrix::FieldType;

/// A column as the user describes it; the name is UTF-8.
struct ColumnDefinition {
    std::string name;
    FieldType type = FieldType::Float;
    int width = 0;
    int decimals = 0;
};

/// The values of one field, by row from 1. Texts stay in the table's character set, so that saving loses no letter.
class Column {
public:
    Column(const tabrix::TbxlFieldInfo& field, tabrix::CharsetId charset) : field_(field), charset_(charset) {}
    Column(const ColumnDefinition& definition, tabrix::CharsetId charset);

    const tabrix::TbxlFieldInfo& field() const { return field_; }
    FieldType type() const { return tabrix::fieldTypeOf(field_); }
    std::string name() const;

    void append(const tabrix::TableValue& value);
    /// Appends an empty cell to a column of numbers.
    void appendMissing() { append(tabrix::TableValue::ofReal(tabrix::numericNull)); }
    /// Appends what a UTF-8 text means in a field of this type.
    void appendText(std::string_view text);

    /// A missing number is the numeric null, a Float in a column of integers too.
    tabrix::TableValue value(int row) const;
    /// A row's value as the user reads it, in UTF-8; numbers in the C form.
    std::string text(int row) const;

private:
    bool holdsNumbers() const { return tabrix::IsNumericKind(type()) && type() != FieldType::LargeInt; }
    bool holdsTexts() const { return type() == FieldType::Char || type() == FieldType::Memo; }
    std::string toUtf8(std::string_view bytes) const;

    tabrix::TbxlFieldInfo field_;
    tabrix::CharsetId charset_;
    // Only one of the three is used.
    std::vector<double> numbers_;
    std::vector<std::string> texts_;
    std::vector<tabrix::TableValue> others_;
};

/// A whole table in memory. The table library lets a table be open only once in a process, and the tools open the
/// tables that the desk shows: so the desk reads a table and lets go of its files.
struct TableContents {
    tabrix::CharsetId charset = tabrix::CharsetId::WindowsLatin1;
    bool canLackIntegers = false;  ///< as its file can
    bool isInDatabase = false;     ///< where rows keep their places
    std::vector<Column> columns;
    std::vector<bool> deleted;  ///< one for each row
    std::optional<ObjectSet> objects;

    int rowCount() const { return static_cast<int>(deleted.size()); }

    /// Appends a column, empty in every row. Throws when the name is taken.
    void addColumn(const ColumnDefinition& definition);
    /// Appends a row and answers with its number. Columns without a text stay empty.
    int addRow(const std::vector<std::string>& texts, const geo::MapObject& object = {});
    /// Appends the rows of an earlier state of this table from number `first` on. False, and nothing changes, unless
    /// its columns still come first and its objects have the same system.
    bool addRowsOf(const TableContents& earlier, int first);

private:
    /// Appends the cell of a row that has yet to get a value. A number that can be missing is: a zero would read as one
    /// until then, and for good when that never happens.
    void appendUnfilled(Column& column) const;
};

}  // namespace desk
