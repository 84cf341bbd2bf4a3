#include "spatial/objects/table_input.h"

#include <cmath>
#include <limits>

#include "spatial/operation.h"

namespace spatial {
namespace {

using tabrix::FieldType;
using tabrix::Table;

Rings shapeOnGrid(const std::string& tablePath, int row, const GridHeader& grid,
                  Rings (*partsOf)(const tabrix::TbxlObject&), LuErrorCode withoutParts, bool isLine) {
    Table table = Table::open(tablePath);
    const std::string subject = tablePath + ", row " + std::to_string(row);
    if (!table.fetch(row)) throw tabrix::TableError(tabrix::error::rowUnreadable, subject);
    Rings parts = partsOf(table.object());
    require(!parts.empty(), withoutParts, subject);
    Reprojection(systemOf(table), systemOf(grid.coordSys)).convertShape(parts, grid, isLine);
    return parts;
}

}  // namespace

TbxlCoordSys systemOf(const Table& table) {
    const std::optional<TbxlCoordSys> system = table.coordSys();
    if (!system) throw tabrix::TableError(tabrix::error::noObjectStore, table.path());
    return *system;
}

int fieldOfColumn(const Table& table, int column) {
    const int field = table.fieldMeantBy(column);
    require(field >= 1 && field <= table.fieldCount(), status::noSuchColumn,
            table.path() + ", column " + std::to_string(column));
    return field;
}

int numericField(const Table& table, int column) {
    const int field = fieldOfColumn(table, column);
    const tabrix::TbxlFieldInfo info = table.fields()[field - 1];
    const FieldType type = tabrix::fieldTypeOf(info);
    require(tabrix::IsNumericKind(type) && type != FieldType::LargeInt, status::columnNotNumeric, info.name);
    return field;
}

std::optional<float> floatIn(const Table& table, int column) {
    const std::optional<double> number = table.number(column);
    if (!number || !(std::abs(*number) <= std::numeric_limits<float>::max())) return std::nullopt;
    return static_cast<float>(*number);
}

bool forEachRow(Table& table, Progress& progress, const std::function<void(int row)>& visit) {
    const int rows = table.rowCount();
    for (int row = 1; row <= rows; ++row) {
        if (!progress.report(row - 1, rows)) return false;
        if (table.fetch(row)) visit(row);
    }
    return progress.report(1, 1);
}

Rings regionOnGrid(const std::string& tablePath, int row, const GridHeader& grid) {
    return shapeOnGrid(tablePath, row, grid, regionRings, status::noRegion, false);
}

Rings lineOnGrid(const std::string& tablePath, int row, const GridHeader& grid) {
    return shapeOnGrid(tablePath, row, grid, lineSections, status::noLine, true);
}

}  // namespace spatial
