#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>

#include "gridfile/format/cell_coding.h"
#include "gridfile/format/grid_header.h"
#include "gridfile/format/status.h"
#include "platform/door.h"
#include "platform/file_set.h"

namespace gridfile LU_DOOR {

struct NewGrid {
    std::string tablePath;  ///< The grid file goes beside it. ".grd" and ".grc" are taken for ".tab".
    std::string coordSys;
    Lattice lattice;
    GridType type = GridType::Continuous;
    StorageKind storage = StorageKind::Codes16;
    std::string description{};
};

/// A grid being made. Unless finish() succeeds nothing is left of it, and an older grid of its name
/// stays as it was. Failures are thrown as StatusError, with the codes of luCreateGrid and the rest.
///
///     GridCreation output({.tablePath = path, .coordSys = clause, .lattice = lattice});
///     output.setRange(zmin, zmax, GridUnitCode::Metres, "metres");
///     output.writeRows(0, values);
///     output.addMetadata("\\Lu\\Method", "Kriging");
///     output.finish();
///
/// Any number of threads may write different cells at once. Cells never written are null.
class GridCreation {
public:
    explicit GridCreation(const NewGrid& grid);

    /// The record, for what has no member here (flags, say). It ends with finish().
    GridHeader& header() const { return *grid_; }
    Lattice lattice() const { return grid_->lattice(); }
    const std::string& tablePath() const { return tablePath_; }

    /// Takes wider cells for a continuous grid if whole numbers in that range need them, before the first is written.
    void makeRoomFor(const ValueRange& wholeNumbers);
    /// Takes cells of 32 bits for a continuous grid, before the first is written.
    void takeFinerSteps();
    /// Sets the z range and its unit, before the first value is written. Degrees are treated as rangeOfKind says.
    void setRange(double zmin, double zmax, GridUnitCode valueKind = GridUnitCode::UserDefined,
                  std::string_view zUnits = {});
    /// Sets up to 64 ascending colour stops. Without any, the grid gets the default ones when it is first opened.
    void setInflections(std::span<const ColourInflection> stops);
    /// Adds a class under the lowest free number, which it returns. Numeric storage keeps the value,
    /// any other the text.
    std::uint16_t addClass(const std::string& text, Rgb colour, double value = 0);
    /// Takes over what the cells of a grid of the same type mean. For a continuous one that is value kind, z units, how
    /// points between nodes are read, and the colour stops if they tell `values` apart. These are to be written,
    /// perhaps from other grids too: the z range becomes theirs, but directions keep their full circle. For a
    /// classified one it is the classes under their numbers.
    void copyMeaningOf(const GridHeader& source, ValueRange values);
    /// Adds a metadata entry to the raster table, behind those added before.
    void addMetadata(std::string_view key, std::string_view value);

    /// Writes a block of cells. Values outside the range are stored as its nearer end.
    void writeBlock(const CellBlock& block, std::span<const float> values);
    void writeBlock(const CellBlock& block, std::span<const std::uint16_t> classes);
    /// Writes as many whole rows as the buffer holds.
    void writeRows(int firstRow, std::span<const float> values);
    void writeRows(int firstRow, std::span<const std::uint16_t> classes);
    /// Writes cells as the file holds them, as GridReader::readStored delivers them.
    void writeStored(const CellBlock& block, std::span<const std::byte> cells);

    /// Puts grid file and raster table in their places. Nothing but tablePath() may follow.
    ///
    /// Where somebody else has saved something under this name since the creation began, nobody's is lost: this one
    /// takes the next free name, and status::savedUnderOtherName is thrown with the path of its table as the text.
    void finish();
    /// The same for grids that belong together, and perhaps `others`: all come or none. The text has a line for each.
    static void finishTogether(std::span<GridCreation> grids, platform::FileSet others = {});

private:
    struct Canceller {
        void operator()(GridHeader* grid) const;
    };

    std::unique_ptr<GridHeader, Canceller> grid_;
    std::string tablePath_;
};

}  // namespace gridfile
