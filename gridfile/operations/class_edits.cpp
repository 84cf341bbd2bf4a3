#include <limits>

#include "gridfile/VKGridApi.h"
#include "gridfile/operations/grid_record.h"
#include "gridfile/operations/neighbours.h"

namespace gridfile {
namespace {

std::uint16_t highestStorableClass(const GridHeader& grid) {
    return grid.bytesPerCell == 1 ? std::numeric_limits<std::uint8_t>::max()
                                  : std::numeric_limits<std::uint16_t>::max();
}

ClassTable& classesOf(const GridHeader* grid) {
    GridRecord& record = recordOf(grid);
    require(grid->isClassified(), status::invalidGrid, grid->finalGridPath);
    return record.classes();
}

std::uint16_t existingClass(const GridHeader& grid, int number) {
    if (grid.classes->find(static_cast<std::uint32_t>(number)) == nullptr) {
        throw StatusError(status::invalidGrid,
                          std::string(grid.finalGridPath) + " has no class " + std::to_string(number));
    }
    return static_cast<std::uint16_t>(number);
}

}  // namespace

LuErrorCode luAddGRCDictItem(GridHeader* grid, std::uint16_t* classNumber, const char* text, double value,
                             std::uint32_t colour) {
    std::optional<std::uint16_t> number;
    const LuErrorCode result = guarded([&] {
        GridRecord& record = validRecordOf(grid);
        if (!grid->isClassified()) return;
        if (text == nullptr && !hasNumericClasses(grid->storage) && grid->classes->numeric == 0) return;
        number = record.classes().add(text, value, unpackColour(colour), highestStorableClass(*grid));
        if (number && !record.isBeingCreated()) grid->dirty = 1;
    });
    if (result != status::ok) return result;
    if (!number) return messageNumber(status::badArgument);
    if (classNumber != nullptr) *classNumber = *number;
    return status::ok;
}

LuErrorCode luCopyGRCDict(const GridHeader* source, GridHeader* destination) {
    return guarded([&] {
        GridRecord& record = validRecordOf(destination);
        require(&validRecordOf(source) != &record, status::invalidGrid, source->finalGridPath);
        const bool numeric = hasNumericClasses(source->storage);
        const bool fits = source->isClassified() && destination->isClassified() &&
                          numeric == hasNumericClasses(destination->storage) &&
                          source->classes->highest <= highestStorableClass(*destination);
        require(fits, status::wrongGridType, destination->finalGridPath);

        record.classes().assign(entriesOf(*source->classes), !numeric);
        destination->classes->numeric = source->classes->numeric;
        if (!record.isBeingCreated()) destination->dirty = 1;
    });
}

LuErrorCode luUpdateClassString(GridHeader* grid, int classNumber, const char* text) {
    return guarded([&] {
        ClassTable& classes = classesOf(grid);
        require(!hasNumericClasses(grid->storage), status::wrongGridType, grid->finalGridPath);
        classes.setText(existingClass(*grid, classNumber), text != nullptr ? text : "");
        grid->dirty = 1;
    });
}

LuErrorCode luUpdateClassColor(GridHeader* grid, int classNumber, const std::uint8_t rgb[3]) {
    return guarded([&] {
        ClassTable& classes = classesOf(grid);
        const std::uint16_t number = existingClass(*grid, classNumber);
        requireArguments(rgb);
        const Rgb colour{rgb[0], rgb[1], rgb[2]};
        classes.setColour(number, colour);
        grid->dirty = 1;
        showClassColour(*grid, number, colour);
    });
}

}  // namespace gridfile
