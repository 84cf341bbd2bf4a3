/*
 * Brings a bitmap's pixels into memory, either directly or by way of a drape file that names the
 * bitmap and tells where it lies. LoadDrape goes from cheap to costly: it parses the drape file,
 * checks it against the grid, and only then lets LoadBitmap read and decode. Both build their
 * result in a local and hand it over last, so a refusal, a cancel or an exception leaves the
 * caller's picture or grid unchanged.
 */
#include "viewer/files/drape_reader.h"

#include <new>

#include "gridfile/format/clause_bounds.h"
#include "gridfile/format/drape_file.h"
#include "platform/file.h"
#include "platform/path.h"
#include "platform/text.h"
#include "viewer/files/bmp_file.h"

namespace viewer {
namespace {

/// Four short lines are all that counts, whatever large file the user may have chosen.
std::string beginningOf(const platform::File& file) {
    constexpr std::size_t mostBytes = 1 << 16;
    std::string text(mostBytes, '\0');
    // A shorter file gives fewer bytes; without this cut the rest of the 65536 zeros would go to
    // the parser as text.
    text.resize(file.readSomeAt(0, text.data(), text.size()));
    return text;
}

bool isSameClause(std::string first, std::string second) {
    RemoveWhitespace(first);
    RemoveWhitespace(second);
    return platform::equalsNoCase(gridfile::withoutBounds(first), gridfile::withoutBounds(second));
}

}  // namespace

LoadResult LoadBitmap(const std::string& path, RgbaImage& picture, platform::Progress& progress) try {
    if (!progress.report(0, 3)) return {.cancelled = true};
    const std::optional<Dib> dib = ReadDibFile(path);
    if (!dib) return {StringId::BitmapNotLoaded};
    if (!progress.report(1, 3)) return {.cancelled = true};

    std::optional<RgbaImage> pixels = DibToRgba(*dib);
    if (!pixels) return {dib->bitCount == 8 ? StringId::NoConversionTo8Bits : StringId::NoConversionTo24Bits};
    if (!progress.report(2, 3)) return {.cancelled = true};
    picture = std::move(*pixels);
    return {};
} catch (const std::bad_alloc&) {
    return {StringId::BitmapNotLoaded};
}

LoadResult LoadDrape(const std::string& path, CTsGrid& grid, platform::Progress& progress) {
    const platform::File file(path, platform::OpenMode::Read);
    const std::optional<gridfile::DrapeFile> told = gridfile::DrapeFile::parse(beginningOf(file));
    if (!told) return {StringId::NoDrapeFile};
    if (told->bitmapName.empty()) return {StringId::DrapeDamaged};
    // The order of the checks also ranks the messages: a drape with a foreign coordinate system
    // and no edges is reported for its coordinate system.
    if (!isSameClause(told->coordSys, grid.CoordSys)) return {StringId::DrapeOfOtherCoordSys};
    if (!told->edges) return {StringId::DrapeDamaged};
    if (!told->edges->overlie({grid.MinX, grid.MaxX, grid.MinY, grid.MaxY, grid.Columns, grid.Rows})) {
        return {StringId::DrapeBesideGrid};
    }

    CTsDrape drape;
    const std::string bitmap = platform::folderOf(file.path()) + told->bitmapName;
    LoadResult result = LoadBitmap(bitmap, drape.Pixels, progress);
    if (!result.loaded()) {
        // The caller only knows the drape file's path, so the result names the bitmap it led to,
        // after a cancel too.
        result.culprit = bitmap;
        return result;
    }
    drape.DrapeFileName = platform::absolutePath(file.path());
    drape.Alpha = 1;
    drape.reduceForPreview();
    grid.Drapes.push_back(std::move(drape));
    return {};
}

}  // namespace viewer
