#pragma once

#include <cstddef>
#include <string>

#include "gridfile/format/lattice.h"
#include "import/readers/ntf_records.h"

namespace gridimport::ntf {

/// Turns a number of the file into a height: the number times the multiplier, plus the datum.
struct HeightScale {
    float multiplier = 1;
    float datum = 0;
};

/// What the records before the heights tell of a terrain tile.
struct Tile {
    std::string reference;
    gridfile::Lattice lattice;
    bool planeLayout = false;  ///< Then each column has a scale of its own.
    std::size_t heightWidth = 0;
    HeightScale scale;
};

/// Reads from behind the database header up to the first column. Throws a StatusError for what doesn't fit.
Tile readTile(RecordStream& records);

}  // namespace gridimport::ntf
