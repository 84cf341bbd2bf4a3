/*
 * Builds a table at a work path and gives it its name at the end. Rows and metadata go through
 * `table_`; `complete` saves what changed and closes it, `finishInto` then hands the work to a
 * file set, and `finish` commits that set. Nothing can be added after that, for `work_` is null by
 * then.
 */
#include "tables/row_writer.h"

#include "tables/errors/cleanup.h"
#include "tables/errors/export_frame.h"
#include "tables/table/table_slots.h"
#include "tables/table/work_table.h"

namespace tabrix {
namespace {

std::unique_ptr<WorkTable> makeWorkTable(const std::string& path, const TableLayout& layout) {
    return naming(path, [&] { return throwing([&] { return std::make_unique<WorkTable>(path, layout); }); });
}

Table openTable(const WorkTable& work, const TableLayout& layout) {
    Table table = Table::open(work.workPath(), updateMode);
    if (layout.charset) table.useOwnCharset();
    return table;
}

}  // namespace

RowWriter::RowWriter(const std::string& path, const TableLayout& layout)
    : work_(makeWorkTable(path, layout)), table_(openTable(*work_, layout)) {}

// The table is opened from the member `work_`, since the parameter is already empty. That relies
// on `work_` being declared before `table_`.
RowWriter::RowWriter(std::unique_ptr<WorkTable> work, const TableLayout& layout)
    : work_(std::move(work)), table_(openTable(*work_, layout)) {}

RowWriter::~RowWriter() {
    // Only a kept table that is still open is finished here.
    if (kept_ && table_.handle() != 0) attempt([&] { finish(); });
}

int RowWriter::add(std::span<const Cell> cells, const TbxlObject* object) {
    return naming(work_->path(), [&] { return table_.insertRow(cells, object); });
}

int RowWriter::add(std::initializer_list<Cell> cells, const TbxlObject* object) {
    return add(std::span(cells), object);
}

int RowWriter::addText(const std::string& rowText, const TbxlObject* object) {
    return naming(work_->path(), [&] { return table_.insertRowText(rowText, object); });
}

void RowWriter::setMetadata(const std::string& key, const std::string& value) {
    checkResult(TbxlSetMetadataValue(table_.handle(), key.c_str(), value.c_str()));
    metadataChanged_ = true;
}

void RowWriter::addMetadata(const MetadataTree& metadata) {
    if (metadata.empty()) return;
    // This changes the definition directly, so the flag must be set too, or `complete` would skip
    // the saving.
    tableOf(table_.handle()).definition.metadata.merge(metadata);
    metadataChanged_ = true;
}

void RowWriter::setDescription(const std::string& description) {
    if (description.empty()) return;
    tableOf(table_.handle()).definition.description = description;
    metadataChanged_ = true;
}

void RowWriter::complete() {
    // Lets `finish` follow an earlier `complete` without saving and closing twice.
    if (complete_) return;
    naming(work_->path(), [&] {
        // Saving needs the open handle, so it comes before the close.
        if (metadataChanged_) checkResult(TbxlSaveMetadata(table_.handle()));
        table_.close();
    });
    complete_ = true;
}

void RowWriter::finish() {
    platform::FileSet files;
    finishInto(files);
    throwing([&] { files.commit(); });
}

void RowWriter::finishInto(platform::FileSet& files) {
    complete();
    naming(work_->path(), [&] { throwing([&] { work_->place(files); }); });
    // Reached only when placing succeeded; after a failure the writer still owns the work.
    work_.reset();
}

}  // namespace tabrix
