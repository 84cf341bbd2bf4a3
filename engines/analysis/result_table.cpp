#include "engines/analysis/result_table.h"

#include "gridfile/input_guard.h"
#include "platform/numbers.h"
#include "spatial/operation.h"

namespace analysis {

std::unique_ptr<tabrix::RowWriter> createResultTable(const std::string& path,
                                                     std::vector<tabrix::TbxlFieldInfo> fields) {
    return gridfile::failingAs(status::tableNotCreated, [&] {
        return std::make_unique<tabrix::RowWriter>(path, tabrix::TableLayout{std::move(fields)});
    });
}

double asInTable(double value) {
    constexpr int digits = 8;
    return platform::leadingReal(platform::formatGeneral(value, digits));
}

std::string resultPathOf(const char* path, Grids inputs) {
    std::string table = spatial::tablePathOf(path);
    for (const gridfile::GridHeader* grid : inputs) gridfile::refuseToReplace(table, grid->tablePath);
    return table;
}

}  // namespace analysis
