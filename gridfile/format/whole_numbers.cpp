#include "gridfile/format/whole_numbers.h"

#include <cmath>

#include "gridfile/format/vectorised.h"

namespace gridfile {

LU_VECTORISED bool areWhole(std::span<const float> values, float tolerance) {
    // Null is whole, too.
    unsigned others = 0;
    for (const float value : values) others |= unsigned{std::abs(value - std::rint(value)) > tolerance};
    return others == 0;
}

}  // namespace gridfile
