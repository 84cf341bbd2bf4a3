#include "tables/table/table_slots.h"

#include <algorithm>
#include <utility>

#include "tables/errors/cleanup.h"
#include "tables/syntax/identifiers.h"

namespace tabrix {
namespace {

using Slots = std::vector<std::unique_ptr<TableObject>>;

/// Never destroyed: a table that is still open when the process ends must not be closed after the layers beneath it.
union LastingSlots {
    constexpr LastingSlots() : slots() {}
    ~LastingSlots() {}
    Slots slots;
};

constinit LastingSlots lasting;
Slots& slots = lasting.slots;

}  // namespace

TbxlHandle AddTableSlot(std::unique_ptr<TableObject> table) {
    auto slot = std::find(slots.begin(), slots.end(), nullptr);
    if (slot == slots.end()) slot = slots.emplace(slot);
    *slot = std::move(table);
    return static_cast<TbxlHandle>(slot - slots.begin()) + 1;
}

std::unique_ptr<TableObject>& slotOf(TbxlHandle handle) {
    require(handle >= 1 && handle <= std::ssize(slots) && slots[handle - 1], error::badArgument);
    return slots[handle - 1];
}

TableObject& changeableTableOf(TbxlHandle handle) {
    TableObject& table = tableOf(handle);
    if (table.mode != AccessMode::Update) throw TableError(error::tableReadOnly, table.path());
    return table;
}

TableObject* FindTableByAlias(std::string_view alias) {
    for (const auto& table : slots) {
        if (table && EqualTextNoCase(TableNameFromPath(table->path()), alias)) return table.get();
    }
    return nullptr;
}

bool isAnyTableOpen() {
    return std::ranges::any_of(slots, [](const auto& table) { return table != nullptr; });
}

void closeAllTables() {
    AllSteps all;
    for (auto& table : std::exchange(slots, {})) {
        if (table) all.take([&] { CloseTable(std::move(table)); });
    }
    all.finish();
}

}  // namespace tabrix
