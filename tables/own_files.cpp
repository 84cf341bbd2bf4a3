#include "tables/own_files.h"

#include "platform/path.h"
#include "tables/definition/definition.h"
#include "tables/files/file_paths.h"
#include "tables/files/table_names.h"
#include "tables/open_table.h"
#include "tables/table_error.h"

namespace tabrix {

std::vector<std::string> ownFilesOf(const std::string& tabPath) {
    const LibraryUse library;
    const std::string table = settledPath(tabPath);
    std::vector<std::string> files{table};
    for (const FileKind kind : {FileKind::Dat, FileKind::Map, FileKind::Id, FileKind::Ind, FileKind::Aid})
        files.push_back(platform::resolvePath(ChangeExtensionByKind(table, kind)));
    try {
        files.push_back(dataPathOf(ReadDefinition(table), table));
    } catch (const TableError&) {
        // A grid's table, a view or something damaged
    }
    return files;
}

}  // namespace tabrix
