#include "ui/grids/housekeeping/version_conversion.h"

#include <QScopeGuard>
#include <algorithm>
#include <numeric>
#include <vector>

#include "gridfile/input_guard.h"
#include "platform/bytes.h"
#include "platform/module.h"
#include "ui/frame/session/engine_bindings.h"

namespace gridman {
namespace {

using namespace gridfile;

GridFileHeader readOlderHeader(const platform::File& file) {
    const std::optional<GridFileHeader> header =
        file.size() >= headerSize ? decodeHeader(readHeaderImage(file)) : std::nullopt;
    require(header && header->type == GridType::Continuous, status::wrongFileKind, file.path());
    require(header->version < gridFileVersion, status::wrongFileKind, file.path() + " is not of an older version");
    require(checkHeader(*header, file.size()) == GridFault::None, status::invalidGrid, file.path());
    return asLegacyHeader(*header);
}

/// For each old code the new one. They differ only where degrees have widened the range to the full circle.
std::vector<std::uint16_t> newCodes(const GridFileHeader& older, const CellCoding& coding) {
    std::vector<std::uint16_t> codes(coding.largestCode() + 1);
    std::iota(codes.begin(), codes.end(), 0);
    if (coding.lo() == older.zmin && coding.hi() == older.zmax) return codes;
    const CellCoding olderCoding(older.zmin, older.zmax, sizeof(std::uint16_t));
    for (std::uint16_t& code : codes) code = static_cast<std::uint16_t>(coding.encode(olderCoding.decode(code)));
    return codes;
}

void describeValues(GridSurfaceInfo& surface, const GridFileHeader& older, GridUnitCode unit) {
    const KindAndRange range = rangeOfKind(unit, older.zmin, older.zmax);
    surface.zmin = range.zmin;
    surface.zmax = range.zmax;
    surface.valueKind = range.kind;
    surface.setZUnits(unit == GridUnitCode::UserDefined ? std::string_view(older.zUnits) : gridUnit(unit).zUnitsName);
}

/// False after a cancel.
bool copyCells(const platform::File& file, const GridFileHeader& older, GridHeader& grid, platform::Progress progress) {
    const platform::Module library = platform::findModule("VKGridApi.dll");
    auto* writeCodes = library.proc<decltype(luSetRawNodeRows16)>("luSetRawNodeRows16");
    require(writeCodes != nullptr, status::stepFailed, "luSetRawNodeRows16");

    const std::vector<std::uint16_t> newCode = newCodes(older, grid.coding());
    std::vector<std::uint16_t> codes(grid.ncols);
    platform::Bytes stored(codes.size() * sizeof(std::uint16_t));
    for (int row = 0; row < grid.nrows; ++row) {
        if (!progress.report(row, grid.nrows)) return false;
        file.readAt(older.cellOffset(row), stored.data(), stored.size());
        for (std::size_t column = 0; column < codes.size(); ++column) {
            codes[column] = newCode[platform::get<std::uint16_t>(&stored[column * sizeof(std::uint16_t)])];
        }
        throwIfFailed(writeCodes(&grid, row, 1, codes.data()), grid.finalGridPath);
    }
    return progress.report(1, 1);
}

}  // namespace

LuErrorCode ConvertGridToVersion2(const std::string& input, const std::string& outputTable, int unitChoice,
                                  platform::ProgressCallback callback) noexcept {
    return guarded([&] {
        require(unitChoice >= 0 && unitChoice < std::ssize(conversionUnits), status::stepFailed);
        refuseToReplace(platform::replaceExtension(outputTable, ".grd"), input);
        const platform::File file(input, platform::OpenMode::Read);
        const GridFileHeader older = readOlderHeader(file);

        const Lattice& nodes = older.lattice;
        GridHeader* grid = nullptr;
        throwIfFailed(
            EngineBindings.luCreateGrid(&grid, outputTable.c_str(), older.coordSys.c_str(), nodes.xmin, nodes.xmax,
                                        nodes.ymin, nodes.ymax, nodes.ncols, nodes.nrows, GridType::Continuous,
                                        StorageKind::Codes16, older.description.c_str()),
            outputTable);
        auto abandon = qScopeGuard([grid] { EngineBindings.luCancelGridCreate(grid); });
        describeValues(*grid->surface, older, conversionUnits.at(unitChoice));
        if (!copyCells(file, older, *grid, platform::Progress(callback))) return status::cancelled;
        abandon.dismiss();
        return EngineBindings.luFinishGridCreate(grid);
    });
}

}  // namespace gridman
