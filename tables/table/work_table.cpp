#include "tables/table/work_table.h"

#include <filesystem>

#include "platform/agreed_loss.h"
#include "platform/path.h"
#include "platform/text.h"
#include "tables/definition/field_types.h"
#include "tables/files/table_names.h"
#include "tables/syntax/identifiers.h"
#include "tables/table/table_files.h"
#include "tables/table_error.h"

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

/// The claim and the work name are the first files to be made in that folder.
template <class Work>
auto beginning(const std::string& tabPath, Work&& work) {
    try {
        return work();
    } catch (const platform::FileError& failure) {
        const bool isTaken = failure.cause() == platform::FileFailure::InUse || platform::isReadOnly(tabPath);
        throw TableError(isTaken ? error::fileReadOnly : error::dataNotCreated, tabPath, FileCause::of(failure));
    }
}

}  // namespace

geo::CoordSysContext storeContextOf(const TbxlCoordSys& coordSys) {
    require(geo::IsValidProjectionId(coordSys.projectionId), error::badArgument);
    return geo::contextOf(coordSys);
}

std::unique_ptr<TableObject> CreateTable(const std::string& tabPath, const TableLayout& layout) {
    WorkTable work(tabPath, layout);
    platform::FileSet changes;
    work.place(changes);
    std::unique_ptr<TableObject> table;
    changes.commit([&] { table = OpenTable(work.path(), AccessMode::Update); });
    return table;
}

WorkTable::WorkTable(const std::string& tabPath, const TableLayout& layout)
    : path_(placeOfTable(settledPath(tabPath))),
      type_(layout.kind == dbaseKind ? TableDataType::Dbf : TableDataType::Native) {
    require(!layout.fields.empty() && !platform::folderExists(path_), error::badArgument, tabPath);
    requireNameForNewTable(path_);
    TableDefinition definition = definitionOf(layout, type_);
    requireCreatable(type_, definition.fields);
    const TableState before = TableState::of(path_);
    claim_.emplace(beginning(path_, [&] { return claimTable(path_); }));
    requireReplaceable(path_, type_, error::fileClaimed);
    older_ = TableState::of(path_);
    require(older_ == before && !platform::isTakenSinceChosen(tabPath), error::changedMeanwhile, path_);

    name_.emplace(beginning(path_, [&] { return WorkName(platform::folderOf(path_)); }));
    workPath_ = name_->tabPath();
    write(definition, layout.coordSys);
}

void WorkTable::write(TableDefinition& definition, const std::optional<TbxlCoordSys>& coordSys) const {
    TableData data;
    data.type = type_;
    data.options = definition.data.options;
    FieldList columns = definition.fields;
    CreateTableData(data, dataPathOf(definition, workPath_), columns);
    CloseTableData(data);
    // The data decides types and widths; the names are valid already, in the definition's own character set.
    for (std::size_t field = 0; field < columns.size(); ++field) columns[field].name = definition.fields[field].name;
    definition.fields = std::move(columns);

    if (coordSys) {
        geo::TableObjects objects;
        objects.create(workPath_, storeContextOf(*coordSys));
        objects.close();
    }
    WriteTableDefinition(definition, workPath_);
}

void WorkTable::place(platform::FileSet& changes) {
    for (const std::string& file : files()) {
        const std::string older = NormalisePath(ReplaceExtension(path_, platform::splitPath(file).extension));
        std::error_code noOlder;
        const auto status = std::filesystem::status(platform::fileExists(older) ? older : path_, noOlder);
        if (!noOlder) std::filesystem::permissions(file, status.permissions(), noOlder);
    }
    placeTable(changes, workPath_, path_, error::fileClaimed, std::exchange(claim_, std::nullopt));
    older_.expectIn(changes);
}

std::vector<std::string> WorkTable::files() const {
    return ListComponentFiles(workPath_, type_, ChangeExtensionByKind(workPath_, DataFileKind(type_)));
}

}  // namespace tabrix
