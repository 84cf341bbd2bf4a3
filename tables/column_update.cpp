#include "tables/column_update.h"

#include "platform/file_set.h"
#include "tables/definition/registration.h"
#include "tables/errors/export_frame.h"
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

ColumnUpdate::ColumnUpdate(Table table, int field) : table_(std::move(table)), field_(field) {
    checkResult(runStep([this] { copyRows(); }));
    copy_ = Table::open(scratch_.path(".TAB"), updateMode);
    if (tableOf(table_.handle()).data.textsInOwnCharset) copy_->useOwnCharset();
}

/// The copy has no objects, and the indexes only when the column has one: nothing else can change.
void ColumnUpdate::copyRows() {
    const TableObject& table = changeableTableOf(table_.handle());
    require(field_ >= 1 && field_ <= std::ssize(table.fields()), error::badArgument);
    const std::string tabPath = scratch_.path(".TAB");
    TableDefinition definition = table.definition;
    definition.dataFile.clear();
    platform::copyFile(table.dataPath, dataPathOf(definition, tabPath));

    isIndexed_ = definition.fields[field_ - 1].link.has_value();
    if (isIndexed_) {
        platform::copyFile(BuildFilePath(table.path(), FileKind::Ind), BuildFilePath(tabPath, FileKind::Ind));
    } else {
        for (FieldRecord& field : definition.fields) field.link.reset();
    }
    WriteTableDefinition(definition, tabPath);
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
