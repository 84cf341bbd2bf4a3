#pragma once

#include <cstdint>
#include <string>

#include "engines/estimators/grid_net.h"
#include "gridfile/format/grid_header.h"
#include "platform/door.h"

namespace geostat LU_DOOR {

/// The grid nets of the geostatistics libraries. The fields tell of a loaded grid.
struct NetVariant {
    using Coordinate = double;
    using Height = float;
    using Range = float;
    static constexpr bool nullsBeyondBounds = true;
    static constexpr bool hasFileHeader = false;

    gridfile::GridType kind = gridfile::GridType::Continuous;
    std::string coordSys;
    std::string coordSysName;
    gridfile::GridUnitCode valueKind = gridfile::GridUnitCode::UserDefined;
    std::string zUnits;
};

using T_net_head = estimators::T_net_head<NetVariant>;
using T_net_parm = estimators::T_net_parm<NetVariant>;
using estimators::TNet;

/// The null value of a net loaded from a continuous grid.
constexpr float loadedNull = -1e37F;

/// Describes the net in the record, which borrows its rows. `secondRows` stays as it is.
void SetTNet(T_net_parm& net, TNet& record);

/// Opens a grid; null when that fails. The caller closes it with luCloseGrid.
gridfile::GridHeader* OpenGridByName(const char* path);

/// Loads a window of an open grid, values or class numbers. Rows count from the north, and so do those of the net
/// until `XReflect`; -1 stands for the last column or row. Returns 0, or 1 when the window cannot be read.
int AllocateVKDGrid(const gridfile::GridHeader* grid, T_net_parm* net, int firstColumn, int firstRow, int lastColumn,
                    int lastRow);

}  // namespace geostat

extern template struct estimators::T_net_head<geostat::NetVariant>;
extern template struct estimators::T_net_parm<geostat::NetVariant>;
