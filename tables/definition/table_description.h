#pragma once

#include <cstdint>

#include "platform/door.h"

/// What `TbxlDescribeTable` tells of a view. Table numbers count from 0 in `TbxlTableDescription::tables`.
namespace tabrix LU_DOOR {

struct TbxlDescribedTable {
    char path[260];
    char alias[32];
};

struct TbxlDescribedColumn {
    char alias[32];  ///< Empty when the Select list gives none.
    std::int32_t table;
    char field[32];
};

struct TbxlDescribedJoin {
    std::int32_t firstTable;
    char firstField[32];
    std::int32_t secondTable;
    char secondField[32];
};

struct TbxlTableDescription {
    std::int32_t tableCount;
    TbxlDescribedTable* tables;
    std::int32_t columnCount;
    TbxlDescribedColumn* columns;
    TbxlDescribedJoin* joins;  ///< The first `tableCount - 1` link each table to the next.
};

}  // namespace tabrix
