#pragma once

#include "platform/door.h"
#include "ui/frame/session/open_grids.h"

class QComboBox;

/// Drop-down lists of the open grids.
namespace gridman LU_DOOR {

enum class GridKinds { None, Continuous, Classified, Both };

/// Replaces the items by the open grids of those kinds, and selects the current grid if it is among them, else the
/// first. An item goes when its grid is closed.
void FillGridComboBox(QComboBox* combo, GridKinds kinds);

/// The grid that is selected; null for an empty list.
GridHeader* selectedGrid(const QComboBox* combo);
GridHeader* gridAt(const QComboBox* combo, int index);
/// Selects a grid. False, and the selection stays, when it is not in the list.
bool selectGrid(QComboBox* combo, const GridHeader* grid);

}  // namespace gridman
