/*
 * Forwards each exported function to the one of the same name in namespace demograph, with the
 * arguments unchanged and in the same order, and hands back its status. No state is kept here.
 */
#include "engines/analysis/demograph/luDemograph.h"

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;

LU_EXPORT LuErrorCode luPolygonsGrid(demograph::PolygonsGridParams parameters) {
    // The qualifier is needed: a bare name would find this function and, by the type of its
    // argument, also the one in demograph, and be ambiguous.
    return demograph::luPolygonsGrid(parameters);
}

LU_EXPORT LuErrorCode luPolygonsException(const char* table, const char* output, const char* coordSys, int valueColumn,
                                          int nameColumn, double cellSize, double sliverThreshold,
                                          ProgressCallback progress) {
    // A bare name would mean this function, which would then call itself without end.
    return demograph::luPolygonsException(table, output, coordSys, valueColumn, nameColumn, cellSize, sliverThreshold,
                                          progress);
}

LU_EXPORT LuErrorCode luDemographicAnalysis(const GridHeader* values, const GridHeader* classes, const char* output,
                                            int objects, int density, ProgressCallback progress) {
    return demograph::luDemographicAnalysis(values, classes, output, objects, density, progress);
}

LU_EXPORT LuErrorCode luPolygonOverlay(const char* updateTable, const char* dataTable, int valueColumn,
                                       int targetColumn, double xmin, double ymin, double xmax, double ymax,
                                       double cellSize, ProgressCallback progress) {
    return demograph::luPolygonOverlay(updateTable, dataTable, valueColumn, targetColumn, xmin, ymin, xmax, ymax,
                                       cellSize, progress);
}
