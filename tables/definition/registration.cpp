#include "tables/definition/registration.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdlib>

#include "platform/file_clock.h"
#include "platform/file_stamp.h"
#include "platform/path.h"
#include "tables/definition/file_fields.h"
#include "tables/definition/left_files.h"
#include "tables/errors/cleanup.h"
#include "tables/files/table_names.h"
#include "tables/records/dbf_letters.h"
#include "tables/records/field_indexes.h"

namespace tabrix {
namespace {

constexpr int accessVersion = 410;

bool canRegister(TableDataType type) {
    using enum TableDataType;
    return type == Dbf || type == Wks || type == Ascii || type == Xls || type == Access || type == Csv;
}

void rebuildIndexes(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    FieldList fields = definition.fields;
    if (std::ranges::none_of(fields, [](const FieldRecord& field) { return field.link.has_value(); })) return;

    TableData data;
    data.type = definition.data.type;
    data.options = definition.data.options;
    data.tabPath = tabPath;
    OpenTableData(data, dataPath, fields);
    // Of a database only an update keeps off another program that would add rows meanwhile.
    const bool isDatabase = data.type == TableDataType::Access;
    const DataAccess access(data, isDatabase ? AccessMode::Update : AccessMode::Read);
    FieldIndexes indexes(tabPath, data, fields);
    const bool rebuilt = indexes.open(AccessMode::Update, true) == FieldIndexes::Opened::AsDefined;
    indexes.close();
    require(rebuilt, error::indexNotCreated, tabPath);
}

/// A definition with a password that somebody has put into it, which is never written.
bool hasPassword(const TableDefinition& definition) {
    const auto* database = std::get_if<AccessOptions>(&definition.data.options);
    return database && !database->password.empty();
}

void writeWithTime(const TableDefinition& definition, const std::string& tabPath, std::int64_t time) {
    platform::NewFile file = newDefinitionFile(definition, tabPath, platform::Naming::Resolved);
    file.complete();
    markDefinitionCurrent(file.workPath(), time);
    file.commit();
}

/// Whether data that was changed last at that time can't be another without having another time. While somebody goes on
/// writing it, each opening looks at it anew.
bool isSettled(const std::string& dataPath, std::int64_t dataTime) {
    return lastDataChange(dataPath) == dataTime &&
           std::abs(platform::fileClock() - dataTime) > platform::fileClockMargin;
}

}  // namespace

void RegisterTableFile(const std::string& tabPath, const std::string& givenDataPath, const TypeClause& clause) {
    require(canRegister(clause.type), error::badArgument, givenDataPath);
    const std::string dataPath =
        clause.isShapeFile() ? NormalisePath(ChangeExtensionByKind(givenDataPath, FileKind::Dbf)) : givenDataPath;
    require(isRegularFile(dataPath), error::fileNotFound, dataPath);
    require(!platform::isSameFile(tabPath, dataPath), error::badArgument, tabPath);
    requireNameForNewTable(tabPath, dataPath);

    TableDefinition definition;
    definition.data = clause;
    definition.charset = DataCharset(clause.options);
    definition.metadata = MetadataTree(definition.charset);
    if (clause.type == TableDataType::Access) definition.versions = TableVersions::all(accessVersion);
    // The current set is what a statement means that names none.
    auto* dbase = std::get_if<DbfOptions>(&definition.data.options);
    if (dbase && dbase->charset == CurrentCharset()) dbase->charset = charsetOfDbf(dataPath).value_or(dbase->charset);
    TableData data;
    data.tabPath = tabPath;
    const std::int64_t dataTime = lastDataChange(dataPath);
    describeFields(definition, data, dataPath);
    if (clause.type == TableDataType::Csv) definition.data.type = TableDataType::Ascii;
    definition.fileLayout = describedLayout(definition, dataPath);
    // The definition is written behind a link, and names the data that is there.
    setDataPath(definition, behindLink(tabPath), isLink(tabPath) ? behindLink(dataPath) : dataPath);

    std::vector outdated{BuildFilePath(tabPath, FileKind::Ind)};
    if (clause.isShapeFile()) {
        outdated.push_back(BuildFilePath(tabPath, FileKind::Map));
        outdated.push_back(BuildFilePath(tabPath, FileKind::Id));
    }
    requireNoStranger(tabPath, tabPath);
    for (const std::string& file : outdated) requireNoStranger(file, tabPath);
    WriteTableDefinition(definition, tabPath, outdated, std::move(data.describedCompanion));
    markDefinitionCurrent(tabPath, dataTime);
}

bool isInUseForRegistration(const std::string& tabPath, const std::string& dataPath, TableDataType type) {
    return IsFileRegistered(tabPath) || (type != TableDataType::Access && IsFileRegistered(dataPath));
}

bool isDefinitionStale(const TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    if (!canRegister(definition.data.type)) return false;
    if (hasOlderTypes(definition)) return true;
    // What takes the place of a file may well be older than that: a backup, or something unpacked.
    return lastDataChange(dataPath) != platform::FileStamp::of(tabPath).changed;
}

void nameOwnData(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath) {
    const bool namesIt = dataPath == namedDataPath(definition, tabPath);
    if (namesIt || isLink(tabPath) || !canRegister(definition.data.type) || hasPassword(definition)) return;
    setDataPath(definition, tabPath, dataPath);
    attempt([&] { writeWithTime(definition, tabPath, platform::FileStamp::of(tabPath).changed); });
}

bool RefreshStaleDefinition(TableDefinition& definition, const std::string& tabPath, const std::string& dataPath,
                            std::int64_t dataTime) {
    const auto tabStamp = platform::FileStamp::of(tabPath);
    const bool isNewer = dataTime > tabStamp.changed;
    const FieldList former = definition.fields;
    TableDefinition followed = definition;
    bool changed = false;
    try {
        changed = followFile(followed, dataPath, isNewer);
        if (changed) definition = std::move(followed);
    } catch (const TableError& failure) {
        // A definition may name some of the columns of a text that has more than a table can have.
        if (failure.id() != error::tooManyFields) throw;
    }
    // The indexes come first: once the definition has the time of the data, they are trusted. So are those of an older
    // definition whose types stay.
    const bool areKept =
        dataTime == tabStamp.changed && std::ranges::equal(former, definition.fields, {}, columnOf, columnOf);
    const bool indexed = areKept || attempt([&] { rebuildIndexes(definition, tabPath, dataPath); });
    // A look at many rows takes its time, and what somebody has written into the definition meanwhile stays.
    require(platform::FileStamp::of(tabPath) == tabStamp, error::changedMeanwhile, tabPath);
    if (changed && !indexed) platform::removeFile(BuildFilePath(tabPath, FileKind::Ind));
    const bool knowsData = indexed && isSettled(dataPath, dataTime);
    if (!changed && knowsData) markDefinitionCurrent(tabPath, dataTime);
    // One that is written gets its time with it: that of the moment may be the data's by chance.
    if (changed && !hasPassword(definition))
        attempt([&] { writeWithTime(definition, tabPath, knowsData ? dataTime : dataTime - 1); });
    return indexed;
}

std::int64_t lastDataChange(const std::string& dataPath) {
    // SQLite may keep the latest changes of a database in a second file, and makes an empty one for each reader.
    const std::int64_t changed = platform::FileStamp::of(dataPath).changed;
    const platform::FileStamp latest = platform::FileStamp::of(dataPath + "-wal");
    return latest.size > 0 ? std::max(changed, latest.changed) : changed;
}

void markDefinitionCurrent(const std::string& tabPath, std::int64_t dataTime) {
    constexpr std::int64_t second = 1'000'000'000;
    if (dataTime == platform::FileStamp::of(tabPath).changed) return;
    // Where this is not allowed, the next open just refreshes the definition again.
    const timespec times[] = {{0, UTIME_OMIT}, {dataTime / second, dataTime % second}};
    utimensat(AT_FDCWD, tabPath.c_str(), times, 0);
}

}  // namespace tabrix
