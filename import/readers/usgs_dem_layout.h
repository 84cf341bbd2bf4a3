#pragma once

#include <optional>

#include "gridfile/format/lattice.h"
#include "import/profile_store.h"
#include "import/readers/usgs_dem_records.h"

namespace gridimport::dem {

/// Where the samples of a DEM lie, and the grid of square cells that holds them. The header of a geographic file tells
/// all of it. That of a UTM file gives only the outline of a map sheet, so the first profiles settle the rest.
class Layout {
public:
    /// Lays out as much as the header tells. Throws a StatusError for what cannot be imported.
    explicit Layout(const Header& header);

    bool isSettled() const { return settled_; }
    /// Settles more of the layout by a profile. Give it the profiles in the order of the file.
    void learnFrom(const Profile& profile);

    int sampleColumns() const { return columns_; }
    int sampleRows() const { return rows_; }
    /// Cells of the grid from one sample to the next.
    int columnFactor() const { return columnFactor_; }
    int rowFactor() const { return rowFactor_; }
    /// Whether the grid has one more column: sheets far north end half a step east of their last profile.
    bool hasExtraColumn() const { return extraColumn_; }

    /// The grid's lattice, in degrees or metres. It has no area until the layout is settled.
    gridfile::Lattice lattice() const;

    /// Puts a profile in its place in the store. Throws a StatusError when it lies outside.
    void place(Profile profile, ProfileStore& store) const;

private:
    void findFactors();
    void layOutRectangle(const Header& header);
    void layOutSheet(const Header& header);

    bool geographic_;
    double xStep_;
    double yStep_;
    double stepRatio_;  ///< y step over x step
    int columnFactor_ = 1;
    int rowFactor_ = 1;
    int columns_ = 0;
    int rows_ = 0;
    bool extraColumn_ = false;
    bool settled_ = false;
    gridfile::Lattice edges_;  ///< In the file's own unit
    double sheetBottom_ = 0;
    std::optional<double> previousX_;
};

}  // namespace gridimport::dem
