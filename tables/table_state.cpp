#include "tables/table_state.h"

#include "platform/path.h"
#include "platform/patience.h"
#include "tables/errors/errors.h"
#include "tables/files/table_names.h"

namespace tabrix {

TableState TableState::of(const std::string& tabPath) {
    const std::string settled = settledPath(tabPath);
    if (platform::fileExists(settled)) {
        const ErrorMark mark;
        try {
            return {ReadDefinition(settled), settled};
        } catch (const TableError&) {
            mark.dropErrors();  // a grid's table, a view or something damaged
        }
    }
    TableState state;
    state.note(settled);
    return state;
}

TableState::TableState(const TableDefinition& definition, const std::string& tabPath) {
    if (definition.data.type != TableDataType::Access) note(dataPathOf(definition, tabPath));
    note(BuildFilePath(tabPath, FileKind::Map));
}

void TableState::expectIn(platform::FileSet& files) const {
    for (const auto& [path, stamp] : files_) files.expect(path, stamp);
}

platform::NewFile claimTable(const std::string& tabPath) {
    return platform::patiently([&] { return platform::NewFile(tabPath, platform::Naming::Exact); });
}

}  // namespace tabrix
