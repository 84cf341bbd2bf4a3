/*
 * Changes chosen columns of a table through a work copy, so that the table keeps its old values
 * until finish(). For a table in files the constructor copies the rows, setValues() rewrites them
 * in the copy, and finish() puts the copy in place of the old files. For a table in a database the
 * copy is a new table of row numbers and values, which finish() writes into the database in one
 * go. finish() comes last and once, since it closes the table. Errors carry the name of the table,
 * not that of the copy.
 */
#include "tables/column_update.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <limits>
#include <utility>

#include "platform/file_set.h"
#include "platform/numbers.h"
#include "platform/path.h"
#include "platform/patience.h"
#include "platform/text.h"
#include "tables/definition/registration.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/export_frame.h"
#include "tables/files/table_names.h"
#include "tables/records/table_driver.h"
#include "tables/table/rows.h"
#include "tables/table/table_slots.h"
#include "tables/table/work_name.h"
#include "tables/table_state.h"

namespace tabrix {
namespace {

/// Copies a file that the copy is to replace, with its mode bits.
void copyForWork(const std::string& path, const std::string& workPath) {
    platform::copyFile(path, workPath);
    std::error_code ignored;
    // Failing to carry over the mode bits doesn't stop the work, so both errors are dropped.
    std::filesystem::permissions(workPath, std::filesystem::status(path, ignored).permissions(), ignored);
}

platform::NewFile replacementOf(const std::string& path, const std::string& workPath) {
    return platform::patiently([&] { return platform::NewFile::twinOf(workPath, path); });
}

/// Writes cells into fields of a row, and leaves the others as they are.
void writeCells(TableObject& table, int row, std::span<const int> fields, std::span<const Cell> cells) {
    // The marks of the row written before are cleared first, so that just the fields given here
    // count as changed.
    for (FieldRecord& field : table.fields()) field.changed = false;
    for (std::size_t index = 0; index < cells.size(); ++index) {
        FieldRecord& field = table.fields()[fields[index] - 1];
        storeCell(field, cells[index], table.exchangeCharset());
        field.changed = true;
    }
    rewriteRow(table, row, true, nullptr);
}

// Lets pass what is no finite number, such as a text cell, and throws for one that doesn't fit,
// naming column and row: 40000 for a Smallint is refused, -1e40 is let through.
void requireRoom(const TbxlFieldInfo& column, const Cell& cell, int row) {
    // Numbers as low as that only say that there is none, and become the lowest of the column.
    constexpr double lowestMeant = -1e36;
    const std::optional<TableValue> value = numberIn(cell);
    const std::optional<double> number = value ? ValueToDouble(*value) : std::nullopt;
    if (!number || !std::isfinite(*number) || *number < lowestMeant || hasRoomFor(column, *number)) return;
    throw TableError(error::integerOutOfRange, std::string(platform::fieldText(column.name)) + ", row " +
                                                   std::to_string(row) + ": " + platform::formatExact(*number));
}

}  // namespace

bool hasRoomFor(const TbxlFieldInfo& column, double number) {
    // Judged after rounding: for a Smallint 32767.4 becomes 32767 and fits, while 32767.5 becomes
    // 32768 and doesn't.
    const double whole = std::round(number);
    const auto isWithin = [whole](auto limits) {
        return whole >= double(limits.min()) && whole <= double(limits.max());
    };
    switch (fieldTypeOf(column)) {
        case FieldType::Smallint: return isWithin(std::numeric_limits<std::int16_t>());
        case FieldType::Integer: return isWithin(std::numeric_limits<std::int32_t>());
        case FieldType::LargeInt: return isWithin(std::numeric_limits<std::int64_t>());
        // The minus sign takes a place as well: with a width of 5, 12345 fits and -12345 doesn't.
        case FieldType::Decimal: return platform::formatFixed(whole, 0).size() <= column.width;
        default: return true;
    }
}

ColumnUpdate::ColumnUpdate(const std::string& path, const Choice& fieldsOf) : table_(Table::open(path, updateMode)) {
    // Must come before the fields are chosen, because it closes the table and opens it again. A
    // database gets no claim.
    if (!isInDatabase()) claim();
    fields_ = fieldsOf(table_);
    const int fieldCount = table_.fieldCount();
    const auto exists = [fieldCount](int field) { return field >= 1 && field <= fieldCount; };
    // Field numbers count from 1. One outside the table ends the construction before anything is
    // copied.
    require(std::ranges::all_of(fields_, exists), error::badArgument, table_.path());
    const std::vector<TbxlFieldInfo> columns = table_.fields();
    // Kept in the order of fields_, so that the cell, the field and the column of one index belong
    // together.
    for (const int field : fields_) columns_.push_back(columns[field - 1]);
    naming(table_.path(), [this] { makeCopy(); });
}

ColumnUpdate::ColumnUpdate(ColumnUpdate&&) noexcept = default;

ColumnUpdate::~ColumnUpdate() = default;

void ColumnUpdate::makeCopy() {
    const TableObject& table = tableOf(table_.handle());
    // Follows a link to the real file, so that the work files lie in its folder and the link
    // itself isn't replaced later.
    rowsPath_ = behindLink(table.dataPath);
    throwing([this] { work_ = std::make_unique<WorkName>(platform::folderOf(rowsPath_)); });
    if (isInDatabase()) {
        // The row number goes first, so the chosen columns stand one place further on: the first
        // of them is field 2. writeToDatabase() counts on this.
        TableLayout layout{{makeFieldInfo("Row", FieldType::Integer)}};
        layout.fields.insert(layout.fields.end(), columns_.begin(), columns_.end());
        if (table.data.textsInOwnCharset) layout.charset = table_.charset();
        copy_ = Table::create(work_->tabPath(), layout);
    } else {
        throwing([this] { copyRows(); });
        copy_ = Table::open(work_->tabPath(), updateMode);
        // Writes may be held back because nobody else reads the copy; replaceRows() closes it
        // before its files are used.
        tableOf(copy_->handle()).data.changesMayWait = true;
        if (table.data.textsInOwnCharset) copy_->useOwnCharset();
    }
}

bool ColumnUpdate::isInDatabase() const {
    return tableOf(table_.handle()).data.type == TableDataType::Access;
}

/// Whoever has the claim may be waiting for us to close the table. It was opened before since that writes a definition
/// anew that no longer fits its data, which nobody can do beside the claim.
void ColumnUpdate::claim() {
    const std::string path = table_.path();
    // A table that can't be written goes on without a claim, and isn't closed and opened again.
    if (!table_.isWritable() || platform::isReadOnly(path)) return;
    // Between closing and claiming another program may change the columns, so they are compared by
    // name afterwards.
    const std::vector<TbxlFieldInfo> before = table_.fields();
    table_.close();
    throwing([&] { claim_.emplace(claimTable(path)); });
    table_ = Table::open(path, updateMode);
    // Callers know columns by their numbers.
    const auto nameOf = [](const TbxlFieldInfo& field) { return platform::fieldText(field.name); };
    const std::vector<TbxlFieldInfo> now = table_.fields();
    // Columns added at the end do no harm: Name, Id against Name, Id, X passes. A renamed, moved
    // or removed one stops the comparison before the end of the old list and throws.
    const auto changed = std::ranges::mismatch(before, now, {}, nameOf, nameOf).in1;
    if (changed != before.end()) throw TableError(error::changedMeanwhile, path);
}

/// The copy has no objects, and the indexes only when a column has one: nothing else can change.
void ColumnUpdate::copyRows() {
    const TableObject& table = changeableTableOf(table_.handle());
    const std::string tabPath = work_->tabPath();
    TableDefinition definition = table.definition;
    // Without this the copied definition could still lead to the table's own rows, and not to a
    // file under the work name.
    definition.dataFile.clear();
    // Taken before copying, so that a change made while the copy runs also shows when
    // replaceRows() compares.
    copied_ = platform::FileStamp::of(rowsPath_);
    copyForWork(rowsPath_, dataPathOf(definition, tabPath));
    // The code page file goes along, or the copy could read its texts in another character set
    // than the table does.
    const std::string page = platform::resolvePath(platform::replaceExtension(table.dataPath, ".cpg"));
    if (platform::fileExists(page)) copyForWork(page, platform::replaceExtension(tabPath, ".cpg"));

    isIndexed_ = std::ranges::any_of(
        fields_, [&definition](int field) { return definition.fields[field - 1].link.has_value(); });
    if (isIndexed_) {
        copyForWork(BuildFilePath(table.path(), FileKind::Ind), BuildFilePath(tabPath, FileKind::Ind));
    } else {
        // The copy gets no index file in this case, so its fields must not refer to indexes. Those
        // of the table stay valid, since no indexed column changes.
        for (FieldRecord& field : definition.fields) field.link.reset();
    }
    WriteTableDefinition(definition, tabPath);
    // The definition is marked with the time of the copied data, so that opening the copy doesn't
    // take it for outdated.
    if (definition.data.type != TableDataType::Native)
        markDefinitionCurrent(tabPath, lastDataChange(dataPathOf(definition, tabPath)));
}

void ColumnUpdate::setValues(int row, std::span<const Cell> cells) {
    const auto set = [&] {
        require(cells.size() == fields_.size(), error::badArgument);
        // Checks the whole row before storing any of it, so a number without room leaves the row
        // as it was.
        for (std::size_t index = 0; index < cells.size(); ++index) requireRoom(columns_[index], cells[index], row);
        TableObject& table = changeableTableOf(copy_->handle());
        if (isInDatabase()) {
            // Row 7 with two cells is stored as 7, first, second. Each call adds a record here,
            // while for a table in files it rewrites the record of that number.
            std::vector<Cell> numbered{row};
            numbered.insert(numbered.end(), cells.begin(), cells.end());
            fillFromCells(table, numbered);
            appendRow(table, nullptr);
        } else {
            requireRecord(table, row);
            writeCells(table, row, fields_, cells);
        }
    };
    // The path is that of the table, since the name of the copy would mean nothing to the caller.
    naming(tableOf(table_.handle()).path(), [&] { throwing(set); });
}

void ColumnUpdate::finish() {
    isInDatabase() ? writeToDatabase() : replaceRows();
}

void ColumnUpdate::replaceRows() {
    const TableObject& table = tableOf(table_.handle());
    // What is needed later is copied out now, because both tables are closed below and the
    // reference is then of no use.
    const std::string tabPath = table.path();
    const bool isNative = table.definition.data.type == TableDataType::Native;
    const std::string newRows = tableOf(copy_->handle()).dataPath;
    // Closing writes out the changes that were allowed to wait, so it has to come before the files
    // are put in place.
    naming(tabPath, [this] { copy_->close(); });
    table_.close();

    // Moved into locals, so claim and work files go at the end of this function whether it
    // succeeds or throws. The claim is declared first and so released last, after the work files
    // are gone.
    const std::optional<platform::NewFile> claim = std::exchange(claim_, std::nullopt);
    const std::unique_ptr<WorkName> work = std::move(work_);
    const auto replace = [&] {
        platform::FileSet files;
        // Index and rows go into one set and are committed together, as keys and values have to
        // match.
        if (isIndexed_) {
            files.add(replacementOf(behindLink(BuildFilePath(tabPath, FileKind::Ind)),
                                    BuildFilePath(work->tabPath(), FileKind::Ind)));
        }
        files.add(replacementOf(rowsPath_, newRows));
        // Ties the replacement to the stamp taken before copying, so that rows written by another
        // program since then aren't overwritten unnoticed.
        files.expect(rowsPath_, copied_);
        files.commit();
        if (!isNative) markDefinitionCurrent(tabPath, lastDataChange(rowsPath_));
    };
    naming(tabPath, [&] { throwing(replace); });
}

void ColumnUpdate::writeToDatabase() {
    // Copied, since the handler below needs it after the table has been closed.
    const std::string tabPath = table_.path();
    TableObject& table = tableOf(table_.handle());
    TableObject& values = tableOf(copy_->handle());
    try {
        throwing([&] {
            // All rows are written as one change, so a failure at a later row takes back the
            // earlier ones too.
            table.data.driver->together([&] {
                std::vector<Cell> cells;
                for (int number = 1; number <= values.data.rowCount; ++number) {
                    requireRecord(values, number);
                    // Field 1 holds the record number in the database, which need not be the
                    // number of the row in the copy.
                    const int row = static_cast<int>(copy_->value(1).integer);
                    // Another program may have deleted the record since.
                    if (!readRecord(table, row)) continue;
                    cells.clear();
                    // For two chosen columns these are fields 2 and 3, in the order of fields_ as
                    // writeCells() expects. The other fields keep what readRecord() has just
                    // loaded.
                    for (int field = 2; field <= std::ssize(fields_) + 1; ++field) cells.push_back(copy_->cell(field));
                    writeCells(table, row, fields_, cells);
                }
            });
        });
    } catch (const TableError&) {
        // The indexes have keys of values that were taken back. Without the file they are built anew.
        attempt([&] { CloseTable(std::move(slotOf(table_.handle()))); });
        platform::removeFile(BuildFilePath(tabPath, FileKind::Ind));
        throw;
    }
    table_.close();
}

}  // namespace tabrix
