#pragma once

#include <cstdint>

#include "engines/geostat/semivar/variogram_control.h"
#include "platform/door.h"

/// Models and results as the plain C entries hand them over. Their blocks come from `malloc`, so that a caller in any
/// language can free them.
namespace semivar LU_DOOR {

/// A model with an array for each field of its structures.
struct VMData {
    std::int32_t count;
    float nugget;
    std::int32_t* types;
    float* range;
    float* sill;
    float* angle;
    float* ratio;
    std::int32_t anisotropic;
    FitStatus fitStatus;
};

/// Gives the record new arrays of six entries, which `DelVMD` frees.
void VMDSet(VMData& record, const VMD_Trans& model);
void DelVMD(VMData& record);
VariogramModel modelOf(const VMData& record);

/// A copy of the model in a record that is itself a block from `malloc`.
VMData* handedOver(const VariogramModel& model);

/// A block that holds these numbers.
float* handedOver(std::span<const float> numbers);

/// results[statistic][direction][lag], with a null entry at the end of both levels of pointers.
float*** handedOver(const VariogramResults& results);
VariogramResults resultsOf(float* const* const* blocks, int statistics, int directions, int lagCount);
void freeResults(float*** blocks);

}  // namespace semivar
