// Indexes of single fields, and searches through them.
#include "platform/text.h"
#include "tables/errors/export_frame.h"
#include "tables/operations.h"
#include "tables/table/table_slots.h"

namespace tabrix {
namespace {

bool hasField(const TableObject& table, int field) {
    return field >= 1 && field <= std::ssize(table.fields());
}

std::int32_t findFirstRow(TableObject& table, std::size_t index, std::string_view keyText) {
    const FieldRecord& field = table.fields()[index];
    TableValue value;
    MakeValueFromText(UnquoteText(keyText), field.type, 0, field.decimals, value);
    if (field.type == FieldType::Char) ConvertStringInPlace(value.text, table.exchangeCharset(), CurrentCharset());
    return table.indexes.FindFieldKey(index, value);
}

}  // namespace

TbxlFlag TbxlCreateFieldIndex(TbxlHandle handle, int field) {
    return runExport(false, [&] {
        TableObject& table = changeableTableOf(handle);
        table.endKeySearches();
        if (!hasField(table, field)) return false;
        indexField(table, field - 1);
        return true;
    });
}

TbxlFlag TbxlDropFieldIndex(TbxlHandle handle, int field) {
    return runExport(false, [&] {
        TableObject& table = changeableTableOf(handle);
        table.endKeySearches();
        if (!hasField(table, field)) return false;
        if (!table.fields()[field - 1].link) return true;

        table.indexes.DropFieldIndex(field - 1);
        SaveTableDefinition(table);
        return true;
    });
}

std::int16_t TbxlGetFieldIndexId(TbxlHandle handle, int field) {
    return runExport(std::int16_t{0}, [&] {
        const TableObject& table = tableOf(handle);
        return hasField(table, field) ? table.fields()[field - 1].link.value_or(FieldIndexLink()).number : 0;
    });
}

TbxlFlag TbxlGetIndexedFields(TbxlHandle handle, char* text) {
    return runStep([&] {
        const TableObject& table = tableOf(handle);
        std::string list;
        for (const FieldRecord& field : table.fields()) {
            if (field.link) list += table.fieldName(field) + '\t' + std::to_string(field.link->number) + '\t';
        }
        if (!list.empty()) list.pop_back();
        platform::copyText(&output(text), list.size() + 1, list);
    });
}

int TbxlFindByKey(TbxlHandle handle, int field, const char* keyText, std::int16_t mode, int* row) {
    return runExport(0, [&] {
        TableObject& table = tableOf(handle);
        require(hasField(table, field) && row && (keyText || mode != findFirst), error::badArgument);
        const std::size_t index = field - 1;
        table.searchBegun.resize(table.fields().size());
        if (mode == findNext && !table.searchBegun[index]) return keySearchNotBegun;
        if (mode == findFirst) table.searchBegun[index] = true;

        *row = mode == findFirst ? findFirstRow(table, index, keyText) : table.indexes.NextFieldKey(index);
        return *row != 0 ? keyFound : keyNotFound;
    });
}

}  // namespace tabrix
