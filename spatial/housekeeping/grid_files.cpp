// A grid as its two files. They are found without opening the grid, which may write default colours into it.
#include "gridfile/format/raster_table.h"
#include "platform/file.h"
#include "spatial/grids/output_names.h"
#include "spatial/operation.h"

namespace spatial {
namespace {

struct GridFiles {
    std::string table;
    std::string grid;
    gridfile::GridType type;
};

GridFiles findGridFiles(const char* tablePath) {
    const std::string table = platform::resolvePath(tablePathOf(tablePath));
    const platform::File file(gridfile::GridPathFromRasterTable(table), platform::OpenMode::Read);
    gridfile::HeaderImage image{};
    const bool isWhole = file.readSomeAt(0, image.data(), image.size()) == image.size();
    const std::optional<gridfile::GridFileHeader> header = gridfile::decodeHeader(image);
    if (!isWhole || !header) throw StatusError(status::cannotOpen, file.path() + " is no grid");
    return {table, file.path(), header->type};
}

GridFiles targetFiles(const GridFiles& source, const char* targetTable) {
    const std::string table = platform::resolvePath(tablePathOf(targetTable));
    const std::string grid =
        platform::resolvePath(platform::replaceExtension(table, gridfile::gridExtension(source.type)));
    refuseToReplace(table, source.table);
    refuseToReplace(grid, source.grid);
    require(!platform::isReadOnly(grid), status::writeFailed, grid);
    return {table, grid, source.type};
}

/// Whatever goes wrong with the files in `work` is a failed write.
void changeFiles(auto work) {
    gridfile::withFileStatus(work, status::writeFailed);
}

/// The table at its new place, complete but not yet committed.
platform::NewFile prepareTable(const GridFiles& source, const GridFiles& target) {
    const std::optional<std::string> text =
        gridfile::withFileName(gridfile::readTableText(source.table), platform::fileNameOf(target.grid));
    if (!text) throw StatusError(status::cannotOpen, source.table + " names no file");
    platform::NewFile table(target.table);
    table.write(*text);
    table.complete();
    return table;
}

void requireChangeable(const GridFiles& files) {
    require(!platform::isReadOnly(files.grid) && !platform::isReadOnly(files.table), status::writeFailed, files.table);
}

}  // namespace

LuErrorCode luCopyGrid(const char* sourceTable, const char* targetTable) {
    return runOperation([&] {
        const GridFiles source = findGridFiles(sourceTable);
        const GridFiles target = targetFiles(source, targetTable);
        changeFiles([&] {
            platform::NewFile table = prepareTable(source, target);
            platform::copyFile(source.grid, target.grid);
            try {
                table.commit();
            } catch (...) {
                platform::removeFile(target.grid);
                throw;
            }
        });
    });
}

LuErrorCode luRenameGrid(const char* oldTable, const char* newTable) {
    return runOperation([&] {
        const GridFiles source = findGridFiles(oldTable);
        const GridFiles target = targetFiles(source, newTable);
        requireChangeable(source);
        changeFiles([&] {
            platform::NewFile table = prepareTable(source, target);
            platform::renameFile(source.grid, target.grid);
            try {
                table.commit();
                if (!platform::removeFile(source.table)) {
                    platform::removeFile(target.table);
                    throw StatusError(status::writeFailed, source.table);
                }
            } catch (...) {
                platform::renameFile(target.grid, source.grid);
                throw;
            }
        });
    });
}

LuErrorCode luDeleteGrid(const char* table) {
    return runOperation([&] {
        const GridFiles files = findGridFiles(table);
        requireChangeable(files);
        require(platform::removeFile(files.grid), status::writeFailed, files.grid);
        require(platform::removeFile(files.table), status::writeFailed, files.table);
    });
}

LuErrorCode GridCheck(GridHeader* grid) {
    return runOperation([&] {
        const std::optional<std::uint64_t> size = platform::fileSize(validGrid(grid).gridPath);
        if (!size) return status::cannotOpen;
        return *size >= grid->endOfCells() ? status::ok : status::readFailed;
    });
}

}  // namespace spatial
