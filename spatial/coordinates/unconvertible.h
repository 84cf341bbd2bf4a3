#pragma once

#include <string_view>

namespace spatial {

/// What a failure says when places would have to go from the earth to a plane that lies nowhere on it, or back. Its
/// status is that of any bad argument to the table library, so only these words tell it apart.
inline constexpr std::string_view unconvertibleSystems =
    "The two coordinate systems cannot be converted into each other: a Non-Earth system has no place on the earth.";

}  // namespace spatial
