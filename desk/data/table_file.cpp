#include "desk/data/table_file.h"

#include <numeric>

#include "desk/data/host_error.h"
#include "desk/data/stored_numbers.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/Tabrix.h"
#include "tables/definition/definition.h"
#include "tables/geo/objects/object_exchange.h"
#include "tables/row_writer.h"
#include "tables/table/table_slots.h"

namespace desk {
namespace {

using tabrix::checkResult;
using tabrix::RowWriter;
using tabrix::Table;
using tabrix::TableDataType;
using tabrix::TableDefinition;

/// Whether a new native or dBASE table beside the .tab can take the table's place and hold all that it has. Memo
/// columns are hidden from us, and a data file of another name would be left behind.
bool canBeRewritten(tabrix::TableObject& table) {
    TableDefinition definition = table.definition;
    const tabrix::TypeClause& data = definition.data;
    if (data.type != TableDataType::Native && data.type != TableDataType::Dbf) return false;
    if (data.origin != tabrix::DataOrigin::Own || !definition.isChangeable()) return false;
    tabrix::setDataPath(definition, table.path(), table.dataPath);
    return definition.dataFile.empty() && !tabrix::DataHasMemoFields(table.data);
}

HostError objectError(int row, const std::string& path) {
    return HostError("The object of row " + std::to_string(row) + " has no place in " + inQuotes(path) + ".");
}

void readRows(Table& table, TableContents& contents) {
    geo::MapObject object;
    const int rowCount = table.rowCount();
    for (int row = 1; row <= rowCount; ++row) {
        const bool exists = table.fetch(row);
        contents.deleted.push_back(!exists);
        for (int field = 1; field <= std::ssize(contents.columns); ++field) {
            Column& column = contents.columns[field - 1];
            if (!exists) {
                column.append({});
            } else if (tabrix::IsNumericKind(column.type()) && !table.number(field)) {
                column.appendMissing();
            } else {
                column.append(table.value(field));
            }
        }
        if (!exists || !contents.objects) continue;

        const tabrix::TbxlObject record = table.object();
        if (record.isNone()) continue;
        if (!geo::ObjectFromTbxl(record, object, nullptr, contents.objects->system())) {
            throw objectError(row, table.path());
        }
        contents.objects->set(row, object);
    }
}

tabrix::TableLayout layoutOf(const TableContents& contents, const TablePart& part,
                             const std::optional<CoordSys>& system) {
    tabrix::TableLayout layout{.fields = {}, .charset = contents.charset};
    for (const int column : part.columns) layout.fields.push_back(contents.columns[column - 1].field());
    if (contents.objects) layout.coordSys = geo::recordOf(system.value_or(contents.objects->system()));
    return layout;
}

/// In our own tables an integer can't be missing, but a Float can.
void makeRoomForGaps(tabrix::TableLayout& layout, const TableContents& contents, const TablePart& part) {
    for (std::size_t index = 0; index < part.columns.size(); ++index) {
        const Column& column = contents.columns[part.columns[index] - 1];
        const bool isInteger = column.type() == FieldType::Smallint || column.type() == FieldType::Integer;
        const auto isMissing = [&](int row) { return column.value(row).kind == FieldType::Float; };
        if (!isInteger || std::ranges::none_of(part.rows, isMissing)) continue;
        layout.fields[index] = tabrix::makeFieldInfo(layout.fields[index].name, FieldType::Float);
    }
}

void writeRows(RowWriter& writer, const std::string& path, const TableContents& contents, const TablePart& part,
               const CoordSys* otherSystem) {
    std::vector<tabrix::TableValue> values(part.columns.size());
    const std::vector<tabrix::Cell> cells(values.begin(), values.end());
    geo::ObjectBuffers buffers;
    tabrix::TbxlObject record;
    for (const int row : part.rows) {
        for (std::size_t index = 0; index < values.size(); ++index) {
            values[index] = contents.columns[part.columns[index] - 1].value(row);
        }
        const ObjectSet* objects = contents.objects ? &*contents.objects : nullptr;
        const bool hasObject = objects && objects->typeOf(row) != ObjectType::None;
        if (hasObject && !geo::ObjectToTbxl(objects->object(row), record, objects->system(), otherSystem, buffers)) {
            throw objectError(row, path);
        }
        writer.add(cells, hasObject ? &record : nullptr);
    }
}

StoredState stateOf(const std::string& path, const std::string& dataPath) {
    return {platform::FileStamp::of(dataPath),
            platform::FileStamp::of(tabrix::BuildFilePath(path, tabrix::FileKind::Map))};
}

/// Columns are known by their names, since some may have been dropped.
ColumnOrigins originsOf(const TableDefinition& written, const TableDefinition& older) {
    ColumnOrigins origins;
    for (const tabrix::FieldRecord& field : written.fields) {
        const auto namesake = std::ranges::find_if(
            older.fields, [&](const tabrix::FieldRecord& old) { return platform::equalsNoCase(old.name, field.name); });
        origins.emplace_back();
        if (namesake != older.fields.end()) origins.back() = namesake - older.fields.begin();
    }
    return origins;
}

/// Gives the columns of a closed table the indexes and marks that the older definition states, whatever has become of
/// that table's index file.
void keepColumnMarks(const std::string& path, const TableDefinition& older, const ColumnOrigins& origins) {
    TableDefinition definition = tabrix::ReadDefinition(path);
    bool anyMark = false;
    for (std::size_t i = 0; i < origins.size(); ++i) {
        if (!origins[i]) continue;
        tabrix::FieldRecord& field = definition.fields[i];
        const tabrix::FieldRecord& old = older.fields[*origins[i]];
        field.link = old.link;
        field.readOnly = old.readOnly;
        field.autokey = old.autokey;
        anyMark = anyMark || field.link || field.readOnly;
    }
    if (!anyMark) return;
    tabrix::WriteTableDefinition(definition, path);

    // Opening builds the indexes that it misses, and drops those that it can't build.
    Table table = Table::open(path, tabrix::updateMode);
    const std::vector<tabrix::TbxlFieldInfo> built = table.fields();
    table.close();
    for (std::size_t i = 0; i < built.size(); ++i) {
        if (definition.fields[i].link && built[i].indexed == 0)
            throw HostError("The index of column " + std::to_string(i + 1) + " cannot be written.");
    }
}

}  // namespace

TablePart wholeOf(const TableContents& contents) {
    TablePart part{{}, std::vector<int>(contents.columns.size())};
    std::iota(part.columns.begin(), part.columns.end(), 1);
    for (int row = 1; row <= contents.rowCount(); ++row) {
        if (!contents.deleted[row - 1]) part.rows.push_back(row);
    }
    return part;
}

LoadedTable readTable(const std::string& path) {
    Table table = Table::open(path);
    table.useOwnCharset();
    LoadedTable loaded;
    TableContents& contents = loaded.contents;
    contents.charset = table.charset();
    for (const tabrix::TbxlFieldInfo& field : table.fields()) contents.columns.emplace_back(field, contents.charset);
    if (const auto system = table.coordSys()) contents.objects.emplace(geo::contextOf(*system));
    readRows(table, contents);

    tabrix::TableObject& stored = tabrix::tableOf(table.handle());
    if (stored.definition.data.origin == tabrix::DataOrigin::Linked) loaded.kind = TableKind::Linked;
    loaded.isReadOnly = !canBeRewritten(stored) || platform::isReadOnly(path) || table.metadata().isReadOnly();
    loaded.state = stateOf(stored.path(), stored.dataPath);
    return loaded;
}

void writeTable(const std::string& path, const TableContents& contents, const TablePart& part,
                const std::optional<CoordSys>& system) {
    const bool converts = system && contents.objects && !geo::IsSameCoordSys(*system, contents.objects->system());
    if (converts) requireConvertible(contents.objects->system(), *system);
    // A copy in the same system keeps its bounds, and so the exact place of every vertex.
    tabrix::TableLayout layout = layoutOf(contents, part, converts ? system : std::nullopt);
    makeRoomForGaps(layout, contents, part);
    RowWriter writer(path, layout);
    writeRows(writer, path, contents, part, converts ? &*system : nullptr);
    writer.finish();
}

void rewriteTable(const std::string& path, const TableContents& contents, const StoredState& state) {
    const TablePart whole = wholeOf(contents);
    tabrix::TableLayout layout = layoutOf(contents, whole, {});
    const TableDefinition old = tabrix::ReadDefinition(path);
    if (old.data.type == TableDataType::Dbf) layout.kind = tabrix::dbaseKind;

    const std::string oldData = tabrix::dataPathOf(old, path);
    const auto requireUnchanged = [&] {
        if (stateOf(path, oldData) == state) return;
        throw HostError(inQuotes(path) + " has been changed by a tool or another program since it was read. Save a " +
                        "copy under another name, or close it and open it again.");
    };
    requireUnchanged();

    RowWriter writer(path, layout);
    const std::string workPath = writer.table().path();
    const std::string workData = tabrix::tableOf(writer.table().handle()).dataPath;
    writeRows(writer, path, contents, whole, nullptr);
    writer.addMetadata(old.metadata);
    writer.setDescription(tabrix::ConvertStringCharset(old.description, old.charset, contents.charset));
    writer.complete();
    const ColumnOrigins origins = originsOf(tabrix::ReadDefinition(workPath), old);
    keepStoredNumbers(workData, oldData, contents, whole.rows, origins);
    keepColumnMarks(workPath, old, origins);
    requireUnchanged();
    writer.finish();
}

void deleteTable(const std::string& path) {
    Table::open(path, tabrix::updateMode).remove();
}

std::string tablePathFor(const std::string& path) {
    const bool isWorkName = platform::hasExtension(path, ".tmp");
    const std::string named = isWorkName                             ? platform::replaceExtension(path, ".tab")
                              : platform::hasExtension(path, ".tab") ? path
                                                                     : path + ".tab";
    platform::settleFiles(named);
    return platform::absolutePath(platform::resolvePath(named));
}

}  // namespace desk
