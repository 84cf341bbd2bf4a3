// The shell's own exports. The forwarded ones stand in grid_forwarders.cpp and spatial_forwarders.cpp.
#include "apishell/luApi.h"

using gridfile::GridHeader;
using gridfile::LuErrorCode;

// Of rows, columns and counts only the low 16 bits count: script callers leave the others as they happen to be.
LU_EXPORT LuErrorCode luWriteGRDBlock(GridHeader* grid, int firstRow, int firstColumn, int rows, int columns,
                                      float* values) {
    return apishell::luWriteGRDBlock(grid, std::uint16_t(firstRow), std::uint16_t(firstColumn), std::uint16_t(rows),
                                     std::uint16_t(columns), values);
}
LU_ALIAS(luWriteGRDBlockStdCall, luWriteGRDBlock);

LU_EXPORT LuErrorCode luWriteGRDRow(GridHeader* grid, int row, int firstColumn, int count, float* values) {
    return apishell::luWriteGRDBlock(grid, std::uint16_t(row), std::uint16_t(firstColumn), 1, std::uint16_t(count),
                                     values);
}
LU_ALIAS(luWriteGRDRowStdCall, luWriteGRDRow);

LU_EXPORT int luRegisterTool(const char* title, const char* description, const char* location, const char* owner,
                             int autoload, int hostVersion, int mode) {
    return apishell::luRegisterTool(title, description, location, owner, autoload, hostVersion, mode);
}

LU_EXPORT int luUnRegisterTool(const char* title, const char* location, int hostVersion) {
    return apishell::luUnRegisterTool(title, location, hostVersion);
}
