#include "desk/data/table_file.h"

#include <numeric>

#include "desk/data/host_error.h"
#include "platform/file_set.h"
#include "platform/path.h"
#include "tables/Tabrix.h"
#include "tables/geo/objects.h"
#include "tables/reading_watch.h"
#include "tables/row_writer.h"
#include "tables/table_rewrite.h"

namespace desk {
namespace {

using tabrix::RowWriter;
using tabrix::Table;
using tabrix::TableRewrite;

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

/// Hands the part's rows to `add`, which takes a row's number, its cells and its object.
template <class Add>
void writeRows(const std::string& path, const TableContents& contents, const TablePart& part,
               const CoordSys* otherSystem, Add add) {
    std::vector<tabrix::TableValue> values(part.columns.size());
    const std::vector<tabrix::Cell> cells(values.begin(), values.end());
    geo::ObjectBuffers buffers;
    tabrix::TbxlObject record;
    for (const int row : part.rows) {
        // Whoever waits for a file that becomes this table may give up.
        constexpr int rowsBetween = 1000;
        if (row % rowsBetween == 0 && !tabrix::ReadingWatch::goesOnAfter(0))
            throw HostError("The writing of " + inQuotes(path) + " was cancelled.");
        for (std::size_t index = 0; index < values.size(); ++index) {
            values[index] = contents.columns[part.columns[index] - 1].value(row);
        }
        const ObjectSet* objects = contents.objects ? &*contents.objects : nullptr;
        const bool hasObject = objects && objects->typeOf(row) != ObjectType::None;
        if (hasObject && !geo::ObjectToTbxl(objects->object(row), record, objects->system(), otherSystem, buffers)) {
            throw objectError(row, path);
        }
        add(row, cells, hasObject ? &record : nullptr);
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
    loaded.definition = platform::FileStamp::of(path);  // which opening may have brought up to date with the rows
    TableContents& contents = loaded.contents;
    contents.charset = table.charset();
    contents.canLackIntegers = tabrix::canLackIntegers(table);
    contents.isInDatabase = tabrix::isInDatabase(table);
    for (const tabrix::TbxlFieldInfo& field : table.fields()) contents.columns.emplace_back(field, contents.charset);
    if (const auto system = table.coordSys()) contents.objects.emplace(geo::contextOf(*system));
    readRows(table, contents);

    if (tabrix::isLinked(table)) loaded.kind = TableKind::Linked;
    loaded.isReadOnly = !TableRewrite::isPossible(table) || platform::isReadOnly(path) || table.metadata().isReadOnly();
    loaded.state = table.state();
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
    writeRows(path, contents, part, converts ? &*system : nullptr,
              [&](int, const auto& cells, const tabrix::TbxlObject* object) { writer.add(cells, object); });
    writer.finish();
}

void rewriteTable(const std::string& path, const TableContents& contents, const tabrix::TableState& state) {
    const TablePart whole = wholeOf(contents);
    TableRewrite rewrite(path, state, layoutOf(contents, whole, {}));
    writeRows(path, contents, whole, nullptr,
              [&](int row, const auto& cells, const tabrix::TbxlObject* object) { rewrite.add(row, cells, object); });
    rewrite.finish();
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
