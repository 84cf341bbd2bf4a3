#pragma once

#include <QString>
#include <optional>
#include <string>

#include "platform/door.h"

namespace gridman LU_DOOR {

class HostTable;

/// Lets the user choose a projection for work with areas on a table in longitude and latitude, after telling why one is
/// needed and what for. Proposed is the UTM zone in which the table lies, unless it is much wider. Nothing after a
/// cancel.
std::optional<std::string> chooseAreaProjection(const HostTable& table, const QString& reason, const QString& advice);

}  // namespace gridman
