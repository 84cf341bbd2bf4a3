#include "tables/table/table.h"

#include <algorithm>

#include "platform/text.h"
#include "tables/definition/registration.h"
#include "tables/errors/cleanup.h"
#include "tables/errors/error_trap.h"
#include "tables/errors/message_table.h"
#include "tables/files/table_names.h"
#include "tables/records/sheets/text_snapshot.h"
#include "tables/syntax/identifiers.h"

namespace tabrix {
namespace {

constexpr int indexInaccessibleMessage = 3707;

void openData(TableObject& table) {
    const TypeClause& clause = table.definition.data;
    // Rows of the universal format are native ones, and the file isn't ours to delete at the close.
    table.data.type = clause.type == TableDataType::Transient ? TableDataType::Native : clause.type;
    table.data.options = clause.options;
    table.data.tabPath = table.path();
    OpenTableData(table.data, table.dataPath, table.fields());
    BeginDataAccess(table.data, table.mode);
}

/// A definition that can't be written only makes the next open try again. But an index file that can be neither kept up
/// nor removed would be believed by that open, whatever has become of the rows.
void saveLinks(TableObject& table) {
    const auto isIndexed = [](const FieldRecord& field) { return field.link.has_value(); };
    const bool abandoned = std::ranges::none_of(table.fields(), isIndexed) && FileExists(table.path(), FileKind::Ind);
    if (abandoned) return SaveTableDefinition(table);
    attempt([&] { SaveTableDefinition(table); });
}

void openIndexes(TableObject& table, bool stale) {
    const FieldList defined = table.fields();
    if (table.indexes.open(table.mode, stale) == FieldIndexes::Opened::LinksChanged) saveLinks(table);
    for (std::size_t field = 0; field < defined.size(); ++field) {
        if (!defined[field].link || table.fields()[field].link) continue;
        ThrowFatalError(platform::formatted(GetMessageText(indexInaccessibleMessage), defined[field].name.c_str(),
                                            TableNameFromPath(table.path()).c_str()));
    }
}

bool changesDataTime(TableDataType type) {
    return type == TableDataType::Dbf || type == TableDataType::Ascii || type == TableDataType::Access;
}

/// Makes a definition that lags behind its data fit it again. False when the indexes still lag. `read` is the .TAB as
/// it was before it was read.
bool followData(TableObject& table, const platform::FileStamp& read) {
    TableDefinition& definition = table.definition;
    const bool lags = isDefinitionStale(definition, table.path(), table.dataPath);
    // Somebody who has brought the definition up to date since would make the one that was read pass for current.
    require(platform::FileStamp::of(table.path()) == read, error::changedMeanwhile, table.path());
    nameOwnData(definition, table.path(), table.dataPath);
    if (!lags) return true;
    require(!definition.dataFile.empty() || !isLinkAwayFrom(table.path(), table.dataPath),
            error::dataNewerThanDefinition, table.dataPath);
    return RefreshStaleDefinition(definition, table.path(), table.dataPath, table.dataTime);
}

std::unique_ptr<TableObject> openFiles(const std::string& tabPath, AccessMode mode) {
    const std::string settled = settledPath(tabPath);
    require(!IsFileRegistered(settled), error::alreadyOpen, tabPath);
    FileId file = RegisterFile(settled);
    const auto tabStamp = platform::FileStamp::of(file.path());
    TableDefinition read = ReadDefinition(file.path());

    auto table = std::make_unique<TableObject>(std::move(file), std::move(read));
    const TableDefinition& definition = table->definition;
    table->state = {definition, table->path(), table->dataPath};
    table->mode = definition.isChangeable() ? mode : AccessMode::Read;
    require(isRegularFile(table->dataPath), error::dataFileUnusable, table->dataPath);
    requireOwnCompanions(table->path(), table->dataPath);
    // Opening writes to these files, and a link laid beside a stranger's table can lead to those of another.
    const bool updates = table->mode != AccessMode::Read;
    const auto leadsAway = [&](FileKind kind) {
        return isLinkAwayFrom(BuildFilePath(table->path(), kind), table->path());
    };
    require(!updates || !leadsAway(FileKind::Map), error::fileReadOnly, BuildFilePath(table->path(), FileKind::Map));

    if (definition.data.type != TableDataType::Native) table->dataTime = lastDataChange(table->dataPath);
    std::optional<TextSnapshot> text;
    if (definition.data.type == TableDataType::Ascii && !updates) text.emplace(table->dataPath);
    const bool followed = followData(*table, tabStamp);
    openData(*table);
    // From here on our hold on the rows keeps others from a commit. But any program may write to a database meanwhile,
    // or go on writing a text. Then the indexes know other rows than we do.
    const auto mayChange = [&] { return definition.data.type == TableDataType::Access || (text && text->isKept()); };
    const bool hasChanged = !table->state.isCurrent();
    require(!hasChanged || (mayChange() && table->state.isCurrentBesides(table->dataPath)), error::changedMeanwhile,
            tabPath);
    const bool staleIndexes = !followed || hasChanged;
    const auto storeMode = table->mode == AccessMode::Read ? geo::StoreMode::Read : geo::StoreMode::Update;
    table->objects.open(table->path(), storeMode, table->data.rowCount);
    openIndexes(*table, staleIndexes || (updates && leadsAway(FileKind::Ind)));
    return table;
}

}  // namespace

TableObject::TableObject(FileId tabFile, TableDefinition read)
    : file(std::move(tabFile)),
      definition(std::move(read)),
      dataPath(dataPathOf(definition, path())),
      indexes(path(), data, definition.fields) {}

std::vector<TbxlFieldInfo> fieldInfoOf(const TableObject& table) {
    std::vector<TbxlFieldInfo> fields;
    for (const FieldRecord& field : table.fields()) {
        const std::string name = table.fieldName(field);
        TbxlFieldInfo& info = fields.emplace_back();
        platform::copyText(info.name, CutText(name, sizeof info.name - 1, table.exchangeCharset()));
        info.type = static_cast<std::uint8_t>(field.type);
        info.width = static_cast<std::uint8_t>(field.width);
        info.decimals = static_cast<std::uint8_t>(field.decimals);
        info.indexed = field.link.has_value();
    }
    return fields;
}

std::unique_ptr<TableObject> OpenTable(const std::string& tabPath, AccessMode mode) {
    return betweenCommits(tabPath, [&] { return openFiles(tabPath, mode); });
}

void CloseTable(std::unique_ptr<TableObject> table) {
    TableData& data = table->data;
    const bool isDatabase = data.type == TableDataType::Access;
    std::int64_t databaseTime = 0;
    bool knowsAll = false;
    // Objects go first: a row that a crash leaves in the table has its object, and one without a row is dropped.
    takeAll([&] { table->objects.close(); }, [&] { table->indexes.close(); },
            [&] {
                // Our records are in the database by now, and of what others write from here on the indexes don't know.
                databaseTime = lastDataChange(table->dataPath);
                EndDataAccess(data);
                knowsAll = data.changeCount > 0 && !data.changedElsewhere;
            },
            [&] { CloseTableData(data); });
    if (table->mode == AccessMode::Update && changesDataTime(data.type) && knowsAll)
        markDefinitionCurrent(table->path(), isDatabase ? databaseTime : lastDataChange(table->dataPath));
}

void SaveTableDefinition(TableObject& table) {
    // One behind a link names the data of the table there.
    if (!isLink(table.path())) setDataPath(table.definition, table.path(), table.dataPath);
    WriteTableDefinition(table.definition, table.path());
    if (isDefinitionStale(table.definition, table.path(), table.dataPath))
        markDefinitionCurrent(table.path(), table.dataTime);
}

void indexField(TableObject& table, std::size_t field) {
    const bool wasIndexed = table.fields().at(field).link.has_value();
    table.indexes.CreateFieldIndex(field);
    try {
        if (!wasIndexed) SaveTableDefinition(table);
    } catch (const TableError&) {
        // No later open would know of the index.
        table.indexes.DropFieldIndex(field);
        throw;
    }
}

}  // namespace tabrix
