/*
 * Writes one grid out in a requested format. luExportGrid checks the grid and the format number,
 * then takes one of three routes: a format that fits one file goes through exportFile and a writer
 * from formats.h, a bitmap also gets a table with its lattice and coordinate system, and the point
 * table is written row by row without an ExportFile. Commit or finish comes last on each route,
 * after the cancel checks. The two short entry points at the end pass a null value of 0 to
 * luExportGrid.
 */
#include <algorithm>

#include "gridfile/grid_name.h"
#include "platform/file_set.h"
#include "spatial/coordinates/coord_sys.h"
#include "spatial/export/formats.h"
#include "spatial/grids/class_list.h"
#include "spatial/grids/grid_view.h"
#include "spatial/grids/output_names.h"
#include "spatial/operation.h"
#include "tables/row_writer.h"

namespace spatial {
namespace {

using gridfile::RasterTable;

// The grid is a reference and the path the caller's own pointer, so a request must not outlive the
// luExportGrid call that built it.
struct ExportRequest {
    const GridHeader& grid;
    const char* path;
    double nullValue;
    ProgressCallback progress;
};

// A false from the writer means a cancel; returning then skips commit(), so the new file does not
// take its place.
LuErrorCode exportFile(const ExportRequest& request, bool (*write)(ExportFile&)) {
    ExportFile out(request.grid, textOf(request.path), request.nullValue, request.progress);
    if (!write(out)) return status::cancelled;
    out.file().commit();
    return status::ok;
}

/// Whether the table may be written for the bitmap: it is not there yet, or was made for a bitmap of that name.
bool isFreeFor(const std::string& table, const std::string& bitmap) {
    platform::settleFiles(table);
    if (!platform::fileExists(table)) return true;
    // A file that yields no raster table counts as taken, which keeps a table of another kind from
    // being overwritten.
    const std::optional<RasterTable> present = RasterTable::read(table);
    return present && platform::absolutePath(gridfile::rasterFilePath(table, present->fileName, present->charset)) ==
                          platform::absolutePath(bitmap);
}

/// A bitmap is often named after its grid, whose table must not be lost.
std::string tableForBitmap(const std::string& bitmap, const GridHeader& grid) {
    // For hills.bmp the first choice is hills.tab. If that is the grid's own table or describes
    // another file, hills_bmp.tab is tried, and if this is taken too the export fails.
    std::string table = platform::resolvePath(platform::replaceExtension(bitmap, ".tab"));
    const bool isOfGrid = platform::absolutePath(table) == platform::absolutePath(grid.tablePath);
    if (!isOfGrid && isFreeFor(table, bitmap)) return table;
    table = platform::resolvePath(platform::replaceExtension(bitmap, "") + "_bmp.tab");
    require(isFreeFor(table, bitmap), status::outOfRange, table + " belongs to another file");
    return table;
}

// The table's name is settled before the pixels are written, so a taken name fails before the long
// part of the work.
LuErrorCode exportBitmap(const ExportRequest& request) {
    const GridHeader& grid = request.grid;
    ExportFile out(grid, textOf(request.path), request.nullValue, request.progress);
    const std::string bitmap = out.file().path();
    require(gridfile::suitsRasterTable(platform::fileNameOf(bitmap)), status::cannotOpen, bitmap);
    platform::NewFile tableFile(tableForBitmap(bitmap, grid));
    if (!writeBitmap(out)) return status::cancelled;

    // The table refers to the bitmap by its bare file name; it can do so because its own path is
    // the bitmap's with a new ending.
    RasterTable table = RasterTable::forLattice(platform::fileNameOf(bitmap), grid.lattice());
    table.charset = gridfile::luGetCharSetName();
    table.coordSys = grid.coordSys;
    table.units = grid.unitsName;
    table.transparent = true;
    tableFile.write(table.text());
    // Both files are complete at this point; a cancel in writeBitmap has returned before either
    // was committed.
    platform::commitTogether(out.file(), tableFile);
    return status::ok;
}

/// By class number; none for a continuous grid.
std::vector<std::string> classTextsOf(const GridHeader& grid) {
    // The class number is the index, so slot 0 and unused numbers stay empty: classes 1 and 4 give
    // five texts, with 0, 2 and 3 empty. An empty vector is how fieldFor and exportPointTable
    // recognise a continuous grid.
    std::vector<std::string> texts(grid.isClassified() ? grid.classes->highest + 1 : 0);
    for (std::uint32_t number = 1; number < texts.size(); ++number) {
        if (const gridfile::ClassDictItem* item = grid.classes->find(number)) texts[number] = classText(grid, *item);
    }
    return texts;
}

tabrix::TbxlFieldInfo fieldFor(const std::vector<std::string>& classTexts) {
    constexpr std::size_t widestText = 254;
    if (classTexts.empty()) return tabrix::makeFieldInfo(luApiGetString(text::ValueField), tabrix::FieldType::Float);
    // The early return above matters here, since std::ranges::max needs at least one element. The
    // clamp then gives 12 for a longest text of 12 bytes, 254 for one of 300, and 1 if the texts
    // are all empty.
    const std::size_t longest = std::ranges::max(classTexts, {}, &std::string::size).size();
    const auto width = static_cast<int>(std::clamp<std::size_t>(longest, 1, widestText));
    return tabrix::makeFieldInfo(luApiGetString(text::ClassField), tabrix::FieldType::Char, width);
}

// Adds one point per node that is not null, with its value or class text. The cells of a
// classified grid index the texts directly, so they must not exceed the highest class number.
LuErrorCode exportPointTable(const ExportRequest& request) {
    gridfile::GridReader reader(request.grid);
    const gridfile::DecimalNumbers numbers = restoreNumbers(reader);
    const Lattice lattice = reader.lattice();
    const std::string path = tablePathOf(request.path);
    refuseToReplace(path, request.grid);
    const std::vector<std::string> texts = classTextsOf(request.grid);
    tabrix::RowWriter writer(path, {{fieldFor(texts)}, systemOf(request.grid.coordSys)});
    Progress progress(request.progress);
    std::vector<float> cells(lattice.ncols);
    for (int row = 0; row < lattice.nrows; ++row) {
        // Asked before the row is read, so a cancel takes effect between rows and leaves without
        // writer.finish().
        if (!progress.report(row, lattice.nrows)) return status::cancelled;
        readCells(reader, lattice.wholeRows(row, 1), cells);
        for (int column = 0; column < lattice.ncols; ++column) {
            const float cell = cells[column];
            if (gridfile::isNull(cell)) continue;
            const tabrix::TbxlObject point = pointObject({lattice.x(column), lattice.y(row)});
            writer.add({texts.empty() ? tabrix::Cell(numbers.of(cell)) : tabrix::Cell(texts[static_cast<int>(cell)])},
                       &point);
        }
    }
    // The last chance to cancel before the table is finished.
    if (!progress.report(1, 1)) return status::cancelled;
    writer.finish();
    return status::ok;
}

}  // namespace

LuErrorCode luExportGrid(GridHeader* grid, std::int32_t format, const char* output, double nullValue,
                         ProgressCallback progress) {
    return runOperation([&] {
        const ExportRequest request{validGrid(grid), output, nullValue, progress};
        // Comes before the cast in the switch, and after validGrid has seen the pointer that the
        // next check follows.
        require(format >= ExportXyz && format <= ExportDem, status::outOfRange, "no such format");
        // A classified grid is limited to the formats numbered from ExportPointTable to
        // ExportTiff, so the order of the enumerators matters to this test.
        require(grid->isContinuous() || (format >= ExportPointTable && format <= ExportTiff), status::formatImpossible,
                grid->gridPath);
        switch (static_cast<ExportFormat>(format)) {
            case ExportXyz: return exportFile(request, writeXyz);
            case ExportDxfPoints: return exportFile(request, writeDxfPoints);
            case ExportDxfMesh: return exportFile(request, writeDxfMeshes);
            case ExportDxfFaces: return exportFile(request, writeDxfFaces);
            case ExportVrml: return exportFile(request, writeVrml);
            case ExportPointTable: return exportPointTable(request);
            case ExportBitmap: return exportBitmap(request);
            case ExportTextGrid: return exportFile(request, writeTextGrid);
            case ExportTiff: return exportFile(request, writeTiff);
            case ExportDem: return exportFile(request, writeUsgsDem);
        }
        // Reached by a number within the range that matches no case.
        return status::outOfRange;
    });
}

// The null value has no effect on the picture, whose pixels come from coloursOfRow.
LuErrorCode luGrid2BitMap(GridHeader* grid, const char* bitmapPath, ProgressCallback progress) {
    return luExportGrid(grid, ExportBitmap, bitmapPath, 0, progress);
}

// The null value does not show in the file, because a DEM marks nulls with missingElevation.
LuErrorCode ExportUsgsDem(GridHeader* grid, const char* path, ProgressCallback progress) {
    return luExportGrid(grid, ExportDem, path, 0, progress);
}

}  // namespace spatial
