#pragma once

#include <memory>

#include "tables/records/table_driver.h"

namespace tabrix {

/// The driver for rows in a `RowListHolder`. The data starts empty, also when opened, and its rows go with its close.
std::unique_ptr<TableDriver> MakeMemoryDriver(TableData& data);

}  // namespace tabrix
