// Columns of tables by their names, where an operation takes a number.
//
// A column's number shifts when another program adds or drops one. So dialogs hand over a number that stands for the
// column's name, and an operation looks that up once it has the table open (tabrix::Table::fieldMeantBy). Other callers
// may go on counting columns from 1.
#pragma once

#include <string>
#include <string_view>

#include "platform/door.h"

namespace platform LU_DOOR {

/// The number that stands for a column of this name, in any table, as long as the process lives.
int columnNamed(std::string_view name);

/// The name behind such a number; empty for a column that is meant by its place.
std::string nameOfColumn(int number);

}  // namespace platform
