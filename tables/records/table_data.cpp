#include "tables/records/table_data.h"

#include <utility>

#include "platform/path.h"
#include "platform/system.h"
#include "tables/errors/error_list.h"
#include "tables/records/linked_cache.h"
#include "tables/records/table_driver.h"
#include "tables/syntax/identifiers.h"
#include "tables/table_error.h"

namespace tabrix {
namespace {

void makeNamesUnique(FieldList& fields, CharsetId charset) {
    std::vector<std::string> used;
    for (FieldRecord& field : fields) field.name = MakeUniqueColumnName(field.name, used, charset);
}

void resetValues(FieldList& fields) {
    for (FieldRecord& field : fields) field.value = {.kind = field.type};
}

bool hasDataFile(TableDataType type) {
    return type == TableDataType::Transient || DataFileKind(type) != FileKind::None;
}

/// Gives the data its driver and its claim on the file.
bool prepare(TableData& data, std::string_view path) {
    data.rowCount = 0;
    data.currentRow = 0;
    if (std::holds_alternative<std::monostate>(data.options)) data.options = InitTypeOptions(data.type);
    data.driver = MakeTableDriver(data);
    if (!data.driver || !hasDataFile(data.type) || path.empty()) return data.driver != nullptr;
    // A database holds many tables, which may all be open at once.
    data.file = data.type == TableDataType::Access ? RegisterFileNoCheck(path) : RegisterFile(path);
    return static_cast<bool>(data.file);
}

/// Undoes `prepare` and reports the failure.
bool abandon(TableData& data, int errorId, std::string_view path) {
    data.driver.reset();
    pushErrorUnlessListed(errorId, platform::fileNameOf(path), data.file.cause());
    data.file = {};
    return false;
}

bool isWritten(bool written, const TableData& data) {
    if (!written) pushErrorUnlessListed(error::rowNotWritten, data.file.name(), data.file.cause());
    return written;
}

bool beginOutermostAccess(TableData& data, AccessMode mode) {
    if (!data.driver || !data.driver->begin(mode)) return false;
    if (beginLinkedAccess(data)) return true;
    data.driver->end();
    return false;
}

bool canReach(TableData& data, std::int32_t row) {
    if (data.accessCount == 0 || row < 1) return false;
    return (row < data.rowCount || data.driver->countBeyond(row)) && row <= data.rowCount;
}

}  // namespace

TypeOptions InitTypeOptions(TableDataType type) {
    switch (type) {
        case TableDataType::Native:
        case TableDataType::Transient:
        case TableDataType::Memory: return NativeOptions{};
        case TableDataType::Dbf: return DbfOptions{};
        case TableDataType::Ascii: return DelimitedOptions{};
        case TableDataType::Csv: return DelimitedOptions{.delimiter = ','};
        case TableDataType::Wks:
        case TableDataType::Xls: return WorksheetOptions{};
        case TableDataType::Access: return AccessOptions{};
        case TableDataType::Odbc: return RemoteOptions{};
        default: return {};
    }
}

CharsetId DataCharset(const TypeOptions& options) {
    const auto charsetOf = [](const auto& chosen) {
        if constexpr (requires { chosen.charset; }) {
            return chosen.charset;
        } else {
            return CurrentCharset();
        }
    };
    return std::visit(charsetOf, options);
}

FileKind DataFileKind(TableDataType type) {
    switch (type) {
        case TableDataType::Dbf: return FileKind::Dbf;
        case TableDataType::Wks: return FileKind::Wks;
        case TableDataType::Ascii: return FileKind::Txt;
        case TableDataType::Xls: return FileKind::Xls;
        case TableDataType::Native: return FileKind::Dat;
        case TableDataType::Bil: return FileKind::Bil;
        case TableDataType::Access: return FileKind::Mdb;
        case TableDataType::Query: return FileKind::Qry;
        case TableDataType::Csv: return FileKind::Csv;
        default: return FileKind::None;
    }
}

TableData::TableData() = default;

TableData::~TableData() {
    CloseTableData(*this);
}

bool CanCreateTableData(TableDataType type, const FieldList& fields) {
    TableData trial;
    trial.type = type;
    if (prepare(trial, {}) && trial.driver->canCreate(fields)) return true;
    return abandon(trial, error::dataNotCreated, {});
}

bool CreateTableData(TableData& data, std::string_view path, FieldList& fields) {
    makeNamesUnique(fields, CurrentCharset());
    if (!prepare(data, path) || !data.driver->canCreate(fields)) return abandon(data, error::dataNotCreated, path);
    const bool temporary = path.empty() && hasDataFile(data.type);
    if (temporary) {
        data.file = RegisterTempFile(platform::tempFolder());
        data.deleteOnClose = true;
    }
    const bool created = data.driver->create(fields);
    if (created && data.driver->open(fields)) {
        resetValues(fields);
        return true;
    }
    if (data.file && (created || temporary) && data.type != TableDataType::Access) DeleteFileById(data.file);
    return abandon(data, error::dataNotCreated, path);
}

bool OpenTableData(TableData& data, std::string_view path, FieldList& fields) {
    resetValues(fields);
    return (prepare(data, path) && data.driver->open(fields)) || abandon(data, error::dataAccessFailed, path);
}

bool DescribeTableData(TableData& data, std::string_view path, FieldList& fields) {
    if (!prepare(data, path) || !data.driver->describe(fields)) return abandon(data, error::dataAccessFailed, path);
    makeNamesUnique(fields, data.textsInOwnCharset ? DataCharset(data.options) : CurrentCharset());
    resetValues(fields);
    return true;
}

bool CloseTableData(TableData& data) {
    data.accessCount = std::min(data.accessCount, 1);
    const bool written = EndDataAccess(data);
    data.driver.reset();
    data.link.reset();
    data.describedCompanion.reset();
    if (data.file && (data.deleteOnClose || data.type == TableDataType::Transient)) DeleteFileById(data.file);
    data.file = {};
    return written;
}

bool BeginDataAccess(TableData& data, AccessMode mode) {
    if (data.accessCount == 0 && !beginOutermostAccess(data, mode)) {
        pushErrorUnlessListed(error::dataAccessFailed, data.file.name(), data.file.cause());
        return false;
    }
    ++data.accessCount;
    return true;
}

bool EndDataAccess(TableData& data) {
    if (data.accessCount == 0 || --data.accessCount > 0) return true;
    const bool written = data.driver->end();
    endLinkedAccess(data);
    return isWritten(written, data);
}

RowRead ReadDataRecord(TableData& data, FieldList& fields, std::int32_t row) {
    if (!canReach(data, row)) return RowRead::Failed;
    const RowRead outcome = ReadLinkedRecord(data, row, fields) ? RowRead::Read : data.driver->read(row, fields);
    if (outcome == RowRead::Read) data.currentRow = row;
    return outcome;
}

RowRead ReadDataValue(TableData& data, const FieldList& fields, std::int32_t row, std::size_t field,
                      TableValue& value) {
    if (!canReach(data, row)) return RowRead::Failed;
    if (readLinkedValue(data, row, fields, field, value)) return RowRead::Read;
    return data.driver->readValue(row, fields, field, value);
}

bool LacksNumber(TableData& data, const FieldList& fields, std::size_t field) {
    return IsNumericKind(fields.at(field).type) && canReach(data, data.currentRow) &&
           data.driver->lacksNumber(data.currentRow, fields, field);
}

bool InsertDataRecord(TableData& data, const FieldList& fields) {
    if (!isWritten(data.accessCount > 0 && data.driver->insert(fields), data)) return false;
    data.currentRow = ++data.rowCount;
    ++data.changeCount;
    return true;
}

bool UpdateDataRecord(TableData& data, const FieldList& fields, std::int32_t row) {
    if (!isWritten(canReach(data, row) && data.driver->update(row, fields), data)) return false;
    updateLinkedRecord(data, row, fields);
    data.currentRow = row;
    ++data.changeCount;
    return true;
}

bool CommitDataRecords(TableData& data) {
    return data.accessCount == 0 || isWritten(data.driver->commit(), data);
}

bool DataHasMemoFields(TableData& data) {
    return data.driver && data.driver->hasMemoFields();
}

bool DataAccess::end() {
    TableData* data = std::exchange(data_, nullptr);
    return data == nullptr || EndDataAccess(*data);
}

}  // namespace tabrix
