#include "tables/column_update.h"

#include <algorithm>

#include "platform/file_set.h"
#include "tables/definition/registration.h"
#include "tables/errors/export_frame.h"
#include "tables/table/rows.h"
#include "tables/table/table_slots.h"

namespace tabrix {
namespace {

platform::NewFile replacementOf(const std::string& path, const std::string& contentPath) {
    const platform::File content(contentPath, platform::OpenMode::Read);
    platform::NewFile file(path);
    file.append(content, content.size());
    return file;
}

}  // namespace

ColumnUpdate::ColumnUpdate(Table table, std::vector<int> fields)
    : table_(std::move(table)), fields_(std::move(fields)) {
    checkResult(runStep([this] { copyRows(); }));
    copy_ = Table::open(scratch_.path(".TAB"), updateMode);
    if (tableOf(table_.handle()).data.textsInOwnCharset) copy_->useOwnCharset();
}

/// The copy has no objects, and the indexes only when a column has one: nothing else can change.
void ColumnUpdate::copyRows() {
    const TableObject& table = changeableTableOf(table_.handle());
    const auto exists = [&table](int field) { return field >= 1 && field <= std::ssize(table.fields()); };
    require(std::ranges::all_of(fields_, exists), error::badArgument);
    const std::string tabPath = scratch_.path(".TAB");
    TableDefinition definition = table.definition;
    definition.dataFile.clear();
    platform::copyFile(table.dataPath, dataPathOf(definition, tabPath));

    isIndexed_ = std::ranges::any_of(
        fields_, [&definition](int field) { return definition.fields[field - 1].link.has_value(); });
    if (isIndexed_) {
        platform::copyFile(BuildFilePath(table.path(), FileKind::Ind), BuildFilePath(tabPath, FileKind::Ind));
    } else {
        for (FieldRecord& field : definition.fields) field.link.reset();
    }
    WriteTableDefinition(definition, tabPath);
}

void ColumnUpdate::setValues(int row, std::span<const Cell> cells) {
    checkResult(runStep([&] {
        TableObject& table = changeableTableOf(copy_->handle());
        require(cells.size() == fields_.size(), error::badArgument);
        requireRecord(table, row);
        for (FieldRecord& field : table.fields()) field.changed = false;
        for (std::size_t index = 0; index < cells.size(); ++index) {
            FieldRecord& field = table.fields()[fields_[index] - 1];
            storeCell(field, cells[index], table.exchangeCharset());
            field.changed = true;
        }
        rewriteRow(table, row, true, nullptr);
    }));
}

void ColumnUpdate::finish() {
    const TableObject& table = tableOf(table_.handle());
    const std::string tabPath = table.path();
    const std::string dataPath = table.dataPath;
    const bool isNative = table.definition.data.type == TableDataType::Native;
    const std::string newRows = tableOf(copy_->handle()).dataPath;
    copy_->close();
    table_.close();

    checkResult(runStep([&] {
        platform::FileSet files;
        if (isIndexed_) {
            files.add(replacementOf(BuildFilePath(tabPath, FileKind::Ind),
                                    BuildFilePath(scratch_.path(".TAB"), FileKind::Ind)));
        }
        files.add(replacementOf(dataPath, newRows));
        files.commit();
        if (!isNative) markDefinitionCurrent(tabPath, lastDataChange(dataPath));
    }));
}

}  // namespace tabrix
