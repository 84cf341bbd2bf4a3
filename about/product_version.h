#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"

namespace about LU_DOOR {

struct ProductVersion {
    /// Reads a version text such as "3, 5, 0, 31".
    explicit ProductVersion(std::string_view text);
    /// The version of the public API's library; empty while it isn't loaded.
    static ProductVersion ofLoadedApi();

    /// The version as the user sees it: "Version 3.5".
    std::string line() const;

    std::string digits;  ///< "350", which also names the product's settings
    std::string build;   ///< "31"
};

}  // namespace about
