/*
 * Passes each call at global scope on to the function of the same name in potfunc, with the
 * arguments in the same order, and hands back its status as it is. Nothing is checked or converted
 * here, so a change to a signature has to be made on both sides. Several neighbouring parameters
 * are plain ints, and the compiler would not notice if two were swapped.
 */
#include "engines/analysis/potfunc/luPotFunc.h"

using gridfile::GridHeader;
using gridfile::LuErrorCode;
using platform::ProgressCallback;
using potfunc::CommonExtent;

LU_EXPORT LuErrorCode luCommonRegion(int gridCount, const GridHeader* const* grids, CommonExtent* extent) {
    return potfunc::luCommonRegion(gridCount, grids, extent);
}

// The qualifier potfunc:: is essential: no argument here has a type from that namespace, so the
// bare name would find this function again and recurse without end.
LU_EXPORT LuErrorCode luPotentialFunctionsArr(int featureCount, int degreeCount, int classCount, unsigned sampleCount,
                                              const int* sampleClass, const double* const* sampleFeatures,
                                              unsigned itemCount, const double* const* itemFeatures, int* itemClass,
                                              double* classError, ProgressCallback progress) {
    return potfunc::luPotentialFunctionsArr(featureCount, degreeCount, classCount, sampleCount, sampleClass,
                                            sampleFeatures, itemCount, itemFeatures, itemClass, classError, progress);
}

// The weights go in and come out through the same array, so the caller's values are replaced by
// those that were used.
LU_EXPORT LuErrorCode luPotentialFunctionsGRD(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                                              int classColumn, double* weights, int degreeCount,
                                              const CommonExtent* window, int cellChoice, int weighting,
                                              const char* output, double* classError, ProgressCallback progress) {
    return potfunc::luPotentialFunctionsGRD(gridCount, grids, teachingTable, classColumn, weights, degreeCount, window,
                                            cellChoice, weighting, output, classError, progress);
}

LU_EXPORT LuErrorCode luPotFuncCalcCoeff(int gridCount, const GridHeader* const* grids, const char* teachingTable,
                                         int classColumn, double* weights, int degreeCount, const CommonExtent* window,
                                         int cellChoice, int weighting, const char* coefficientTable,
                                         ProgressCallback progress) {
    return potfunc::luPotFuncCalcCoeff(gridCount, grids, teachingTable, classColumn, weights, degreeCount, window,
                                       cellChoice, weighting, coefficientTable, progress);
}

// The parameter `ignored` keeps the place that the class column has in the other calls on grids,
// and is still passed on. The number of classes is an argument here because no teaching table is
// given to count them from.
LU_EXPORT LuErrorCode luPotFuncMakeClass(int gridCount, const GridHeader* const* grids, const char* coefficientTable,
                                         int ignored, double* weights, int degreeCount, const CommonExtent* window,
                                         int cellChoice, int weighting, int classCount, const std::uint8_t* colours,
                                         const char* output, ProgressCallback progress) {
    return potfunc::luPotFuncMakeClass(gridCount, grids, coefficientTable, ignored, weights, degreeCount, window,
                                       cellChoice, weighting, classCount, colours, output, progress);
}
