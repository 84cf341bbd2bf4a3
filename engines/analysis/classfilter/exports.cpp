/*
 * Gives the filter, its variant for a grid that is not open and its dialog their exported names,
 * and hands the arguments on unchanged.
 */
#include "engines/analysis/classfilter/luClassFilter.h"

using classfilter::ClassFilterParams;
using gridfile::LuErrorCode;

LU_EXPORT LuErrorCode luClassGridFilter(const gridfile::GridHeader* grid, char* output, int area, double level,
                                        platform::ProgressCallback progress,
                                        platform::ProgressTextCallback progressText) {
    // The qualified name is needed: without it the function would call itself.
    return classfilter::luClassGridFilter(grid, output, area, level, progress, progressText);
}
// The same function under a second name, with the same parameters.
LU_ALIAS(luClassGridFilterStdCall, luClassGridFilter);

LU_EXPORT LuErrorCode ApplyFilter(const char* input, char* output, const ClassFilterParams* parameters,
                                  classfilter::StageCallback progress) {
    return classfilter::ApplyFilter(input, output, parameters, progress);
}

LU_EXPORT void SetFilterParameters(ClassFilterParams* parameters) {
    classfilter::SetFilterParameters(parameters);
}
