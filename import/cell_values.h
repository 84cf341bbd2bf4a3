#pragma once

#include <cmath>
#include <limits>
#include <span>

#include "gridfile/format/cell_coding.h"

namespace gridimport {

/// A number as the value of a cell: null when single precision has no finite number for it.
inline float cellValue(double number) {
    const bool storable = std::abs(number) <= std::numeric_limits<float>::max();
    return storable ? static_cast<float>(number) : gridfile::readNullValue;
}

/// Makes the cells null that hold a file's own mark for a missing value.
inline void markNulls(std::span<float> values, double mark) {
    const float marked = cellValue(mark);
    for (float& value : values) value = value == marked ? gridfile::readNullValue : value;
}

}  // namespace gridimport
