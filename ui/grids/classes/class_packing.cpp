#include "ui/grids/classes/class_packing.h"

#include <limits>
#include <optional>
#include <vector>

#include "gridfile/format/class_dictionary.h"
#include "platform/bytes.h"
#include "platform/progress.h"
#include "ui/frame/session/closed_grid.h"
#include "ui/frame/session/engines.h"
#include "ui/frame/session/gate_grid.h"
#include "ui/frame/session/session.h"

namespace gridman {
namespace {

using gridfile::ClassEntry;
using gridfile::GridFileHeader;
using gridfile::StorageKind;
namespace status = gridfile::status;

constexpr std::size_t mostClassesInOneByte = 254;

StorageKind packedStorage(StorageKind present, std::size_t classCount) {
    const bool isNarrow = classCount <= mostClassesInOneByte;
    if (gridfile::hasNumericClasses(present)) {
        return isNarrow ? StorageKind::NumericClasses8 : StorageKind::NumericClasses16;
    }
    return isNarrow ? StorageKind::Classes8 : StorageKind::Classes16;
}

bool isPacked(const GridHeader& grid) {
    return grid.classes->count == grid.classes->highest &&
           grid.bytesPerCell <= gridfile::bytesPerCell(packedStorage(grid.storage, grid.classes->count));
}

/// Gives the classes their new numbers, and answers with the new number for each old one.
std::vector<std::uint16_t> renumber(std::vector<ClassEntry>& classes) {
    std::vector<std::uint16_t> newNumber(std::numeric_limits<std::uint16_t>::max() + 1);
    std::uint16_t last = 0;
    for (ClassEntry& entry : classes) entry.number = newNumber[entry.number] = ++last;
    return newNumber;
}

void recodeRow(const platform::Bytes& cells, int width, const std::vector<std::uint16_t>& newNumber,
               platform::Bytes& packed, int packedWidth) {
    for (std::size_t column = 0; column < cells.size() / width; ++column) {
        const std::uint8_t* cell = &cells[column * width];
        const std::uint16_t number = newNumber[width == 1 ? *cell : platform::get<std::uint16_t>(cell)];
        if (packedWidth == 1) {
            packed[column] = static_cast<std::uint8_t>(number);
        } else {
            platform::put<std::uint16_t>(&packed[column * 2], number);
        }
    }
}

/// False after a cancel.
bool writePacked(platform::NewFile& output, platform::Progress progress) {
    const platform::File input(output.path(), platform::OpenMode::Read);
    const std::optional<GridFileHeader> header = gridfile::decodeHeader(gridfile::readHeaderImage(input));
    gridfile::require(header && header->type == gridfile::GridType::Classified, status::invalidGrid, input.path());
    std::vector<ClassEntry> classes = gridfile::readDictionary(input, *header);
    gridfile::require(gridfile::checkDictionary(classes, header->storage) == gridfile::GridFault::None,
                      status::invalidGrid, input.path());
    const std::vector<std::uint16_t> newNumber = renumber(classes);

    GridFileHeader packed = *header;
    packed.storage = packedStorage(header->storage, classes.size());
    const gridfile::HeaderImage image = gridfile::encodeHeader(packed);
    output.write(image.data(), image.size());

    const int width = gridfile::bytesPerCell(header->storage);
    const int packedWidth = gridfile::bytesPerCell(packed.storage);
    const std::size_t columns = packed.lattice.ncols;
    platform::Bytes cells(columns * width);
    platform::Bytes packedCells(columns * packedWidth);
    for (int row = 0; row < packed.lattice.nrows; ++row) {
        if (!progress.report(row, packed.lattice.nrows)) return false;
        input.readAt(header->cellOffset(row), cells.data(), cells.size());
        recodeRow(cells, width, newNumber, packedCells, packedWidth);
        output.write(packedCells.data(), packedCells.size());
    }

    platform::Bytes tail = gridfile::dictionaryImage(classes, packed.storage);
    tail.resize(tail.size() + gridfile::trailerSize);
    output.write(tail.data(), tail.size());
    output.complete();
    return true;
}

}  // namespace

void PackClassifiedGrid(GridHeader& grid) {
    if (isPacked(grid)) return;
    std::optional<platform::NewFile> packed;
    const RunOutcome outcome = runEngine("Packing Grid", [&] {
        return gridfile::guarded([&] {
            const bool isWhole = writePacked(packed.emplace(grid.gridPath), platform::Progress(luUpdateProgress));
            return isWhole ? status::ok : status::cancelled;
        });
    });
    if (outcome != RunOutcome::Done) return;

    const ClosedGrid closed(grid);
    closeGateGrid(grid);
    succeeded(gridfile::guarded([&] { packed->commit(); }));
}

}  // namespace gridman
