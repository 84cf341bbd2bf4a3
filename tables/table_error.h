#pragma once

#include <cstdint>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>

#include "platform/door.h"
#include "platform/file.h"

/// Failures of the table library are thrown as `TableError`, with their message id and their cause. The classes
/// `Table`, `RowWriter`, `ColumnUpdate` and `TableRewrite` hand them to their callers; the operations catch them, and
/// `TbxlGetLastError` gives the id of the last one.
namespace tabrix LU_DOOR {

/// The message ids of failures.
namespace error {
inline constexpr int definitionOutsideTable = 301;
inline constexpr int notANumber = 306;
inline constexpr int noFields = 321;
inline constexpr int badHeader = 329;
inline constexpr int alreadyOpen = 362;
inline constexpr int fileNotOpen = 366;
inline constexpr int noFile = 367;
inline constexpr int tooManyFiles = 368;
inline constexpr int fileExists = 369;
inline constexpr int fileNotFound = 370;
inline constexpr int fileNotOpened = 371;
inline constexpr int alreadyDefined = 381;
inline constexpr int includeWithoutName = 383;
inline constexpr int unclosedString = 385;
inline constexpr int dataAccessFailed = 386;
inline constexpr int indexNotAdded = 387;
inline constexpr int indexFileNotOpened = 388;
inline constexpr int indexNotCreated = 389;
inline constexpr int indexedOtherwise = 390;
inline constexpr int joinsNotChained = 401;
inline constexpr int unknownColumn = 414;
inline constexpr int fileInUse = 420;
inline constexpr int objectNotInserted = 428;
inline constexpr int fileClaimed = 432;
inline constexpr int numberOutOfRange = 465;
inline constexpr int integerOutOfRange = 471;
inline constexpr int fatalFailure = 479;
inline constexpr int dataNotCreated = 497;
inline constexpr int newerVersion = 503;
inline constexpr int dataFileUnusable = 505;
inline constexpr int typeNotIndexable = 508;
inline constexpr int notAWorkbook = 521;
inline constexpr int notALotusSheet = 522;
inline constexpr int worksheetNotOpened = 523;
inline constexpr int unknownRange = 528;
inline constexpr int rangeTooWide = 529;
inline constexpr int rangeHasOtherColumns = 530;
inline constexpr int listTooLong = 575;
inline constexpr int rangeOverSheets = 584;
inline constexpr int tooManyCellFormats = 585;
inline constexpr int statementNotAllowed = 599;
inline constexpr int unknownDataType = 610;
inline constexpr int syntax = 615;
inline constexpr int outOfMemory = 632;
inline constexpr int badArgument = 644;
inline constexpr int reservedColumnName = 675;
inline constexpr int nameInColumnNumber = 676;
inline constexpr int badColumnNumber = 677;
inline constexpr int badName = 689;
inline constexpr int notAText = 694;
inline constexpr int noTypeName = 714;
inline constexpr int unknownColumnType = 721;
inline constexpr int emptyRange = 732;
inline constexpr int definitionNotWritten = 754;
inline constexpr int dataNotDescribed = 755;
inline constexpr int notAPen = 804;
inline constexpr int notABrush = 805;
inline constexpr int notASymbol = 806;
inline constexpr int notAFont = 807;
inline constexpr int cursorAccessFailed = 824;
inline constexpr int fileReadOnly = 825;
inline constexpr int keywordExpected = 851;
inline constexpr int notConvertible = 854;
inline constexpr int notRenamed = 859;
inline constexpr int notDeleted = 864;
inline constexpr int noIndex = 873;
inline constexpr int worksheetProtected = 876;
inline constexpr int tooManyFields = 877;
inline constexpr int rowNotWritten = 881;
inline constexpr int tableReadOnly = 891;
inline constexpr int emptyFileName = 905;
inline constexpr int serverFailure = 958;
inline constexpr int noResultColumns = 959;
inline constexpr int unsupportedColumnType = 960;
inline constexpr int unknownConnection = 961;
inline constexpr int unknownStatement = 962;
inline constexpr int fileModeConflict = 964;
inline constexpr int expressionTooLong = 965;
inline constexpr int indexDamaged = 972;
inline constexpr int fileNotCopied = 1240;
inline constexpr int defineWithoutName = 1269;
inline constexpr int unknownCharset = 1283;
inline constexpr int badReplacement = 1296;
inline constexpr int fileNameTooLong = 1299;
inline constexpr int databaseFailure = 1342;
inline constexpr int recordNotWritten = 1351;
inline constexpr int serverDriverNotLoaded = 1560;
inline constexpr int serverDriverIncomplete = 1561;
inline constexpr int noRemoteTable = 1579;
inline constexpr int spatialRemoteTable = 1585;
inline constexpr int noObjectStore = 1920;
inline constexpr int rasterTable = 1921;
inline constexpr int viewTable = 1922;
inline constexpr int plainTable = 1923;
inline constexpr int tablesOpen = 1924;
inline constexpr int rowUnreadable = 1925;
inline constexpr int compressedPoints = 1926;
inline constexpr int badMetadataKey = 1928;
inline constexpr int notStarted = 1929;
inline constexpr int startRefused = 1930;
inline constexpr int dataNewerThanDefinition = 1931;
inline constexpr int notATable = 1934;
inline constexpr int queryTable = 1937;
inline constexpr int changedMeanwhile = 1938;
inline constexpr int systemsApart = 1939;
inline constexpr int emptyText = 1940;
inline constexpr int noPlainText = 1941;
inline constexpr int noTables = 1942;
inline constexpr int badMetadataText = 1999;
}  // namespace error

/// The id under which a failure of a file is reported.
int errorIdOf(const platform::FileError& failure);

/// What was wrong with a file, and with which.
struct FileCause {
    platform::FileFailure failure = platform::FileFailure::Other;
    std::string path;

    static FileCause of(const platform::FileError& error) { return {error.cause(), error.path()}; }
};

/// A failure with its message id.
class TableError : public std::runtime_error {
public:
    /// `subject` names the file, row or value that the failure speaks of.
    explicit TableError(int id, std::string_view subject = {}, std::optional<FileCause> cause = {});
    /// `detail` says more of it, such as what was wanted in its place.
    TableError(int id, std::string_view subject, std::string_view detail);
    /// The failure of a file as it is.
    explicit TableError(const platform::FileError& failure);

    int id() const { return id_; }
    const std::string& subject() const { return subject_; }
    const std::string& detail() const { return detail_; }
    /// The failure of a file that is behind it, as far as one is known.
    const std::optional<FileCause>& cause() const { return cause_; }
    std::optional<platform::FileFailure> fileFailure() const {
        return cause_ ? std::optional(cause_->failure) : std::nullopt;
    }

    /// The system's status code for a failure of the table library, with the id in bits 12 to 25.
    std::uint32_t status() const { return (static_cast<std::uint32_t>(id_) << 12) | 0x20000191U; }

private:
    int id_;
    std::string subject_;
    std::string detail_;
    std::optional<FileCause> cause_;
};

/// Throws a `TableError` unless `succeeded`.
inline void require(bool succeeded, int id, std::string_view subject = {}) {
    if (!succeeded) throw TableError(id, subject);
}

}  // namespace tabrix
