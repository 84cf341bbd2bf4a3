#pragma once

#include "platform/door.h"
#include "ui/host/session/open_grids.h"

/// The commands of the Grid Manager that are more than the showing of a form. What the host refuses is thrown.
namespace gridman LU_DOOR {

/// These three do nothing unless the host has the grid's raster table open. The record is gone after a close or delete.
void closeGrid(const GridHeader& grid);
/// Asks for a name; the copy is not opened.
void copyGrid(GridHeader& grid);
/// Asks first.
void deleteGrid(const GridHeader& grid);

/// What follows the user's click on a display box of a row: a grid is always drawn with its colours, its shading or
/// both.
void switchDisplay(int row, GridBox clicked, bool ticked);

/// The contouring form for a continuous grid, the areas of its classes for a classified one.
void contourGrid(const GridHeader& grid);
void alterMetadata();
/// Shows the contouring engine's own dialog.
void convertClassesToNumbers();

/// Starts the viewer, which lives on by itself.
void viewInThreeDimensions(const GridHeader& grid);
/// Makes the drape tool the host's map tool.
void offerDrapeTool();

}  // namespace gridman
