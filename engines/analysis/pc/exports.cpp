#include "engines/analysis/pc/luPC.h"

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using pc::AnalysisExtent;
using pc::PcTableNames;
using platform::ProgressCallback;

LU_EXPORT LuErrorCode luCorrelationGRD(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                                       const char* table, int cellChoice, unsigned progressStart, unsigned progressEnd,
                                       ProgressCallback progress) {
    return pc::luCorrelationGRD(gridCount, grids, extent, table, cellChoice, progressStart, progressEnd, progress);
}
LU_ALIAS(luCorrelationGRDStdCall, luCorrelationGRD);

LU_EXPORT LuErrorCode luFindPC(const char* correlationTable, const PcTableNames* names, double variancePercent,
                               int componentCount, double loadingCut, unsigned progressStart, unsigned progressEnd,
                               ProgressCallback progress) {
    return pc::luFindPC(correlationTable, names, variancePercent, componentCount, loadingCut, progressStart,
                        progressEnd, progress);
}
LU_ALIAS(luFindPCStdCall, luFindPC);

LU_EXPORT LuErrorCode luPrincipalComponents(int gridCount, const GridHeader* const* grids, const AnalysisExtent* extent,
                                            const PcTableNames* names, int cellChoice, double variancePercent,
                                            int componentCount, double loadingCut, unsigned progressStart,
                                            unsigned progressEnd, ProgressCallback progress) {
    return pc::luPrincipalComponents(gridCount, grids, extent, names, cellChoice, variancePercent, componentCount,
                                     loadingCut, progressStart, progressEnd, progress);
}
LU_ALIAS(luPrincipalComponentsStdCall, luPrincipalComponents);

LU_EXPORT LuErrorCode luGridSignificance(int gridCount, const GridHeader* const* grids, double loadingCut,
                                         double* significance, ProgressCallback progress) {
    return pc::luGridSignificance(gridCount, grids, loadingCut, significance, progress);
}
LU_ALIAS(luGridSignificanceStdCall, luGridSignificance);

LU_EXPORT LuErrorCode luGroupGRD(const char* correlationTable, double threshold, const char* table) {
    return pc::luGroupGRD(correlationTable, threshold, table);
}
