#pragma once

#include <functional>
#include <map>
#include <string>

#include "platform/door.h"
#include "ui/frame/host/host_commands.h"
#include "ui/frame/session/open_grids.h"

/// What the user points at in the host's front map.
namespace gridman LU_DOOR {

enum class PickMode {
    MapTool,    ///< the click or line just made with a tool
    Selection,  ///< the first selected object
};

enum class PickStatus { Picked, NothingThere, NoLineThere, WrongSelection, Unreadable, OutsideGrid };

/// A point in the grid's coordinate system. False unless it was picked; the user has then been told why.
struct PickedPoint {
    PickStatus status = PickStatus::Picked;
    double x = 0;
    double y = 0;

    explicit operator bool() const { return status == PickStatus::Picked; }
};

struct PickedLine {
    PickStatus status = PickStatus::Picked;
    double x1 = 0;
    double y1 = 0;
    double x2 = 0;
    double y2 = 0;

    explicit operator bool() const { return status == PickStatus::Picked; }
};

/// The picked line, whose ends must lie among the grid's nodes. A click without a drag means the object under it.
PickedLine GetPickedLineInGrid(PickMode mode, const GridHeader& grid);
/// The picked point, which may lie anywhere in the grid's cells.
PickedPoint GetPickedPointInGrid(PickMode mode, const GridHeader& grid);

/// The ground distance along the longer side of a grid, in the unit of its coordinates, or in metres where those are
/// degrees. The grid's system becomes the host's.
double longerSideOf(const GridHeader& grid);

/// The tools that can wait for a click, in the order in which they are served.
enum class PickWaiter { Voronoi, PointDensity, HuffModel, NaturalNeighbour };

/// The wizards that have hidden themselves until the user clicks with the pick tool.
class PendingPicks {
public:
    /// Begins a wait: `continuation` runs at each click until the wizard clears its wait.
    void set(PickWaiter waiter, std::function<void()> continuation) { waiting_[waiter] = std::move(continuation); }
    bool isSet(PickWaiter waiter) const { return waiting_.contains(waiter); }
    void clear(PickWaiter waiter) { waiting_.erase(waiter); }
    void clearAll() { waiting_.clear(); }

    /// Runs the continuation of the first that waits; without one the host goes back to its own tool.
    void serve() const;

private:
    std::map<PickWaiter, std::function<void()>> waiting_;
};

extern PendingPicks PickPending;

}  // namespace gridman
