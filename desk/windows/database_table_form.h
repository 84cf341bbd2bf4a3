#pragma once

#include <optional>
#include <string>
#include <vector>

namespace desk {

/// Asks which of a database's tables to open; nothing when the user cancels.
std::optional<std::string> chooseDatabaseTable(const std::string& path, const std::vector<std::string>& tables);

}  // namespace desk
