/*
 * Offers the semivariogram functions to callers in other languages under plain C names. The
 * entries that answer an error code pass their arguments straight on. The others check their
 * pointers inside a guard, copy raw blocks into C++ containers, run the work and copy its outcome
 * into blocks for the caller. The settings record ties these together: the builders write the lag
 * count they used into it, and the modelling entry reads that count to know how long each series
 * is.
 */
#include "engines/estimators/setting_checks.h"
#include "engines/geostat/semivar/foreign_records.h"
#include "engines/geostat/semivar/luSemivar.h"
#include "engines/geostat/semivar/model_fit.h"
#include "platform/door.h"

using estimators::requireSetting;
using gridfile::LuErrorCode;
using platform::ProgressCallback;
using semivar::CRModel;
using semivar::VCD_Trans;
using semivar::VCData;
using semivar::VMD_Trans;
using semivar::VMData;

LU_EXPORT LuErrorCode luVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1, float* out2,
                                  float* out3, float* out4, float* out5, float* out6, ProgressCallback progress) {
    // The qualifier picks the C++ function of the same name, not this entry itself.
    return semivar::luVariogram(pointFile, request, model, out1, out2, out3, out4, out5, out6, progress);
}
// A second exported name for the same code. The alias finds its target by linker symbol, so the
// target must be defined in this source file under an unmangled name.
LU_EXPORT decltype(luVariogram) luVariogramStdCall __attribute__((alias("luVariogram")));

LU_EXPORT LuErrorCode luSampledVariogram(const char* pointFile, VCD_Trans* request, VMD_Trans* model, float* out1,
                                         float* out2, float* out3, float* out4, float* out5, float* out6,
                                         ProgressCallback progress) {
    return semivar::luSampledVariogram(pointFile, request, model, out1, out2, out3, out4, out5, out6, progress);
}

// It needs no point file, since the series come from the request and the model, and it changes
// neither of them.
LU_EXPORT LuErrorCode luVariogramModel(const VCD_Trans* request, const VMD_Trans* model, float* out1, float* out2,
                                       float* out3, float* out4, float* out5, float* out6) {
    return semivar::luVariogramModel(request, model, out1, out2, out3, out4, out5, out6);
}
LU_EXPORT decltype(luVariogramModel) luVariogramModelStdCall __attribute__((alias("luVariogramModel")));

// The model follows the six series here, whereas the variogram entries take it before them.
LU_EXPORT LuErrorCode luCorrelogram(const char* pointFile, VCD_Trans* request, float* out1, float* out2, float* out3,
                                    float* out4, float* out5, float* out6, CRModel* model, ProgressCallback progress) {
    return semivar::luCorrelogram(pointFile, request, out1, out2, out3, out4, out5, out6, model, progress);
}

// What the entries below allocate is the caller's, to be released with `free`. They answer null after a failure.

LU_EXPORT float*** VariogramIrregularlyBuilder(const geostat::TTable* table, VCData* settings,
                                               ProgressCallback progress) {
    return gridfile::guardedOr(nullptr, [&] {
        requireSetting(table && settings);
        semivar::VariogramIrregularly builder(*settings);
        // A negative answer ends the call here, before the settings are touched, so they keep
        // their old lag size and count and the caller gets null.
        gridfile::require(builder.VariogramBuilder(*table, progress) >= 0, semivar::status::plainCancel);
        settings->lagSize = builder.lagSize;
        settings->lagCount = builder.lagCount;
        return semivar::handedOver(builder.results);
    });
}

LU_EXPORT float*** VariogramGriddedBuilder(const geostat::TNet* net, VCData* settings) {
    return gridfile::guardedOr(nullptr, [&] {
        requireSetting(net && settings);
        semivar::VariogramGridded builder(*settings);
        builder.VariogramBuilder(*net);
        settings->lagCount = builder.lagCount;
        // The lag sizes by direction become a block of their own, which the caller frees besides
        // the results.
        settings->directionLag = semivar::handedOver(builder.directionLag);
        return semivar::handedOver(builder.results);
    });
}

/// Frees `results` when it succeeds.
LU_EXPORT float*** CastVarArray(float*** results, float* directionLag, int statistics, int directions, int* lagCount) {
    return gridfile::guardedOr(nullptr, [&] {
        requireSetting(directionLag && lagCount);
        // This also refuses null results and counts below 1, so `uneven[0]` exists in the next
        // line and its size is the number of directions, one lag size for each.
        const semivar::VariogramResults uneven = semivar::resultsOf(results, statistics, directions, *lagCount);
        const semivar::VariogramResults even = semivar::CastVarArray(uneven, {directionLag, uneven[0].size()});
        // The new blocks are complete before the old ones are freed. If an allocation fails,
        // `results` is still whole and still the caller's.
        float*** const blocks = semivar::handedOver(even);
        *lagCount = static_cast<int>(even[0][0].size());
        semivar::freeResults(results);
        return blocks;
    });
}

/// The semivariogram towards north and east, with the default lag size and hardly any trimming.
LU_EXPORT void VCDInitOrto(VCData* settings) {
    // The lag count and the pointer to the lag sizes are carried over from the record, so both
    // must be set before the call.
    gridfile::guarded([&] {
        requireSetting(settings != nullptr);
        const semivar::VariogramControl defaults;
        *settings = {2, 1, settings->lagCount, 0, settings->directionLag, nullptr, nullptr, -1e10F, 1e10F, nullptr};
        // Both pointers were null until here, so a failed allocation leaves no pointer to a freed
        // or foreign array.
        settings->azimuths = semivar::handedOver(defaults.azimuths);
        settings->tolerances = semivar::handedOver(defaults.tolerances);
    });
}

LU_EXPORT VMData* VariogramModeling(float*** results, const VCData* settings) {
    return gridfile::guardedOr(nullptr, [&] {
        requireSetting(settings != nullptr);
        // Only the first statistic is read, and of each direction as many values as `lagCount`
        // says. The input blocks remain the caller's.
        const semivar::VariogramModel model =
            semivar::VariogramModeling(semivar::resultsOf(results, 1, settings->directions, settings->lagCount)[0],
                                       settings->lagCount, settings->lagSize);
        return semivar::handedOver(model);
    });
}

LU_EXPORT void VMDSet(VMData* record, const VMD_Trans* model) {
    gridfile::guarded([&] {
        requireSetting(record && model);
        semivar::VMDSet(*record, *model);
    });
}

// Frees the arrays but not the record. One that came from `VariogramModeling` still needs a `free`
// of its own, after this call.
LU_EXPORT void DelVMD(VMData* record) {
    if (record) semivar::DelVMD(*record);
}
