#pragma once

#include <QString>
#include <optional>
#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

/// The table into which a legend is drawn.
struct LegendTable {
    std::string path;
    std::string alias;  ///< its name in the host
};

/// The path with "_" for every blank among the first 31 characters of its file name.
QString UnderscoreSpaces(const QString& path);

/// The name that the host would give the table of that file.
std::string tableAliasFor(const std::string& path);

/// Makes the name of that file's table free: an open table that has it is closed, if the user agrees.
std::optional<LegendTable> claimLegendTable(const std::string& path);

}  // namespace gridman
