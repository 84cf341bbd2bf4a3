#include "tables/blank_cells.h"

#include "tables/table/table_slots.h"
#include "tables/values/field_limits.h"

namespace tabrix {

bool isBlankCell(const Table& table, int field) {
    using enum TableDataType;
    TableObject& stored = tableOf(table.handle());
    TableData& data = stored.data;
    if (data.type != Ascii && data.type != Xls && data.type != Wks && data.type != Access) return false;

    // These kinds give a cell as whatever type they are asked for.
    FieldList asText = stored.fields();
    asText.at(field - 1) = {.type = FieldType::Char, .width = maxCharWidth};
    TableValue value;
    return ReadDataValue(data, asText, data.currentRow, field - 1, value) == RowRead::Read &&
           TrimBlanks(value.text).empty();
}

}  // namespace tabrix
