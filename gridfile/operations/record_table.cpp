/*
 * Keeps the records of open grids and of those being created in two tables that live as long as
 * the library. A slot's number serves as the grid's id, so a record stays in its slot until it is
 * taken out.
 */
#include "gridfile/operations/record_table.h"

#include <algorithm>

#include "gridfile/VKGridApi.h"

namespace gridfile {
namespace {

/// Made when the library is loaded, so that it outlasts every library and program that uses it.
struct Tables {
    RecordTable open;
    RecordTable beingCreated;

    // Saves changed grids that were never closed. The body runs before the members are destroyed,
    // so the records still exist; grids being created are not written.
    ~Tables() {
        for (GridHeader* grid : open.headers()) {
            if (grid->dirty != 0 && !grid->record->isInherited()) UpdateGridFile(grid);
        }
    }
} tables;

}  // namespace

GridId RecordTable::add(std::unique_ptr<GridRecord> record) {
    const auto index = static_cast<std::size_t>(std::find(slots_.begin(), slots_.end(), nullptr) - slots_.begin());
    // With all 256 slots taken, the search ends at index 256, the table grows to 512, and the
    // record gets number 257.
    if (index == slots_.size()) slots_.resize(index + growth);
    slots_[index] = std::move(record);
    return static_cast<GridId>(index + 1);
}

GridRecord* RecordTable::at(std::intptr_t slot) const {
    return slot >= 1 && slot <= std::ssize(slots_) ? slots_[slot - 1].get() : nullptr;
}

GridId RecordTable::slotOf(std::intptr_t headerAddress) const {
    for (std::size_t index = 0; index < slots_.size(); ++index) {
        if (slots_[index] && reinterpret_cast<std::intptr_t>(&slots_[index]->header()) == headerAddress) {
            return static_cast<GridId>(index + 1);
        }
    }
    return 0;
}

std::unique_ptr<GridRecord> RecordTable::take(GridId slot) {
    // The slot stays behind empty, so other numbers keep their meaning and add can fill it again.
    return at(slot) != nullptr ? std::move(slots_[slot - 1]) : nullptr;
}

std::vector<GridHeader*> RecordTable::headers() const {
    std::vector<GridHeader*> headers;
    for (const auto& record : slots_) {
        if (record) headers.push_back(&record->header());
    }
    return headers;
}

RecordTable& openGrids() {
    return tables.open;
}

RecordTable& gridsBeingCreated() {
    return tables.beingCreated;
}

}  // namespace gridfile
