#pragma once

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

/// The commands of the Grid Manager that are more than the showing of a form. What the host refuses is thrown.
namespace gridman LU_DOOR {

/// These close, copy and delete a grid, if the host has its raster table open. Closing or deleting ends the record.
void closeGrid(const GridHeader& grid);
/// Copies a grid under a name that it asks for; the copy is not opened.
void copyGrid(GridHeader& grid);
/// Deletes a grid's files, after asking.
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
