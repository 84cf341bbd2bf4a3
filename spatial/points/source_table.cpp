#include "spatial/source_table.h"

#include "gridfile/format/raster_table.h"
#include "gridfile/input_guard.h"
#include "tables/own_files.h"

namespace spatial {

void refuseToReplaceSource(const std::string& output, const std::string& table) {
    if (table.empty()) return;
    const std::string written = gridfile::rasterTablePath(output);
    for (const std::string& file : tabrix::ownFilesOf(table)) gridfile::refuseToReplace(written, file);
}

}  // namespace spatial
