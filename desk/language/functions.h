// The functions of the host's language, by subject.
#pragma once

#include <span>

#include "desk/data/host_error.h"
#include "desk/session/session.h"

namespace desk {

using Arguments = std::span<const Value>;

struct Function {
    const char* name;
    std::size_t fewestArguments;
    std::size_t mostArguments;
    Value (*body)(Session& session, Arguments arguments);
};

/// The application, paths, and numbers as texts.
std::span<const Function> systemFunctions();
std::span<const Function> tableFunctions();
/// Windows, layers and what the user did with a map tool.
std::span<const Function> mapFunctions();
std::span<const Function> objectFunctions();
std::span<const Function> styleFunctions();

/// For the functions that are asked by number what they are to tell.
inline HostError unknownItem(const char* function, const Value& item) {
    return HostError(std::string(function) + " has no item " + item.text() + ".");
}

}  // namespace desk
