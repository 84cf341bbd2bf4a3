// What the tests of texts, worksheets and databases stand on.
#pragma once

#include "harness/scratch_in_memory.h"
#include "platform/numbers.h"
#include "tables/definition/field_types.h"
#include "tables/definition/statements.h"
#include "tables/table/table_slots.h"
#include "tables/tests/hostile_tables.h"
#include "tables/tests/table_fixture.h"

namespace tabrix {

using Lines = std::vector<std::string>;

/// "Name Char (5), Depth Float"
inline std::string layoutText(const FieldList& fields) {
    std::string text;
    for (const FieldRecord& field : fields) {
        text += (text.empty() ? "" : ", ") + field.name + ' ' + FieldTypeText(field).value_or("?");
        if (field.readOnly) text += " ReadOnly";
    }
    return text;
}

/// The values in UTF-8 with "|" between them, and Floats with all their digits.
inline std::string valuesText(const FieldList& fields) {
    std::string text;
    for (const FieldRecord& field : fields) {
        if (&field != &fields.front()) text += '|';
        const TableValue& value = field.value;
        text += value.kind == FieldType::Float ? platform::formatExact(value.real) : ValueToText(value, field.decimals);
    }
    return CharsetTextToUtf8(text, CurrentCharset()).value_or(text);
}

inline std::string layoutOf(const Table& table) {
    return layoutText(tableOf(table.handle()).fields());
}

/// All rows, which must read the same backwards.
inline Lines rowsOf(Table& table) {
    const auto textOf = [&](int row) {
        return table.fetch(row) ? valuesText(tableOf(table.handle()).fields()) : "deleted";
    };
    Lines rows;
    for (int row = 1; row <= table.rowCount(); ++row) rows.push_back(textOf(row));
    for (int row = table.rowCount(); row >= 1; --row) EXPECT_EQ(textOf(row), rows[row - 1]);
    return rows;
}

inline Lines rowsOf(Table&& table) {
    return rowsOf(table);
}

class ForeignFixture : harness::ScratchInMemory, public TableFixture {
protected:
    /// Registers a file of the folder under a Type clause and opens it.
    Table registered(std::string_view name, const std::string& clause, const std::string& tab = "t.TAB",
                     int mode = readMode) const {
        RunStatementText("Register Table " + QuoteText(folder.path(name)) + " Type " + clause + " Into " +
                         QuoteText(folder.path(tab)));
        return Table::open(folder.path(tab), mode);
    }

    /// The same for these bytes.
    Table tableOfBytes(std::string_view bytes, const std::string& clause, int mode = readMode) const {
        folder.write("data", bytes);
        return registered("data", clause, "t.TAB", mode);
    }

    int refusalOf(std::string_view bytes, const std::string& clause) const {
        return errorOf([&] { rowsOf(tableOfBytes(bytes, clause)); });
    }
};

}  // namespace tabrix
