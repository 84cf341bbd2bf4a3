/*
 * Reads a table's rows to find Smallint and Integer columns with a missing number, and returns the
 * field list with those turned into Float under the same name.
 */
#include "tables/copied_fields.h"

#include <algorithm>

#include "tables/table/table_slots.h"

namespace tabrix {

std::vector<TbxlFieldInfo> fieldsForCopy(Table& table) {
    std::vector<TbxlFieldInfo> fields = table.fields();
    std::vector<int> integers;
    for (int field = 1; field <= std::ssize(fields); ++field) {
        const FieldType type = fieldTypeOf(fields[field - 1]);
        if (type == FieldType::Smallint || type == FieldType::Integer) integers.push_back(field);
    }
    // A native table keeps its types, so none of its rows is read.
    if (tableOf(table.handle()).data.type == TableDataType::Native) return fields;
    for (int row = 1; row <= table.rowCount() && !integers.empty(); ++row) {
        if (!table.fetch(row)) continue;
        // A column leaves the list at its first missing number, so later rows test just the rest.
        std::erase_if(integers, [&](int field) {
            if (table.number(field)) return false;
            TbxlFieldInfo& info = fields[field - 1];
            info = makeFieldInfo(info.name, FieldType::Float);
            return true;
        });
    }
    return fields;
}

}  // namespace tabrix
