#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "gridfile/format/lattice.h"
#include "platform/door.h"

namespace gridfile LU_DOOR {

/// The outer edges of a grid's cells, half a cell beyond its nodes.
struct CellEdges {
    static CellEdges of(const Lattice& lattice);

    double width() const { return east - west; }
    double height() const { return north - south; }

    /// Whether they are the lattice's, within a hundredth of a cell.
    bool overlie(const Lattice& lattice) const;

    double west = 0;
    double east = 0;
    double south = 0;
    double north = 0;
};

/// The text file (.drp) that lays a bitmap over a grid: the drape tool writes it, the viewer reads it.
///
///     VKTR_DRP_AA_1_10
///     hills.bmp
///     CoordSys NonEarth Units "m"
///     -5.000000000000000 995.000000000000000 -5.000000000000000 495.000000000000000
struct DrapeFile {
    std::string bitmapName;          ///< The bitmap lies in the drape file's folder.
    std::string coordSys;            ///< Written without its bounds.
    std::optional<CellEdges> edges;  ///< What the bitmap covers; none in a damaged file.

    /// The drape file for a picture of all cells of a grid.
    static DrapeFile forLattice(std::string bitmapName, std::string_view coordSys, const Lattice& lattice);

    /// Reads the text of a drape file; nothing when it does not begin as one.
    static std::optional<DrapeFile> parse(std::string_view text);
    /// The text of the file, with lines that end in CR LF.
    std::string text() const;
};

}  // namespace gridfile
