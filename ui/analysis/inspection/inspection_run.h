#pragma once

#include <QString>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "platform/door.h"
#include "ui/frame/forms/column_run.h"
#include "ui/frame/session/open_grids.h"

namespace gridman LU_DOOR {

/// A name that no column of the table has yet, nor one of `others`: `base`, cut and made fit for the host, with "_1",
/// "_2" ... behind it.
std::string MakeInspectionColumnName(const HostTable& table, QString base, std::span<const NewColumn> others = {});

/// The new columns that an inspection gives one of the user's tables, and the engine's run that fills them. The table
/// is open afterwards in every case, and keeps the columns only when they have been filled.
///
///     InspectionRun run(table);
///     run.addValueColumn(grid);
///     run.fill("Inspecting Points", [&](const char* path, const std::int32_t* columns) { return ...; });
class InspectionRun {
public:
    /// Gets the table's file and the columns as engines take them, in the order in which they were added.
    using Engine = std::function<LuErrorCode(const char* tablePath, const std::int32_t* columns)>;

    /// Begins a run on a table whose edits have been saved.
    explicit InspectionRun(const std::string& table) : run_(HostTable(table)) {}

    /// One column, named after the grid, for its values or the texts of its classes.
    void addValueColumn(const GridHeader& grid);
    /// For each grid one column of numbers per suffix: "dem_Min_Value_1".
    void addStatisticColumns(std::span<GridHeader* const> grids, std::span<const QString> suffixes);

    /// Runs the engine while the host has the table closed. Then browses the table, or tells the user what went wrong.
    void fill(const QString& progressText, const Engine& engine);

private:
    void addColumn(const QString& base, const char* type);

    ColumnRun run_;
    std::vector<NewColumn> columns_;
};

}  // namespace gridman
