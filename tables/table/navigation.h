// How a query moves through its rows; query_cursor.h tells who uses queries.
#pragma once

#include <cstdint>

#include "tables/table/query_cursor.h"

namespace tabrix LU_DOOR {

enum class NavigateCommand : std::uint8_t { Next = 1, Previous = 2, BeforeFirst = 3, AfterLast = 4, GoTo = 5 };

struct Navigated {
    /// The row of the cursor's last table; 0 when none was read.
    std::int32_t row = 0;
    /// The cursor stands before its first row or behind its last.
    bool offEnd = false;
};

/// Moves the cursor, during an access, and reads the row of each of its tables into their fields. When there is none,
/// all their values are emptied, unless the command only places the cursor at an end.
Navigated NavigateRecord(QueryCursor& cursor, NavigateCommand command, std::int32_t position = 0);

}  // namespace tabrix
