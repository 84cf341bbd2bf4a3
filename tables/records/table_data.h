#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "platform/door.h"
#include "platform/file.h"
#include "tables/files/file_id.h"
#include "tables/text/charset.h"
#include "tables/values/field.h"

// The rows of a table, whatever they are stored in. Data is created or opened once, used between any number of
// `BeginDataAccess` and `EndDataAccess`, and closed once. Rows count from 1 and travel through the fields' values.
// Failures throw `TableError`; the numbers told below are for those whose reason is not known more precisely.

namespace tabrix LU_DOOR {

enum class TableDataType : std::uint8_t {
    None = 0,  ///< Rows are only counted.
    Dbf = 1,
    Wks = 2,
    Ascii = 3,
    Xls = 4,
    Native = 5,
    Bil = 6,
    Access = 8,
    Query = 9,
    Odbc = 10,
    Memory = 11,
    Csv = 12,
    Transient = 13,  ///< Native data that is deleted at its close.
};

/// The options of native, transient and memory data.
struct NativeOptions {
    CharsetId charset = CurrentCharset();
};

struct DbfOptions {
    CharsetId charset = CurrentCharset();
    bool shapeFile = false;  ///< The attributes of a shape file, whose Decimals show a larger width.
};

struct DelimitedOptions {
    CharsetId charset = CurrentCharset();
    char delimiter = '\t';
    bool titles = false;
};

struct WorksheetOptions {
    std::string range{};  ///< Empty for the entire worksheet.
    bool titles = false;
    bool interactive = false;
};

struct AccessOptions {
    CharsetId charset = CurrentCharset();
    std::string tableName{};
    std::string password{};
    int version = 0;  ///< 4 stands for "3.0", everything else for "4.0".
    bool denyWrite = false;
};

/// A table on a database server. A connect text can load any library, so no statement or file ever fills these.
struct RemoteOptions {
    std::string connectText{};
    std::string driverName{};  ///< Empty for the default driver.
    std::string owner{};       ///< Empty: the server finds the table by its name alone.
    std::string table{};
    bool cache = true;
    bool mbrSearch = false;
    bool oracleOption = false;
    bool workspaceSet = false;
    std::string workspace{};
    std::string secondWorkspace{};

    /// What the driver has learnt of table and server, for the definition.
    struct Findings {
        bool lacksKey = false;
        bool lacksWritableColumn = false;
        bool oracleServer = false;
        bool hasWorkspaces = false;
    } found{};
};

/// What the Type clause of a definition says.
using TypeOptions = std::variant<std::monostate, NativeOptions, DbfOptions, DelimitedOptions, WorksheetOptions,
                                 AccessOptions, RemoteOptions>;

/// The options that a type has unless its clause says otherwise.
TypeOptions InitTypeOptions(TableDataType type);
/// The set in which the data holds its texts; the current one for options that name none.
CharsetId DataCharset(const TypeOptions& options);
FileKind DataFileKind(TableDataType type);

enum class RowRead : std::uint8_t { Read, Deleted, Failed };

class TableDriver;
struct LinkedCache;

/// A table's rows. Set `type` and `options`, then create, open or describe. Destroying it closes what is still open.
struct TableData {
    TableData();
    TableData(const TableData&) = delete;
    TableData& operator=(const TableData&) = delete;
    ~TableData();

    TableDataType type = TableDataType::None;
    TypeOptions options;
    /// Char values are read and written in `DataCharset(options)` instead of the current set, so that none is lost.
    bool textsInOwnCharset = false;
    /// Nobody else sees the data before its commit, so that changes need not go to the file one by one.
    bool changesMayWait = false;
    bool deleteOnClose = false;
    /// The table's definition file, for data that keeps a file of its own beside it.
    std::string tabPath;

    FileId file;
    /// Set by a description: the version that a definition of this data needs at least.
    int neededVersion = 0;
    /// Set by a description: that file of its own, to be committed with the definition.
    std::optional<platform::NewFile> describedCompanion;
    std::int32_t rowCount = 0;
    std::int32_t currentRow = 0;  ///< The row last read or written.
    /// Grows with every row that is written, for those who keep what they made of the rows.
    std::uint64_t changeCount = 0;
    int accessCount = 0;
    /// Set at the end of an access to a database: another program has written to it meanwhile.
    bool changedElsewhere = false;
    /// Has the last word on the bytes of each new row; for data in records only.
    std::function<void(std::string& record)> finishRecord;
    std::unique_ptr<TableDriver> driver;
    /// A copy of rows that is asked before the driver, or null. It is set between accesses and goes at the close.
    std::unique_ptr<LinkedCache> link;
};

/// Refuses fields for which no data could be created (877, 497), without touching a file.
void requireCreatable(TableDataType type, const FieldList& fields);
/// Makes the data file `path` without rows, replacing an old one; with an empty path a temporary file that is deleted
/// at the close. Names of fields are made valid and unique, widths become those of the columns. After a failure (497)
/// there is no new file.
void CreateTableData(TableData& data, std::string_view path, FieldList& fields);
/// Checks the file against the fields, which take its columns' widths, and counts the rows (386).
void OpenTableData(TableData& data, std::string_view path, FieldList& fields);
/// Fills `fields` from what the file says of itself (386). The data is to be closed afterwards.
void DescribeTableData(TableData& data, std::string_view path, FieldList& fields);
/// Ends an access that is still open and lets go of the file. It does so even when rows can't be written (881).
void CloseTableData(TableData& data);

/// Begins an access to the rows (386). Accesses nest; the outermost decides the mode.
void BeginDataAccess(TableData& data, AccessMode mode);
/// Ends an access, even when rows can't be written (881).
void EndDataAccess(TableData& data);

/// Reads a row into the fields' values (1925). `Failed` stands for a row that doesn't exist.
RowRead ReadDataRecord(TableData& data, FieldList& fields, std::int32_t row);
/// One value of a row (`field` from 0), always in the current character set. The fields stay as they are.
RowRead ReadDataValue(TableData& data, const FieldList& fields, std::int32_t row, std::size_t field, TableValue& value);
/// Whether a numeric field (from 0) of the row last read or written reads as 0 because its cell holds no number: other
/// programs leave it blank, fill it with asterisks or put a text there.
bool LacksNumber(TableData& data, const FieldList& fields, std::size_t field);

// A table that may have indexes is changed through `FieldIndexes`, which calls these. They fail with 881.

/// Appends the fields' values as row `rowCount` + 1. After a failure nothing has changed.
void InsertDataRecord(TableData& data, const FieldList& fields);
/// Rewrites the fields that are marked as changed.
void UpdateDataRecord(TableData& data, const FieldList& fields, std::int32_t row);
/// Puts the appended rows on the disk for good, as the end of the access would.
void CommitDataRecords(TableData& data);

/// Whether the data has columns that the table doesn't show or can't write back exactly.
bool DataHasMemoFields(TableData& data);

/// An access for the length of a scope. Whoever writes calls `end` to learn whether all was written.
class DataAccess {
public:
    DataAccess(TableData& data, AccessMode mode) : data_(&data) { BeginDataAccess(data, mode); }
    DataAccess(const DataAccess&) = delete;
    DataAccess& operator=(const DataAccess&) = delete;
    ~DataAccess();

    void end();

private:
    TableData* data_;
};

}  // namespace tabrix
