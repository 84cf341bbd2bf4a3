#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>

#include "platform/door.h"
#include "ui/frame/forms/input_table.h"
#include "ui/frame/host/host_object.h"
#include "ui/frame/session/picks.h"

/// How a tool has the user click a region in a map, and hands that region to an engine.
namespace gridman LU_DOOR {

/// Ends all other waits and switches the host's pick tool on. `continuation` runs at each click until `endPick`. It
/// may own whatever the tool needs later, which is then freed however the wait ends.
void beginPick(PickWaiter waiter, std::function<void()> continuation);
/// Gives the host its own tool back.
void endPick(PickWaiter waiter);

/// Whether the user has opened a table of that file since the tool checked its name; they are then told.
bool isOpenMeanwhile(const std::string& output);

/// The first region of one polygon among those objects. When there is none, the user has been asked for one.
std::optional<HostRow> simpleRegionAmong(std::span<const HostRow> objects);

/// A row of a table file that the engines can read.
struct RegionFile {
    std::string path;
    int row = 0;
    /// Set when the file is a copy, which lasts as long as this.
    std::optional<TemporaryTable> copy;
};

/// The region's own table, or a copy of its row when that has no file, unsaved edits or another system than `coordSys`
/// (empty: any will do). Nothing when the user declines to save the table's edits.
std::optional<RegionFile> fileOf(const HostRow& region, const std::string& coordSys = {});
/// A copy of the region's row, also where its own table would do.
RegionFile copyOfRegion(const HostRow& region, const std::string& coordSys = {});

}  // namespace gridman
