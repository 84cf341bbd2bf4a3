#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/class_dictionary.h"
#include "gridfile/format/header_image.h"
#include "gridfile/format/raster_table.h"
#include "import/description.h"
#include "platform/door.h"
#include "platform/file.h"
#include "platform/file_set.h"

namespace gridimport LU_DOOR {

/// The failures of a GridOutput.
namespace outputStatus {
constexpr LuErrorCode cannotCreate = gridfile::noticeCode(0x102);
constexpr LuErrorCode writeFailed = gridfile::noticeCode(0x106);
constexpr LuErrorCode noRoom = gridfile::noticeCode(0x109);
constexpr LuErrorCode badArgument = gridfile::noticeCode(0x10B);
constexpr LuErrorCode cellsNotSquare = gridfile::noticeCode(0x171);
constexpr LuErrorCode noUnitName = gridfile::noticeCode(0x173);
constexpr LuErrorCode rangeOutOfTurn = gridfile::noticeCode(0x17B);
constexpr LuErrorCode tooLarge = gridfile::noticeCode(0x17C);
constexpr LuErrorCode tooManyStops = gridfile::noticeCode(0x17F);
constexpr LuErrorCode classRefused = gridfile::noticeCode(0x1DF);
}  // namespace outputStatus

struct ExGrxClassSpec {
    std::string_view text;
    gridfile::Rgb colour;
    double value = 0;  ///< Stored in place of the text when the classes are numeric
};

/// An imported grid being written. Unlike a gridfile::GridCreation it follows none of the user's settings: null borders
/// stay, and the raster table is of version 300 without styles. Unless finish() succeeds nothing is left of it, and an
/// older grid of its name stays as it was. Failures are thrown as StatusError and kept as the thread's last error.
///
///     GridOutput grid("hills.tab", description);
///     grid.setRange(found);  // an ImportMatrix holds values until that is known
///     grid.writeRows(0, values);
///     grid.finish();
class GridOutput {
public:
    /// Of the description it takes kind, lattice, title, clause and z units. A non-earth clause without bounds gets
    /// them, one extent away on each side.
    GridOutput(const std::string& tablePath, const Description& description);
    GridOutput(const GridOutput&) = delete;
    GridOutput& operator=(const GridOutput&) = delete;

    const gridfile::Lattice& lattice() const { return header_.lattice; }
    const std::string& tablePath() const { return tableFile_.path(); }

    /// Takes codes of 32 bits for values, before the range is set, unless the file would become too large.
    void takeFinerSteps();
    /// Sets the z range, once and before the first value. False, and without effect, unless zmin lies below zmax.
    [[nodiscard]] bool setRange(float zmin, float zmax);
    /// The same with the range of the values themselves, which is widened when they are all alike or null.
    void setRange(const gridfile::ValueRange& found);
    /// Sets the colour stops, which may come in any order.
    void setColourStops(std::span<const gridfile::ColourInflection> stops);
    /// Adds a class, before the first cell is written. Returns its number, from 1.
    std::uint16_t addClass(const ExGrxClassSpec& spec);
    void addMetadata(std::string_view key, std::string_view value);
    /// Adds the metadata entry that tells how the grid was made.
    void setCreationMethod(std::string_view method) { addMetadata("\\Lu\\Creation Method", method); }

    /// Writes values; those outside the range become null, like unwritten cells. Threads may write different cells.
    void writeBlock(const gridfile::CellBlock& block, std::span<const float> values) const;
    /// Writes as many whole rows as the buffer holds.
    void writeRows(int firstRow, std::span<const float> values) const;
    /// Writes whole rows of class numbers. Numbers without a class become null.
    void writeRows(int firstRow, std::span<const std::uint16_t> classes);

    /// Puts grid file and raster table in their places, together with those of a second grid if one is given.
    void finish(GridOutput* companion = nullptr);

private:
    void finishInto(platform::FileSet& files);
    template <class Code>
    void writeCodes(const gridfile::CellBlock& block, const std::vector<Code>& codes) const;

    gridfile::GridFileHeader header_;
    gridfile::RasterTable table_;
    platform::NewFile gridFile_;
    platform::NewFile tableFile_;
    const platform::File& cells_;
    std::optional<gridfile::CellCoding> coding_;
    std::vector<gridfile::ClassEntry> classes_;
    bool classesWritten_ = false;
};

}  // namespace gridimport
