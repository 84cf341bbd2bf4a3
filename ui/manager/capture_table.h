#pragma once

#include <QStringList>
#include <span>

#include "platform/door.h"
#include "ui/manager/map_point.h"

/// The host's temporary table "luCapture" ("luCapture_2" beside a table of the user's), into which Grid Info writes a
/// row for each point: X, Y and a column for each grid. All of it throws when the host refuses.
namespace gridman LU_DOOR {

bool CaptureTableOpen();

/// The grids' file names made into names that the host takes and that differ from each other, and from X and Y.
QStringList captureColumnNames(std::span<GridHeader* const> grids);

/// Makes the table and a browser on it. The map stays in front, with the Grid Info tool.
void createCaptureTable(std::span<GridHeader* const> grids);
/// Appends the row of a point. The readings stand in the order of the table's grids.
void addCaptureRow(QPointF place, std::span<const GridReading> readings);
/// Offers to save the table, if it is open, and drops it. When the saving fails it stays open. After a cancel it stays
/// too, and is the user's from then on.
void closeCaptureTable();

}  // namespace gridman
