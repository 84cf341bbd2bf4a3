#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "gridfile/status.h"
#include "platform/path.h"

namespace geometry {

/// Refuses an output that would replace one of the inputs.
inline void requireNoInput(std::string_view output, std::initializer_list<std::string_view> inputs) {
    for (const std::string_view input : inputs) {
        const bool isInput = platform::isSameFile(platform::resolvePath(output), platform::resolvePath(input));
        gridfile::require(input.empty() || !isInput, gridfile::status::outOfRange, output);
    }
}

}  // namespace geometry
