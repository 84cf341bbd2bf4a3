// Rows as text with one object each.
#include "platform/text.h"
#include "tables/errors/export_frame.h"
#include "tables/operations.h"
#include "tables/table/rows.h"
#include "tables/table/table_slots.h"
#include "tables/values/row_text.h"

namespace tabrix {
namespace {

std::int16_t rawCharFields = 0;

void copyRowText(const TableObject& table, char* text) {
    static std::string row;
    row.clear();
    appendRowText(row, table, rawCharFields != 0);
    require(row.size() + 2 < rowTextSize, error::rowUnreadable, table.path());
    platform::copyText(text, row.size() + 1, row);
}

}  // namespace

std::int16_t TbxlSetRawCharFields(std::int16_t on) {
    rawCharFields = on;
    return on;
}

TbxlFlag TbxlReadRow(TbxlHandle handle, int row, char* text, TbxlObject* object) {
    return runStep([&] {
        TableObject& table = tableOf(handle);
        if (text) *text = '\0';
        requireRecord(table, row);
        if (text) copyRowText(table, text);
        if (object) table.objects.read(row, *object);
    });
}

TbxlFlag TbxlInsertRow(TbxlHandle handle, const char* text, const TbxlObject* object, int* row) {
    return runStep([&] {
        TableObject& table = changeableTableOf(handle);
        if (row) *row = table.data.rowCount + 1;
        fillFromText(table, text ? text : "");
        appendRow(table, object);
    });
}

TbxlFlag TbxlUpdateRow(TbxlHandle handle, int row, const char* text, const TbxlObject* object) {
    return runStep([&] {
        TableObject& table = changeableTableOf(handle);
        requireRecord(table, row);
        if (text) changeFromText(table, text, rawCharFields != 0);
        rewriteRow(table, row, text != nullptr, object);
    });
}

}  // namespace tabrix
