#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "gridfile/format/lattice.h"
#include "gridfile/format/units.h"
#include "import/luImp.h"
#include "platform/door.h"

namespace gridimport LU_DOOR {

/// The unit of a grid's values.
struct ExGrxZUnits {
    gridfile::GridUnitCode code = gridfile::GridUnitCode::UserDefined;
    std::string name;
};

inline ExGrxZUnits metres() {
    return {gridfile::GridUnitCode::Metres, "metres"};
}

inline ExGrxZUnits feet() {
    return {gridfile::GridUnitCode::Feet, "feet"};
}

/// What a reader knows of a file and of the grid that it becomes: an IMPORTINFO in working form.
struct Description {
    std::uint32_t typeId = 0;
    std::uint32_t gridKind = kind::continuous;
    std::uint32_t askMask = item::description;
    gridfile::Lattice lattice;
    double cellSize = 0;  ///< 0 for that of the lattice
    std::string title;    ///< The grid's description
    std::string coordSys;
    ExGrxZUnits zUnits;
    double nullValue = 0;

    IMPORTINFO block() const;
    /// Takes those of `items` from the block that it marks as supplied.
    void takeOver(const IMPORTINFO& info, std::uint32_t items);
};

/// As much of a text as a description or the name of a unit holds. A UTF-8 text is cut between two characters.
std::string shortText(std::string_view text);

/// A number of columns or rows that a file tells or implies; 0 for a negative one. Throws message::cannotConvert for
/// more than a grid can have.
int nodeCount(double count);

/// The clause of Universal Transverse Mercator in the northern hemisphere, on a datum of the host's.
std::string utmClause(int datum, double centralMeridian);

constexpr int highestUtmZone = 60;

constexpr int centralMeridianOf(int zone) {
    return 6 * zone - 183;
}

}  // namespace gridimport
