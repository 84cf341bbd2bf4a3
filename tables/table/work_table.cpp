#include "tables/table/work_table.h"

#include <filesystem>

#include "platform/last_failure.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/definition/field_types.h"
#include "tables/errors/errors.h"
#include "tables/files/table_names.h"
#include "tables/syntax/identifiers.h"
#include "tables/table/table_files.h"

namespace tabrix {
namespace {

TableDefinition definitionOf(const TableLayout& layout, TableDataType type) {
    TableDefinition definition;
    definition.charset = layout.charset.value_or(CurrentCharset());
    definition.data.type = type;
    definition.data.options = NativeOptions{definition.charset};
    if (type == TableDataType::Dbf) definition.data.options = DbfOptions{definition.charset};

    std::vector<std::string> names;
    for (const TbxlFieldInfo& info : layout.fields) {
        FieldRecord field{.name = MakeUniqueColumnName(platform::fieldText(info.name), names, definition.charset),
                          .type = fieldTypeOf(info),
                          .width = info.width,
                          .decimals = info.decimals};
        clampFieldSize(field);
        definition.fields.push_back(std::move(field));
    }
    return definition;
}

constexpr const char* reservationEnding = ".new";

/// Holds the file alone. None while somebody else does, and for a name that has gone.
std::optional<platform::File> holdReservation(const std::string& path) {
    try {
        return platform::File(path, platform::OpenMode::Update, platform::Sharing::DenyAll, platform::Naming::Exact);
    } catch (const platform::FileError&) {
        return std::nullopt;
    }
}

/// The reservation goes last: its name is free then.
void removeWorkFiles(const std::string& reservation) {
    for (const std::string& file : platform::findFiles(reservation + ".*")) platform::removeFile(file);
    platform::removeFile(reservation);
}

/// Clears the folder of tables whose makers were killed.
void removeAbandoned(const std::string& folder) {
    for (const std::string& path : platform::findFiles(folder + "~MAP????" + reservationEnding)) {
        const auto held = holdReservation(path);
        // Where a file system has no locks everybody holds everything, and a table may still be in the making.
        if (!held || holdReservation(path)) continue;
        removeWorkFiles(path);
    }
    platform::forgetFailures();
}

platform::File makeReservation(const std::string& folder) {
    // Between its making and its lock somebody may take it for abandoned. The name may be another's by then, so that
    // only a file that can be held is ever removed.
    constexpr int attempts = 5;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        removeAbandoned(folder);
        const auto path = MakeTempFileName(folder, reservationEnding);
        if (!path) break;
        if (auto held = holdReservation(*path)) return std::move(*held);
    }
    return {};
}

}  // namespace

geo::CoordSysContext storeContextOf(const TbxlCoordSys& coordSys) {
    require(geo::IsValidProjectionId(coordSys.projectionId), error::badArgument);
    return geo::contextOf(coordSys);
}

std::unique_ptr<TableObject> CreateTable(const std::string& tabPath, const TableLayout& layout) {
    const WorkTable work(tabPath, layout);
    platform::FileSet changes;
    work.place(changes);
    std::unique_ptr<TableObject> table;
    changes.commit([&] { table = OpenTable(work.path(), AccessMode::Update); });
    return table;
}

WorkTable::WorkTable(const std::string& tabPath, const TableLayout& layout)
    : path_(settledPath(tabPath)), type_(layout.kind == dbaseKind ? TableDataType::Dbf : TableDataType::Native) {
    require(!layout.fields.empty() && !platform::folderExists(path_), error::badArgument, tabPath);
    requireNameForNewTable(path_);
    TableDefinition definition = definitionOf(layout, type_);
    require(CanCreateTableData(type_, definition.fields), error::dataNotCreated, tabPath);
    requireReplaceable(path_, type_, error::fileClaimed);

    reservation_ = makeReservation(platform::folderOf(path_));
    require(reservation_.isOpen(), error::dataNotCreated, tabPath);
    workPath_ = reservation_.path() + ".TAB";
    try {
        write(definition, layout.coordSys);
    } catch (...) {
        removeFiles();
        throw;
    }
}

void WorkTable::write(TableDefinition& definition, const std::optional<TbxlCoordSys>& coordSys) const {
    TableData data;
    data.type = type_;
    data.options = definition.data.options;
    FieldList columns = definition.fields;
    require(CreateTableData(data, dataPathOf(definition, workPath_), columns) && CloseTableData(data),
            error::dataNotCreated, path_);
    // The data decides types and widths; the names are valid already, in the definition's own character set.
    for (std::size_t field = 0; field < columns.size(); ++field) columns[field].name = definition.fields[field].name;
    definition.fields = std::move(columns);

    if (coordSys) {
        geo::TableObjects objects;
        require(objects.create(workPath_, storeContextOf(*coordSys)) && objects.close(), error::dataNotCreated, path_);
    }
    WriteTableDefinition(definition, workPath_);
}

TableError WorkTable::named(const TableError& failure, const std::string& path) {
    const bool isOfWorkFile = failure.subject().find("~MAP") != std::string::npos;
    return isOfWorkFile ? TableError(failure.id(), path) : failure;
}

void WorkTable::place(platform::FileSet& changes) const {
    for (const std::string& file : files()) {
        const std::string older = NormalisePath(ReplaceExtension(path_, platform::splitPath(file).extension));
        std::error_code noOlder;
        const auto status = std::filesystem::status(platform::fileExists(older) ? older : path_, noOlder);
        if (!noOlder) std::filesystem::permissions(file, status.permissions(), noOlder);
    }
    placeTable(changes, workPath_, path_, error::fileClaimed);
}

std::vector<std::string> WorkTable::files() const {
    return ListComponentFiles(workPath_, type_, ChangeExtensionByKind(workPath_, DataFileKind(type_)));
}

void WorkTable::removeFiles() const {
    removeWorkFiles(reservation_.path());
}

}  // namespace tabrix
