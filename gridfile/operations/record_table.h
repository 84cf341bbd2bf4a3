#pragma once

#include <cstddef>
#include <memory>
#include <vector>

#include "gridfile/operations/grid_record.h"

namespace gridfile {

/// Owns records in slots that count from 1. An address is only ever looked up, never read.
class RecordTable {
public:
    static constexpr std::size_t growth = 256;

    /// The highest slot number, which grows when all slots are taken.
    std::size_t slotCount() const { return slots_.size(); }

    /// Puts the record into the lowest empty slot, and returns that slot's number.
    GridId add(std::unique_ptr<GridRecord> record);
    /// The record in a slot; null for an empty slot and a number that is no slot's.
    GridRecord* at(std::intptr_t slot) const;
    /// The slot that holds the header at that address; 0 when none does.
    GridId slotOf(std::intptr_t headerAddress) const;
    GridId slotOf(const GridHeader* header) const { return slotOf(reinterpret_cast<std::intptr_t>(header)); }
    /// Takes the record out of its slot; null when there is none.
    std::unique_ptr<GridRecord> take(GridId slot);

    /// The headers of all records, in the order of their slots.
    std::vector<GridHeader*> headers() const;

private:
    std::vector<std::unique_ptr<GridRecord>> slots_{growth};
};

RecordTable& openGrids();
RecordTable& gridsBeingCreated();

}  // namespace gridfile
