#include "tables/records/table_data.h"

#include <utility>

#include "platform/path.h"
#include "platform/system.h"
#include "tables/errors/cleanup.h"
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

/// Runs `work` on data that has its driver and its claim on the file. After a failure it has neither.
template <class Work>
void prepare(TableData& data, std::string_view path, int errorId, Work work) {
    data.rowCount = 0;
    data.currentRow = 0;
    if (std::holds_alternative<std::monostate>(data.options)) data.options = InitTypeOptions(data.type);
    data.driver = MakeTableDriver(data);
    require(data.driver != nullptr, errorId, platform::fileNameOf(path));
    try {
        // A database holds many tables, which may all be open at once.
        if (hasDataFile(data.type) && !path.empty())
            data.file = data.type == TableDataType::Access ? RegisterFileNoCheck(path) : RegisterFile(path);
        work();
    } catch (...) {
        data.driver.reset();
        data.file = {};
        throw;
    }
}

bool canReach(TableData& data, std::int32_t row) {
    if (data.accessCount == 0 || row < 1) return false;
    if (row >= data.rowCount) data.driver->countBeyond(row);
    return row <= data.rowCount;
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
    attempt([&] { CloseTableData(*this); });
}

void requireCreatable(TableDataType type, const FieldList& fields) {
    TableData trial;
    trial.type = type;
    prepare(trial, {}, error::dataNotCreated, [&] { trial.driver->requireCreatable(fields); });
}

void CreateTableData(TableData& data, std::string_view path, FieldList& fields) {
    makeNamesUnique(fields, CurrentCharset());
    prepare(data, path, error::dataNotCreated, [&] {
        data.driver->requireCreatable(fields);
        bool isBegun = path.empty() && hasDataFile(data.type);
        if (isBegun) {
            data.file = RegisterTempFile(platform::tempFolder());
            data.deleteOnClose = true;
        }
        try {
            data.driver->create(fields);
            isBegun = true;
            data.driver->open(fields);
        } catch (...) {
            if (isBegun && data.type != TableDataType::Access) DeleteFileById(data.file);
            throw;
        }
        resetValues(fields);
    });
}

void OpenTableData(TableData& data, std::string_view path, FieldList& fields) {
    resetValues(fields);
    prepare(data, path, error::dataAccessFailed, [&] { data.driver->open(fields); });
}

void DescribeTableData(TableData& data, std::string_view path, FieldList& fields) {
    prepare(data, path, error::dataAccessFailed, [&] { data.driver->describe(fields); });
    makeNamesUnique(fields, data.textsInOwnCharset ? DataCharset(data.options) : CurrentCharset());
    resetValues(fields);
}

void CloseTableData(TableData& data) {
    data.accessCount = std::min(data.accessCount, 1);
    const auto letGo = [&] {
        data.driver.reset();
        data.link.reset();
        data.describedCompanion.reset();
        if (data.deleteOnClose || data.type == TableDataType::Transient) DeleteFileById(data.file);
        data.file = {};
    };
    takeAll([&] { EndDataAccess(data); }, letGo);
}

void BeginDataAccess(TableData& data, AccessMode mode) {
    if (data.accessCount == 0) {
        if (!data.driver || mode == AccessMode::Create) data.file.refuse(error::dataAccessFailed);
        data.driver->begin(mode);
        try {
            beginLinkedAccess(data);
        } catch (...) {
            attempt([&] { data.driver->end(); });
            throw;
        }
    }
    ++data.accessCount;
}

void EndDataAccess(TableData& data) {
    if (data.accessCount == 0 || --data.accessCount > 0) return;
    endLinkedAccess(data);
    data.driver->end();
}

RowRead ReadDataRecord(TableData& data, FieldList& fields, std::int32_t row) {
    if (!canReach(data, row)) return RowRead::Failed;
    try {
        const RowRead outcome = ReadLinkedRecord(data, row, fields) ? RowRead::Read : data.driver->read(row, fields);
        if (outcome == RowRead::Read) data.currentRow = row;
        return outcome;
    } catch (const TableError& failure) {
        if (failure.id() != error::dataAccessFailed) throw;
        const std::string& path = data.tabPath.empty() ? data.file.path() : data.tabPath;
        throw TableError(error::rowUnreadable, "row " + std::to_string(row) + " of " + path, failure.cause());
    }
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

void InsertDataRecord(TableData& data, const FieldList& fields) {
    if (data.accessCount == 0) data.file.refuse(error::rowNotWritten);
    data.driver->insert(fields);
    data.currentRow = ++data.rowCount;
    ++data.changeCount;
}

void UpdateDataRecord(TableData& data, const FieldList& fields, std::int32_t row) {
    if (!canReach(data, row)) data.file.refuse(error::rowNotWritten);
    data.driver->update(row, fields);
    updateLinkedRecord(data, row, fields);
    data.currentRow = row;
    ++data.changeCount;
}

void CommitDataRecords(TableData& data) {
    if (data.accessCount > 0) data.driver->commit();
}

bool DataHasMemoFields(TableData& data) {
    return data.driver && data.driver->hasMemoFields();
}

DataAccess::~DataAccess() {
    attempt([&] { end(); });
}

void DataAccess::end() {
    if (TableData* data = std::exchange(data_, nullptr)) EndDataAccess(*data);
}

}  // namespace tabrix
