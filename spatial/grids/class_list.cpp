#include "spatial/grids/class_list.h"

#include <limits>

#include "platform/numbers.h"
#include "spatial/operation.h"

namespace spatial {

using gridfile::StorageKind;

std::string classText(const GridHeader& grid, const gridfile::ClassDictItem& item) {
    return gridfile::hasNumericClasses(grid.storage) ? platform::formatExact(item.value) : textOf(item.text);
}

void renumber(std::span<float> cells, const Renumbering& numbers) {
    for (float& cell : cells) {
        if (cell > 0) cell = numbers[static_cast<std::size_t>(cell)];
    }
}

int ClassList::add(const std::string& text, gridfile::Rgb colour, double value) {
    require(size() < std::numeric_limits<std::uint16_t>::max(), status::gridTooLarge, "too many classes");
    entries_.push_back({static_cast<std::uint16_t>(size() + 1), colour, text, value});
    numbers_.try_emplace(text, size());
    return size();
}

int ClassList::findOrAdd(const std::string& text, gridfile::Rgb colour, double value) {
    const auto found = numbers_.find(text);
    return found != numbers_.end() ? found->second : add(text, colour, value);
}

Renumbering ClassList::merge(const GridHeader& grid) {
    Renumbering numbers(grid.classes->highest + 1, gridfile::nullValue);
    for (std::uint32_t number = 1; number < numbers.size(); ++number) {
        if (const gridfile::ClassDictItem* item = grid.classes->find(number)) {
            numbers[number] = static_cast<float>(findOrAdd(classText(grid, *item), item->colour(), item->value));
        }
    }
    return numbers;
}

gridfile::GridCreation ClassList::create(gridfile::NewGrid grid) const {
    StorageKind storage = gridfile::storageForClasses(size());
    if (gridfile::hasNumericClasses(grid.storage)) {
        const bool staysNarrow = storage == StorageKind::Classes8 && grid.storage == StorageKind::NumericClasses8;
        storage = staysNarrow ? StorageKind::NumericClasses8 : StorageKind::NumericClasses16;
    }
    grid.type = gridfile::GridType::Classified;
    grid.storage = storage;
    gridfile::GridCreation creation(grid);
    for (const gridfile::ClassEntry& entry : entries_) creation.addClass(entry.text, entry.colour, entry.value);
    return creation;
}

}  // namespace spatial
