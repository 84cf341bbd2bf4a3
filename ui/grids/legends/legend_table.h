#pragma once

#include <QString>
#include <optional>
#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// The table that a legend becomes.
struct LegendTable {
    std::string path;
    std::string alias;  ///< its name in the host, which no other table has
    /// The name of an older legend with that path, which is open and may be replaced.
    std::optional<std::string> older = {};
};

/// The path with "_" for every blank among the first 31 characters of its file name.
QString UnderscoreSpaces(const QString& path);

/// The name that the host would give the table of that file.
std::string tableAliasFor(const std::string& path);
/// The same with a number behind it when an open table, other than `except`, has that name.
std::string freeAliasFor(const std::string& path, const std::optional<std::string>& except = {});

/// The name of the open legend with that path.
std::optional<std::string> findOpenLegend(const std::string& path);

/// Asks whether an open legend may be replaced; any other table at that path has been settled. Nothing after a no.
std::optional<LegendTable> claimLegendTable(const std::string& path);

}  // namespace gridman
