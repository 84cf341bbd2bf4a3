#pragma once

#include <algorithm>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "gridfile/format/vectorised.h"

namespace geometry {

/// Calls `take(i)` in rising order for every i below `size` for which `test(i)` holds.
///
/// For tests whose outcome a processor cannot predict, as whether a point lies within reach. They are collected into
/// the bits of a word first, so no branch and no address depends on a single one. `take` must not change the outcome
/// of a later test.
template <class Test, class Take>
LU_IN_LOOP void forEachWhere(std::size_t size, const Test& test, const Take& take) {
    constexpr std::size_t wordSize = 64;
    for (std::size_t first = 0; first < size; first += wordSize) {
        std::uint64_t passed = 0;
        const std::size_t count = std::min(size - first, wordSize);
        for (std::size_t i = 0; i < count; ++i) passed |= std::uint64_t{test(first + i)} << i;
        for (; passed != 0; passed &= passed - 1) take(first + std::countr_zero(passed));
    }
}

}  // namespace geometry
