#include "spatial/grids/output_names.h"

#include "spatial/operation.h"

namespace spatial {

void refuseToReplace(const std::string& output, const GridHeader& input) {
    refuseToReplace(output, input.gridPath);
    refuseToReplace(output, input.tablePath);
}

std::string outputTablePath(const char* output, gridfile::GridType type, const SourceGrids& sources) {
    std::string table = tablePathOf(output);
    const std::string gridFile = platform::replaceExtension(table, gridfile::gridExtension(type));
    for (const GridHeader* source : sources) {
        refuseToReplace(table, *source);
        refuseToReplace(gridFile, *source);
    }
    return table;
}

}  // namespace spatial
