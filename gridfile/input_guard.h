#pragma once

#include <string>

#include "gridfile/format/status.h"
#include "platform/path.h"

namespace gridfile {

/// No operation writes over what it reads: throws status::outOfRange when both names lead to one file, however they
/// are spelt. An empty `input` stands for none.
inline void refuseToReplace(const std::string& output, const std::string& input) {
    const bool isInput =
        !input.empty() && platform::isSameFile(platform::resolvePath(output), platform::resolvePath(input));
    require(!isInput, status::outOfRange, output + " is an input");
}

}  // namespace gridfile
