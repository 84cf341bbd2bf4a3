#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "gridfile/library/grid_record.h"

namespace gridfile {

/// Owns records in slots that count from 1. An address is only ever looked up, never read.
class RecordTable {
public:
    static constexpr std::size_t growth = 256;

    /// The highest slot number, which grows when all slots are taken.
    std::size_t slotCount() const { return slots_.size(); }

    /// Takes the lowest empty slot.
    GridId add(std::unique_ptr<GridRecord> record);
    /// Null for an empty slot and a number that is no slot's.
    GridRecord* at(std::intptr_t slot) const;
    /// 0 when no slot holds the header at that address.
    GridId slotOf(std::intptr_t headerAddress) const;
    GridId slotOf(const GridHeader* header) const { return slotOf(reinterpret_cast<std::intptr_t>(header)); }
    /// Empties the slot. Null as for at().
    std::unique_ptr<GridRecord> take(GridId slot);

    /// In the order of their slots.
    std::vector<GridHeader*> headers() const;

private:
    std::vector<std::unique_ptr<GridRecord>> slots_{growth};
};

RecordTable& openGrids();
RecordTable& gridsBeingCreated();

}  // namespace gridfile
